import { type CompanyRoutes, number, records, text } from '../../ask'
import type { Company, Json } from '../../state'
import { nextMoment, storeOf } from './store'

/** Who registered at the shop's site, in the order in which they last changed something about themselves. */
const storeCustomersOf = (company: Company): Json[] => (storeOf(company).customers ??= [])

/** Somebody registers, or is known by the number and changes something. */
export function registerCustomer(company: Company, { phone, ...about }: Json): Json {
  const customers = storeCustomersOf(company)
  const known = customers.find(customer => customer.phone === phone)
  if (known && Object.entries(about).every(([field, value]) => known[field] === value)) return known
  const customer = { id: customers.length + 1, phone, ...known, ...about, updated_at: nextMoment(company) }
  if (known) customers.splice(customers.indexOf(known), 1)
  customers.push(customer)
  return customer
}

export const storeCustomerRoutes: CompanyRoutes = {
  'GET /api/storefront/customers': ({ company, query }) => {
    const [since, after] = [text(query.get('since')), text(query.get('afterUpdatedAt'))]
    const found = storeCustomersOf(company).filter(({ updated_at }) =>
      after ? text(updated_at) > after : text(updated_at) >= since,
    )
    const rows = found.slice(0, number(query.get('limit')) || 500)
    const last = rows.at(-1)
    const hasMore = rows.length < found.length
    return { ok: true, rows, hasMore, nextCursor: hasMore && last ? { updatedAt: last.updated_at, id: last.id } : null }
  },
  /** What everybody owes comes in pieces, and counts once the last one is there. */
  'POST /api/storefront/customer-statements429': ({ company, body }) => {
    const store = storeOf(company)
    const run = text(body.run)
    const before = store.statementsComing?.run === run ? store.statementsComing.rows : []
    store.statementsComing = { run, rows: [...before, ...records(body.rows)] }
    if (body.complete) store.statements = store.statementsComing.rows
    return { ok: true }
  },
}
