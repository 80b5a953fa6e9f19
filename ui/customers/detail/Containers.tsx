/*
 * Lists the returnable containers a customer still owes, and separately the returns already made.
 * For each pending one the quantity can be typed and given back on the spot, and useQuickReturn
 * holds the typed quantities, the return under way and a refusal. A refused return opens a PIN
 * dialog, whose PIN goes to the same hook. The small functions below word the balance, the
 * deadline and the deposit.
 */
import { numberOf, textOf } from '../../../common/fields'
import { roundCurrency } from '../../../common/money'
import type { CustomerDetail } from '../../../main/customers/detail/types'
import { moment } from '../../access/team/people/moment'
import { Button } from '../../shell/kit/buttons/Button'
import { PinAuthorizationDialog } from '../../shell/kit/dialogs/PinAuthorizationDialog'
import { moneyText } from '../../shell/kit/fields/money-text'
import { NumberInput } from '../../shell/kit/fields/NumberInput'
import { Head } from '../../shell/kit/figures/Head'
import { Tag } from '../../shell/kit/figures/Tag'
import { useScreenOpen } from '../../shell/layout/shell'
import { formatIsoDate } from '../../shell/words/dates'
import { formatQuantity3 } from '../../shell/words/formats'
import { type Returnable, useQuickReturn } from './use-quick-return'

/** Bottles and crates that the customer still has, each to be taken back where it stands. */
export function Containers({
  pending,
  customerId,
  refresh,
}: {
  pending: readonly Returnable[]
  customerId: number
  refresh(): Promise<unknown>
}) {
  // One hook serves the whole list, so there is a single return under way and a single refusal at
  // a time. It is given refresh so that the customer can be read again.
  const back = useQuickReturn(refresh)
  // The link to the returns screen is drawn only when that screen is open to whoever is working.
  const centre = useScreenOpen('/devolucoes')
  return (
    <section>
      <Head above="VASILHAMES RETORNÁVEIS" title="Pendências deste cliente">
        {centre && (
          <a className="btn ghost" href={`#/devolucoes?customer=${customerId}`}>
            Ver central
          </a>
        )}
      </Head>
      <ul className="entries">
        {pending.map(returnable => {
          // With the product deleted there is no stock to put back. The row then shows a tag in
          // place of the quantity field and its button reads as removing the debt, though it calls
          // the same giveBack.
          const gone = numberOf(returnable.product_unavailable) === 1
          // The hook keeps the id as a string, so the row's id is turned into one before
          // comparing. Just this row shows the progress text, while the buttons of all rows are
          // locked until it ends.
          const busy = back.registering === String(returnable.id)
          return (
            <li key={returnable.id}>
              <span className="two">
                <b>{textOf(returnable.return_product_name)}</b>
                <small className={returnable.overdue ? 'loss' : 'quiet'}>{whatIsOwed(returnable)}</small>
                <small className="quiet">{deposit(returnable)}</small>
                {gone && <small className="quiet">Produto excluído: encerrar sem lançar estoque.</small>}
              </span>
              {gone ? (
                <Tag>Sem estoque</Tag>
              ) : (
                <NumberInput
                  ariaLabel={`Quantidade devolvida de ${returnable.return_product_name}`}
                  min={0.000001}
                  value={back.quantityOf(returnable)}
                  onValueChange={quantity => back.type(returnable.id, quantity)}
                />
              )}
              <Button
                busy={busy && 'Registrando…'}
                disabled={!!back.registering}
                onClick={() => back.giveBack(returnable)}
              >
                {gone ? 'Remover pendência' : 'Devolvido'}
              </Button>
            </li>
          )
        })}
      </ul>
      {back.refused && (
        <PinAuthorizationDialog
          title={`Devolver ${textOf(back.refused.of.return_product_name)}`}
          description={back.refused.message}
          pinLabel="PIN autorizado"
          onClose={back.leave}
          onConfirm={({ pin }) => back.allow(pin)}
        />
      )}
    </section>
  )
}

/**
 * A late container with 2 left from sale 15 reads roughly "15 • saldo 2 un • ATRASADO desde" and
 * the day. Without a sale number the word "Venda" stands in its place.
 */
function whatIsOwed({ sale_number, quantity_remaining, unit, due_date, overdue }: Returnable): string {
  // The overdue wording needs a due date. Without one the text says there is no deadline, whatever
  // overdue holds.
  const until = due_date
    ? `${overdue ? 'ATRASADO desde' : 'devolver até'} ${formatIsoDate(due_date)}`
    : 'sem prazo definido'
  return `${textOf(sale_number) || 'Venda'} • saldo ${formatQuantity3(quantity_remaining)} ${textOf(unit)} • ${until}`
}

/**
 * Counts what is still out, not what was first taken: 4 left at 3.50 each give 14.00. The product
 * is rounded once, after multiplying, so that cents are not lost on each piece. Any mode other
 * than "unpaid" is worded as a deposit already paid.
 */
const deposit = ({ deposit_mode, deposit_unit_amount, quantity_remaining }: Returnable): string =>
  `${deposit_mode === 'unpaid' ? 'A devolver ou acertar' : 'Depósito pago'}: ${moneyText(
    roundCurrency(numberOf(deposit_unit_amount) * numberOf(quantity_remaining)),
  )}`

/** What came back, when and from which sale. */
export const ReturnHistory = ({ returns }: { returns: CustomerDetail['productReturns'] }) => (
  <section>
    <Head
      above="HISTÓRICO DE VASILHAMES E DEVOLUÇÕES"
      title="O que voltou, quando e para onde foi"
      below={`${returns.length} registro(s) no período`}
    />
    {returns.length ? (
      <ul className="entries">
        {returns.map(entry => (
          <li key={entry.id}>
            <span className="two">
              {textOf(entry.product_names) || textOf(entry.return_number) || 'Devolução de vasilhame'}
              <small className="quiet">
                {textOf(entry.return_number) || 'Registro'} • {moment(entry.created_at)}
                {textOf(entry.sale_number) && ` • venda ${entry.sale_number}`}
              </small>
            </span>
            {formatQuantity3(entry.total_quantity)} item(ns)
            {entry.status === 'cancelled' ? <Tag type="error">Cancelado</Tag> : <Tag>Recebido</Tag>}
          </li>
        ))}
      </ul>
    ) : (
      <p className="quiet">Nenhuma devolução de vasilhame no período escolhido.</p>
    )}
  </section>
)
