import { storedRecord } from '../../../common/json'
import { statement } from '../../database/statements'
import { createCompanyGate } from '../../frame/company-gate'
import { messageOf } from '../../frame/failure'
import { appendRuntimeLog } from '../../frame/runtime-log'
import { getSetting } from '../../frame/settings'
import { state } from '../../frame/state'
import { assertTenantRequestContext, type TenantRequestContext, tenantRequestContext } from '../../frame/tenant-context'
import { isRefused } from '../../server/outcome'
import { type CompanyMessage, handOver } from '../notify-company'
import { askForNumber, wasNeverConnected } from '../number'
import { asOfNow } from './as-of-now'
import { isStillTrue } from './still-true'

type Waiting = { key: string; payload: string; attempts: number; created_at: string }

const mostAtOnce = 10
const weekMs = 7 * 24 * 3_600_000
/** Whoever wants no messages gets none later, either. */
const forGood = ['opt_out', 'template_disabled', 'consent_missing']

const oneAtATime = createCompanyGate()

/** Sends what waits. One run at a time; what is queued meanwhile leaves with the next one. */
export function flushCompanyWhatsappPending(): Promise<void> | undefined {
  if (!state.databaseOpen || !getSetting('auth_token')) return undefined
  const waiting = waitingMessages()
  if (!waiting.length) return undefined
  const company = tenantRequestContext()
  return oneAtATime(() => send(waiting, company)).catch(error =>
    appendRuntimeLog(`Fila local do WhatsApp: ${messageOf(error)}`),
  )
}

let soon: NodeJS.Timeout | undefined

/** Several messages of one moment leave together. */
export function sendSoon(): void {
  soon ??= setTimeout(() => {
    soon = undefined
    flushCompanyWhatsappPending()
  }, 50).unref()
}

export function forgetMessages(): void {
  clearTimeout(soon)
  soon = undefined
}

const waitingMessages = () =>
  statement<Waiting>(
    state.db,
    `SELECT key, payload, attempts, created_at FROM company_whatsapp_pending
     WHERE status = 'pending' AND next_at <= ? ORDER BY created_at, key LIMIT ${mostAtOnce}`,
  ).all(Date.now())

async function send(waiting: readonly Waiting[], company: TenantRequestContext): Promise<void> {
  let asked = false
  for (const row of waiting) {
    const message = storedRecord<CompanyMessage>(row.payload) as CompanyMessage
    if (isOld(row) || !message.event || !message.phone || !isStillTrue(message)) {
      settle(row, 'cancelled', 'Obsoleto ou liquidado')
      continue
    }
    try {
      // A dead network or a number that is off is met once, not by each message.
      if (!asked && !(await askForNumber())) return getsNowhere(row)
      asked = true
      // While the cloud was asked, the customer may have paid.
      if (!isStillTrue(message)) {
        settle(row, 'cancelled', 'Obsoleto ou liquidado')
        continue
      }
      const { automaticAccepted, reason = '' } = await handOver(asOfNow(message))
      assertTenantRequestContext(company)
      if (automaticAccepted) settle(row, 'accepted')
      else if (forGood.includes(reason)) settle(row, 'suppressed', reason)
      else later(row, reason)
    } catch (error) {
      assertTenantRequestContext(company)
      later(row, messageOf(error))
      appendRuntimeLog(`WhatsApp automático pendente: ${messageOf(error)}`)
      // The cloud's "no" to one message is none to the others.
      if (!asked || !isRefused(error)) return
    }
  }
  // Nothing but yesterday's reminders: whoever buys today need not wait behind all of them.
  if (!asked && waiting.length === mostAtOnce) sendSoon()
}

/** Nothing old goes out on the day on which a shop connects its first number. */
function getsNowhere(row: Waiting): void {
  if (wasNeverConnected())
    statement(
      state.db,
      `UPDATE company_whatsapp_pending SET status = 'cancelled', payload = '{}', last_error = 'Sem número conectado'
       WHERE status = 'pending'`,
    ).run()
  else later(row, 'connection_required')
}

const isOld = ({ created_at }: Waiting) => Date.now() - Date.parse(`${created_at.replace(' ', 'T')}Z`) > weekMs

function settle({ key, attempts }: Waiting, status: 'accepted' | 'cancelled' | 'suppressed', why = ''): void {
  statement(
    state.db,
    `UPDATE company_whatsapp_pending SET status = ?, payload = '{}', attempts = ?, last_error = ? WHERE key = ?`,
  ).run(status, attempts + (status === 'suppressed' ? 1 : 0), why, key)
}

/** After half a minute, then after twice as long each time, at last every hour. */
function later({ key, attempts }: Waiting, why: string): void {
  const pause = Math.min(3_600_000, 30_000 * 2 ** Math.min(attempts, 7))
  statement(
    state.db,
    'UPDATE company_whatsapp_pending SET attempts = ?, next_at = ?, last_error = ? WHERE key = ?',
  ).run(attempts + 1, Date.now() + pause, why.slice(0, 200), key)
}
