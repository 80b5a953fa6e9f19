import { roundCurrency } from '../../../../common/money'
import type { ReportScope } from '../../../../common/reports/request'
import type { ReportResult } from '../../../../common/reports/result'
import { statement } from '../../../database/statements'
import { state } from '../../../frame/state'
import { isNarrowed } from '../../reading/scope'
import { money, shownOf, sumOf } from '../figures'
import { eachSale } from '../net-sales'

const mostRows = 500

type Customer = { id: number; name: string; document: string | null; phone: string | null; credit_limit: number }
type Bought = { purchases: number; total: number; last_purchase: string | null }
const nothing: Bought = { purchases: 0, total: 0, last_purchase: null }

/** What each customer bought. Asked for certain people, shifts or registers, only who bought there. */
export function customersReport(scope: ReportScope): ReportResult {
  const bought = boughtBy(scope)
  const customers = statement<Pick<Customer, 'id'>>(
    state.db,
    'SELECT id FROM customers WHERE active = 1 ORDER BY name, id',
  )
    .all()
    .map(({ id }) => ({ id, ...(bought.get(id) ?? nothing) }))
    .filter(({ purchases }) => purchases > 0 || !isNarrowed(scope))
    .sort((one, other) => other.total - one.total)
  const purchases = sumOf(customers, 'purchases')
  const total = sumOf(customers, 'total')
  const shown = customers.slice(0, mostRows)
  const records = recordsOf(shown.map(({ id }) => id))
  return {
    summary: [
      { label: 'Clientes ativos', value: customers.length },
      { label: 'Compras no período', value: purchases },
      money('Total comprado', total),
      money('Ticket por cliente', customers.length && total / customers.length),
    ],
    columns: [
      { key: 'name', label: 'Cliente' },
      { key: 'document', label: 'CPF/CNPJ' },
      { key: 'phone', label: 'Telefone' },
      { key: 'purchases', label: 'Compras' },
      { key: 'total', label: 'Total', type: 'money' },
      { key: 'last_purchase', label: 'Última compra', type: 'date' },
    ],
    rows: shown.map(customer => ({ ...records.get(customer.id), ...customer, total: roundCurrency(customer.total) })),
    selectedFilters: shownOf(mostRows, customers.length, 'clientes'),
  }
}

const recordsOf = (ids: readonly number[]): Map<number, Customer> =>
  new Map(
    statement<Customer>(
      state.db,
      'SELECT id, name, document, phone, credit_limit FROM customers WHERE id IN (SELECT value FROM json_each(?))',
    )
      .all(JSON.stringify(ids))
      .map(customer => [customer.id, customer]),
  )

function boughtBy(scope: ReportScope): Map<number, Bought> {
  const buyers = new Map<number, Bought>()
  const take = (id: number, total: number, at: string) => {
    const { purchases, total: before, last_purchase } = buyers.get(id) ?? nothing
    const latest = last_purchase && last_purchase > at ? last_purchase : at
    buyers.set(id, { purchases: purchases + 1, total: before + total, last_purchase: latest })
  }
  eachSale(scope, { columns: 's.customer_id, s.total, s.created_at', where: 's.customer_id > 0' }, take)
  return buyers
}
