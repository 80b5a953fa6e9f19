import { isNotTriedYet } from '../../../../common/fiscal/not-tried-yet'
import { fiscalDocumentCStat, readableText } from '../../../../common/fiscal/readers'
import type { FiscalQueueRow } from '../../../../main/fiscal/types'
import type { NoticeType } from '../../../shell/kit/notices/Notice'
import { guidanceOf } from '../document'

/* One sale whose note is missing, as a person reads it. */

export type QueueEntry = FiscalQueueRow

const unconfirmed =
  /sefaz ainda n[aã]o confirmou|aguardando confirma[cç][aã]o fiscal|mesma chave.*consultad|pending_confirmation/i
const confirmationEnded = /prazo de reenvio.*expirou/i
const sameKey = /there is no active transaction|aguardando confirmação|pending_confirmation|mesma chave/i

/** Why the last attempt brought no note; empty where there was none. */
export function errorOf(entry: QueueEntry): string {
  const said = readableText(entry.last_error)
  return isNotTriedYet(said) ? '' : said
}

export const codeOf = (entry: QueueEntry): string => fiscalDocumentCStat(entry)

/** The tax office said that it was asked too often. */
const cameTooOften = (entry: QueueEntry): boolean => /\b656\b|consumo indevido/i.test(errorOf(entry))

const statusOf = (entry: QueueEntry): string => entry.status.toLowerCase()
export const isIssued = (entry: QueueEntry): boolean => statusOf(entry) === 'issued'

/** Only a person sends such a note again. */
export const waitsForPerson = (entry: QueueEntry): boolean => statusOf(entry) === 'waiting_correction'

/** `paused`: the tax office wants to hear nothing of this note now. */
export function stateOf(entry: QueueEntry, paused: boolean): string {
  const error = errorOf(entry)
  const status = statusOf(entry)
  if (status === 'issued') return 'Autorizada'
  if (status === 'retrying') return 'Emitindo'
  if (cameTooOften(entry)) return paused ? 'Aguardar SEFAZ' : waitsForPerson(entry) ? 'Pausa encerrada' : waits
  if (unconfirmed.test(error) && !confirmationEnded.test(error)) return 'Aguardando confirmação'
  return waitsForPerson(entry) ? 'Corrigir dados' : waits
}

const waits = 'Aguardando nota'

/** What to do about its error. */
export function adviceOf(entry: QueueEntry, paused: boolean): string {
  if (paused || !cameTooOften(entry)) return guidanceOf(errorOf(entry))
  return waitsForPerson(entry)
    ? 'A pausa que a SEFAZ pediu terminou. Se a nota já tinha sido rejeitada, corrija o motivo; depois tente novamente somente esta nota.'
    : 'A pausa que a SEFAZ pediu terminou. A nota segue automaticamente.'
}

/** Read again, a list keeps its order: what changed is not pulled away from under the finger that points at it. */
export function inPlace(shown: readonly QueueEntry[], read: readonly QueueEntry[]): QueueEntry[] {
  const known = new Set(shown.map(({ id }) => id))
  const kept = shown.flatMap(({ id }) => read.find(entry => entry.id === id) ?? [])
  const waiting = kept.findLastIndex(entry => !isIssued(entry)) + 1
  return [...kept.slice(0, waiting), ...read.filter(({ id }) => !known.has(id)), ...kept.slice(waiting)]
}

/** Only what waits for a person is urgent. */
export function toneOf(entry: QueueEntry): NoticeType {
  return isIssued(entry) ? 'success' : waitsForPerson(entry) ? 'error' : 'warning'
}

/** From when on the note may be sent again; undefined where that is now or never. */
export function nextAttemptOf({ next_attempt_at }: QueueEntry, now: number): Date | undefined {
  const next = new Date(next_attempt_at ?? '')
  return next.getTime() > now ? next : undefined
}

/** The tax office said that this very note came too often: another try before its time would make it worse. */
export const isHeldBack = (entry: QueueEntry, now: number): boolean =>
  nextAttemptOf(entry, now) !== undefined && cameTooOften(entry)

export const retryLabelOf = (entry: QueueEntry): string =>
  sameKey.test(`${errorOf(entry)} ${entry.status}`) ? 'Consultar mesma chave' : 'Tentar novamente'

/** The entry as a document, for the report that somebody copies. */
export const documentOf = ({ id: _, ...entry }: QueueEntry) => ({
  ...entry,
  number: entry.sale_number || entry.sale_id,
  total: entry.sale_total,
})
