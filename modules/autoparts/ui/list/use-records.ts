import type { Page } from '../../../../main/frame/paging'
import { type Listed, useListed } from '../../../../ui/service-orders/use-listed'

export const firstPage = { query: '', page: 1, pageSize: 20 }
export type PageQuery = typeof firstPage

/** What a screen lists, and the record that stands beside it. */
export type Records<Row extends Listed, Found = Page<Row>> = ReturnType<typeof useListed<PageQuery, Found, Row>>

const rowsOf = <Row>({ rows }: Page<Row>): readonly Row[] => rows

/** Records of one kind, a page at a time. `request` must be the same function at every drawing. */
export const useRecords = <Row extends Listed>(request: (query: PageQuery) => Promise<Page<Row>>): Records<Row> =>
  useListed(firstPage, request, rowsOf<Row>)
