/*
 * Answers one GET route with a report over the company's completed sales. The asked type picks a
 * kind, which decides the fulfilment ways that count and the name under which a sale is filed. The
 * sales are folded into one row per name, and the summary is added up from those same rows.
 */
import type { ReportResult } from '../../common/reports/result'
import { type CompanyRoutes, number, Refusal, text } from '../ask'
import type { Json } from '../state'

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
    // Only the record's own keys count: a type of "constructor" ends in the 422 instead of picking
    // something inherited from the prototype.
    const kind = Object.hasOwn(kinds, type) ? kinds[type]! : null
    if (!kind) throw new Refusal(422, 'Relatório do Delivery não reconhecido.')
    const groups = new Map<string, { name: string; orders: number; total: number }>()
    for (const { record: sale } of company.sales.values()) {
      const day = text(sale.businessDate)
      // Both ends are included. Days are compared as text, which follows the calendar only while
      // all are written alike with the year first, as 2024-05-09 before 2024-05-10.
      if (day < from || day > to || sale.status !== 'completed' || !kind.ways.includes(text(sale.fulfillmentType)))
        continue
      const name = kind.nameOf(sale)
      const { orders, total } = groups.get(name) ?? { orders: 0, total: 0 }
      // Sales of 10 and 15 under one name leave 2 orders and a total of 25. Rows keep the order in
      // which their names first turned up.
      groups.set(name, { name, orders: orders + 1, total: total + number(sale.total) })
    }
    const rows = [...groups.values()]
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
