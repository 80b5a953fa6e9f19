import { numberOf, textOf } from '../../../../common/fields'
import { lineTotal } from '../../../../common/pricing/totals'
import { repairTotal } from '../../../../common/selling/repair-total'
import { moneyText } from '../../../../ui/shell/kit/fields/money-text'
import { Head } from '../../../../ui/shell/kit/figures/Head'
import { Line } from '../../../../ui/shell/kit/figures/Line'
import { Total } from '../../../../ui/shell/kit/figures/Total'
import { useRecord } from '../../../../ui/shell/kit/record/record'
import { formatQuantity3 } from '../../../../ui/shell/words/formats'
import type { RepairOrder } from '../../main/records'
import { deviceText } from '../words'
import { itemsIn } from './form'

/** Whatever part is open: what is on the order, and what it comes to. */
export function Summary({ order, charged }: { order: RepairOrder | undefined; charged: boolean }) {
  const { record } = useRecord()
  const items = itemsIn(record)
  const discount = numberOf(record.discount)
  const [type, brand, model] = [record.deviceType, record.brand, record.model].map(textOf) as [string, string, string]
  return (
    <section className="aside repair-summary" aria-label="Resumo da ordem">
      <Head
        above={order?.order_number ?? 'NOVA ORDEM DE SERVIÇO'}
        title={textOf(record.customerName) || 'Cliente'}
        below={deviceText({ device_type: type, brand, model })}
      />
      <div className="roll">
        <ol>
          {items.map(item => (
            <li key={item.key} className="line">
              <b>{formatQuantity3(item.quantity)}</b>
              <span className="two">{item.description || '—'}</span>
              <b>{moneyText(lineTotal(item.unitPrice, item.quantity))}</b>
            </li>
          ))}
        </ol>
      </div>
      {discount > 0 && (
        <dl className="bill">
          <Line name="Desconto">− {moneyText(discount)}</Line>
        </dl>
      )}
      <p className="repair-total">
        <span>Total da OS</span>
        <Total of={charged && order ? order.total : repairTotal(items, discount).total} />
      </p>
    </section>
  )
}
