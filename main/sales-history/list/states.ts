import type { SalesFilter } from './query'

export const paidStates = ['paid', 'approved', 'authorized', 'received']
const cancelledStates = [
  'cancelled',
  'canceled',
  'voided',
  'refunded',
  'estornada',
  'estornado',
  'cancelada',
  'cancelado',
]

/** Nobody owes anything for it: it was paid, or the debt was dropped. A sale on credit keeps its own state all the same. */
export const settledStates = [...paidStates, ...cancelledStates]
export const isSettled = (paymentStatus: string): boolean => settledStates.includes(paymentStatus.toLowerCase())

/** What was taken on credit, here or, as a debt that was brought along, before. */
export const creditStates = ['credit_receivable', 'imported_debt']

/** For a comparison with a state in small letters. */
export const quoted = (states: readonly string[]) => `(${states.map(state => `'${state}'`).join(', ')})`

/** Cancelled sales are listed when they are asked for. */
export const isListed = (status: string, filter: SalesFilter): boolean =>
  filter.status ? status.toLowerCase() === filter.status : !cancelledStates.includes(status.toLowerCase())

/** The same for a statement, which names the state that is asked for "@status". */
export const listed = (status: string, filter: SalesFilter): string =>
  filter.status ? `lower(${status}) = @status` : `lower(${status}) NOT IN ${quoted(cancelledStates)}`
