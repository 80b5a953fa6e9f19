import { useEffect, useState } from 'react'
import type { ResultOf } from '../../../../../main/program/channels'
import { rendererApi } from '../../../../../ui/shell/client'
import { errorMessage } from '../../../../../ui/shell/error-message'
import { notify } from '../../../../../ui/shell/kit/notices/notify'
import { usePagedList } from '../../../../../ui/shell/use-paged-list'
import type { ViewName } from '../../../main/management/records'

const first = { view: 'stock' as ViewName, search: '', page: 1, pageSize: 20 }

/** One view of the shop's figures, a page at a time. */
export const useView = () =>
  usePagedList(first, async (query, requestId) => {
    const answer = await rendererApi.invoke('autoparts:reports:page', { ...query, requestId })
    // Most rows are sums: each is known by its place alone.
    const rows = answer.rows.map((row, at) => ({ id: answer.from + at, row }))
    return { ...answer, rows }
  })

/** What lies in the store, and how many rows each view has. */
export function useFigures() {
  const [figures, setFigures] = useState<ResultOf<'autoparts:reports:summary'>>()
  useEffect(() => {
    rendererApi.invoke('autoparts:reports:summary').then(setFigures, failure => notify(errorMessage(failure), 'error'))
  }, [])
  return figures
}
