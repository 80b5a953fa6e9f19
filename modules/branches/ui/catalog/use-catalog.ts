import { useState } from 'react'
import { useRequest } from '../../../../ui/shell/request'
import { useDebouncedValue } from '../../../../ui/shell/use-debounced-value'
import type { Branches } from '../frame/use-branches'
import { type Choice, choicesOf, isFound, type Kind, type Mode } from './rows'

const restMs = 220
const everything = { search: '', category: '', stock: 'all', page: 1 }

export type Chosen = Choice & { quantity: string }

/** What one company has, and what somebody takes out of it. What is chosen stays while one looks for more. */
export function useCatalog(screen: Branches, mode: Mode) {
  const { found: overview, own } = screen
  const linked = (overview?.links ?? [])
    .filter(({ status }) => status === 'active')
    .map(({ otherId, otherName }) => ({ id: otherId, name: otherName }))
  const firstLinked = linked.find(({ id }) => id === screen.source) ?? linked[0]
  const [asked, setSource] = useState<string>()
  const source = asked ?? (mode === 'stock' ? screen.source : (firstLinked?.id ?? ''))
  const [destination, setDestination] = useState<string>()
  const [kind, setKind] = useState<Kind>('products')
  const [query, setQuery] = useState(everything)
  const [chosen, setChosen] = useState<ReadonlyMap<string, Chosen>>(new Map())
  const [requestId, setRequestId] = useState<string>()

  const question = useDebouncedValue({ ...query, tenantId: source, kind }, query.search ? restMs : 0)
  const answer = useRequest('branches:search', question)
  const found = source && isFound(answer.data) ? answer.data : undefined

  function beginAnew(change: () => void) {
    change()
    setQuery(everything)
    choose(new Map())
  }
  /** Another choice is another transfer. */
  function choose(next: ReadonlyMap<string, Chosen>) {
    setChosen(next)
    setRequestId(undefined)
  }

  return {
    mode,
    kind,
    query,
    source,
    isOwn: source === own,
    companies: mode === 'stock' ? [{ id: own, name: overview?.companyName ?? '' }, ...linked] : linked,
    linked,
    destination: destination ?? linked[0]?.id ?? '',
    setDestination(id: string) {
      setDestination(id)
      setRequestId(undefined)
    },
    setSource: (id: string) => beginAnew(() => setSource(id)),
    setKind: (next: Kind) => beginAnew(() => setKind(next)),
    ask: (change: Partial<typeof everything>) => setQuery({ ...query, page: 1, ...change }),
    found,
    rows: found ? choicesOf(found, mode, kind) : source ? undefined : [],
    loading: answer.busy,
    error: answer.error,
    reload: answer.reload,
    chosen,
    choose,
    /** The same one for each try with the same goods, so that they are sent once. */
    requestId(): string {
      const id = requestId ?? crypto.randomUUID()
      setRequestId(id)
      return id
    },
    forgetRequest: () => setRequestId(undefined),
  }
}

export type Catalog = ReturnType<typeof useCatalog>
