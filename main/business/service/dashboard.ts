/*
 * Reads everything the service screens show and returns it as one object: lists, a few statistics
 * and the current data revision. The lists are queried first, because most statistics are counted
 * from those same rows instead of by queries of their own. Only the open receivable sum has a
 * separate aggregate query. Nothing is written here, so it can be called again after any change to
 * get the new state.
 */
import { roundCurrency } from '../../../common/money'
import { decorateProductRows } from '../../catalog/decorate'
import type { ProductRow } from '../../catalog/product-rows'
import type { customerPets } from '../../database/schema/pets'
import type {
  restaurantTables,
  serviceAppointments,
  serviceContracts,
  serviceMembershipPlans,
  serviceWorkOrders,
} from '../../database/schema/service'
import type { RowOf } from '../../database/schema/table'
import { statement } from '../../database/statements'
import { businessDate } from '../../frame/clock'
import { getSetting } from '../../frame/settings'
import { state } from '../../frame/state'
import { requireOperator } from '../../team/operator'
import { activeBusinessProfile } from '../profile'

/**
 * Names fetched through a LEFT JOIN can be null, because the row stays in the list even when the
 * linked customer, product or vendor isn't found.
 */
type Named<Row, Names extends string> = Row & Record<Names, string | null>
type Contact = { id: number; name: string; phone: string | null; whatsapp: string | null; email: string | null }
type Table = RowOf<typeof restaurantTables> & { items_total: number; item_count: number }

/**
 * Looks up state.db at each call instead of keeping a handle. Row is only the caller's claim about
 * the columns; nothing checks it against the SQL, so query and type have to be changed together.
 */
const all = <Row>(sql: string, ...values: unknown[]): Row[] => statement<Row>(state.db, sql).all(...values)

export const activeMembershipPlans = () =>
  all<RowOf<typeof serviceMembershipPlans>>(
    'SELECT * FROM service_membership_plans WHERE active = 1 ORDER BY sort_order, pdv_fold(name)',
  )

/** A shop that serves by appointment, contract or table, in one record. */
export function serviceDashboard() {
  requireOperator()
  // Read once, so the appointment query and the count of today's appointments work with the same
  // day.
  const today = businessDate()
  // The first ten characters of start_at are compared as text with today, which needs dates
  // written year first. Past days drop out, and the ascending order makes the limit keep the 200
  // soonest.
  const appointments = all<
    Named<RowOf<typeof serviceAppointments>, 'customer_name' | 'service_name' | 'professional_name'>
  >(
    `SELECT a.*, c.name AS customer_name, p.name AS service_name, v.name AS professional_name
     FROM service_appointments a LEFT JOIN customers c ON c.id = a.customer_id
     LEFT JOIN products p ON p.id = a.service_id LEFT JOIN vendors v ON v.id = a.professional_id
     WHERE substr(a.start_at, 1, 10) >= ? ORDER BY a.start_at LIMIT 200`,
    today,
  )
  // The highest ids come first, so the limit keeps the 200 latest contracts, whatever their
  // status.
  const contracts = all<Named<RowOf<typeof serviceContracts>, 'customer_name' | 'customer_document'>>(
    `SELECT s.*, c.name AS customer_name, c.document AS customer_document
     FROM service_contracts s LEFT JOIN customers c ON c.id = s.customer_id ORDER BY s.id DESC LIMIT 200`,
  )
  const workOrders = all<Named<RowOf<typeof serviceWorkOrders>, 'customer_name' | 'professional_name'>>(
    `SELECT w.*, c.name AS customer_name, v.name AS professional_name
     FROM service_work_orders w LEFT JOIN customers c ON c.id = w.customer_id
     LEFT JOIN vendors v ON v.id = w.professional_id ORDER BY w.id DESC LIMIT 200`,
  )
  const contact = 'id, name, phone, whatsapp, email'
  const customers = all<Contact>(`SELECT ${contact} FROM customers ORDER BY pdv_fold(name) LIMIT 1000`)
  // The 'open' condition belongs in the join: in the WHERE clause it would remove tables without
  // open items, which now appear with sums of 0. The total shown is the larger of the stored total
  // and the item sum, so 40 stored with 55 in items shows 55.
  const restaurantTables = all<Table>(
    `SELECT t.*, COALESCE(SUM(i.total), 0) AS items_total, COUNT(i.id) AS item_count
     FROM restaurant_tables t LEFT JOIN restaurant_table_items i ON i.table_id = t.id AND i.status = 'open'
     WHERE t.active = 1 GROUP BY t.id ORDER BY t.sort_order, t.name`,
  ).map(table => ({ ...table, total: Math.max(table.total, table.items_total) }))
  // Adds what is still unpaid: an account of 100 with 30 paid counts as 70. A deleted_at of null
  // or empty text both mean not deleted, and COALESCE turns the null sum of no matching rows into
  // 0.
  const [{ receivable } = { receivable: 0 }] = all<{ receivable: number }>(
    `SELECT COALESCE(SUM(amount - paid_amount), 0) AS receivable FROM accounts
     WHERE type = 'receivable' AND status = 'open' AND COALESCE(deleted_at, '') = ''`,
  )

  // The counts describe the rows loaded above, so a changed LIMIT or filter in those queries
  // changes the statistics too.
  return {
    profile: activeBusinessProfile(),
    stats: {
      todayAppointments: appointments.filter(row => row.start_at.startsWith(today) && row.status !== 'cancelled')
        .length,
      customers: customers.length,
      activeContracts: contracts.filter(({ status }) => status === 'active').length,
      inExecution: workOrders.filter(({ status }) => status === 'in_progress').length,
      receivable: roundCurrency(receivable),
      availableTables: restaurantTables.filter(({ status }) => status === 'available').length,
      occupiedTables: restaurantTables.filter(({ status }) => status === 'occupied').length,
    },
    appointments,
    services: decorateProductRows(
      all<ProductRow>(
        `SELECT * FROM products WHERE active = 1 AND product_type = 'service' AND COALESCE(deleted_at, '') = ''
         ORDER BY favorite DESC, natural_sort_key LIMIT 300`,
      ),
    ),
    contracts,
    workOrders,
    pets: all<RowOf<typeof customerPets> & { customer_name: string | null }>(
      `SELECT p.*, c.name AS customer_name FROM customer_pets p LEFT JOIN customers c ON c.id = p.customer_id
       WHERE p.active = 1 ORDER BY pdv_fold(p.name)`,
    ),
    customers,
    professionals: all<Contact>(`SELECT ${contact} FROM vendors WHERE active = 1 ORDER BY pdv_fold(name)`),
    restaurantTables,
    membershipPlans: activeMembershipPlans(),
    revision: getSetting('data_revision'),
  }
}
