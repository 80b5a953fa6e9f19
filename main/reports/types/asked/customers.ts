import { roundCurrency } from '../../../../common/money'
import type { ReportResult } from '../../../../common/reports/result'
import { statement } from '../../../database/statements'
import { state } from '../../../frame/state'
import { salesRows } from '../net-sales'
import { answerOf, askedSales, hoursFilter, type Question } from './question'

type Sale = { customer_id: number; customer_name: string | null; total: number; created_at: string }
type Buyer = { customer_id: number; stored: string; purchases: number; total: number; last_sale: string }

/** Who bought most. */
export function customersAsked(question: Question): ReportResult {
  const buyers = new Map<number, Buyer>()
  const columns = 's.customer_id, s.customer_name, s.total, s.created_at'
  const sales = salesRows<Sale>(question.scope, askedSales(question, { columns, where: 's.customer_id > 0' }))
  for (const { customer_id, customer_name, total, created_at } of sales) {
    const buyer = buyers.get(customer_id) ?? { customer_id, stored: '', purchases: 0, total: 0, last_sale: '' }
    buyers.set(customer_id, buyer)
    buyer.purchases++
    buyer.total += total
    buyer.stored ||= customer_name ?? ''
    if (created_at > buyer.last_sale) buyer.last_sale = created_at
  }
  const names = new Map(
    statement<{ id: number; name: string }>(
      state.db,
      'SELECT id, name FROM customers WHERE id IN (SELECT value FROM json_each(?))',
    )
      .all(JSON.stringify([...buyers.keys()]))
      .map(({ id, name }) => [id, name]),
  )
  return answerOf({
    columns: [
      { key: 'name', label: 'Cliente' },
      { key: 'purchases', label: 'Compras', type: 'number' },
      { key: 'total', label: 'Total comprado', type: 'money' },
      { key: 'average', label: 'Ticket médio', type: 'money' },
      { key: 'last_sale', label: 'Última compra', type: 'date' },
    ],
    rows: [...buyers.values()]
      .map(({ stored, ...buyer }) => ({
        ...buyer,
        name: names.get(buyer.customer_id) || stored || 'Cliente sem nome',
        total: roundCurrency(buyer.total),
        average: roundCurrency(buyer.total / buyer.purchases),
      }))
      .sort(
        (one, other) =>
          other.total - one.total || other.purchases - one.purchases || one.customer_id - other.customer_id,
      ),
    selectedFilters: [
      ...hoursFilter(question),
      { label: 'Clientes', value: 'Vendas vinculadas a um cliente cadastrado; exclui consumidor não identificado' },
    ],
  })
}
