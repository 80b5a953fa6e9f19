import { randomUUID } from 'node:crypto'
import { setTimeout as pause } from 'node:timers/promises'
import { textOf } from '../../common/fields'
import { recordOf, storedRecord } from '../../common/json'
import { supportOutbox } from '../database/schema/shop'
import type { RowOf } from '../database/schema/table'
import { statement } from '../database/statements'
import { insertRow } from '../database/write-row'
import { now } from '../frame/clock'
import { createCompanyGate } from '../frame/company-gate'
import { messageOf } from '../frame/failure'
import { getSetting, setSetting } from '../frame/settings'
import { state } from '../frame/state'
import { tenantContextChanged, tenantRequestContext, tenantTransitionError } from '../frame/tenant-context'
import { emitPdvNotification } from '../notifications/notify'
import { isCloudSilent } from '../server/memory'
import { confirmed } from '../server/outcome'
import { type CloudRecord, serverRequest } from '../server/request'

/* What the shop writes to the support. It is stored first and sent then, under an id that stays: nothing is lost with the
   network or the program, and nothing arrives twice. */

export type SupportSending = { ok: boolean; skipped?: boolean; sent: number; failed?: number; pending?: number }

export type SupportAction =
  | { action: 'create'; payload: { subject: string; category: string; priority: string; message: string } }
  | { action: 'reply'; payload: { message: string }; ticket: number }

/** It waits here, and leaves by itself. */
export type KeptForSupport = { ok: true; queued: true; localUuid: string; message: string }

type Waiting = RowOf<typeof supportOutbox>

const mostAtOnce = 20
const refusedRestsMs = 3_600_000
/** Whoever writes to the support has a till to go on with. */
const patienceMs = 5000

const oneAtATime = createCompanyGate()
/** Sent right now because somebody waits for it. */
const underWay = new Set<string>()

export function queueSupportAction(asked: SupportAction): KeptForSupport {
  const localUuid = randomUUID()
  insertRow(state.db, supportOutbox, {
    local_uuid: localUuid,
    action: asked.action,
    remote_ticket_id: asked.action === 'reply' ? asked.ticket : null,
    payload_json: JSON.stringify(asked.payload),
    created_at: now(),
  })
  return {
    ok: true,
    queued: true,
    localUuid,
    message: 'Sem conexão com o Cloud. O chamado ficou salvo e será enviado automaticamente ao sincronizar.',
  }
}

/** Everything that waits, the newest first. */
export const waitingForSupport = (): Waiting[] =>
  statement<Waiting>(state.db, "SELECT * FROM support_outbox WHERE status = 'pending' ORDER BY id DESC").all()

const countWaiting = () =>
  statement<{ n: number }>(state.db, "SELECT COUNT(*) n FROM support_outbox WHERE status = 'pending'").get()!.n

/**
 * Sends what somebody has just written. A "no" is theirs to read, and nothing of it stays here; without an answer it goes
 * on by itself.
 */
export async function sendToSupport(asked: SupportAction): Promise<CloudRecord | KeptForSupport> {
  const company = tenantRequestContext()
  const kept = queueSupportAction(asked)
  const row = statement<Waiting>(state.db, 'SELECT * FROM support_outbox WHERE local_uuid = ?').get(kept.localUuid)!
  const isNo = (status: number) => [401, 403, 422].includes(status) || (status === 404 && asked.action === 'reply')
  let awaited = true
  underWay.add(row.local_uuid)
  const sending = send(row)
    .catch((error: unknown) => {
      if (tenantContextChanged(company)) {
        if (awaited) throw tenantTransitionError()
      } else if (awaited && isNo(statusOf(error))) {
        statement(state.db, 'DELETE FROM support_outbox WHERE id = ?').run(row.id)
        throw error
      } else noteFailure(row, error)
      return kept
    })
    .finally(() => underWay.delete(row.local_uuid))
  const patience = isCloudSilent() ? 500 : patienceMs
  const answer = await Promise.race([sending, pause(patience, kept, { ref: false })])
  awaited = false
  return answer
}

/** Sends what waits. Whoever asks while a run is under way gets that run's result. */
export async function flushSupportOutbox(): Promise<SupportSending> {
  if (!state.databaseOpen || !getSetting('auth_token')) return { ok: false, skipped: true, sent: 0 }
  return oneAtATime(sendWaiting)
}

async function sendWaiting(): Promise<SupportSending> {
  const company = tenantRequestContext()
  let sent = 0
  let failed = 0
  for (const row of nextToSend()) {
    if (underWay.has(row.local_uuid)) continue
    try {
      await send(row)
      sent++
    } catch (error) {
      if (tenantContextChanged(company)) throw tenantTransitionError()
      failed++
      noteFailure(row, error)
      // Nobody is there, or nobody is let in. Any other answer concerns this one alone.
      if ([0, 401, 403].includes(statusOf(error))) break
    }
  }
  return { ok: failed === 0, sent, failed, pending: countWaiting() }
}

/** Somebody has written it anew. */
export const putAwayRefused = (localUuid: string): unknown =>
  statement(
    state.db,
    "UPDATE support_outbox SET status = 'replaced' WHERE local_uuid = ? AND status = 'pending' AND refused_at IS NOT NULL",
  ).run(localUuid)

/** What was refused comes last, and not each time. */
const nextToSend = () =>
  statement<Waiting>(
    state.db,
    `SELECT * FROM support_outbox WHERE status = 'pending' AND (refused_at IS NULL OR refused_at < ?)
     ORDER BY refused_at IS NOT NULL, id LIMIT ${mostAtOnce}`,
  ).all(new Date(Date.now() - refusedRestsMs).toISOString())

async function send({ id, local_uuid, action, remote_ticket_id, payload_json }: Waiting): Promise<CloudRecord> {
  const path = action === 'reply' ? `/api/support/tickets/${remote_ticket_id}/reply` : '/api/support/tickets'
  const body = { ...storedRecord(payload_json), clientUuid: local_uuid }
  const answer = confirmed(await serverRequest(path, { method: 'POST', body, timeout: 30_000, retries: 1 }))
  statement(
    state.db,
    "UPDATE support_outbox SET status = 'sent', sent_at = ?, last_error = '', refused_at = NULL WHERE id = ?",
  ).run(now(), id)
  const ticket = textOf(recordOf(answer.ticket).id)
  if (action === 'create' && ticket) setSetting(`support_ticket_remote_${local_uuid}`, ticket)
  return answer
}

function noteFailure({ id, action, payload_json, last_error, refused_at }: Waiting, error: unknown): void {
  const refused = [404, 422].includes(statusOf(error))
  const reason = messageOf(error).slice(0, 1000)
  if (refused || reason !== last_error)
    statement(state.db, 'UPDATE support_outbox SET last_error = ?, refused_at = ? WHERE id = ?').run(
      reason,
      refused ? now() : refused_at,
      id,
    )
  // A ticket stands in the list with its words and the reason; an answer stands nowhere.
  if (refused && !refused_at && action === 'reply')
    emitPdvNotification({
      title: 'O suporte não recebeu a sua resposta',
      body: `${reason} • “${textOf(storedRecord(payload_json).message)}”`,
      route: '/suporte',
      type: 'error',
    })
}

const statusOf = (error: unknown): number => Number((error as { status?: unknown } | null)?.status) || 0
