import { textOf } from '../fields'

/**
 * - "maybe": the tax office was asked and has not decided, or nobody heard it. The note may exist.
 * - "waiting": nobody has asked yet.
 */
export type NoteStanding = 'authorized' | 'cancelled' | 'refused' | 'maybe' | 'waiting'

/** What a note's state is called, by this program, older ones, the emitter and the tax office. */
const words: Record<Exclude<NoteStanding, 'waiting'>, string[]> = {
  authorized: [
    ...['authorized', 'authorised', 'issued', 'approved', 'success', 'ok'],
    ...['autorizada', 'autorizado', 'aprovada', 'aprovado', 'emitida', 'emitido'],
  ],
  cancelled: ['cancelled', 'canceled', 'cancelled_fiscal', 'cancelada', 'cancelado'],
  refused: [
    ...['error', 'failed', 'rejected', 'denied', 'invalid', 'not_authorized', 'numbering_conflict'],
    ...['erro', 'rejeitada', 'rejeitado', 'denegada', 'denegado'],
  ],
  maybe: ['submitting', 'processing', 'retrying', 'pending_confirmation'],
}

const standings = new Map(
  Object.entries(words).flatMap(([standing, names]) => names.map(name => [name, standing as NoteStanding] as const)),
)

/** Whether a note counts, by the state that it is stored or answered with. SQL asks `pdv_note_standing`. */
export const noteStanding = (status: unknown): NoteStanding => standings.get(textOf(status).toLowerCase()) ?? 'waiting'
