import { useListed } from '../../../../ui/service-orders/use-listed'
import { rendererApi } from '../../../../ui/shell/client'
import type { ListedOrder, OrdersPage, OrdersRequest } from '../../main/workshop/orders/list'
import { firstPage, type PageQuery } from '../list/use-records'

/** All of the board at once; whoever has more cars in the workshop looks for theirs. */
const mostOnBoard = 100

const ordersPage = (request: OrdersRequest) =>
  rendererApi.invoke('autoparts:work-orders:list', request) as Promise<OrdersPage>

async function request({ query, page, pageSize }: PageQuery) {
  const [board, over] = await Promise.all([
    ordersPage({ query, onBoard: true, page: 1, pageSize: mostOnBoard }),
    ordersPage({ query, onBoard: false, page, pageSize }),
  ])
  return { board, over }
}
type Found = Awaited<ReturnType<typeof request>>

const rowsOf = ({ board, over }: Found): ListedOrder[] => [...board.rows, ...over.rows]

/** The orders in the workshop, those that have left it, and the one that stands beside them. */
export const useOrders = () => useListed(firstPage, request, rowsOf)

export type Orders = ReturnType<typeof useOrders>
