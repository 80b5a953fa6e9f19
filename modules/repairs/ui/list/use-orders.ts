import { useListed } from '../../../../ui/service-orders/use-listed'
import { rendererApi } from '../../../../ui/shell/client'
import type { ShownOrder } from '../../main/records'

const firstQuery = { query: '', status: 'all' }

/** List and figures belong together: both are shown, or neither. */
async function request(query: typeof firstQuery) {
  const [rows, figures] = await Promise.all([
    rendererApi.invoke('technical:orders:list', query),
    rendererApi.invoke('technical:dashboard'),
  ])
  return { rows, figures }
}

const rowsOf = ({ rows }: Awaited<ReturnType<typeof request>>): readonly ShownOrder[] => rows

/** The shop's orders with its running figures, and the one that stands beside them. */
export const useOrders = () => useListed(firstQuery, request, rowsOf)

export type Orders = ReturnType<typeof useOrders>
