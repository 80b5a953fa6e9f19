import type { Fields } from '../../common/fields'
import { parsed } from '../../common/json'
import { failureCode, messageOf } from '../frame/failure'
import { getSetting, type SettingKey, setSetting } from '../frame/settings'
import { emitPdvNotification } from '../notifications/notify'
import { confirmed, isAnswered, isRefused } from '../server/outcome'
import { type CloudRequest, serverRequest } from '../server/request'

/** Something that the shop changed here and the cloud keeps. Until the cloud has it, it waits whole in a setting. */
export type Change<Value> = {
  setting: SettingKey
  route: string
  /** As a notice calls it. */
  name: string
  /** Null for what can't be sent. */
  read(stored: unknown): Value | null
  body(value: Value): unknown
  /** Keeps what the cloud made of it, for the screens. */
  keep(answer: Fields, sent: Value): void
}
// biome-ignore lint/suspicious/noExplicitAny: changes of every kind go one after the other
export type AnyChange = Change<any>

export const waits = ({ setting }: Pick<AnyChange, 'setting'>): boolean =>
  !['', 'null'].includes(getSetting(setting).trim())

export const keepWaiting = <Value>({ setting }: Change<Value>, value: Value): void =>
  setSetting(setting, JSON.stringify(value))

/** What the cloud refused, by the setting in which it waited. */
export type Refusals = { [setting: string]: string }
export type SendOptions = Pick<CloudRequest, 'timeout' | 'routeMode'>

/**
 * Sends what waits. A change that is refused is dropped with a notice: it would never go, and hold up all behind it. One
 * that was made anew meanwhile stays as it is now. Fails once all were tried, where something could not be sent yet.
 */
export async function sendWaiting(
  changes: readonly AnyChange[],
  options: SendOptions,
): Promise<{ synced: number; refused: Refusals }> {
  const refused: Refusals = {}
  const failures: unknown[] = []
  let synced = 0
  for (const change of changes) {
    try {
      if (await sendOne(change, options)) synced++
    } catch (error) {
      if (isRefused(error)) refused[change.setting] = messageOf(error)
      else failures.push(error)
      // Without a line to the cloud the others would only wait for as long.
      if (!isAnswered(error)) break
    }
  }
  if (failures.length) throw Object.assign(failures[0] as Error, { refused })
  return { synced, refused }
}

async function sendOne<Value>(change: Change<Value>, options: SendOptions): Promise<boolean> {
  if (!waits(change)) return false
  const { setting } = change
  const text = getSetting(setting)
  const value = change.read(parsed(text))
  if (value === null) {
    setSetting(setting, '')
    return false
  }
  const isNewer = () => getSetting(setting) !== text
  try {
    const body = change.body(value)
    const answer = confirmed(
      await serverRequest(change.route, { method: 'POST', body, retries: 0, cacheTtl: 0, ...options }),
    )
    if (isNewer()) return false
    setSetting(setting, '')
    change.keep(answer, value)
    return true
  } catch (error) {
    if (isRefused(error) && !isNewer()) {
      setSetting(setting, '')
      emitPdvNotification({
        title: 'Alteração recusada pelo servidor',
        body: `${change.name}: ${messageOf(error)}`,
        type: 'error',
      })
    }
    throw error
  }
}

export type Outcome = { queued: boolean; offline?: true; warning?: string; pendingCreation?: true }

/** What a pass over waiting changes came to. */
export type Passed = {
  ok: boolean
  refused?: Refusals
  /** There is no online store yet. */
  pendingCreation?: boolean
}

/** Waits until there is an online store. */
export const waitingForStore: Outcome = { queued: true, offline: true, pendingCreation: true }

/** Sends what was just kept here, and says whether it still waits. A refusal is for whoever made the change. */
export async function sendNow(
  changes: readonly AnyChange[],
  send: () => Promise<Passed>,
  failed: (message: string) => void = () => {},
): Promise<Outcome> {
  const outcome: Outcome = { queued: false }
  let refused: Refusals | undefined
  try {
    const passed = await send()
    refused = passed.refused
    if (passed.pendingCreation) outcome.pendingCreation = true
  } catch (error) {
    if (failureCode(error) === 'ACCOUNT_SWITCHED') throw error
    refused = (error as { refused?: Refusals }).refused
    outcome.warning = messageOf(error)
  }
  const refusal = changes.map(({ setting }) => refused?.[setting]).find(Boolean)
  if (refusal) throw new Error(refusal)
  // What failed may have been another change, sent with this one.
  if (!changes.some(waits)) return { queued: false }
  if (outcome.warning) failed(outcome.warning)
  return { ...outcome, queued: true, offline: true }
}
