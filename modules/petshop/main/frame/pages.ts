import { statement } from '../../../../main/database/statements'
import { onePage, type Page, type PageRequest } from '../../../../main/frame/paging'
import { state } from '../../../../main/frame/state'

const leastRows = 5

/** A page of this module's lists. */
export const petshopPage = <Row>(
  total: number,
  request: PageRequest,
  read: (limit: number, offset: number) => Row[],
): Page<Row> => onePage(total, request, read, leastRows)

/** A page of records that were found and sorted already. The query gives each its place as `found.key`. */
export const pageOfFound = <Row>(ids: readonly number[], request: PageRequest, query: string): Page<Row> =>
  petshopPage(ids.length, request, (limit, offset) =>
    statement<Row>(state.db, `${query} ORDER BY found.key`).all(JSON.stringify(ids.slice(offset, offset + limit))),
  )
