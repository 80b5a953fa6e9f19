/*
 * Feeds the shared paged list from the product search channel, handing the list's `search` over as
 * `query` and passing on the request id that the list gives each question.
 */
import type { Page } from '../../../../../main/frame/paging'
import { rendererApi } from '../../../../../ui/shell/client'
import { usePagedList } from '../../../../../ui/shell/use-paged-list'
import type { FoundPart } from '../../../main/records'

/** The shop's parts, a page at a time. */
export const useParts = (pageSize: number) =>
  usePagedList(
    { search: '', page: 1, pageSize },
    ({ search: query, page, pageSize }, requestId) =>
      rendererApi.invoke('autoparts:products:search', { query, page, pageSize, requestId }) as Promise<Page<FoundPart>>,
  )

export type Parts = ReturnType<typeof useParts>
