import { fiscalDocumentCStat, readableText } from '../../../../common/fiscal/readers'
import type { FiscalQueueRow } from '../../../../main/fiscal/types'
import type { NoticeType } from '../../../shell/kit/notices/Notice'

/* One sale whose note is missing, as a person reads it. */

export type QueueEntry = FiscalQueueRow

const consumption = /656|consumo indevido/i
const unconfirmed =
  /sefaz ainda n[aã]o confirmou|aguardando confirma[cç][aã]o fiscal|mesma chave.*consultad|pending_confirmation/i
const confirmationEnded = /prazo de reenvio.*expirou/i
const sameKey = /there is no active transaction|aguardando confirmação|pending_confirmation|mesma chave/i

export const errorOf = (entry: QueueEntry): string => readableText(entry.last_error)

const statusOf = (entry: QueueEntry): string => entry.status.toLowerCase()
export const isIssued = (entry: QueueEntry): boolean => statusOf(entry) === 'issued'

export function stateOf(entry: QueueEntry): string {
  const error = errorOf(entry)
  const status = statusOf(entry)
  if (status === 'issued') return 'Autorizada'
  if (status === 'retrying') return 'Emitindo'
  if (consumption.test(error)) return 'Aguardar SEFAZ'
  if (unconfirmed.test(error) && !confirmationEnded.test(error)) return 'Aguardando confirmação'
  return status === 'waiting_correction' ? 'Corrigir dados' : 'Aguardando nota'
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
  const status = statusOf(entry)
  return status === 'issued' ? 'success' : status === 'waiting_correction' ? 'error' : 'warning'
}

/** When the program tries by itself; undefined where that is now or never. */
export function nextAttemptOf({ next_attempt_at }: QueueEntry, now: number): Date | undefined {
  const next = new Date(next_attempt_at ?? '')
  return next.getTime() > now ? next : undefined
}

/** The tax office said that this very note came too often: another try before its time would make it worse. */
export const isHeldBack = (entry: QueueEntry, now: number): boolean =>
  nextAttemptOf(entry, now) !== undefined && consumption.test(errorOf(entry))

export const retryLabelOf = (entry: QueueEntry): string =>
  sameKey.test(`${errorOf(entry)} ${entry.status}`) ? 'Consultar mesma chave' : 'Tentar novamente'

/** The entry as a document, for the report that somebody copies. */
export const documentOf = ({ id: _, ...entry }: QueueEntry) => ({
  ...entry,
  number: entry.sale_number || entry.sale_id,
  total: entry.sale_total,
})

export const codeOf = (entry: QueueEntry): string => fiscalDocumentCStat(entry)
