/*
 * Uploads to the online store what each customer with a phone owes, in chunks, and only from the
 * Host. Two comparisons spare needless uploads within six hours: a cheap one of counts and latest
 * changes, held in memory, and a hash of the finished statements, held in the settings. Both are
 * renewed only after the last chunk got through, so a broken upload is repeated whole.
 */
import { createHash, randomUUID } from 'node:crypto'
import { isWithin } from '../../../common/dates'
import { deviceRoleState } from '../../computer/role'
import { creditStatusRefresh } from '../../credit/status-refresh'
import { type CustomerStatement, customerStatement } from '../../credit/summary/statement'
import type { Db } from '../../database/connection'
import { statement } from '../../database/statements'
import { businessDate } from '../../frame/clock'
import { createCompanyGate } from '../../frame/company-gate'
import { deviceFingerprint, getSetting, setSettings } from '../../frame/settings'
import { state } from '../../frame/state'
import { assertTenantRequestContext, type TenantRequestContext, tenantRequestContext } from '../../frame/tenant-context'
import { inTurns, withCheck } from '../../frame/turns'
import { serverRequest } from '../../server/request'
import { storefrontOnlineReady } from '../provisioning'

export type StatementUpload = { skipped: true } | { unchanged: true } | { ok: true; count: number }

const againAfterMs = 6 * 3_600_000
const chunk = 50

const oneAtATime = createCompanyGate()

/** Lets customers see in the store what they owe. */
export async function sendStatements(): Promise<StatementUpload> {
  if (deviceRoleState().role !== 'host' || !storefrontOnlineReady()) return { skipped: true }
  const company = tenantRequestContext()
  return oneAtATime(() => send(company))
}

/** What each company's statements were made of when the store last got them, or had them already. */
const known = new WeakMap<Db, string>()

/** Differs after a change of any debt or customer, and on another day: a debt may have fallen due. */
const madeOf = (): string =>
  businessDate() +
  statement<string>(
    state.db,
    // Count and latest apart: an index knows each at once, and both together only by reading all of it.
    `SELECT concat_ws('|', (SELECT count(*) FROM credit_sales), (SELECT max(updated_at) FROM credit_sales),
       (SELECT count(*) FROM credit_payments), (SELECT max(id) FROM credit_payments),
       (SELECT count(*) FROM customers), (SELECT max(updated_at) FROM customers))`,
  )
    .pluck()
    .get()

async function send(company: TenantRequestContext): Promise<StatementUpload> {
  const { db } = state
  const isRecent = isWithin(Number(getSetting('catalog_statement429_at')), againAfterMs)
  // After a restart nothing is held in memory, so the statements are made once more and the stored
  // hash decides.
  if (isRecent && known.get(db) === madeOf()) return { unchanged: true }
  const check = () => assertTenantRequestContext(company)
  const { statements, hash, sources } = await inTurns(withCheck(allStatements(), check))
  check()
  if (isRecent && hash === getSetting('catalog_statement429_hash')) {
    // Something was touched without altering any statement. Remembering the new sources lets the
    // next call stop at the cheap comparison.
    known.set(db, sources)
    return { unchanged: true }
  }
  const run = randomUUID()
  // The first pass happens even without statements: an empty chunk marked complete still tells the
  // store that there are none. With 120, the passes start at 0, 50 and 100, and the last is
  // complete because 150 reaches past 120.
  for (let from = 0; from === 0 || from < statements.length; from += chunk) {
    const rows = statements.slice(from, from + chunk)
    const complete = from + chunk >= statements.length
    await serverRequest('/api/storefront/customer-statements429', {
      ...{ method: 'POST', body: { fingerprint: deviceFingerprint(), run, rows, complete } },
      ...{ timeout: 20_000, retries: 0 },
    })
    // The company may have changed during the request, and the settings written below belong to
    // whichever is open.
    check()
  }
  known.set(db, sources)
  setSettings({ catalog_statement429_hash: hash, catalog_statement429_at: String(Date.now()) })
  return { ok: true, count: statements.length }
}

type Customer = Parameters<typeof customerStatement>[0]

type Made = { statements: CustomerStatement[]; hash: string; sources: string }

function* allStatements(): Generator<void, Made> {
  creditStatusRefresh()
  yield
  // Taken after the refresh, so that what it changes is counted, and before the customers are
  // read: a change made between two turns then differs from this value and isn't overlooked next
  // time.
  const sources = madeOf()
  const statements: CustomerStatement[] = []
  // Piece by piece this hashes the same text as the JSON of the whole list, without ever building
  // that text at once.
  const hash = createHash('sha256').update('[')
  for (let after = 0; ; ) {
    const customers = statement<Customer>(
      state.db,
      'SELECT id, phone, whatsapp, active, deleted_at FROM customers WHERE id > ? ORDER BY id LIMIT 500',
    ).all(after)
    if (!customers.length) return { statements, hash: hash.update(']').digest('hex'), sources }
    for (const customer of customers) {
      const made = customerStatement(customer)
      if (!made.phone) continue
      hash.update((statements.length ? ',' : '') + JSON.stringify(made))
      statements.push(made)
      yield
    }
    // Going on from the last id, not from an offset, keeps customers from being skipped or
    // repeated when rows change between turns.
    after = customers.at(-1)!.id
    yield
  }
}
