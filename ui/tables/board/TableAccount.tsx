/*
 * Shows the chosen table's account beside the board: a head with title and menu, the roll of
 * dishes and part payments, the sums and the keys for serving. The list row is there at once,
 * while the loaded account may come later, so sums are taken from the account where it exists and
 * from the row until then. Roll merges dishes and payments into one sequence by time, and Dish
 * draws a single one. Actions are only reported to the parent.
 */
import { Check, Ellipsis, Plus, Printer, UsersRound } from 'lucide-react'
import { textOf } from '../../../common/fields'
import { dishName, isInKitchen } from '../../../common/selling/kitchen'
import type { BoardTable } from '../../../main/tables/board/list'
import type { PaidTabLine, TablePartialSummary } from '../../../main/tables/types'
import { Icon } from '../../shell/kit/buttons/Icon'
import { Keys } from '../../shell/kit/buttons/Keys'
import { type MenuItem, PopupMenu } from '../../shell/kit/choices/PopupMenu'
import { moneyText } from '../../shell/kit/fields/money-text'
import { Head } from '../../shell/kit/figures/Head'
import { Notice } from '../../shell/kit/notices/Notice'
import { formatTime } from '../../shell/words/dates'
import { formatQuantity3 } from '../../shell/words/formats'
import { isServed, openDurationLabel, tableNameOf } from '../words'

/**
 * One moment in the roll. Roll fills either item or paid, never both, and draws whichever is set.
 */
type Entry = { key: string; at: string; paid?: TablePartialSummary['rows'][number]; item?: PaidTabLine }

type Props = {
  table: BoardTable
  /**
   * Undefined until it is loaded: the roll is then marked busy, and part payment and bill stay
   * locked.
   */
  account: TablePartialSummary | undefined
  error: string
  cooks: boolean
  now: number
  menu: readonly MenuItem[]
  /**
   * Locks all three keys, while a missing or empty account locks only part payment and bill.
   */
  busy: boolean
  /** Where the account of a table may be that is free here; '' where there is no other computer. */
  elsewhere: string
  onAdd(): void
  onPart(): void
  onBill(): void
}

/** The chosen table's account, like the roll of paper that it will be at the till. */
export function TableAccount(props: Props) {
  const { table, account, error, cooks, now, menu, busy, elsewhere, onAdd, onPart, onBill } = props
  // A free table shows neither sums nor keys, just the hint that its account opens with the
  // service.
  const served = isServed(table)
  const seats = `${table.capacity} ${table.capacity === 1 ? 'lugar' : 'lugares'}`
  // Where no waiter is named, the operator who opened the table stands in.
  const waiter = textOf(table.waiter_name) || textOf(table.opened_by_operator_name)
  // Parts that are missing are filtered out before joining, so no separator is left hanging. A
  // free table tells only its seats.
  const about = served ? [table.opened_at && `Há ${openDurationLabel(table.opened_at, now)}`, seats, waiter] : [seats]
  const title = [tableNameOf(table), textOf(table.customer_name)].filter(Boolean).join(' • ')
  // There is nothing to pay or print without items, and none are known while the account is
  // loading. Adding stays possible then, since it needs no earlier item.
  const empty = busy || !account?.items.length
  // Whether the paid row appears depends on the table's row, while its amount comes from the
  // account once that is loaded. In onPress every id other than 'add' and 'part' ends at onBill,
  // so a further key needs a branch of its own.
  return (
    <section className="aside" aria-label="Mesa escolhida">
      <Head title={title} above={about.filter(Boolean).join(' • ')}>
        <PopupMenu icon={Ellipsis} label="Editar, histórico e limpar conta" items={menu} />
      </Head>
      <Notice type="error">{error}</Notice>
      {served ? (
        <Roll account={account} lacks={cooks && table.kitchen_lacking > 0} />
      ) : (
        <div className="empty">
          <p className="quiet">A conta abre ao iniciar o atendimento.</p>
          {elsewhere && <p className="quiet">{elsewhere}</p>}
        </div>
      )}
      {served && (
        <>
          <dl className="sums">
            <div>
              <dt>Conta</dt>
              <dd>{moneyText(account?.subtotal ?? table.subtotal)}</dd>
            </div>
            {table.partial_paid > 0 && (
              <div>
                <dt>Já pago</dt>
                <dd>− {moneyText(account?.paid ?? table.partial_paid)}</dd>
              </div>
            )}
          </dl>
          <Keys
            label="Atendimento da mesa"
            keys={[
              {
                id: 'add',
                label: 'Adicionar',
                icon: Plus,
                shortcut: 'Enter',
                disabled: busy,
                title: 'Adicionar itens',
              },
              { id: 'part', label: 'Receber parte', icon: UsersRound, disabled: empty },
              { id: 'bill', label: 'Conta', icon: Printer, disabled: empty, title: 'Imprimir conferência' },
            ]}
            onPress={id => (id === 'add' ? onAdd : id === 'part' ? onPart : onBill)()}
          />
        </>
      )}
    </section>
  )
}

type RollProps = {
  /**
   * Undefined means still loading, which is shown differently from an account without entries.
   */
  account: TablePartialSummary | undefined
  /** Something of it did not come out in the kitchen; what is on its way there is nobody's worry. */
  lacks: boolean
}

function Roll({ account, lacks }: RollProps) {
  if (!account) return <div className="roll" aria-busy="true" />
  // The prefix keeps keys apart, because an item and a payment may have the same id. Times are
  // compared as text in the sort below, which relies on both lists writing them in the same
  // sortable form. At equal times the sort keeps the given order, dishes before payments.
  const items = account.items.map((item): Entry => ({ key: `item-${item.id}`, at: textOf(item.created_at), item }))
  const parts = account.rows.map((paid): Entry => ({ key: `part-${paid.id}`, at: textOf(paid.created_at), paid }))
  // The newest is the lowest, and the first in the roll.
  const entries = [...items, ...parts].sort((one, other) => (one.at < other.at ? 1 : one.at > other.at ? -1 : 0))
  // An account with payments but no dishes still gets a roll; the empty text needs both lists to
  // be empty.
  if (!entries.length)
    return (
      <div className="roll">
        <div className="empty">
          <p className="quiet">Comanda aberta sem produtos.</p>
        </div>
      </div>
    )
  // The entries stand newest first in the document; showing the first one lowest is left to the
  // styling.
  return (
    <ol className="roll">
      {entries.map(({ key, at, item, paid }) => (
        <li key={key}>
          {item && <Dish item={item} at={at} lacks={lacks} />}
          {paid && (
            <div className="line">
              <span className="gain">
                <Icon of={Check} />
              </span>
              <span className="two">
                {textOf(paid.payer_name) || 'Um cliente'} pagou
                <small>
                  {textOf(paid.method_name) || textOf(paid.method_code)}
                  <span data-extra> • {formatTime(at)}</span>
                </small>
              </span>
              <b className="gain">− {moneyText(paid.amount)}</b>
            </div>
          )}
        </li>
      ))}
    </ol>
  )
}

function Dish({ item, at, lacks }: { item: PaidTabLine; at: string; lacks: boolean }) {
  // A dish not yet in the kitchen is marked only when the table as a whole lacks something;
  // otherwise it may still be on its way.
  const missing = lacks && !isInKitchen(item)
  // Either "quitado", the amount still owed on a partly paid dish, or false, which the filter
  // below drops.
  const paid =
    item.payment_status === 'paid'
      ? 'quitado'
      : item.payment_status === 'partial' && `falta ${moneyText(item.remaining_amount)}`
  // The kitchen's lack comes first, then the notes, then the payment. A dish with none of them
  // shows only its time, without a separator before it.
  const about = [missing && 'a cozinha não recebeu', textOf(item.notes), paid].filter(Boolean)
  return (
    <div className="line">
      <b>{formatQuantity3(item.quantity)}</b>
      <span className="two">
        {dishName(item.name, item)}
        <small className={missing ? 'loss' : undefined}>
          {about.join(' • ')}
          {about.length > 0 && ' • '}
          {formatTime(at)}
        </small>
      </span>
      <b>{moneyText(item.line_total)}</b>
    </div>
  )
}
