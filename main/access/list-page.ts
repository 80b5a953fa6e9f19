import { clampWindowValue } from '../frame/values'

export type PageRequest = { page?: number | string; pageSize?: number | string; requestId?: unknown }

export const asksForPage = ({ page, pageSize }: PageRequest): boolean => page !== undefined || pageSize !== undefined

/** The page of a list that a request means: never outside the list, never more than a hundred rows. */
export function pageOf(total: number, request: PageRequest) {
  const pageSize = request.pageSize === undefined ? 20 : clampWindowValue(request.pageSize, 10, 100)
  const pages = Math.max(1, Math.ceil(total / pageSize))
  const page = clampWindowValue(request.page, 1, pages)
  const offset = (page - 1) * pageSize
  return {
    offset,
    numbers: {
      total,
      page,
      pages,
      pageSize,
      from: total ? offset + 1 : 0,
      to: Math.min(total, offset + pageSize),
      requestId: String(request.requestId ?? ''),
    },
  }
}
