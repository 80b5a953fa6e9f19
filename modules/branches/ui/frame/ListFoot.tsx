import { Pagination } from '../../../../ui/shell/kit/lists/Pagination'

type List = { query: { page: number; pageSize: number }; pages: number; ask(change: { page: number }): void }

/** Below a list: how many there are, and the way to the other pages. */
export const ListFoot = ({
  list: { query, pages, ask },
  name,
  total,
  more,
  loading,
}: {
  list: List
  name: string
  /** Undefined until somebody knows. */
  total: number | undefined
  /** Of less weight: it gives way in a small window. */
  more?: [name: string, figure: string]
  loading: boolean
}) => (
  <footer className="foot">
    <dl>
      <div>
        <dt>{name}</dt>
        <dd>{total ?? '—'}</dd>
      </div>
      {more && (
        <div data-extra>
          <dt>{more[0]}</dt>
          <dd>{more[1]}</dd>
        </div>
      )}
    </dl>
    <Pagination
      page={query.page}
      pages={pages}
      total={total ?? 0}
      pageSize={query.pageSize}
      loading={loading}
      onPage={page => ask({ page })}
    />
  </footer>
)
