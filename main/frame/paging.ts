import { idOf, textOf } from '../../common/fields'

export type PageRequest = { page?: unknown; pageSize?: unknown; requestId?: unknown }

/** One page of a list, with all that a pager shows of it. */
export type Page<Row> = {
  rows: Row[]
  total: number
  page: number
  pages: number
  pageSize: number
  /** Places of the first and last row among all, from 1; 0 when there is none. */
  from: number
  to: number
  /** As the request named itself: a screen shows only the answer to its latest one. */
  requestId: string
}

export const asksForPage = ({ page, pageSize }: PageRequest): boolean => page !== undefined || pageSize !== undefined

const usualSize = 20
const mostRows = 100

/** Reads the page that a request means: never outside the list, never more than a hundred rows. */
export function onePage<Row>(
  total: number,
  request: PageRequest,
  read: (limit: number, offset: number) => Row[],
  leastRows = 10,
): Page<Row> {
  const pageSize = Math.min(mostRows, Math.max(leastRows, idOf(request.pageSize) || usualSize))
  const pages = Math.max(1, Math.ceil(total / pageSize))
  const page = Math.min(pages, Math.max(1, idOf(request.page)))
  const offset = (page - 1) * pageSize
  const rows = read(pageSize, offset)
  return {
    rows,
    total,
    page,
    pages,
    pageSize,
    from: total ? offset + 1 : 0,
    to: total ? offset + rows.length : 0,
    requestId: textOf(request.requestId),
  }
}
