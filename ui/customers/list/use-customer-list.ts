import { rendererApi } from '../../shell/client'
import { usePagedList } from '../../shell/use-paged-list'
import { firstQuery, pageRequest } from './query'

/** The customers of the screen. */
export const useCustomerList = () =>
  usePagedList(firstQuery, (query, requestId) =>
    rendererApi.invoke('customers:overview', pageRequest(query, requestId)),
  )

export type CustomerList = ReturnType<typeof useCustomerList>
