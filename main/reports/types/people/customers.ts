/*
 * Ranks active customers by what they bought in the period. The sales give the purchases by
 * customer id, the customer table decides who is listed; names and contact data are read last, for
 * the shown rows alone. Purchases of customers who aren't active reach neither the rows nor the
 * sums.
 */
import { roundCurrency } from '../../../../common/money'
import type { ReportScope } from '../../../../common/reports/request'
import type { ReportResult } from '../../../../common/reports/result'
import { statement } from '../../../database/statements'
import { state } from '../../../frame/state'
import { isNarrowed } from '../../reading/scope'
import { money, shownOf, sumOf } from '../figures'
import { boughtBy } from './bought'

const mostRows = 500

type Customer = { id: number; name: string; document: string | null; phone: string | null; credit_limit: number }

/** What each customer bought. Asked for certain people, shifts or registers, only who bought there. */
export function customersReport(scope: ReportScope): ReportResult {
  const bought = boughtBy(scope)
  // The order by name survives among equal totals, as the sort below is stable; so those who
  // bought nothing stand in alphabetical order.
  const customers = statement<Pick<Customer, 'id'>>(
    state.db,
    'SELECT id FROM customers WHERE active = 1 ORDER BY pdv_fold(name), id',
  )
    .all()
    .map(({ id }) => {
      const { purchases = 0, total = 0, last_purchase = null } = bought.get(id) ?? {}
      return { id, purchases, total, last_purchase }
    })
    .filter(({ purchases }) => purchases > 0 || !isNarrowed(scope))
    .sort((one, other) => other.total - one.total)
  // Summed before the cut to 500, so that the figures cover everybody counted.
  const purchases = sumOf(customers, 'purchases')
  const total = sumOf(customers, 'total')
  const shown = customers.slice(0, mostRows)
  const records = recordsOf(shown.map(({ id }) => id))
  // With no customers the `&&` gives 0 instead of dividing by it.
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

/**
 * The rows come back in no set order, which doesn't matter since they are looked up by id.
 */
const recordsOf = (ids: readonly number[]): Map<number, Customer> =>
  new Map(
    statement<Customer>(
      state.db,
      'SELECT id, name, document, phone, credit_limit FROM customers WHERE id IN (SELECT value FROM json_each(?))',
    )
      .all(JSON.stringify(ids))
      .map(customer => [customer.id, customer]),
  )
