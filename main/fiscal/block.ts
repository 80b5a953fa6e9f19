import { formatBusinessDateTime, now } from '../frame/clock'
import { Failure } from '../frame/failure'
import { getSetting, setSettings } from '../frame/settings'
import { state } from '../frame/state'
import type { FiscalGlobalBlock } from './types'

/*
 * The tax office shuts a shop out for a while that asks too often. Every further note in that time would prolong it, so
 * this computer remembers the pause and keeps quiet. Only an answer of the tax office starts or prolongs it.
 */

const minute = 60_000
const leastMinutes = 65
const longestMs = 4 * 60 * minute
const clockTolerance = 10 * minute

/** Starts a pause, or replaces the running one. Gives its end. */
export function setFiscalGlobalBlock(minutes: unknown = 65, reason = 'Rejeição 656 - Consumo Indevido'): string {
  const until = new Date(Date.now() + Math.max(leastMinutes, Number(minutes) || 0) * minute).toISOString()
  store(until, reason.slice(0, 1000), now())
  return until
}

const clearFiscalGlobalBlock = (): void => store('', '', '')

function store(until: string, reason: string, createdAt: string): void {
  const write = () =>
    setSettings({
      fiscal_global_block_until: until,
      fiscal_global_block_reason: reason,
      fiscal_global_block_created_at: createdAt,
    })
  state.db.transaction(write)()
}

/** The pause that is running now. One that has ended, or whose beginning nobody can tell, is forgotten. */
export function fiscalGlobalBlock(): FiscalGlobalBlock | null {
  const until = getSetting('fiscal_global_block_until')
  const reason = getSetting('fiscal_global_block_reason')
  const created = getSetting('fiscal_global_block_created_at')
  if (!until && !reason && !created) return null
  const remainingMs = Date.parse(until) - Date.now()
  const began = fiscalBlockEvidenceEpoch(reason, created)
  const age = Date.now() - began
  if (remainingMs > 0 && age <= longestMs && age >= -clockTolerance)
    return { until, remainingMs, reason, createdAt: new Date(began).toISOString() }
  clearFiscalGlobalBlock()
  return null
}

/** When a pause began: as stored, or as the cloud's number of the refused request tells it. NaN when neither does. */
function fiscalBlockEvidenceEpoch(reason: string, createdAt: string): number {
  const stored = Date.parse(createdAt)
  if (!Number.isNaN(stored)) return stored
  const request = /\bqrvo-(\d{4})(\d\d)(\d\d)(\d\d)(\d\d)(\d\d)-[a-z0-9]+\b/i.exec(reason)
  if (!request) return Number.NaN
  const [year, month, day, hour, minutes, seconds] = request.slice(1).map(Number) as [number, ...number[]]
  return new Date(year, month! - 1, day, hour, minutes, seconds).getTime()
}

/** Stands before whatever goes to the tax office. The code tells the queue that nobody there has refused anything. */
export function assertFiscalRequestWindow(): void {
  const block = fiscalGlobalBlock()
  if (!block) return
  throw new Failure(
    'FISCAL_COOLDOWN_656',
    `Emissão fiscal protegida até ${formatBusinessDateTime(block.until)}. A SEFAZ retornou 656 - Consumo Indevido. Não tente várias notas; aguarde o bloqueio terminar e teste somente uma.`,
    { nextAttemptAt: block.until },
  )
}
