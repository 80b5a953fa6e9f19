import { types } from 'node:util'

/**
 * A failure as it leaves a thread. Of the database's own ones nothing but a bare record would arrive, without a text: they
 * are no failures in the eyes of whatever copies a message.
 */
export function wholeFailure(error: unknown): unknown {
  if (types.isNativeError(error) || !(error instanceof Error)) return error
  const { message, stack } = error as Error
  return Object.assign(new Error(message), { stack })
}
