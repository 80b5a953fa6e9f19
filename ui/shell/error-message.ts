export const unknownFailure = 'Não foi possível concluir a operação.'

/** A reason as a sentence within others: some come with their full stop, some without. */
export const withFullStop = (reason: string): string => reason.replace(/[\s.]*$/, '.')

/** The field in which a failure is put right, such as the one for a PIN; empty when it names none. */
export const askedField = (failure: unknown): string => (failure as { asks?: string } | null | undefined)?.asks ?? ''

/** The sentence that a failure carries for people, or the given one when it carries none. */
export function errorMessage(failure: unknown, fallback = unknownFailure): string {
  if (typeof failure === 'string' && failure.trim()) return failure
  const message = (failure as { message?: unknown } | null | undefined)?.message
  return typeof message === 'string' && message.trim() ? message : fallback
}
