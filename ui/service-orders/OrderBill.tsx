import './service-orders.css'
import { numberOf } from '../../common/fields'
import { lineTotal } from '../../common/pricing/totals'
import { moneyText } from '../shell/kit/fields/money-text'
import { Head } from '../shell/kit/figures/Head'
import { Line } from '../shell/kit/figures/Line'
import { Total } from '../shell/kit/figures/Total'
import { useRecord } from '../shell/kit/record/record'
import { formatQuantity3 } from '../shell/words/formats'
import { itemsIn } from './form-item'

type Item = { description: string; quantity: number; unitPrice: number }

/** Parts and work with what each comes to. */
export const ItemRoll = ({ items }: { items: readonly Item[] }) => (
  <div className="roll">
    <ol>
      {items.map(({ description, quantity, unitPrice }, at) => (
        // biome-ignore lint/suspicious/noArrayIndexKey: an item is known by its place alone.
        <li key={at} className="line">
          <b>{formatQuantity3(quantity)}</b>
          <span className="two">{description || '—'}</span>
          <b>{moneyText(lineTotal(unitPrice, quantity))}</b>
        </li>
      ))}
    </ol>
  </div>
)

/** Whatever part of its editor is open: what is on the order, and what it comes to. */
export function OrderBill({
  above,
  title,
  below,
  total,
}: {
  above: string
  title: string
  below: string
  total: number
}) {
  const { record } = useRecord()
  const discount = numberOf(record.discount)
  return (
    <section className="aside order-bill" aria-label="Resumo da ordem">
      <Head above={above} title={title} below={below} />
      <ItemRoll items={itemsIn(record)} />
      {discount > 0 && (
        <dl className="bill">
          <Line name="Desconto">− {moneyText(discount)}</Line>
        </dl>
      )}
      <p className="order-total">
        <span>Total da OS</span>
        <Total of={total} />
      </p>
    </section>
  )
}
