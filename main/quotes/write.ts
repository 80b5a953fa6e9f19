import { serviceQuotes } from '../database/schema/service'
import { updateRow } from '../database/write-row'
import { state } from '../frame/state'
import type { QuoteRow } from './records'
import type { QuoteEvent } from './timeline'

export const writeQuote = (id: number, columns: Partial<QuoteRow>): void =>
  updateRow(state.db, serviceQuotes, id, columns)

/** The history stands in two columns, which always say the same. */
export const timelineColumns = (events: readonly QuoteEvent[]): Partial<QuoteRow> => {
  const text = JSON.stringify(events)
  return { timeline_json: text, events_json: text }
}
