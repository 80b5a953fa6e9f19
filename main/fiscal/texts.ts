import { textOf } from '../../common/fields'
import { failureCode, messageOf } from '../frame/failure'

/*
 * What a failure's text means. Emitter, cloud and tax office say it in words alone, and the queue keeps the words: so
 * the words decide what happens next. The order of asking counts: an excess of requests first, then a confirmation that
 * got lost, then trouble that passes.
 */

const saying = (error: unknown): string => (error instanceof Error ? messageOf(error) : textOf(error))

/** "Consumo indevido": the tax office shuts out whoever asks too often. */
export const isFiscalConsumptionError = (error: unknown): boolean =>
  /consumo indevido|rejei[çc][ãa]o:?\s*656|cstat\s*[:=]?\s*656|<cstat>\s*656\s*<\/cstat>|lote n[ãa]o processado:?\s*656/i.test(
    saying(error),
  )

const settled = /prazo de reenvio.*expirou|nota n[ãa]o autorizada:\s*\d|rejei[çc][ãa]o\s*:\s*\d|consumo indevido/is
const unconfirmed =
  /pending_confirmation|sefaz ainda n[ãa]o confirmou|aguardando confirma[çc][ãa]o fiscal|mesma chave.*consultad|chave j[áa] est[áa] sendo consultada|chave ainda n[ãa]o consta na sefaz/is

/** The note may exist: it is asked for again under its own key, never issued anew. */
export function isPendingConfirmation(error: unknown): boolean {
  const text = saying(error)
  if (settled.test(text)) return false
  return failureCode(error) === 'FISCAL_PENDING_CONFIRMATION' || unconfirmed.test(text)
}

/**
 * The tax office's "no" to this very note. An excess of requests says nothing of it, and a number that is taken may have
 * been taken by the note itself.
 */
export const isRejectedNote = (error: unknown): boolean =>
  (settled.test(saying(error)) || /denegad[ao]/i.test(saying(error))) &&
  !isFiscalConsumptionError(error) &&
  !isFiscalNumberingConflict(error)

const passing = [
  /timeout|timed out|network|fetch|econn|enotfound|socket|temporar|indispon|fora do ar|servi[çc]o.*parad/s,
  /http\s*(408|425|429|500|502|503|504)|cstat\s*(108|109|999)|sefaz.*(offline|indispon)/s,
  // The cloud client's own sentences.
  /demorou para responder|conexão com o cloud oscilou|ocupado com muitas conexões|verificando a conexão deste computador|cloud não informou/,
]

/** Trouble that passes by itself; everything else waits for a person. */
export const fiscalErrorIsTransient = (error: unknown): boolean =>
  isPendingConfirmation(error) || passing.some(pattern => pattern.test(saying(error).toLowerCase()))

const longWaits = [65, 120, 240, 480, 720, 1440]
const shortWaits = [1, 1, 2, 2, 5, 5, 10, 15, 30, 30]

/** How long the next attempt waits, by how many there were and what the last one met. */
export function fiscalRetryDelayMinutes(attempt: unknown, error: unknown): number {
  const index = Math.min(9, Math.max(0, Math.trunc(Number(attempt)) || 0))
  if (isFiscalConsumptionError(error)) return longWaits[Math.min(index, 5)]!
  if (isPendingConfirmation(error)) return shortWaits[index]!
  return Math.min(360, Math.max(5, 5 * 2 ** index))
}

const bodyOf = (error: unknown): string => {
  const { body, data, response } = (error ?? {}) as { body?: unknown; data?: unknown; response?: unknown }
  return JSON.stringify(body ?? data ?? response ?? '') ?? ''
}

/** The Host changed between practice and real documents while this computer had the old mode. */
export const isFiscalModeRevisionMismatch = (error: unknown): boolean =>
  /host\s+alterou\s+o\s+modo\s+fiscal|modo fiscal[^.]{0,80}(alterad|revis[ãa]o|dessincroniz)|expectedFiscalModeRevision|fiscal[_\s-]*mode[_\s-]*revision|sincronize\s+o\s+caixa/i.test(
    `${saying(error)} ${bodyOf(error)}`,
  )

/** The number was used before. The emitter takes the next one by itself when asked again. */
export const isFiscalNumberingConflict = (error: unknown): boolean =>
  /duplicidade de nf-?e|rejei[çc][ãa]o:?\s*(204|539)|cstat\s*(204|539)|\b(204|539)\b/i.test(saying(error))

const aboutServices =
  /nfs-?e|declara[çc][ãa]o de presta[çc][ãa]o de servi[çc]os|\bdps\b|lista de servi[çc]os|c[óo]digo municipal|servi[çc]o municipal|conector municipal|provedor municipal|inscri[çc][ãa]o municipal|\biss(qn)?\b|dados do tomador|cnae.*servi[çc]o/is

/** What only service documents need never holds up a note of goods. */
export const fiscalStatusErrorIsNfseOnly = (error: unknown): boolean => aboutServices.test(saying(error))
