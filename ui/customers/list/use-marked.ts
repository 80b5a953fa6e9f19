import { useCallback, useMemo, useRef, useState } from 'react'
import { roundCurrency } from '../../../common/money'
import type { CustomerListRow } from '../../../main/customers/list/types'
import { rendererApi } from '../../shell/client'
import { notify } from '../../shell/kit/notices/notify'
import type { Run } from '../../shell/use-run'
import { asksForOthers, firstQuery, idsRequest, type ListQuery } from './query'
import type { CustomerList } from './use-customer-list'

const nobody: ReadonlySet<number> = new Set()

/** The ticked customers, over all pages of a question. Another question begins with nobody. */
export function useMarked(list: CustomerList, run: Run) {
  const [ids, setIds] = useState(nobody)
  const [everybody, setEverybody] = useState<{ ids: ReadonlySet<number>; debt: number }>()
  const latest = useRef({ asked: 0, seen: new Map<number, CustomerListRow>() })
  const { seen } = latest.current
  for (const row of list.rows ?? []) seen.set(row.id, row)

  const mark = useCallback((ids: Iterable<number>) => setIds(new Set(ids)), [])
  const { ask } = list
  const askList = useCallback(
    (change: Partial<ListQuery>) => {
      if (asksForOthers(change)) {
        latest.current.asked++
        setIds(nobody)
      }
      ask(change)
    },
    [ask],
  )

  /** Ids of all whom a question finds; undefined when there are none, or when another one was asked since. */
  async function find(query: ListQuery): Promise<Set<number> | undefined> {
    const mine = ++latest.current.asked
    const answer = await rendererApi.invoke('customers:overview', idsRequest(query))
    if (mine !== latest.current.asked || !('ids' in answer)) return undefined
    if (!answer.ids.length) {
      notify('Nenhum cliente encontrado para selecionar.', 'warning')
      return undefined
    }
    const found = new Set(answer.ids)
    setIds(found)
    return found
  }

  const markAll = () =>
    run('select', async () => {
      const found = await find(list.query)
      if (!found) return
      if (list.found && found.size === list.found.total)
        setEverybody({ ids: found, debt: list.found.summary.debt_open })
      notify(`${found.size} cliente(s) selecionado(s) em todas as páginas.`)
    })

  /** Everybody of the company, whatever the list is asked for. */
  const markCompany = () => run('select', () => find(firstQuery))

  const known = useMemo(() => [...ids].flatMap(id => seen.get(id) ?? []), [ids, seen])
  const allKnown = known.length === ids.size
  const debt =
    everybody?.ids === ids
      ? everybody.debt
      : allKnown
        ? roundCurrency(known.reduce((sum, customer) => sum + Number(customer.debt_open || 0), 0))
        : undefined
  return { ids, known, debt, mark, markAll, markCompany, askList }
}
