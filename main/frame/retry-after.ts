import { isRecord } from '../../common/json'

/** How long a failure asks to be left alone: the cloud's own wish, in the error or in its answer. */
export function errorRetryAfterMs(error: unknown): number {
  const asked = (from: unknown) => {
    if (!isRecord(from) && !(from instanceof Error)) return 0
    const { retryAfterMs, retry_after_ms } = from as { retryAfterMs?: unknown; retry_after_ms?: unknown }
    const ms = Number(retryAfterMs ?? retry_after_ms)
    return Number.isFinite(ms) && ms > 0 ? ms : 0
  }
  return asked(error) || asked((error as { body?: unknown } | null | undefined)?.body)
}
