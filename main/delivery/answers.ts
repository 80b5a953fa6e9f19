import { type Fields, textOf } from '../../common/fields'
import { isRecord, recordOf } from '../../common/json'
import { statement } from '../database/statements'
import { failureCode, messageOf } from '../frame/failure'
import { readFastRemoteCache, refreshFastRemote, writeFastRemoteCache } from '../frame/remote/fast-remote-cache'
import { getSetting } from '../frame/settings'
import { state } from '../frame/state'
import { confirmed } from '../server/outcome'
import { type CloudRecord, type CloudRequest, serverRequest } from '../server/request'
import { type AnyChange, sendWaiting, waits } from './waiting'

/* The cloud keeps these things, and its last answer lies here: screens open at once, without a network too. */

export const isLoggedIn = (): boolean => getSetting('auth_token') !== ''

/** One question, asked once, to which an old answer is no answer. */
export async function askStore(path: string, options: CloudRequest): Promise<CloudRecord> {
  const answer = await serverRequest(`/api/storefront/${path}`, { retries: 0, cacheTtl: 0, ...options })
  return options.method === 'POST' ? confirmed(answer) : answer
}

/** The filters that say something, as the cloud is asked. */
export function queryOf(filters: unknown): string {
  const said = Object.entries(recordOf(filters)).filter(([, value]) => textOf(value) !== '')
  return new URLSearchParams(said.map(([name, value]) => [name, String(value)])).toString()
}

/** Each set of filters has an answer of its own. */
export const keyOf = (head: Head, query: string): string => `${head}_${Buffer.from(query).toString('base64url')}`

const mostAnswers = 30

/** Nobody asks for last month's report again: before a new answer is kept, the oldest ones go. */
export function makeRoom(head: Head): void {
  const stamps = `fast_remote_${head}_*_at`
  const old = statement<string>(
    state.db,
    `SELECT key FROM settings WHERE key GLOB ? ORDER BY value DESC LIMIT -1 OFFSET ${mostAnswers - 1}`,
  )
    .pluck()
    .all(stamps)
  const forget = statement(state.db, 'DELETE FROM settings WHERE key IN (?, ?)')
  for (const key of old) forget.run(key, key.slice(0, -'_at'.length))
}

/** The orders in these answers name the shop's customers. */
const aboutOrders = [
  ...['delivery_dashboard', 'delivery_runs', 'delivery_analytics', 'delivery_collections'],
  ...['driver_report', 'channel_report'],
] as const
/** Begins the name of each answer to one set of filters. */
export type Head = (typeof aboutOrders)[number] | 'order_messages'

export function forgetDeliveryAnswers(): void {
  for (const head of aboutOrders)
    statement(state.db, 'DELETE FROM settings WHERE key GLOB ?').run(`fast_remote_${head}_*`)
  // So do the addresses that a map was asked for.
  statement(state.db, "DELETE FROM settings WHERE key GLOB 'address_lookup_*'").run()
}

/** Keeps an answer unless it is the one that lies here already: an idle shop writes nothing. */
function keepAnswer(key: string, answer: unknown): void {
  if (JSON.stringify(readFastRemoteCache(key, null)) !== JSON.stringify(answer)) writeFastRemoteCache(key, answer)
}

type Question = {
  /** Under which name the answer lies here. */
  key: string
  path: string
  timeout: number
  routeMode?: CloudRequest['routeMode']
  /** What is kept of the answer; null where it says nothing. */
  keep?(answer: Fields): unknown
  /** What is changed here and goes to the same place: the cloud may not know it yet. */
  change?: AnyChange
}

/** Whether something was changed here since this was called. An answer that was on its way then is too old. */
function watchChanges({ key, change }: Question): () => boolean {
  const keptAt = () => getSetting(`fast_remote_${key}_at`)
  const before = keptAt()
  return () => (change !== undefined && waits(change)) || keptAt() !== before
}

/** Asks for what may be newer, while the screen shows what lies here. */
export function refreshInBackground(question: Question): void {
  const { key, path, timeout, routeMode, keep = answer => answer } = question
  const changed = watchChanges(question)
  void refreshFastRemote(
    key,
    () => askStore(path, { timeout, routeMode }),
    answer => (changed() ? null : keep(answer)) ?? readFastRemoteCache(key, null),
  )
}

/** An answer without its list says nothing: it doesn't mean that there are none. */
export function rowsOf(answer: Fields): Fields[] {
  if (!Array.isArray(answer.rows)) throw new Error('O servidor respondeu sem a lista.')
  return answer.rows
}

/** Neither does an empty record mean that everything is as at the beginning: then what lies here stays. */
export const saysSomething = (answer: Fields): Fields | null => (Object.keys(answer).length ? answer : null)

type PatientQuestion = Question & {
  /** How long sending the change may take. */
  changeTimeout?: number
  /** What is shown while there is no answer. */
  nothing: Fields
  ready: boolean
  failed?(message: string): void
}

/**
 * For what may take a few seconds: what waits is sent, then the cloud is asked. Gives its answer, or the last one with a
 * word about why.
 */
export async function cloudFirst(question: PatientQuestion): Promise<Fields> {
  const {
    key,
    path,
    timeout,
    routeMode,
    keep = answer => answer,
    change,
    nothing,
    ready,
    failed,
    changeTimeout,
  } = question
  const known = () => recordOf(readFastRemoteCache(key, nothing))
  if (!ready) return { ...known(), offline: true }
  try {
    if (change) await sendWaiting([change], { timeout: changeTimeout })
    const changed = watchChanges(question)
    const answer = keep(await askStore(path, { timeout, routeMode }))
    if (changed() || !isRecord(answer)) return known()
    keepAnswer(key, answer)
    return answer
  } catch (error) {
    // Another company is open by now: what is known of it is not for this screen.
    if (failureCode(error) === 'ACCOUNT_SWITCHED') throw error
    const warning = messageOf(error)
    failed?.(warning)
    return { ...known(), offline: true, warning }
  }
}
