/*
 * Collects a sale made on an earlier date and sends it to be entered under that date and time.
 * Date, method, goods, discount and the stock choice live in state, while customer and reason stay
 * in the form and are read from its FormData on submit. GoodsDialog gets the lines and their
 * setter, and lineOf to turn an offer into a line. The total reckoned here is just shown: the
 * request carries lines and discount, and the closing message tells the number and total that came
 * back.
 */
import { useState } from 'react'
import { positive, textOf } from '../../../../common/fields'
import { currency, roundCurrency } from '../../../../common/money'
import { rendererApi } from '../../../shell/client'
import { Check } from '../../../shell/kit/choices/Check'
import { Field } from '../../../shell/kit/fields/Field'
import { MoneyInput } from '../../../shell/kit/fields/MoneyInput'
import { moneyText } from '../../../shell/kit/fields/money-text'
import { Head } from '../../../shell/kit/figures/Head'
import { Notice } from '../../../shell/kit/notices/Notice'
import { notify } from '../../../shell/kit/notices/notify'
import { useRequest } from '../../../shell/request'
import { useRun } from '../../../shell/use-run'
import { formatMoneyPrecise } from '../../../shell/words/formats'
import { GoodsDialog } from '../goods/GoodsDialog'
import { asRequested, type GoodsLine, goodsTotal, type Offer } from '../goods/lines'
import { offeredMethods } from '../payment/change'
import { localMinute } from './local-minute'

export type BackdatedSaleProps = {
  /**
   * Goes to GoodsDialog as it is; a successful submit reports through onDone instead.
   */
  onClose(): void
  /** The sale stands in its day. */
  onDone(message?: string): void
}

/** Enters a sale of another day that nobody entered then. */
export function BackdatedSaleDialog({ onClose, onDone }: BackdatedSaleProps) {
  const { busy, run } = useRun()
  const methods = useRequest('payment-methods:list', { activeOnly: true })
  // Empty until the methods arrive; if none has been chosen by then, submit refuses for want of a
  // method.
  const offered = offeredMethods({ credit: null }, methods.data ?? [])
  // Passed uncalled, so React runs it once for the first value. The field's max calls it anew in
  // each render, and the limit moves on with the clock.
  const [soldAt, setSoldAt] = useState(localMinute)
  // Empty as long as nobody has picked a method; methodId then falls back on the first one
  // offered.
  const [chosen, choose] = useState('')
  // Kept here and not in GoodsDialog, because subtotal, total and the request are all drawn from
  // it.
  const [lines, setLines] = useState<GoodsLine[]>([])
  // May be null as well as a number, so it goes through positive before it is subtracted or sent.
  const [discount, setDiscount] = useState<number | null>(0)
  // Off unless ticked, since the stock may already have been put right for so old a sale.
  const [adjustStock, setAdjustStock] = useState(false)
  // Text, as the select needs it. With ids 4 and 7 offered, no choice gives "4" and picking the
  // second gives "7"; going back to the empty option gives "4" again.
  const methodId = chosen || String(offered[0]?.id ?? '')
  const subtotal = goodsTotal(lines)
  // Never below zero: a subtotal of 50 with a discount of 60 shows 0 and not -10.
  const total = Math.max(0, roundCurrency(subtotal - positive(discount)))

  function submit(values: FormData) {
    // The button is disabled without lines as well; this check holds for a submit that does not go
    // through it.
    if (!lines.length) return notify('Adicione pelo menos um produto.', 'error')
    if (!methodId) return notify('Escolha uma forma de pagamento.', 'error')
    // "2026-07-31T09:05" becomes "2026-07-31" and "09:05". The defaults cover a missing part; the
    // field itself is required.
    const [businessDate = '', businessTime = ''] = soldAt.split('T')
    // A refused request throws out of this step before onDone, so the dialog is not reported as
    // done and what was typed stays in state.
    run('save', async () => {
      const sale = await rendererApi.invoke('sales:create-retroactive', {
        businessDate,
        businessTime,
        customerName: textOf(values.get('customerName')),
        discount: positive(discount),
        paymentMethodId: Number(methodId),
        adjustStock,
        reason: textOf(values.get('reason')),
        items: asRequested(lines),
      })
      onDone(`Venda retroativa ${sale.number} lançada com total de ${currency(sale.total)}.`)
    })
  }

  // The fields for customer and reason have no state: their name attributes must match the keys
  // that submit reads.
  return (
    <GoodsDialog
      title="Lançar venda retroativa"
      lines={lines}
      onLines={setLines}
      lineOf={lineOf}
      search={{ most: 10, stockLabel: 'estoque atual' }}
      sums={
        <dl className="sums">
          <div>
            <dt>Subtotal</dt>
            <dd>{moneyText(subtotal)}</dd>
          </div>
          <div>
            <dt>Desconto</dt>
            <dd>− {moneyText(discount)}</dd>
          </div>
        </dl>
      }
      submit={{
        busy: busy && 'Lançando...',
        disabled: !lines.length,
        shortcut: '',
        children: 'Confirmar venda retroativa',
        hint: `Total retroativo ${currency(total)} • Ctrl+Enter`,
      }}
      onSubmit={submit}
      busy={!!busy}
      onClose={onClose}
    >
      <Head
        above="LANÇAMENTO ADMINISTRATIVO"
        title="Registre uma venda realizada em outra data"
        below="Esta operação entra nos relatórios e no financeiro. Ela não emite nota retroativa e só pode ser usada por proprietário ou administrador."
      />
      <Notice of={methods} />
      <div className="fields">
        <Field label="Data e horário da venda">
          <input
            className="input"
            type="datetime-local"
            // biome-ignore lint/a11y/noAutofocus: it is about another day.
            autoFocus
            required
            max={localMinute()}
            value={soldAt}
            onChange={event => setSoldAt(event.target.value)}
          />
        </Field>
        <Field label="Forma de pagamento">
          <select className="input" required value={methodId} onChange={event => choose(event.target.value)}>
            <option value="">Selecione</option>
            {offered.map(({ id, name }) => (
              <option key={id} value={id}>
                {name}
              </option>
            ))}
          </select>
        </Field>
        <Field label="Cliente / identificação">
          <input
            className="input"
            name="customerName"
            autoComplete="off"
            maxLength={200}
            placeholder="Consumidor final"
          />
        </Field>
        <Field label="Desconto">
          <MoneyInput ariaLabel="Desconto" value={discount} onValueChange={setDiscount} />
        </Field>
        <Field label="Motivo / referência do lançamento" full>
          <input
            className="input"
            name="reason"
            required
            minLength={5}
            maxLength={1000}
            autoComplete="off"
            placeholder="Ex.: venda do dia 10 anotada no caderno e ainda não lançada"
          />
        </Field>
      </div>
      <Check long checked={adjustStock} onChange={setAdjustStock}>
        <span className="two">
          Baixar o estoque atual
          <small>
            Deixe desmarcado quando o estoque desta venda antiga já foi corrigido. Marque somente se ainda precisa
            descontar agora.
          </small>
        </span>
      </Check>
      <Head above="PRODUTOS" title="Monte a venda histórica" />
    </GoodsDialog>
  )
}

/**
 * Uses nothing from the component, so it can stand outside and keeps its identity between renders.
 * An offer starts with quantity 1, and variantId is left out altogether when there is none, rather
 * than set to undefined.
 */
const lineOf = ({ key, productId, variantId, name, unit, unitPrice, product }: Offer): GoodsLine => ({
  key,
  productId,
  ...(variantId && { variantId }),
  name,
  hint: `custo atual ${formatMoneyPrecise(product.cost)}`,
  unit,
  quantity: 1,
  unitPrice,
})
