import { Failure, failureCode, messageOf } from '../frame/failure'
import { answerText } from './answer'
import type { CloudRecord } from './memory'

type CloudFailure = { status?: unknown; technicalDetail?: unknown }

const refusals = new Set([400, 404, 409, 410, 422])

const statusOf = (error: unknown): number => Number((error as CloudFailure | null | undefined)?.status) || 0

/**
 * The cloud looked at what it was sent and said no to it, for good. Anything else, an expired login or a busy server too,
 * means "not yet": the same may be sent again.
 */
export const isRefused = (error: unknown): boolean => refusals.has(statusOf(error))

/** Whether the cloud answered at all, if only that it can't just now. */
export const isAnswered = (error: unknown): boolean => statusOf(error) > 0

const unreachable = ['SERVER_TIMEOUT', 'SERVER_CONNECT_TIMEOUT', 'SERVER_NETWORK_ERROR', 'SERVER_NOT_CONFIGURED']
const soundsOffline = /timeout|network|fetch|socket|econn|enotfound|eai_again|sem comunica|offline|internet/i

/** For whoever tells a person why something waits. Some failures have passed through others, and kept only their words. */
export const isOffline = (error: unknown): boolean =>
  unreachable.includes(failureCode(error)) || soundsOffline.test(messageOf(error))

/** The answer to something that was to be done. One that says it failed is no success, whatever its number. */
export function confirmed(answer: CloudRecord): CloudRecord {
  if (answer.ok !== false) return answer
  const message = answerText(answer.error) || answerText(answer.message) || 'O servidor não confirmou a operação.'
  throw new Failure(answerText(answer.code), message, { status: 200, body: answer })
}

const neverConnected =
  /ECONNREFUSED|ENOTFOUND|EAI_AGAIN|EHOSTUNREACH|ENETUNREACH|CONNECT_TIMEOUT|CERT|certificate|ERR_(NAME_NOT_RESOLVED|INTERNET_DISCONNECTED|CONNECTION_REFUSED|ADDRESS_UNREACHABLE)/i

/** The cloud's own "no", for now or for good: nothing was done. A server that broke down or gave up has said nothing. */
export function isDenied(error: unknown): boolean {
  const status = statusOf(error)
  return status >= 400 && status < 500 && status !== 408
}

/** Nobody said no, and the request was on its way: the work may be done. */
export function mayHaveArrived(error: unknown): boolean {
  // An answer that can't be read comes with the number of a good one.
  if (isAnswered(error)) return !isDenied(error)
  const { technicalDetail } = (error ?? {}) as CloudFailure
  return technicalDetail !== undefined && !neverConnected.test(String(technicalDetail))
}
