import { useState } from 'react'
import { rendererApi } from '../../shell/client'
import type { Authorization } from '../../shell/kit/dialogs/PinAuthorizationDialog'
import { notify } from '../../shell/kit/notices/notify'
import { lockedSentence, useOwnerOnHost } from '../../shell/layout/use-owner-on-host'
import type { Run } from '../../shell/use-run'
import { type BulkEdit, changesOf, noEdit } from './bulk-edit'
import type { Deletion } from './CustomerDeletionDialog'
import type { CustomerList } from './use-customer-list'
import type { useMarked } from './use-marked'

/** What is done to many customers at once, and to all of the shop's. */
export function useCustomerActions(list: CustomerList, marked: ReturnType<typeof useMarked>, run: Run) {
  const [edit, setEdit] = useState(noEdit)
  const [deletion, setDeletion] = useState<Deletion>()
  const locked = useOwnerOnHost()

  const askDeletion = (ids: Iterable<number>, all = false) => {
    // Whoever's PIN is typed, it would be refused.
    if (locked) return notify(lockedSentence('Excluir clientes', locked), 'warning')
    const sound = [...ids].filter(id => Number.isInteger(id) && id > 0)
    if (sound.length) setDeletion({ ids: sound, all })
  }

  return {
    edit,
    setEdit: (edit: BulkEdit) => setEdit(edit),
    deletion,
    askDeletion,
    forgetDeletion: () => setDeletion(undefined),

    exportAll: () =>
      run('export', async () => {
        const answer = await rendererApi.invoke('customers:export')
        if (!answer.canceled) notify(`${answer.count} cliente(s) exportado(s) para Excel.`)
      }),

    async askCompanyDeletion() {
      const everybody = locked ? [] : await marked.markCompany()
      if (everybody) askDeletion(everybody, true)
    },

    applyEdit() {
      const changes = changesOf(edit)
      if (!Object.keys(changes).length) return notify('Escolha ao menos uma alteração.', 'warning')
      run('edit', async () => {
        const { count } = await rendererApi.invoke('customers:bulk-update', { ids: [...marked.ids], changes })
        marked.mark([])
        setEdit(noEdit)
        // Another computer may have deleted them since.
        if (count) notify('Clientes atualizados em massa.')
        else notify('Nenhum cliente foi alterado: estes cadastros já não existem.', 'warning')
        await list.load()
      })
    },

    /** Fails into the dialog, which stays. */
    async remove({ pin, reason }: Authorization, onGone: () => void) {
      const { count } = await rendererApi.invoke('customers:bulk-delete', { ids: deletion!.ids, pin, reason })
      setDeletion(undefined)
      marked.mark([])
      onGone()
      notify(
        `${count || 0} cliente(s) excluído(s) definitivamente com suas contas e cobranças. Vendas realizadas e valores já pagos foram preservados.`,
        'warning',
        9000,
      )
      await list.load()
    },
  }
}
