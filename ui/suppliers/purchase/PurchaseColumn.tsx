/*
 * Shows and edits the money side of a purchase: supplier, added amounts, payables and, for an
 * invoice from photos, the confirmation of the review. Everything is read from the purchase that
 * usePurchase holds and goes back through its `set`; subtotal and total arrive already worked out.
 * A purchase opened for a known supplier shows the name only, since the choice is offered just
 * where `record.id` is null.
 */
import { CircleCheck, TriangleAlert } from 'lucide-react'
import { roundCurrency } from '../../../common/money'
import type { InvoicePhotoParseResult, PurchaseFormRecord } from '../../../common/purchasing/form'
import { Icon } from '../../shell/kit/buttons/Icon'
import { Check } from '../../shell/kit/choices/Check'
import { Switch } from '../../shell/kit/choices/Switch'
import { Field } from '../../shell/kit/fields/Field'
import { MoneyInput } from '../../shell/kit/fields/MoneyInput'
import { moneyText } from '../../shell/kit/fields/money-text'
import { NumberInput } from '../../shell/kit/fields/NumberInput'
import { Head } from '../../shell/kit/figures/Head'
import { Line } from '../../shell/kit/figures/Line'
import { SupplierField } from '../../stock/suppliers/SupplierField'
import type { Purchase } from './use-purchase'

/**
 * The first of each pair is a key of the head as well as the name of its input, and `as const`
 * keeps it narrow enough for `head[field]` to be typed. An amount that is emptied is stored as 0,
 * so the total can still be added up.
 */
const added = [
  ['freight', 'Frete'],
  ['taxes', 'Impostos'],
  ['discount', 'Desconto'],
] as const

/** From whom, what it comes to, and when it is paid. */
export function PurchaseColumn({
  purchase: { head, set, lines, subtotal, total, busy },
  record,
  read,
}: {
  purchase: Purchase
  record: PurchaseFormRecord
  read: InvoicePhotoParseResult | undefined
}) {
  // `inert` keeps focus and clicks out while the invoice is being sent, so what stands here stays
  // what was sent.
  return (
    <section className="aside" aria-label="Fornecedor e valores" inert={busy}>
      {record.id === null ? (
        <SupplierField value={head.supplierId} onChange={supplierId => set({ supplierId })} />
      ) : (
        <Head above="Fornecedor" title={record.name} />
      )}
      <dl className="bill">
        <Line name={`${lines.length} item(ns)`}>{moneyText(subtotal)}</Line>
        {added.map(([field, name]) => (
          <Line key={field} name={name}>
            <MoneyInput
              name={field}
              ariaLabel={name}
              value={head[field]}
              onValueChange={amount => set({ [field]: amount ?? 0 })}
            />
          </Line>
        ))}
      </dl>
      <Switch checked={head.createPayables} onChange={createPayables => set({ createPayables })}>
        <span className="two">
          Gerar contas a pagar
          <small className="quiet">Desmarque para registrar somente a nota e a entrada no estoque.</small>
        </span>
      </Switch>
      {head.createPayables && (
        <div className="fields">
          <Field label="Parcelas">
            <NumberInput
              ariaLabel="Parcelas"
              decimals={0}
              min={1}
              max={120}
              value={head.installments}
              onValueChange={installments => set({ installments })}
            />
          </Field>
          <Field label="Primeiro vencimento">
            <input
              type="date"
              className="input"
              value={head.firstDueDate}
              onChange={event => set({ firstDueDate: event.target.value })}
            />
          </Field>
        </div>
      )}
      {read && (
        <>
          <Check
            long
            name="photoReviewed"
            checked={head.photoReviewed}
            onChange={photoReviewed => set({ photoReviewed })}
          >
            Conferi todas as páginas, fornecedor, produtos, unidades, quantidades, custos, total e vencimentos. Autorizo
            os lançamentos de estoque e contas que marquei.
          </Check>
          <Recognised total={read.draft.total} registered={total} />
        </>
      )}
    </section>
  )
}

/** Whether the sum of what stands here is the one on the paper. */
function Recognised({ total, registered }: { total: number | null; registered: number }) {
  // Without a recognised total there is nothing to compare: null would count as 0 in the
  // subtraction and the whole sum would appear as the difference.
  if (total === null)
    return (
      <p className="recognised waits">
        <Icon of={TriangleAlert} />
        Confira o total com o documento original.
      </p>
    )
  // Positive when more stands here than on the paper: 105.50 against 100.00 gives 5.50. Rounding
  // drops the tiny remainders of floating point, which would otherwise count as a difference and
  // show the warning. The result only informs; `register` in usePurchase doesn't look at it.
  const difference = roundCurrency(registered - total)
  return (
    <p className={difference ? 'recognised waits' : 'recognised gain'}>
      <Icon of={difference ? TriangleAlert : CircleCheck} />
      Diferença para o total reconhecido: {moneyText(difference)}
    </p>
  )
}
