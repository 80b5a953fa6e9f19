/** The text or number in a field of an answer; a record or a list there says nothing. */
export const answerText = (value: unknown): string =>
  typeof value === 'string' || typeof value === 'number' ? `${value}` : ''

/** An older cloud does not have the route yet: nothing failed. */
export const missingRoute = (error: unknown): boolean =>
  [404, 405].includes((error as { status?: number } | null)?.status ?? 0)

/** An empty answer, or one that says it failed, is no answer, whatever its status: nothing is read from it. */
export const saysSomething = (answer: { readonly [field: string]: unknown }): boolean =>
  answer.ok !== false && Object.keys(answer).length > 0
