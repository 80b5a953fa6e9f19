/*
 * Fetches from the cloud whoever registered at the online store since the last run and makes them
 * customers of this shop. A run goes page by page: unusable and forgotten rows are dropped, the
 * rest are merged one at a time, and the time to continue from is stored only after the last page.
 * The company is noted at the start and checked again along the way, so that a run never goes on
 * in another company's database. Statements of what customers owe are sent afterwards, without
 * holding up the answer.
 */
import { isWithin } from '../../../common/dates'
import { type Fields, listOf, textOf } from '../../../common/fields'
import { isRecord } from '../../../common/json'
import { scheduleOperationalSync } from '../../changes/schedule'
import { deviceRoleState } from '../../computer/role'
import type { Db } from '../../database/connection'
import { createCompanyGate } from '../../frame/company-gate'
import { bumpDataRevision } from '../../frame/data-revision'
import { messageOf } from '../../frame/failure'
import { appendRuntimeLog } from '../../frame/runtime-log'
import { getSetting, setSetting } from '../../frame/settings'
import { state } from '../../frame/state'
import {
  assertTenantRequestContext,
  type TenantRequestContext,
  tenantContextChanged,
  tenantRequestContext,
} from '../../frame/tenant-context'
import { inTurns, withCheck } from '../../frame/turns'
import { isAhead } from '../../server/ahead'
import { serverRequest } from '../../server/request'
import { ShopCustomers } from './match'
import { isForgotten, isLinked, isUsable, mergeCustomer } from './merge'
import { sendStatements } from './statements'

type Imported = { count: number; created: number; linked: number }

export type CustomerImport = ({ ok: true; syncedAt: string; skipped?: true } & Imported) | { ok: false; error: string }

const oneAtATime = createCompanyGate()

/** Makes those who registered at the online store known here, each once. They reach the other computers from the Host. */
export async function importStorefrontCustomers(): Promise<CustomerImport> {
  const syncedAt = getSetting('storefront_customer_sync_at')
  if (deviceRoleState().role === 'terminal')
    return { ok: true, skipped: true, count: 0, created: 0, linked: 0, syncedAt }
  const company = tenantRequestContext()
  try {
    return await oneAtATime(() => importAll(company, syncedAt))
  } catch (error) {
    return { ok: false, error: messageOf(error) }
  }
}

const roundMs = 60_000
/**
 * Kept per database, so that one company's round doesn't delay another's, and an entry goes away
 * with its connection.
 */
const lastRounds = new WeakMap<Db, number>()

/** The same for whoever looks after the orders every few seconds. */
export function keepStorefrontCustomers(): void {
  const { db } = state
  if (isWithin(lastRounds.get(db) ?? 0, roundMs)) return
  // Noted before the run starts, so a failing import also waits out the minute.
  lastRounds.set(db, Date.now())
  void importStorefrontCustomers()
}

async function importAll(company: TenantRequestContext, since: string): Promise<CustomerImport> {
  // `changed` stays out of the answer: it only decides whether screens and other computers need to
  // hear of the run.
  const imported = { count: 0, created: 0, linked: 0, changed: 0 }
  let people: ShopCustomers | null = null
  let syncedAt = since
  let cursor: Fields | null = null
  do {
    const page = await askForPage(since, cursor)
    const rows = listOf(page.rows)
    const usable = rows.filter(row => isUsable(row) && !isForgotten(row, since))
    const check = () => assertTenantRequestContext(company)
    // The shop's whole customer list is read only once somebody without a link turns up, and then
    // serves the remaining pages too.
    if (!people && !usable.every(isLinked)) people = await inTurns(withCheck(ShopCustomers.read(), check))
    await inTurns(withCheck(merge(usable, people, imported), check))
    // Takes the last time on the page that isn't ahead, from dropped rows as well: of 10:00, 11:00
    // and a time in 2999, 11:00 is kept.
    syncedAt = rows.map(row => textOf(row.updated_at)).findLast(time => time && !isAhead(time)) ?? syncedAt
    const next: Fields | null = page.hasMore && isRecord(page.nextCursor) ? page.nextCursor : null
    // A page that leads to itself would be read for ever.
    cursor = JSON.stringify(next) === JSON.stringify(cursor) ? null : next
  } while (cursor)
  assertTenantRequestContext(company)

  // A run that broke off earlier leaves the old mark, so the next one asks for the same people
  // again and finds those already done by their links.
  setSetting('storefront_customer_sync_at', syncedAt)
  const { changed, ...counts } = imported
  if (changed) {
    bumpDataRevision('customer')
    scheduleOperationalSync('do cadastro de cliente')
  }
  sendStatements().catch(error => {
    if (!tenantContextChanged(company)) appendRuntimeLog(`Extrato do catálogo: ${messageOf(error)}`)
  })
  return { ok: true, ...counts, syncedAt }
}

function askForPage(since: string, cursor: Fields | null) {
  // `since` stays the same for all pages of a run; only the cursor moves on.
  const query = new URLSearchParams({
    limit: '500',
    ...(since && { since }),
    ...(cursor && { afterUpdatedAt: textOf(cursor.updatedAt), afterId: textOf(cursor.id) }),
  })
  return serverRequest(`/api/storefront/customers?${query}`, { timeout: 12_000, retries: 0, cacheTtl: 0 })
}

/** Each customer is whole by itself: a run that ends in the middle is done again, and changes nothing of them. */
function* merge(
  rows: readonly Fields[],
  people: ShopCustomers | null,
  imported: Imported & { changed: number },
): Generator<void, void> {
  for (const row of rows) {
    const { created, changed } = mergeCustomer(row, people)
    imported.count++
    imported[created ? 'created' : 'linked']++
    imported.changed += Number(changed)
    yield
  }
}
