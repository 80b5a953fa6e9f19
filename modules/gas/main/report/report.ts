/*
 * Reckons the orders of a period into a summary, sums by driver and sums by way of paying. One
 * query gives the rows, and a single pass over them fills the summary, the drivers and what is
 * still pending by method. What was paid by method comes from a second query over the payments of
 * the sales. Both queries share the same condition and values, so they look at the same period and
 * driver.
 */
import { calendarDay } from '../../../../common/dates'
import { type Fields, idOf, textOf } from '../../../../common/fields'
import { statement } from '../../../../main/database/statements'
import { businessDate } from '../../../../main/frame/clock'
import { state } from '../../../../main/frame/state'
import type { DeliveryReport } from '../records'

type Row = DeliveryReport['rows'][number]

/**
 * The query asks for one row more than this, so 10000 orders pass and the 10001st shows that there
 * are too many without counting them all.
 */
const mostOrders = 10_000

const note =
  'Período pela criação do pedido (Brasília). Recebimentos são vinculados às vendas do caixa; valores pendentes não são faturamento. Cancelados são apresentados separadamente.'

/**
 * A date left out means today, so no dates at all give a report of one day. As text, YYYY-MM-DD
 * sorts by time, which is why from and until can be compared directly.
 */
export function periodOf({ start, end }: Fields): { start: string; end: string } {
  const today = businessDate()
  const [from, until] = [start, end].map(date => calendarDay(textOf(date) || today))
  if (!from || !until || from > until) throw new Error('Confira o período do relatório.')
  return { start: from, end: until }
}

/**
 * The first line decides by the day in Brasília, three hours behind UTC. The second compares the
 * bare column, as an index can serve, and is wide enough to lose nothing: 31 July ends there at
 * 03:00 UTC on 1 August, well before the bound of 2 August. Driver 0 stands for all. Queries that
 * use this must name the orders table o.
 */
const within = `date(o.created_at, '-3 hours') BETWEEN @start AND @end AND (@driver = 0 OR o.driver_id = @driver)
  AND o.created_at >= @start AND o.created_at < date(@end, '+2 days')`

/** The orders of a period with what they brought in, by driver and by way of paying. */
export function deliveryReport(input: Fields = {}): DeliveryReport {
  const period = periodOf(input)
  const asked = { ...period, driver: idOf(input.driverId) }
  const rows = statement<Row>(
    state.db,
    `SELECT o.id, o.status, o.payment_state, o.total_cents, o.fee_cents, o.created_at, o.delivered_at, o.paid_at,
       o.method_code, o.method_name, o.sale_id, o.driver_id, COALESCE(r.driver_name, '') AS driver_name,
       COALESCE(r.plate, '') AS plate
     FROM gas_orders522 o LEFT JOIN gas_routes522 r ON r.id = o.route_id WHERE ${within}
     ORDER BY o.id DESC LIMIT ${mostOrders + 1}`,
  ).all(asked)
  if (rows.length > mostOrders) throw new Error('Selecione um período menor para até 10 mil pedidos.')

  // Each status needs its zero here, since counting up a missing key would give NaN.
  const summary = {
    orders: rows.length,
    ...{ waiting: 0, in_transit: 0, delivered: 0, cancelled: 0 },
    ...{ orderedCents: 0, paidCents: 0, pendingCents: 0, cancelledCents: 0, feesCents: 0 },
  }
  const drivers = new Map<number, DeliveryReport['byDriver'][number]>()
  const methods = new Map<string, DeliveryReport['byPayment'][number]>()
  for (const row of rows) {
    summary[row.status]++
    // Counted by number and by value, then left out of all sums that follow, also those by driver
    // and by method.
    if (row.status === 'cancelled') {
      summary.cancelledCents += row.total_cents
      continue
    }
    const sum = row.payment_state === 'paid' ? 'paidCents' : 'pendingCents'
    summary.orderedCents += row.total_cents
    summary.feesCents += row.fee_cents
    summary[sum] += row.total_cents
    const driver = driverOf(drivers, row)
    driver.orders++
    driver[sum] += row.total_cents
    if (row.status === 'in_transit') driver.inTransit++
    if (row.status === 'delivered') driver.delivered++
    // Pending money goes under the method that the order names. Paid money is not added here, or
    // it would count twice with receivedBy.
    if (sum === 'pendingCents') methodOf(methods, row.method_code, row.method_name).pendingCents += row.total_cents
  }
  // An order of 11500 paid with 5000 in cash and 6500 by debit adds to two methods. A paid order
  // without a payment on record counts with its own total and method.
  for (const { code, name, cents } of receivedBy(asked)) methodOf(methods, code, name).paidCents += cents
  return { ...period, summary, byDriver: [...drivers.values()], byPayment: [...methods.values()], rows, note }
}

/**
 * Gives the entry that is kept in the map, so the caller's additions stay in it. The rows come
 * latest first, so a driver renamed within the period goes by the name on the latest route.
 */
function driverOf(known: Map<number, DeliveryReport['byDriver'][number]>, { driver_id, driver_name }: Row) {
  const id = driver_id ?? 0
  const empty = { orders: 0, inTransit: 0, delivered: 0, paidCents: 0, pendingCents: 0 }
  const driver = known.get(id) ?? { id, name: driver_name || 'Sem entregador', ...empty }
  known.set(id, driver)
  return driver
}

function methodOf(known: Map<string, DeliveryReport['byPayment'][number]>, code: string, name: string) {
  const method = known.get(code) ?? { code, name, paidCents: 0, pendingCents: 0 }
  known.set(code, method)
  return method
}

/** What came in, by the payments of the sales: one that was paid in two ways counts for both. */
const receivedBy = (asked: Fields) =>
  statement<{ code: string; name: string; cents: number }>(
    state.db,
    `SELECT code, MAX(name) AS name, SUM(cents) AS cents FROM (
       SELECT COALESCE(p.method_code, o.method_code) AS code, COALESCE(p.method_name, o.method_name) AS name,
         iif(p.id IS NULL, o.total_cents, CAST(ROUND(p.amount * 100) AS INTEGER)) AS cents
       FROM gas_orders522 o
         LEFT JOIN sale_payments p ON p.sale_id = o.sale_id AND COALESCE(p.status, '') <> 'cancelled'
       WHERE o.status <> 'cancelled' AND o.payment_state = 'paid' AND ${within})
     GROUP BY code ORDER BY MIN(code)`,
  ).all(asked)
