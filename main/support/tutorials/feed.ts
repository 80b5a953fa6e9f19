import { isWithin } from '../../../common/dates'
import { listOf } from '../../../common/fields'
import type { Db } from '../../database/connection'
import { now } from '../../frame/clock'
import { createCompanyGate } from '../../frame/company-gate'
import { messageOf } from '../../frame/failure'
import { push } from '../../frame/push'
import { appendRuntimeLog } from '../../frame/runtime-log'
import { getSetting, setSetting } from '../../frame/settings'
import { state } from '../../frame/state'
import { assertTenantRequestContext, tenantRequestContext } from '../../frame/tenant-context'
import { serverRequest } from '../../server/request'
import { isPublished, type TutorialItem, tutorialOf } from './items'

type Stored = ReturnType<typeof tutorialOf>

const newForMs = 60_000
/** Of the cloud that each company asks. It is never the same twice, so it is no part of what is stored. */
const clockOffsets = new WeakMap<Db, number>()
const once = createCompanyGate()

export const keptTutorials = (): Stored[] =>
  listOf(getSetting('tutorials_cache_json')).filter(isPublished).map(tutorialOf)

/** What is known already, at once; the screen hears of what came since then. */
export function listTutorials(): TutorialItem[] | Promise<TutorialItem[]> {
  const kept = keptTutorials()
  if (!kept.length) return refreshTutorials()
  if (!isWithin(Date.parse(getSetting('tutorials_cache_updated_at')), newForMs))
    refreshTutorials().catch(error => appendRuntimeLog(`Falha ao atualizar tutoriais: ${messageOf(error)}`))
  return withClock(kept)
}

/** Whoever asks while it is under way gets the same answer. */
export const refreshTutorials = (): Promise<TutorialItem[]> => once(download)

async function download(): Promise<TutorialItem[]> {
  const company = tenantRequestContext()
  const answer = await serverRequest('/api/experience469.php?action=tutorials', {
    timeout: 15_000,
    retries: 0,
    cacheTtl: 0,
  })
  assertTenantRequestContext(company)
  // Half an answer must not empty the list.
  if (!Array.isArray(answer.tutorials)) throw new Error('Não foi possível atualizar os tutoriais.')
  const theirTime = Date.parse(String(answer.serverTime))
  clockOffsets.set(state.db, Number.isNaN(theirTime) ? 0 : theirTime - Date.now())
  const items = keepTutorials(listOf(answer.tutorials).filter(isPublished).map(tutorialOf))
  setSetting('tutorials_cache_updated_at', now())
  return items
}

/** Most downloads bring nothing new: then nothing is written, and no screen is told. */
export function keepTutorials(items: readonly Stored[]): TutorialItem[] {
  const told = withClock(items)
  const text = JSON.stringify(items)
  if (text !== getSetting('tutorials_cache_json')) {
    setSetting('tutorials_cache_json', text)
    push('tutorials:updated', told)
  }
  return told
}

const withClock = (items: readonly Stored[]): TutorialItem[] => {
  const serverClockOffsetMs = clockOffsets.get(state.db) ?? 0
  return items.map(item => ({ ...item, serverClockOffsetMs }))
}
