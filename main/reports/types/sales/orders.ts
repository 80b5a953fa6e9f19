/*
 * Lists the orders of a period in any status, together with the tables still open, and counts them
 * by status and channel. The listed sales and the counts share one condition, but only the list is
 * limited, so the summary stays complete for long periods. Open tables live apart from the sales;
 * they are shaped into the same kind of row, join the counts where they belong and are merged into
 * the list by time. They drop out when one operator, shift or register is asked for.
 */
import type { OrderChannelCode } from '../../../../common/reports/dashboard'
import { paidAtOnce } from '../../../../common/reports/holds'
import type { ReportScope } from '../../../../common/reports/request'
import type { ReportResult } from '../../../../common/reports/result'
import { statement } from '../../../database/statements'
import { businessDate } from '../../../frame/clock'
import { state } from '../../../frame/state'
import { reportDb } from '../../../returns/report-db'
import { cancelledOrder, inProductionSql, isOrderSql, openTableSql, orderChannelSql, orderChannels } from '../../orders'
import { saleScope, saleSql } from '../../reading/scope'
import { shiftLabel } from '../../shift-texts'
import { fromSales } from '../counted-sales'
import { money, notNarrowed, shownOf, sumOf } from '../figures'

const mostSales = 1000

/**
 * The id is a number for a sale and text for an open table. Shift and register are optional
 * because a table has neither yet.
 */
type Order = {
  id: number | string
  number: string
  customer_name: string | null
  operator_name: string | null
  status: string
  total: number
  created_at: string
  business_date: string
  work_shift?: string
  cash_device?: string
  item_count: number
  channel_code: OrderChannelCode
}

/**
 * Keys are in lower case, and a status is lowered before it is looked up; one not found reads as
 * in progress. The returned entry stands after the spread so that its own label wins should
 * cancelledOrder hold that status as well.
 */
const statusLabels: Record<string, string> = {
  completed: 'Concluído',
  credit_receivable: 'Fiado / não recebido',
  ready: 'Pronto',
  preparing: 'Em preparo',
  ...Object.fromEntries(cancelledOrder.map(status => [status, 'Cancelado'])),
  returned: 'Devolvido',
}

/** Every order of the period, whatever became of it, and the tables at which people sit. */
export function ordersReport(scope: ReportScope): ReportResult {
  const { where, values } = saleScope(scope)
  // Used by both queries below, so the list and the counts cannot drift apart. Both ends of the
  // period are included.
  const ofPeriod = `${fromSales} WHERE ${isOrderSql} AND ${saleSql.day} BETWEEN @start AND @end AND ${where}`
  // Items are counted in a subquery, as a join to sale_items would repeat the sale for each line
  // and use up the limit.
  const sales = statement<Order & { work_shift: string; cash_device: string }>(
    reportDb(),
    `SELECT s.id, s.number, s.customer_name, s.operator_name, s.status, s.total, s.created_at,
       ${saleSql.day} AS business_date, ${saleSql.shift} AS work_shift, COALESCE(cs.device_fingerprint, '') AS cash_device,
       (SELECT COUNT(*) FROM sale_items i WHERE i.sale_id = s.id) AS item_count, ${orderChannelSql} AS channel_code
     ${ofPeriod} ORDER BY s.id DESC LIMIT ${mostSales}`,
  ).all(values)
  const rows = sales.map(sale => ({
    ...sale,
    source: 'sale',
    status_label: statusLabels[sale.status.toLowerCase()] ?? 'Em andamento',
    channel_label: orderChannels[sale.channel_code],
    work_shift_label: shiftLabel(sale.work_shift),
    cash_label: cashLabel(sale.cash_device),
  }))
  // One person, shift or register was asked for: a table belongs to none yet.
  const tables = scope.operatorId || scope.workShift || scope.cashDevice ? [] : openTables(values)

  type Group = { status: string; channel: OrderChannelCode; count: number; total: number }
  // One row for each pair of status and channel, over all orders and not just the listed ones.
  // Every sales count of the summary is a sum over some of these rows.
  const groups = statement<Group>(
    reportDb(),
    `SELECT LOWER(s.status) AS status, ${orderChannelSql} AS channel, COUNT(*) AS count, SUM(s.total) AS total
     ${ofPeriod} GROUP BY 1, 2`,
  ).all(values)
  const countOf = (some: (group: Group) => boolean) => sumOf(groups.filter(some), 'count')
  const recorded = sumOf(groups, 'count')
  const completed = countOf(({ status }) => status === 'completed')
  // Only completed orders bring money here, and the average ticket divides this same total by
  // their count.
  const completedTotal = sumOf(
    groups.filter(({ status }) => status === 'completed'),
    'total',
  )
  const returned = countOf(({ status }) => status === 'returned')
  const cancelled = countOf(({ status }) => cancelledOrder.includes(status))
  // This counts preparation tickets, not sales, so it is no part of the other counts and need not
  // agree with them.
  const inProduction = statement<{ count: number }>(
    state.db,
    `SELECT COUNT(*) AS count FROM preparation_tickets WHERE ${inProductionSql}`,
  ).get(values)!.count
  const cameBy = (channel: OrderChannelCode) => countOf(group => group.channel === channel)
  // Open tables count as orders in progress and as table service. With 40 recorded, 3 tables, 30
  // completed and 5 cancelled, 40 + 3 - 30 - 5 leaves 8 in progress. The hint on returned orders
  // appears only when there are some, since spreading 0 adds nothing, and the average ticket is 0
  // when nothing was completed.
  return {
    summary: [
      {
        label: 'Pedidos no período',
        value: recorded + tables.length,
        hint: `${recorded} registrado(s) • ${tables.length} atendimento(s) aberto(s)`,
      },
      { label: 'Concluídos', value: completed },
      { label: 'Em andamento', value: recorded + tables.length - completed - cancelled },
      { label: 'Cancelados', value: cancelled, ...(returned && { hint: `${returned} devolvido(s) por inteiro` }) },
      { label: 'Em produção agora', value: inProduction },
      money('Total concluído', completedTotal, paidAtOnce),
      money('Ticket médio', completed && completedTotal / completed),
      { label: 'Balcão / PDV', value: cameBy('counter') },
      { label: 'Mesas / comandas', value: cameBy('table') + tables.length },
      { label: 'Retirada / viagem', value: cameBy('pickup') },
      { label: 'Entregas', value: cameBy('delivery') },
      { label: 'Online', value: cameBy('online') },
    ],
    columns: [
      { key: 'number', label: 'Pedido' },
      { key: 'created_at', label: 'Data / hora', type: 'date' },
      { key: 'status_label', label: 'Status' },
      { key: 'channel_label', label: 'Origem / atendimento' },
      { key: 'customer_name', label: 'Cliente' },
      { key: 'operator_name', label: 'Operador' },
      { key: 'work_shift_label', label: 'Turno' },
      { key: 'cash_label', label: 'Caixa' },
      { key: 'item_count', label: 'Itens' },
      { key: 'total', label: 'Total', type: 'money' },
    ],
    rows: [...rows, ...tables].sort(newestFirst),
    selectedFilters: [
      ...(tables.length ? notNarrowed(scope, 'Mesas abertas') : []),
      ...shownOf(sales.length, recorded, 'pedidos'),
    ],
    printable: true,
  }
}

/**
 * Compares the times as text, so sales and tables must write them alike. Equal times give 0 and
 * keep the order of the joined list, sales before tables. A table without an opening time has an
 * empty text and goes last.
 */
const newestFirst = (one: Order, other: Order) =>
  Number(one.created_at < other.created_at) - Number(one.created_at > other.created_at)

/** The end of the id of the drawer's computer. */
function cashLabel(device: string): string {
  // Only letters and digits count: "ab-12cd34ef" becomes "Caixa CD34EF". A code shorter than six
  // is shown whole, and one with nothing left is the local register.
  const code = device.replace(/[^a-z0-9]/gi, '')
  return code ? `Caixa ${code.slice(-6).toUpperCase()}` : 'Caixa local'
}

function openTables(period: { from: string; until: string }) {
  type Table = Omit<Order, 'business_date' | 'status' | 'channel_code'> & { name: string }
  // A table is called by its code, else its name, else "Mesa" and its id. Its item count takes
  // only items still open.
  const tables = statement<Table>(
    state.db,
    `SELECT id, COALESCE(NULLIF(code, ''), NULLIF(name, ''), 'Mesa ' || id) AS number,
       COALESCE(customer_name, '') AS customer_name, COALESCE(NULLIF(waiter_name, ''), 'Atendimento') AS operator_name,
       (SELECT COUNT(*) FROM restaurant_table_items WHERE table_id = restaurant_tables.id AND status = 'open')
         AS item_count, total, COALESCE(opened_at, '') AS created_at
     FROM restaurant_tables WHERE ${openTableSql} ORDER BY created_at DESC, id DESC`,
  ).all(period)
  // The prefix keeps table 7 from sharing an id with sale 7 in the merged list. An empty opening
  // time stays empty instead of being turned into a business date.
  return tables.map(table => ({
    ...table,
    id: `table-${table.id}`,
    business_date: table.created_at && businessDate(table.created_at),
    source: 'open_table',
    status: 'in_progress',
    status_label: 'Em atendimento',
    channel_code: 'table' as const,
    channel_label: orderChannels.table,
    work_shift_label: 'Em aberto',
    cash_label: 'Comanda aberta',
  }))
}
