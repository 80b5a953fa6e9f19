/** The sentence that a failure carries for people, or the given one when it carries none. */
export function errorMessage(failure: unknown, fallback: string): string {
  if (typeof failure === 'string' && failure.trim()) return failure
  const message = (failure as { message?: unknown } | null | undefined)?.message
  return typeof message === 'string' && message.trim() ? message : fallback
}
