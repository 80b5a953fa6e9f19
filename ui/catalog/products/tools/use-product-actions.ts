import { useRef, useState } from 'react'
import { rendererApi } from '../../../shell/client'
import { errorMessage } from '../../../shell/error-message'
import type { Authorization } from '../../../shell/kit/dialogs/PinAuthorizationDialog'
import { notify } from '../../../shell/kit/notices/notify'
import { firePageEvent } from '../../../shell/page-events'
import type { ListQuery } from '../filters'
import type { ProductList } from '../use-product-list'

export type BulkAction = 'activate' | 'deactivate' | 'fraction-enable' | 'fraction-disable' | 'duplicate' | 'delete'
export type BoxContent = { packageQuantity: number; packageUnit: string; salePackageUnit: string }

type Selection = { ids: ReadonlySet<number>; select(ids: Iterable<number>): void }

const sound = (ids: Iterable<number>) => [...new Set(ids)].filter(id => Number.isInteger(id) && id > 0)

/** What can be done to one product, or to all that are marked. One thing at a time. */
export function useProductActions(
  list: ProductList,
  { ids: selected, select }: Selection,
  editCopy: (id: number) => void,
) {
  const [running, setRunning] = useState<BulkAction | ''>('')
  const [deletion, setDeletion] = useState<{ ids: number[] }>()
  // Beside the state: a second press comes before the buttons are drawn anew.
  const busy = useRef(false)

  async function run(action: BulkAction, given: Iterable<number>, work: (ids: number[]) => Promise<void>) {
    const ids = sound(given)
    if (!ids.length || busy.current) return
    busy.current = true
    setRunning(action)
    try {
      await work(ids)
    } finally {
      busy.current = false
      setRunning('')
    }
  }

  const failed = (fallback: string) => (failure: unknown) => notify(errorMessage(failure, fallback), 'error')
  const tell = (source: string, action: BulkAction, ids: readonly number[]) =>
    firePageEvent('quorvo:products-changed', { ids, action, source })
  const reload = (query?: Partial<ListQuery>) => list.load({ query })

  return {
    running,
    deletion,
    askDeletion: (ids: Iterable<number> = selected) => setDeletion({ ids: sound(ids) }),
    forgetDeletion: () => setDeletion(undefined),

    changeStatus: (action: 'activate' | 'deactivate', ids: Iterable<number> = selected) =>
      run(action, ids, async ids => {
        const active = action === 'activate'
        try {
          const { count } = await rendererApi.invoke('products:bulk-status', { ids, active })
          select([])
          notify(`${count} produto(s) ${active ? 'ativado(s)' : 'desativado(s)'}.`)
          await reload({ page: 1 })
          tell('bulk-status', action, ids)
        } catch (failure) {
          failed('Não foi possível alterar os produtos.')(failure)
        }
      }),

    /** Answers whether the dialog may close. */
    async setBoxes(content: BoxContent | null): Promise<boolean> {
      let done = false
      const action = content ? 'fraction-enable' : 'fraction-disable'
      await run(action, selected, async ids => {
        try {
          const answer = await rendererApi.invoke('products:bulk-fraction', { ids, enabled: !!content, ...content })
          done = true
          select([])
          const words = content
            ? `${answer.count} produto(s) preparado(s) para caixa e avulso.`
            : `${answer.count} produto(s) mantido(s) somente na unidade normal.`
          const left = ` ${answer.skipped} produto(s) incompatível(is) foram preservados sem alteração.`
          notify(answer.skipped ? words + left : words, answer.skipped ? 'warning' : 'success')
          await reload()
          tell('products-bulk-fraction', action, answer.ids)
        } catch (failure) {
          failed('Não foi possível alterar o fracionamento.')(failure)
        }
      })
      return done
    },

    async publish(published: boolean) {
      const ids = sound(selected)
      if (!ids.length) return
      try {
        const changes = { storefront_published: published ? 1 : 0 }
        const { count } = await rendererApi.invoke('products:bulk-update', { ids, mode: 'selected', changes })
        notify(`${count} produto(s) ${published ? 'incluído(s) no' : 'retirado(s) do'} catálogo online.`)
        await list.load({ refreshMeta: false })
      } catch (failure) {
        notify(errorMessage(failure), 'error')
      }
    },

    duplicate: (ids: Iterable<number> = selected) =>
      run('duplicate', ids, async ids => {
        try {
          const copies = await rendererApi.invoke('products:duplicate', { ids })
          const [only] = copies.products
          select(copies.ids)
          const search = copies.count === 1 && only?.name ? { search: only.name } : {}
          await reload({ page: 1, status: 'all', ...search })
          if (copies.count === 1) editCopy(copies.ids[0]!)
          notify(
            copies.count === 1
              ? 'Cópia aberta para conferência. Caixa + avulso e estoque foram preservados; ao salvar, o novo produto será ativado automaticamente.'
              : `${copies.count} produto(s) duplicado(s) como rascunho. Códigos de barras e SKUs exclusivos ficaram livres para evitar conflito.`,
          )
        } catch (failure) {
          failed('Não foi possível duplicar os produtos.')(failure)
        }
      }),

    /** With a PIN. What is refused stays open, with its reason. */
    async remove({ pin, reason }: Authorization) {
      await run('delete', deletion?.ids ?? [], async ids => {
        const { removed, historyPreserved } = await rendererApi.invoke('products:delete', { ids, pin, reason })
        setDeletion(undefined)
        select([])
        const kept = historyPreserved > 0 ? ' O histórico das vendas antigas foi preservado com segurança.' : ''
        notify(`${removed} produto(s) excluído(s) do catálogo.${kept}`)
        await reload({ page: 1 })
        tell('bulk-delete', 'delete', ids)
      })
    },
  }
}

export type ProductActions = ReturnType<typeof useProductActions>
