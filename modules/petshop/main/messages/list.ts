import { idOf, textOf } from '../../../../common/fields'
import { foldSearchText } from '../../../../common/text'
import { statement } from '../../../../main/database/statements'
import type { Page, PageRequest } from '../../../../main/frame/paging'
import { state } from '../../../../main/frame/state'
import type { NotificationRow } from '../records'
import { petshopPage } from '../records/search'
import { wordsToday } from './reminders'

export type NotificationListRow = NotificationRow & { customer_name: string | null; pet_name: string | null }
/** With the tutor's numbers as they are now. */
export type KnownNotification = NotificationListRow & { phone: string | null; whatsapp: string | null }

const named = `FROM petshop_notifications n LEFT JOIN customers c ON c.id = n.customer_id
  LEFT JOIN customer_pets p ON p.id = n.pet_id`
/** Until it leaves, a reminder is meant for whichever number the tutor has. */
const names = `c.name AS customer_name, p.name AS pet_name,
  COALESCE(NULLIF(n.recipient, ''), NULLIF(c.whatsapp, ''), c.phone, '') AS recipient`

/** A reminder that has not left yet reads as it would leave now. */
const asItStands = <Row extends NotificationRow>(row: Row): Row => (row.sent_at ? row : { ...row, ...wordsToday(row) })

type Wanted = PageRequest & { status?: string; channel?: string; eventCode?: string; query?: string }

/** By status, channel, event, and what title, message and names hold; the latest first. */
export function listNotifications(request: Wanted = {}): Page<NotificationListRow> {
  const { db } = state
  const wanted = {
    status: textOf(request.status).slice(0, 30),
    channel: textOf(request.channel).slice(0, 30),
    event: textOf(request.eventCode).slice(0, 60),
    query: foldSearchText(textOf(request.query).slice(0, 140)),
  }
  const conditions = [
    wanted.status && 'n.status = @status',
    wanted.channel && 'n.channel = @channel',
    wanted.event && 'n.event_code = @event',
    wanted.query && "instr(pdv_fold(concat_ws(' ', n.title, n.message, c.name, p.name)), @query) > 0",
  ].filter(Boolean)
  const found = `${named} WHERE ${conditions.join(' AND ') || 'TRUE'}`
  const total = statement<number>(db, `SELECT COUNT(*) ${found}`).pluck().get(wanted)!
  return petshopPage(total, request, (limit, offset) =>
    statement<NotificationListRow>(
      db,
      `SELECT n.*, ${names} ${found} ORDER BY n.created_at DESC, n.id DESC LIMIT @limit OFFSET @offset`,
    )
      .all({ ...wanted, limit, offset })
      .map(asItStands),
  )
}

export function knownNotification(id: unknown): KnownNotification {
  const row = statement<KnownNotification>(
    state.db,
    `SELECT n.*, ${names}, c.phone, c.whatsapp ${named} WHERE n.id = ?`,
  ).get(idOf(id))
  if (!row) throw new Error('Notificação não encontrada.')
  return asItStands(row)
}
