/*
 * Reads a quote's history into events of one complete shape and appends new ones. Stored and new
 * events both pass through quoteEvent, so readers find every field filled in; nothing is written
 * here, and the caller stores the returned list.
 */
import { randomBytes } from 'node:crypto'
import { type Fields, listOf, textOf } from '../../common/fields'
import { roundCurrency } from '../../common/money'
import { quoteStatus } from '../../common/selling/quote-status'
import { now } from '../frame/clock'
import { state } from '../frame/state'

export type QuoteEvent = {
  id: string
  type: string
  status: string
  statusLabel: string
  label: string
  createdAt: string
  at: string
  note: string
  actor: string
  amount: number
}

/**
 * The label and the time each stand under two names with one value, whichever was given. An amount
 * that is no number becomes 0.
 */
function quoteEvent(event: Fields, position = 0): QuoteEvent {
  const status = textOf(event.status) || 'draft'
  const label = textOf(event.statusLabel) || textOf(event.label) || quoteStatus(status).label
  const at = textOf(event.createdAt) || textOf(event.at) || now()
  return {
    id: textOf(event.id) || `event-${position + 1}-${at}`,
    type: textOf(event.type) || 'status',
    status,
    statusLabel: label,
    label,
    createdAt: at,
    at,
    note: textOf(event.note ?? event.message),
    actor: textOf(event.actor ?? event.author) || 'PDV',
    amount: roundCurrency(Number(event.amount) || 0),
  }
}

export const quoteTimeline = (events: unknown): QuoteEvent[] => listOf(events).map(quoteEvent)

type NewEvent = Pick<QuoteEvent, 'type' | 'status' | 'note' | 'amount'> & { actor?: string }

/** The history with one more event; the oldest of a long negotiation fall off. */
export function withQuoteEvent(events: unknown, event: NewEvent): QuoteEvent[] {
  const actor = event.actor || state.currentOperator?.name || 'PDV'
  const added = quoteEvent({ ...event, id: randomBytes(8).toString('hex'), createdAt: now(), actor })
  // At 150 events, one more pushes out the first.
  return [...quoteTimeline(events), added].slice(-150)
}
