import type { ReactNode } from 'react'
import type { RequestState } from '../../request'
import { Notice } from '../notices/Notice'
import { EmptyState } from './EmptyState'
import { RequestFailed } from './RequestFailed'
import { Skeleton } from './Skeleton'

/** The answer of a request as a list: its rows, or why there are none. */
export function List<Row>({
  of: request,
  empty,
  className = 'menu',
  children,
}: {
  of: RequestState<readonly Row[] | { rows: readonly Row[] }>
  /** What to say when there is nothing. */
  empty: ReactNode
  className?: string
  children(row: Row, at: number): ReactNode
}) {
  const { data, error, reload } = request
  const rows = data && ('rows' in data ? data.rows : data)
  if (rows?.length) {
    return (
      <>
        <Notice of={request} />
        <div className={className}>{rows.map(children)}</div>
      </>
    )
  }
  if (error) return <RequestFailed error={error} onRetry={reload} />
  if (rows) return <EmptyState title={empty} text="" />
  return (
    <div className="skeletons" aria-busy="true">
      <Skeleton>um nome qualquer</Skeleton>
      <Skeleton>um nome mais comprido</Skeleton>
      <Skeleton>outro nome</Skeleton>
    </div>
  )
}
