const codes = new Set([
  'CLIENT_TIMEOUT',
  'SERVER_TIMEOUT',
  'SERVER_NETWORK_ERROR',
  'SERVER_NOT_CONFIGURED',
  'PAYMENT_PROVIDER_OFFLINE',
  'PAYMENT_PROVIDER_UNAVAILABLE',
])
const words =
  /offline|sem internet|network|fetch failed|socket|econn|enotfound|eai_again|timeout|timed out|fora do ar|maintenance|manuten[cç][aã]o/i

/**
 * Whether a failure means that nobody answered, so that a charge may live on unseen. What the main process refused has
 * only its text left by the time it is here.
 */
export function isOfflinePaymentError(error: unknown): boolean {
  const { code, status, message, body } = (error ?? {}) as Record<string, unknown>
  if (
    codes.has(
      String(code ?? '')
        .trim()
        .toUpperCase(),
    )
  )
    return true
  if ([408, 425, 429, 502, 503, 504].includes(Number(status))) return true
  return words.test(String(message || body || (typeof error === 'string' ? error : '')))
}

/** Without a network no question about a payment can be answered. */
export const isOnline = (): boolean => globalThis.navigator?.onLine !== false
