import { textOf } from '../../../common/fields'
import { failureCode, messageOf } from '../../frame/failure'
import { fiscalGlobalBlock, setFiscalGlobalBlock } from '../block'
import { unanswered } from '../issue/unanswered'
import { hasOnlyToWait } from '../issue/waits'
import { fiscalErrorIsTransient, fiscalRetryDelayMinutes, isFiscalConsumptionError } from '../texts'

/** What becomes of a sale's entry after a failure. */
export type Verdict = {
  status: 'pending' | 'waiting_correction'
  /** When the next attempt is due; none where a person must act first. */
  nextAttemptAt: string | null
  text: string
}

type Circumstances = {
  /** How many attempts there were: each one waits longer. */
  attempts: number
  /** The sale is tried again whatever the text says; only the tax office's pause counts more. */
  forcePending?: boolean
  /** It was the last attempt that the queue makes by itself. */
  last?: boolean
  /** The words are those of a former attempt: the pause that they speak of began back then. */
  remembered?: boolean
}

/** An excess of requests also begins the pause that keeps this computer quiet. */
export function verdictOn(
  error: unknown,
  { attempts, forcePending = false, last = false, remembered = false }: Circumstances,
): Verdict {
  const text = (error instanceof Error ? messageOf(error) : textOf(error)).slice(0, 4000)
  const minutes = fiscalRetryDelayMinutes(attempts, text)
  const due = new Date(Date.now() + minutes * 60_000).toISOString()
  // Nobody has refused this note: its words, which may name the pause, are about something else.
  if (hasOnlyToWait(error)) return { status: 'pending', nextAttemptAt: fiscalGlobalBlock()?.until ?? due, text }
  if (isFiscalConsumptionError(text)) {
    if (!remembered) setFiscalGlobalBlock(minutes, text)
    return { status: 'waiting_correction', nextAttemptAt: due, text }
  }
  const passes = forcePending || fiscalErrorIsTransient(text) || failureCode(error) === unanswered
  if (!last && passes) return { status: 'pending', nextAttemptAt: due, text }
  return { status: 'waiting_correction', nextAttemptAt: null, text }
}
