/*
 * Builds one table over the company's completed sales, narrowed by a range of days and by how each
 * sale was fulfilled. The kind asked for decides which fulfilment types count, what heads the
 * first column and into which row a sale falls. Sales are filtered first, then grouped, and the
 * summary is added up from the finished rows, so it agrees with the table beneath it.
 */
import { grouped } from '../../../common/grouped'
import type { ReportResult } from '../../../common/reports/result'
import { type CompanyRoutes, number, Refusal, text } from '../../ask'
import type { Json } from '../../state'

type Kind = { label: string; ways: string[]; nameOf: (sale: Json) => string }

/** Registers say neither who drove nor which table it was. */
const kinds: Record<string, Kind> = {
  operations: {
    label: 'Dia',
    ways: ['delivery', 'shipping', 'pickup', 'takeaway', 'table'],
    nameOf: sale => text(sale.businessDate),
  },
  drivers: { label: 'Entregador', ways: ['delivery', 'shipping'], nameOf: () => 'Sem entregador informado' },
  tables: { label: 'Mesa', ways: ['table'], nameOf: () => 'Todas as mesas' },
}

/** What an online shop asks about its orders. */
export const storefrontReportRoutes: CompanyRoutes = {
  'GET /api/storefront/reports': ({ company, query }): ReportResult => {
    const [type, from, to] = ['type', 'from', 'to'].map(name => text(query.get(name))) as [string, string, string]
    // Own keys only, so that a type such as "constructor" is refused instead of finding an
    // inherited property.
    const kind = Object.hasOwn(kinds, type) ? kinds[type]! : null
    if (!kind) throw new Refusal(422, 'Relatório do Delivery não reconhecido.')
    const sales = [...company.sales.values()].map(({ record }) => record)
    const found = sales.filter(({ businessDate, status, fulfillmentType }) => {
      const day = text(businessDate)
      // Both ends count. The days are compared as text, which is right only while all three share
      // one year-first form such as YYYY-MM-DD.
      return from <= day && day <= to && status === 'completed' && kind.ways.includes(text(fulfillmentType))
    })
    const rows = grouped(found, kind.nameOf).map(([name, some]) => ({
      name,
      orders: some.length,
      total: some.reduce((sum, sale) => sum + number(sale.total), 0),
    }))
    return {
      summary: [
        { label: 'Pedidos', value: rows.reduce((sum, { orders }) => sum + orders, 0) },
        { label: 'Total', value: rows.reduce((sum, { total }) => sum + total, 0), type: 'money' },
      ],
      columns: [
        { key: 'name', label: kind.label },
        { key: 'orders', label: 'Pedidos' },
        { key: 'total', label: 'Total', type: 'money' },
      ],
      rows,
      printable: true,
    }
  },
}
