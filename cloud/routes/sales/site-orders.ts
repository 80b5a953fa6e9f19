import { number, text } from '../../ask'
import type { Company } from '../../state'
import { isPaid, storeOf } from '../store/store'

/** What names a register, a person or a payment: an order of the site has none of them. */
const ofRegisters = ['cashScope', 'device', 'devices', 'register', 'operator', 'operators', 'shift', 'shifts']

const isOver = ['cancelled', 'refunded']

/** The orders of the company's site, which stand among its sales. Of the filters, days, state and words. */
export function siteOrders(company: Company, query: URLSearchParams) {
  const asked = (name: string) => text(query.get(name)).toLowerCase().replace(/^all$/, '')
  const [from, to, status, search] = ['dateFrom', 'dateTo', 'status', 'search'].map(asked) as [string, ...string[]]
  if (asked('source') === 'pdv' || asked('paymentMethod') || ofRegisters.some(asked)) return []
  return storeOf(company).orders.flatMap(order => {
    const [day = '', time = ''] = order.created_at.split(' ')
    const customer = text(order.customer_name)
    const wanted =
      (!from || day >= from) &&
      (!to || day <= to) &&
      (status ? order.status === status : !isOver.includes(order.status)) &&
      `${order.order_number} ${customer}`.toLowerCase().includes(search!)
    if (!wanted) return []
    return {
      id: `online:${order.id}`,
      ...{ sync_uuid: '', number: order.order_number, status: order.status, sale_channel: 'online' },
      ...{ total: number(order.total_cents) / 100, net_profit: 0 },
      // What a till has charged is counted with its sale, unless one asks for the orders alone.
      charged: !asked('source') && isPaid(order) && order.payment_collected_channel === 'caixa',
      ...{ created_at: order.created_at, business_date: day, business_time: time.slice(0, 8) },
      ...{ customer_name: customer, operator_name: 'Loja online', fulfillment_type: order.fulfillment },
      ...{ payment_method: text(order.payment_method), payment_label: text(order.payment_label) },
      ...{ payment_status: text(order.collection_status), collection_status: text(order.collection_status) },
      ...{ device_id: '', device_fingerprint: '', device_name: '', register_code: '', updated_at: order.updated_at },
    }
  })
}
