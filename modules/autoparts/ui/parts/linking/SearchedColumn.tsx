import type { ReactNode, Ref } from 'react'
import { SearchInput } from '../../../../../ui/shell/kit/fields/SearchInput'
import { Head } from '../../../../../ui/shell/kit/figures/Head'
import { Pagination } from '../../../../../ui/shell/kit/lists/Pagination'
import type { PagedQuery } from '../../../../../ui/shell/use-paged-list'

type Searched = {
  query: PagedQuery
  ask(change: Partial<PagedQuery>): void
  pages: number
  total: number
  loading: boolean
}

/** One of two lists from which one chooses side by side: what is looked for, what was found, and its pages. */
export const SearchedColumn = ({
  name,
  title,
  count,
  placeholder,
  field,
  list,
  onSize,
  children,
}: {
  name: string
  title: string
  /** How many are chosen. */
  count: string
  placeholder: string
  /** The search to which the keys lead. */
  field?: Ref<HTMLInputElement>
  list: Searched
  onSize(pageSize: number): void
  children: ReactNode
}) => (
  <section className="listing" aria-label={name}>
    <SearchInput
      ref={field}
      label={`Buscar ${name.toLowerCase()}`}
      placeholder={placeholder}
      shortcut={field ? 'Ctrl+F' : undefined}
      autoFocus={!!field}
      value={list.query.search}
      onChange={search => list.ask({ search })}
    />
    <Head title={title}>
      <span className="quiet">{count}</span>
    </Head>
    <div className="rows">{children}</div>
    <div className="foot">
      <Pagination {...list.query} {...list} onPage={page => list.ask({ page })} onSize={onSize} />
    </div>
  </section>
)
