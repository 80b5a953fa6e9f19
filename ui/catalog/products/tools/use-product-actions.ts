/*
 * Sends status, catalogue, copy and delete requests for products, by default the marked ones, then
 * tells the user and reloads the list. The first three go through `run`, which also supplies
 * `running`. Deletion takes two steps: `askDeletion` stores the ids, and `remove` sends them once
 * a PIN was given.
 */
import { useState } from 'react'
import { rendererApi } from '../../../shell/client'
import type { Authorization } from '../../../shell/kit/dialogs/PinAuthorizationDialog'
import { notify } from '../../../shell/kit/notices/notify'
import { firePageEvent } from '../../../shell/page-events'
import { useRun } from '../../../shell/use-run'
import type { ListQuery } from '../filters'
import type { ProductList } from '../use-product-list'

type Selection = { ids: ReadonlySet<number>; select(ids: Iterable<number>): void }

/**
 * Drops duplicates and whatever is not a positive whole number: 3, 3, 0 and 2.5 leave just 3.
 */
const sound = (ids: Iterable<number>) => [...new Set(ids)].filter(id => Number.isInteger(id) && id > 0)

/** What can be done to one product, or to all that are marked. One thing at a time. */
export function useProductActions(
  list: ProductList,
  { ids: selected, select }: Selection,
  editCopy: (id: number) => void,
) {
  const { busy: running, run } = useRun()
  const [deletion, setDeletion] = useState<{ ids: number[] }>()

  // The list hook hears this event too and schedules a background refresh.
  const tell = (source: string, action: string, ids: readonly number[]) =>
    firePageEvent('quorvo:products-changed', { ids, action, source })
  const reload = (query?: Partial<ListQuery>) => list.load({ query })

  return {
    running,
    deletion,
    // The ids are copied when the question is asked, so marking other products meanwhile does not
    // change what is deleted.
    askDeletion: (ids: Iterable<number> = selected) => setDeletion({ ids: sound(ids) }),
    forgetDeletion: () => setDeletion(undefined),

    changeStatus: (action: 'activate' | 'deactivate', given: Iterable<number> = selected) =>
      run(
        action,
        async () => {
          // Fixed before the marks are cleared, since the event at the end still needs them.
          const ids = sound(given)
          const active = action === 'activate'
          const { count } = await rendererApi.invoke('products:bulk-status', { ids, active })
          select([])
          notify(`${count} produto(s) ${active ? 'ativado(s)' : 'desativado(s)'}.`)
          await reload({ page: 1 })
          tell('bulk-status', action, ids)
        },
        'Não foi possível alterar os produtos.',
      ),

    publish: (published: boolean) =>
      run('publish', async () => {
        const changes = { storefront_published: published ? 1 : 0 }
        const request = { ids: sound(selected), mode: 'selected', changes }
        const { count } = await rendererApi.invoke('products:bulk-update', request)
        notify(`${count} produto(s) ${published ? 'incluído(s) no' : 'retirado(s) do'} catálogo online.`)
        // The marks stay, and no categories or counters are asked for.
        await list.load({ refreshMeta: false })
      }),

    duplicate: (given: Iterable<number> = selected) =>
      run(
        'duplicate',
        async () => {
          const copies = await rendererApi.invoke('products:duplicate', { ids: sound(given) })
          const [only] = copies.products
          // The marks move from the originals to the copies.
          select(copies.ids)
          // A single copy is searched by its name and opened in the editor; with three copies the
          // current search stays. Status 'all' keeps a filter from hiding them.
          const search = copies.count === 1 && only?.name ? { search: only.name } : {}
          await reload({ page: 1, status: 'all', ...search })
          if (copies.count === 1) editCopy(copies.ids[0]!)
          notify(
            copies.count === 1
              ? 'Cópia aberta para conferência. Caixa + avulso e estoque foram preservados; ao salvar, o novo produto será ativado automaticamente.'
              : `${copies.count} produto(s) duplicado(s) como rascunho. Códigos de barras e SKUs exclusivos ficaram livres para evitar conflito.`,
          )
        },
        'Não foi possível duplicar os produtos.',
      ),

    /** With a PIN. The dialog that asks for it runs this once, and shows why it was refused. */
    async remove({ pin, reason }: Authorization) {
      // Nothing is caught here, so a refusal reaches the caller. `deletion` is cleared only after
      // success, which keeps the ids for another try.
      const ids = deletion?.ids ?? []
      const { removed, historyPreserved } = await rendererApi.invoke('products:delete', { ids, pin, reason })
      setDeletion(undefined)
      select([])
      const kept = historyPreserved > 0 ? ' O histórico das vendas antigas foi preservado com segurança.' : ''
      notify(`${removed} produto(s) excluído(s) do catálogo.${kept}`)
      await reload({ page: 1 })
      tell('bulk-delete', 'delete', ids)
    },
  }
}

export type ProductActions = ReturnType<typeof useProductActions>
