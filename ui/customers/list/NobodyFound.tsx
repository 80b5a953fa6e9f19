import { Search } from 'lucide-react'
import { useEffect, useState } from 'react'
import type { CustomerListPage } from '../../../main/customers/list/types'
import { rendererApi } from '../../shell/client'
import { Button } from '../../shell/kit/buttons/Button'
import { EmptyState } from '../../shell/kit/lists/EmptyState'
import { nameOf } from './figures'
import { activeFilters, everybody, firstQuery, pageRequest } from './query'
import type { CustomerList } from './use-customer-list'

/** Nobody is listed. Who is there without the filters, or with nearly that name, is not registered a second time. */
export function NobodyFound({ list: { query, ask, loading } }: { list: CustomerList }) {
  const search = query.search.trim()
  const filtered = activeFilters(query).length > 0
  const similar = useSimilar(search, filtered, loading)
  const names = similar?.rows.slice(0, 3).map(nameOf).join(', ')
  return (
    <EmptyState
      icon={Search}
      title="Nenhum cliente encontrado"
      text={
        similar
          ? `Não há “${search}”${filtered ? ' com este filtro. Sem o filtro há' : '. Há'} ${similar.total} parecido(s): ${names}${similar.total > 3 ? '…' : '.'}`
          : 'Cadastre um cliente ou altere a pesquisa.'
      }
    >
      {(filtered || similar) && (
        <Button onClick={() => ask({ ...everybody, search: similar?.search ?? search })}>
          Procurar em todos os clientes
        </Button>
      )}
    </EmptyState>
  )
}

type Similar = CustomerListPage & { search: string }

/** Among all customers: the same words where a filter hid somebody, else the first of several words alone. */
function useSimilar(search: string, filtered: boolean, loading: boolean): Similar | undefined {
  const [similar, setSimilar] = useState<Similar>()
  useEffect(() => {
    setSimilar(undefined)
    // Somebody is still typing.
    if (loading) return
    let wanted = true
    const [first = '', ...others] = search.split(/\s+/)
    const word = others.length > 0 && /\p{L}{3}/u.test(first) && first
    const attempts = [filtered && search, word].filter(Boolean) as string[]
    async function look() {
      for (const search of attempts) {
        const answer = await rendererApi.invoke('customers:overview', pageRequest({ ...firstQuery, search }))
        if (!wanted) return
        if ('rows' in answer && answer.total) return setSimilar({ ...answer, search })
      }
    }
    look().catch(() => {
      // It would only have helped.
    })
    return () => {
      wanted = false
    }
  }, [search, filtered, loading])
  return similar
}
