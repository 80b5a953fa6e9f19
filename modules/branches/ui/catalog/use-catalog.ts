import { useState } from 'react'
import { rendererApi } from '../../../../ui/shell/client'
import { usePagedList } from '../../../../ui/shell/use-paged-list'
import { type Branches, useNews } from '../frame/use-branches'
import { type Choice, choicesOf, type Kind, type Mode, quantityOf } from './rows'

export const everything = { search: '', category: '', stock: 'all', page: 1, pageSize: 40 }

type Question = typeof everything & { tenantId: string; kind: Kind }

export type Chosen = Choice & { quantity: string }

const noCompany = { rows: [], categories: [], total: 0, page: 1, lastSync: '' }

/** Records of one company and of one kind: their numbers mean something else in another one. */
const shelfOf = ({ tenantId, kind }: Question) => `${kind} ${tenantId}`

const search = async (question: Question) => ({
  ...(question.tenantId ? await rendererApi.invoke('branches:search', question) : noCompany),
  shelf: shelfOf(question),
  sought: question.search,
})

/** What one company has, and what somebody takes out of it. What is chosen stays while one looks for more. */
export function useCatalog(screen: Branches, mode: Mode) {
  const { own, linked: links } = screen
  const linked = links.map(({ otherId, otherName }) => ({ id: otherId, name: otherName }))
  const firstLinked = linked.find(({ id }) => id === screen.source) ?? linked[0]
  const first: Question = {
    ...everything,
    kind: 'products',
    tenantId: mode === 'stock' ? screen.source : (firstLinked?.id ?? ''),
  }
  const list = usePagedList(first, search, { typingPauseMs: 220 })
  const { query, ask } = list
  const [destination, setDestination] = useState<string>()
  const [chosen, setChosen] = useState<ReadonlyMap<string, Chosen>>(new Map())
  const [requestId, setRequestId] = useState<string>()
  const [counted, setCounted] = useState<{ key: string }>()
  useNews(screen, list.load)

  /** Another choice is another transfer. */
  function choose(next: ReadonlyMap<string, Chosen>) {
    setChosen(next)
    setRequestId(undefined)
  }
  function beginAnew(change: Partial<Question>) {
    ask({ ...everything, ...change })
    choose(new Map())
  }
  // What another company has must not be ticked in this one's name.
  const found = list.found?.shelf === shelfOf(query) ? list.found : undefined

  return {
    ...list,
    mode,
    kind: query.kind,
    source: query.tenantId,
    isOwn: query.tenantId === own,
    companies: mode === 'stock' ? [{ id: own, name: screen.found?.companyName ?? '' }, ...linked] : linked,
    linked,
    destination: destination ?? linked[0]?.id ?? '',
    setDestination(id: string) {
      setDestination(id)
      setRequestId(undefined)
    },
    setSource: (tenantId: string) => beginAnew({ tenantId }),
    setKind: (kind: Kind) => beginAnew({ kind }),
    found,
    rows: found && choicesOf(found.rows, mode, query.kind, found.sought),
    chosen,
    choose,
    drop(key: string) {
      const next = new Map(chosen)
      next.delete(key)
      choose(next)
    },
    /** One more of it. Codes are read faster than they are drawn. */
    add(choice: Choice) {
      setChosen(now => {
        const many = quantityOf(now.get(choice.key)?.quantity ?? '0') || 0
        return new Map(now).set(choice.key, { ...choice, quantity: String(many + 1).replace('.', ',') })
      })
      setRequestId(undefined)
    },
    /** The line of which somebody is about to say how much. */
    counted,
    count: (key: string) => setCounted({ key }),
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
