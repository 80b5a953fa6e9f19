import { numberOf, textOf } from '../../../common/fields'
import { isRecord, type JsonRecord } from '../../../common/json'
import type { Child } from '../../../desktop/types'

/** What makes an answer that of this attempt and of no earlier one. */
export type Attempt = { attemptId: string; parentPid: number; targetVersion: string }

export type HelperReceipt = JsonRecord & { ok: true; source: 'receipt-file' | 'persistent-marker'; helperPid: number }

type Waiting = Attempt & {
  child: Pick<Child, 'on'>
  readReceipt(): unknown
  readMarker(): unknown
  isAlive(pid: number): boolean
  /** The helper is reading the installer, which takes a while on a slow disk. */
  onValidation(): void
  timeout?: number
  validationTimeout?: number
}

const taken = ['awaiting_app_exit', 'installing', 'installed', 'ready_to_switch']

/** Waits until the helper has taken over. Everything else fails, and the program stays open. */
export async function waitForAcknowledgement({
  child,
  readReceipt,
  readMarker,
  isAlive,
  onValidation,
  timeout = 60_000,
  validationTimeout = 180_000,
  ...attempt
}: Waiting): Promise<HelperReceipt> {
  const start = Date.now()
  let deadline = start + timeout
  let validated = false
  const launcher: { refusal?: string; ended?: true } = {}
  child.on('failed', reason => {
    launcher.refusal = reason
  })
  child.on('exit', () => {
    launcher.ended = true
  })

  const ofThisAttempt = (record: unknown): JsonRecord | null =>
    isRecord(record) &&
    textOf(record.attemptId) === attempt.attemptId &&
    numberOf(record.parentPid ?? record.helperParentPid) === attempt.parentPid &&
    textOf(record.targetVersion) === attempt.targetVersion
      ? record
      : null
  const lives = (record: JsonRecord) => numberOf(record.helperPid) > 0 && isAlive(numberOf(record.helperPid))
  const confirms = (record: JsonRecord) =>
    taken.includes(textOf(record.phase)) && !textOf(record.lastError) && lives(record)

  for (; Date.now() < deadline; await new Promise(next => setTimeout(next, 100))) {
    if (launcher.refusal !== undefined) throw new Error(`O auxiliar do Windows não iniciou: ${launcher.refusal}`)
    const marker = ofThisAttempt(read(readMarker))
    const receipt = ofThisAttempt(read(readReceipt))
    if (marker && ['failed', 'cancelled'].includes(textOf(marker.phase)))
      throw new Error(textOf(marker.lastError) || 'A tentativa de atualização foi interrompida.')
    if (receipt && confirms(receipt))
      return { ...receipt, ok: true, source: 'receipt-file', helperPid: numberOf(receipt.helperPid) }
    if (marker && confirms(marker))
      return { ...marker, ok: true, source: 'persistent-marker', helperPid: numberOf(marker.helperPid) }

    const validating = marker !== null && marker.phase === 'validating' && lives(marker)
    if (validating && !validated) {
      validated = true
      deadline = start + validationTimeout
      onValidation()
    }
    if (launcher.ended && !validating)
      throw new Error('O auxiliar do Windows encerrou antes de confirmar a atualização. O PDV continua aberto.')
  }
  throw new Error(
    validated
      ? 'A conferência do instalador excedeu três minutos. O PDV continua aberto; confira o antivírus e tente novamente.'
      : 'O Windows não confirmou o início da atualização em 60 segundos. O PDV continua aberto; tente novamente ou baixe pelo site.',
  )
}

/** A file that is missing or half-written says nothing yet. */
function read(file: () => unknown): unknown {
  try {
    return file()
  } catch {
    return null
  }
}
