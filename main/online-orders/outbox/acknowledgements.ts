/*
 * Reports to the cloud which orders have arrived and which were looked at. Both kinds take the
 * same path, steered by an `Outbox` description: `enqueue` keeps one row per order, and `flush`
 * sends unsent rows in one request and marks the batch as sent or failed. Rows that failed stay
 * unsent and are picked up by a later flush.
 */
import { idOf, textOf } from '../../../common/fields'
import { onlineOrderAckOutbox, onlineOrderViewOutbox } from '../../database/schema/storefront'
import type { RowOf } from '../../database/schema/table'
import { statement } from '../../database/statements'
import { now } from '../../frame/clock'
import { createCompanyGate } from '../../frame/company-gate'
import { failureCode, messageOf } from '../../frame/failure'
import { state } from '../../frame/state'
import { assertTenantRequestContext, tenantRequestContext } from '../../frame/tenant-context'
import { serverRequest } from '../../server/request'
import type { Flushed } from './send-actions'
import { forgetSent } from './sent'

type Acknowledgement = RowOf<typeof onlineOrderAckOutbox>

/** What the cloud wants to know of each order: that it has arrived, and that somebody has looked at it. */
type Outbox = {
  table: typeof onlineOrderAckOutbox | typeof onlineOrderViewOutbox
  path: string
  /**
   * One name is sent for the whole batch, not one per order.
   */
  operator(rows: readonly Acknowledgement[]): string
  failure: string
}

const receipts: Outbox = {
  table: onlineOrderAckOutbox,
  path: '/api/storefront/orders/received',
  operator: () => 'PDV automático',
  failure: 'Falha ao confirmar recebimento',
}
const views: Outbox = {
  table: onlineOrderViewOutbox,
  path: '/api/storefront/orders/seen',
  // Rows come sorted by `updated_at`, so the last one names whoever looked most recently within
  // this batch.
  operator: rows => rows.at(-1)?.operator || 'PDV',
  failure: 'Falha ao confirmar visualização',
}

/**
 * Without a valid id nothing is written and 0 comes back. `again` goes into the SQL as it stands,
 * so pass fixed text, never input.
 */
function enqueue({ table }: Outbox, orderId: unknown, operator: unknown, again: string): number {
  const id = idOf(orderId)
  if (!id) return 0
  statement(
    state.db,
    `INSERT INTO ${table.name} (remote_id, operator, created_at, updated_at) VALUES (@id, @by, @at, @at)
     ON CONFLICT (remote_id) DO UPDATE SET operator = @by, ${again}`,
  ).run({ id, by: (textOf(operator) || 'PDV').slice(0, 180), at: now() })
  return id
}

/** One that was told is not told again. */
export const enqueueSeenAck = (orderId: unknown, operator: unknown = 'PDV'): number =>
  enqueue(receipts, orderId, operator, 'updated_at = IIF(sent_at IS NULL, @at, updated_at)')

/** Each time that somebody looks at it. */
export const enqueueViewAck = (orderId: unknown, operator: unknown = 'PDV'): number =>
  enqueue(views, orderId, operator, "updated_at = @at, last_error = '', sent_at = NULL")

const most = 100

async function flush(outbox: Outbox): Promise<Flushed> {
  const { name } = outbox.table
  // A failure renews `updated_at`, so failed rows queue behind those that waited longer. Of 150
  // rows whose first 100 fail, the next flush takes the other 50 first.
  const rows = statement<Acknowledgement>(
    state.db,
    `SELECT * FROM ${name} WHERE sent_at IS NULL ORDER BY updated_at, remote_id LIMIT ${most}`,
  ).all()
  if (!rows.length) return { ok: true, sent: 0, failed: 0, pending: 0 }
  const ids = rows.map(({ remote_id }) => remote_id)
  // Remembered before the request, because another company may be signed in by the time the answer
  // comes.
  const context = tenantRequestContext()
  const mark = (set: string, error = '') =>
    statement(
      state.db,
      `UPDATE ${name} SET ${set}, updated_at = @at WHERE remote_id IN (SELECT value FROM json_each(@ids))`,
    ).run({ ids: JSON.stringify(ids), at: now(), error })
  let failure = ''
  try {
    await serverRequest(outbox.path, {
      ...{ method: 'POST', timeout: 5500, retries: 0, cacheTtl: 0 },
      body: { ids, operator: outbox.operator(rows) },
    })
    // Must come before marking: `state.db` could by then belong to another company.
    assertTenantRequestContext(context)
    mark('attempts = attempts + 1, sent_at = @at, last_error = @error')
    forgetSent(outbox.table)
  } catch (error) {
    // Passed on unmarked, for the same reason.
    if (failureCode(error) === 'ACCOUNT_SWITCHED') throw error
    failure = (messageOf(error) || outbox.failure).slice(0, 1000)
    mark('attempts = attempts + 1, last_error = @error', failure)
  }
  // Counted after marking, so it includes failed rows and those beyond the limit: 130 waiting and
  // 100 sent leaves 30.
  const pending = statement<number>(state.db, `SELECT count(*) FROM ${name} WHERE sent_at IS NULL`).pluck().get()!
  return { ok: !failure, sent: failure ? 0 : ids.length, failed: failure ? ids.length : 0, pending }
}

const oneOfReceipts = createCompanyGate()
const oneOfViews = createCompanyGate()

export const flushSeenAcks = (): Promise<Flushed> => oneOfReceipts(() => flush(receipts))
export const flushViewAcks = (): Promise<Flushed> => oneOfViews(() => flush(views))
