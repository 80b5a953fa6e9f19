import type { CloudRecord } from './memory'

export const isRecord = (value: unknown): value is CloudRecord =>
  typeof value === 'object' && value !== null && !Array.isArray(value)

/** A part of an answer that should be a record; empty when it is none. */
export const record = (value: unknown): CloudRecord => (isRecord(value) ? value : {})

/** An older cloud does not have the route yet: nothing failed. */
export const missingRoute = (error: unknown): boolean =>
  [404, 405].includes((error as { status?: number } | null)?.status ?? 0)
