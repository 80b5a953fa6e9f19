/*
 * Feeds the customer list: a paged query that starts from fixed filters and is sent to the main
 * process over gas:customers.
 */
import { rendererApi } from '../../../../ui/shell/client'
import { usePagedList } from '../../../../ui/shell/use-paged-list'

const restMs = 200

/**
 * The day limits are strings because they are typed; an empty one is a blank field. CustomersQuery
 * takes its shape from here.
 */
const first = {
  search: '',
  segment: 'all',
  minDays: '30',
  maxDays: '',
  neighborhood: '',
  sort: 'recency',
  page: 1,
  pageSize: 24,
}

export type CustomersQuery = typeof first

/** Delivery customers, those first who have waited longest. */
export const useDeliveryCustomers = (search: string) =>
  usePagedList({ ...first, search }, query => rendererApi.invoke('gas:customers', query), {
    typed: ['search', 'neighborhood', 'minDays', 'maxDays'],
    typingPauseMs: restMs,
  })

export type DeliveryCustomers = ReturnType<typeof useDeliveryCustomers>
