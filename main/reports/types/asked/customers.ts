/*
 * Lists the customers with the purchases they made in the asked period and hours. The sales are
 * gathered by customer first, then the names are looked up for just those customers, and the rows
 * are sorted and handed on to be counted and completed. A customer without a matching sale doesn't
 * appear.
 */
import { roundCurrency } from '../../../../common/money'
import type { ReportResult } from '../../../../common/reports/result'
import { statement } from '../../../database/statements'
import { state } from '../../../frame/state'
import { boughtBy } from '../people/bought'
import { answerOf, askedSales, hoursFilter, type Question } from './question'

/** Who bought most. */
export function customersAsked(question: Question): ReportResult {
  // The hours are added to the query here; without this step the answer would cover whole days.
  const bought = boughtBy(question.scope, query => askedSales(question, query))
  // The ids travel as one JSON text, so their number never meets the limit on bound parameters.
  const names = new Map(
    statement<{ id: number; name: string }>(
      state.db,
      'SELECT id, name FROM customers WHERE id IN (SELECT value FROM json_each(?))',
    )
      .all(JSON.stringify([...bought.keys()]))
      .map(({ id, name }) => [id, name]),
  )
  // The name on record today goes before the one from the sale. Equal totals are ordered by
  // purchases, then by id, so the order stays the same from one call to the next.
  return answerOf({
    columns: [
      { key: 'name', label: 'Cliente' },
      { key: 'purchases', label: 'Compras', type: 'number' },
      { key: 'total', label: 'Total comprado', type: 'money' },
      { key: 'average', label: 'Ticket médio', type: 'money' },
      { key: 'last_sale', label: 'Última compra', type: 'date' },
    ],
    rows: [...bought]
      .map(([customer_id, { purchases, total, last_purchase, customer_name }]) => ({
        customer_id,
        name: names.get(customer_id) || customer_name || 'Cliente sem nome',
        purchases,
        total: roundCurrency(total),
        average: roundCurrency(total / purchases),
        last_sale: last_purchase,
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
