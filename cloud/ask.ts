import type { Company, Json, State } from './state'

/** What a route is asked, and by whom. */
export type Ask = {
  state: State
  query: URLSearchParams
  body: Json
  /** The parts of the address that its pattern left open. */
  params: string[]
  /** Hash of the token that came with the request; empty without one. */
  session: string
  /** Where this service is reached, without a slash at the end. */
  url: string
  keepFile(bytes: Buffer, type: string): { url: string; sha256: string }
  /** The address that serves a kept file: HTTPS alone, as photos must come; empty for an unknown one. */
  fileUrl(sha256: string): string
}
export type CompanyAsk = Ask & { company: Company }

export type Answer = object | Promise<object>
/** By method and address, for example "POST /api/sync/commands/:id/ack". */
export type OpenRoutes = Record<string, (ask: Ask) => Answer>
export type CompanyRoutes = Record<string, (ask: CompanyAsk) => Answer>

/**
 * A refusal with the sentence that the operator will read. Never 404 or 405: to the program these mean that the cloud
 * does not know the route.
 */
export class Refusal extends Error {
  constructor(
    readonly status: number,
    message: string,
    readonly code = '',
  ) {
    super(message)
  }
}

export const text = (value: unknown): string =>
  typeof value === 'string' ? value.trim() : typeof value === 'number' ? String(value) : ''
export const number = (value: unknown): number => Number(value) || 0
export const record = (value: unknown): Json =>
  typeof value === 'object' && value !== null && !Array.isArray(value) ? (value as Json) : {}
export const records = (value: unknown): Json[] => (Array.isArray(value) ? value.map(record) : [])
export const now = (): string => new Date().toISOString()

/** A page of a list, as every list of the service is paged. */
export function pageOf<T>(rows: T[], query: URLSearchParams, size = 20): { rows: T[]; page: number; pages: number } {
  const pageSize = Math.min(100, Math.max(1, number(query.get('pageSize')) || size))
  const pages = Math.max(1, Math.ceil(rows.length / pageSize))
  const page = Math.min(pages, Math.max(1, number(query.get('page'))))
  return { rows: rows.slice((page - 1) * pageSize, page * pageSize), page, pages }
}
