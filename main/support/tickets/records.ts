/** A ticket as the list shows it. */
export type TicketRow = {
  /** As the support numbers it, or "local:" and the id of one that still waits here. */
  id: string
  protocol: string
  subject: string
  category: string
  status: string
  priority: string
  last_message_at: string
  message_count: number
  queued?: true
  /** The support said no to it, for the reason in `last_error`. */
  refused?: boolean
  last_error?: string
  /** What was written, of one that still waits here. */
  message?: string
}

export type TicketList = {
  ok: boolean
  rows: TicketRow[]
  /** How much waits here, answers too. */
  pending: number
  /** How much of it leaves by itself: the support has not said no to it. */
  leaving: number
  /** Only what waits here stands in `rows`. */
  offline?: true
  error?: string
}

export type TicketMessage = {
  id: string
  author_type: string
  author_name: string
  created_at: string
  message: string
}

export type TicketDetail = {
  ticket: { id: string; protocol: string; subject: string; status: string }
  messages: TicketMessage[]
}
