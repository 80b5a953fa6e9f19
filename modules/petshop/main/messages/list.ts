import { idOf, textOf } from '../../../../common/fields'
import { statement } from '../../../../main/database/statements'
import type { Page, PageRequest } from '../../../../main/frame/paging'
import { state } from '../../../../main/frame/state'
import { petshopPage } from '../frame/pages'
import type { NotificationRow } from '../records'
import { messageText, searchWithNames } from '../records/search'
import { remindsOfNobody, wordsToday } from './reminders'

export type NotificationListRow = NotificationRow & { customer_name: string | null; pet_name: string | null }
/** With the tutor's numbers as they are now. */
export type KnownNotification = NotificationListRow & { phone: string | null; whatsapp: string | null }

/** Until it leaves, a reminder is meant for whichever number the tutor has. The caller says which ones, as `b`. */
const notifications = `SELECT b.*, c.name AS customer_name, p.name AS pet_name, c.phone, c.whatsapp,
    COALESCE(NULLIF(b.recipient, ''), NULLIF(c.whatsapp, ''), c.phone, '') AS recipient
  FROM petshop_notifications b LEFT JOIN customers c ON c.id = b.customer_id LEFT JOIN customer_pets p ON p.id = b.pet_id`

/** A reminder that has not left yet reads as it would leave now. */
const asItStands = <Row extends NotificationRow>(row: Row): Row => (row.sent_at ? row : { ...row, ...wordsToday(row) })

type Wanted = PageRequest & { status?: string; channel?: string; eventCode?: string; query?: string }

/** By status, channel, event, and what title, message and names hold; the latest first. */
export function listNotifications(request: Wanted = {}): Page<NotificationListRow> {
  const { db } = state
  const status = textOf(request.status).slice(0, 30)
  const channel = textOf(request.channel).slice(0, 30)
  const event = textOf(request.eventCode).slice(0, 60)
  const search = searchWithNames(request.query, word => `instr(${messageText}, ${word}) > 0`)
  const conditions = [
    `NOT (${remindsOfNobody})`,
    status && 'status = @status',
    channel && 'channel = @channel',
    event && 'event_code = @event',
    ...search.conditions,
  ]
  const found = `FROM petshop_notifications b WHERE ${conditions.filter(Boolean).join(' AND ')}`
  const binds = { status, channel, event, ...search.binds }
  const total = statement<number>(db, `SELECT COUNT(*) ${found}`).pluck().get(binds)!
  return petshopPage(total, request, (limit, offset) =>
    statement<KnownNotification>(
      db,
      `${notifications} WHERE b.id IN (SELECT id ${found} ORDER BY created_at DESC, id DESC LIMIT @limit OFFSET @offset)
       ORDER BY b.created_at DESC, b.id DESC`,
    )
      .all({ ...binds, limit, offset })
      .map(asItStands),
  )
}

export function knownNotification(id: unknown): KnownNotification {
  const row = statement<KnownNotification>(state.db, `${notifications} WHERE b.id = ?`).get(idOf(id))
  if (!row) throw new Error('Notificação não encontrada.')
  return asItStands(row)
}
