/** A refusal or failure that callers tell apart by its code; the message is for the person at the counter. */
export class Failure extends Error {
  readonly code: string

  constructor(code: string, message: string, details: Record<string, unknown> = {}) {
    super(message)
    this.name = 'Failure'
    this.code = code
    Object.assign(this, details)
  }
}

export const failureCode = (error: unknown): string =>
  error instanceof Error && 'code' in error ? String(error.code ?? '') : ''

export const messageOf = (error: unknown): string => (error instanceof Error ? error.message : String(error ?? ''))
