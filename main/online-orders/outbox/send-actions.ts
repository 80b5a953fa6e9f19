import { type Fields, idOf, textOf } from '../../../common/fields'
import { storedRecord } from '../../../common/json'
import { sharedRun } from '../../../common/shared-run'
import type { Db } from '../../database/connection'
import { onlineOrderOutbox } from '../../database/schema/storefront'
import { statement } from '../../database/statements'
import { updateRow } from '../../database/write-row'
import { now } from '../../frame/clock'
import { failureCode, messageOf } from '../../frame/failure'
import { push } from '../../frame/push'
import { state } from '../../frame/state'
import { assertTenantRequestContext, tenantRequestContext } from '../../frame/tenant-context'
import { notePaidTwice, tellPaidTwice } from '../../sale/store/paid-twice'
import { confirmed, isAnswered, isRefused } from '../../server/outcome'
import { serverRequest } from '../../server/request'
import { cacheOnlineOrders, inboxRow } from '../inbox'
import { orderIn } from '../order'
import { orderPart } from '../sale-of-order'
import { collectedBy } from './collected'
import { hasArrived } from './has-arrived'
import { moneyBesides, type ToGiveBack } from './money-besides'
import { once, readOrder } from './read-order'
import { tellRefused } from './refused'
import { forgetSent } from './sent'
import { asCloudSays, fieldsOfStep, type OutboxRow } from './waiting-steps'

export type Flushed = { ok: boolean; sent: number; failed: number; pending: number }

const run = sharedRun<Flushed>()

/** Another company sends its own; what is on the way belongs to the former one. */
export const forgetOrderActions = run.forget

/** A program that ended in the middle of a request doesn't know what became of it. */
export const reviveOrderActions = (db: Db): void => {
  statement(db, "UPDATE online_order_outbox SET status = 'pending' WHERE status = 'sending'").run()
}

/** Tells the cloud what was done with orders here. One pass at a time. */
export async function flushOrderActions({ limit = 20 } = {}): Promise<Flushed | { ok: true; busy: true }> {
  return run.current() ? { ok: true, busy: true } : start(Math.min(100, Math.max(1, Math.trunc(limit))))
}

/** The same for one order, now: false where something of it still waits. */
export async function flushActionsOf(orderId: number): Promise<boolean> {
  const context = tenantRequestContext()
  for (let current = run.current(); current; current = run.current()) {
    await current.catch(() => {})
    assertTenantRequestContext(context)
  }
  if (firstWaiting(orderId)) await start(100, orderId)
  return !firstWaiting(orderId)
}

const start = (limit: number, orderId?: number): Promise<Flushed> =>
  run.join(() => sendAll(limit, orderId ? [orderId] : waitingOrders()))

/** Who was tried last comes last: an order that the cloud can't take yet holds up no other one. */
const waitingOrders = (): number[] =>
  statement<number>(
    state.db,
    `SELECT remote_id FROM online_order_outbox WHERE status = 'pending' GROUP BY remote_id ORDER BY min(updated_at), min(id)`,
  )
    .pluck()
    .all()

const firstWaiting = (orderId: number): OutboxRow | undefined =>
  statement<OutboxRow>(
    state.db,
    "SELECT * FROM online_order_outbox WHERE remote_id = ? AND status = 'pending' ORDER BY id LIMIT 1",
  ).get(orderId)

async function sendAll(limit: number, orders: readonly number[]): Promise<Flushed> {
  let [sent, failed] = [0, 0]
  let reached = true
  for (const order of orders) {
    // Later steps of an order wait for the earlier one: "ready" before "accepted" would take it back.
    for (let row = firstWaiting(order); row && reached && sent + failed < limit; row = firstWaiting(order)) {
      const error = await send(row)
      if (!error) {
        sent++
        continue
      }
      failed++
      // Without a line to the cloud the others would only wait for as long.
      reached = isAnswered(error)
      break
    }
  }
  if (sent) forgetSent(onlineOrderOutbox)
  const pending = "SELECT count(*) FROM online_order_outbox WHERE status = 'pending'"
  return { ok: !failed, sent, failed, pending: statement<number>(state.db, pending).pluck().get()! }
}

/** Sends one step. Gives what kept it from going; a refused one is over. */
async function send(row: OutboxRow): Promise<unknown> {
  const context = tenantRequestContext()
  const { db } = state
  const mark = (fields: Partial<OutboxRow>) =>
    updateRow(db, onlineOrderOutbox, row.id, { ...fields, updated_at: now() })
  mark({ status: 'sending', attempts: row.attempts + 1 })
  try {
    const { toGiveBack, ...answer } = await tell(row)
    assertTenantRequestContext(context)
    const about = { documentLost: true, calledOff: toGiveBack?.calledOff }
    const document = { part: orderPart, origin: { orderId: String(row.remote_id) } }
    db.transaction(() => {
      mark({ status: 'sent', sent_at: now(), last_error: '' })
      keepAnswer(row, answer)
      if (toGiveBack)
        notePaidTwice(toGiveBack.sale, toGiveBack.how, { ...about, ...(!about.calledOff && { document }) })
    }).immediate()
    push('online-orders:updated', { id: row.remote_id, at: now() })
    if (toGiveBack) tellPaidTwice(toGiveBack.sale, toGiveBack.how, about)
    return null
  } catch (error) {
    if (isRefused(error)) {
      assertTenantRequestContext(context)
      await endRefused(row, error)
      return null
    }
    // Of another company nothing is written here any more; its file finds the step at its next opening.
    if (state.databaseOpen && state.db === db)
      mark({ status: 'pending', last_error: (messageOf(error) || 'Falha ao sincronizar').slice(0, 1000) })
    if (failureCode(error) === 'ACCOUNT_SWITCHED') throw error
    return error
  }
}

type Answer = {
  order: Fields
  /** The cloud needed no telling: an earlier try was heard, or the order is somebody else's payment. */
  before?: true
  /** How the order was paid besides the sale that this step tells of. */
  toGiveBack?: ToGiveBack
}

function unlessRefused(error: unknown): null {
  if (isRefused(error)) return null
  throw error
}

async function tell({ remote_id, action, reason, operator, payload_json, attempts }: OutboxRow): Promise<Answer> {
  const { from, ...payload } = storedRecord(payload_json)
  const saleId = textOf(payload.saleId)
  // Whether the step itself is refused, the cloud says to the step.
  const there = attempts || saleId ? await readOrder(remote_id).catch(unlessRefused) : null
  const money = there && saleId ? moneyBesides(remote_id, action, saleId, there) : {}
  if (there && !money.heldBy && (money.isSettled || (attempts && hasArrived(action, textOf(from), there))))
    return { order: there, before: true, toGiveBack: money.toGiveBack }
  const step = money.heldBy
    ? { action: 'mark_paid', ...collectedBy(money.heldBy) }
    : { action, reason, operator, ...payload }
  const body = { ...step, compact: true }
  const path = `/api/storefront/orders/${remote_id}/action`
  const order = orderIn(confirmed(await serverRequest(path, { ...once, method: 'POST', body })))
  return { order, ...(money.heldBy && { before: true }), toGiveBack: money.toGiveBack }
}

function keepAnswer(row: OutboxRow, { order, before }: Answer): void {
  const id = row.remote_id
  const stored = inboxRow(id)
  if (!stored && !idOf(order.id)) return
  // The answer may be from a moment before the step.
  const now = { ...asCloudSays(storedRecord(stored?.order_json)), ...order, id }
  cacheOnlineOrders([before ? now : { ...now, ...fieldsOfStep(row, now) }])
}

/** The cloud said no for good: the customer has cancelled, say. The order is again what it is there. */
async function endRefused(row: OutboxRow, error: unknown): Promise<void> {
  const context = tenantRequestContext()
  const id = row.remote_id
  state.db
    .transaction(() => {
      const stamp = now()
      const last_error = messageOf(error).slice(0, 1000)
      updateRow(state.db, onlineOrderOutbox, row.id, {
        status: 'refused',
        last_error,
        sent_at: stamp,
        updated_at: stamp,
      })
      if (inboxRow(id)) cacheOnlineOrders([{ id }])
    })
    .immediate()
  const there = await readOrder(id).catch(() => ({}) as Fields)
  assertTenantRequestContext(context)
  if (idOf(there.id)) cacheOnlineOrders([there])
  tellRefused(row.id)
  push('online-orders:updated', { id, at: now() })
}
