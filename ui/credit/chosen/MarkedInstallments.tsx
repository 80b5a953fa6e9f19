/*
 * Sums up the ticked installments and offers what can be done with them together. Editing,
 * deleting and receiving just open a dialog through show, while the WhatsApp message is prepared
 * straight from here. The selection belongs to the caller: it comes in as rows and is cleared
 * through onClear.
 */
import { Pencil, Send, Trash2, X } from 'lucide-react'
import type { Ref } from 'react'
import { currency } from '../../../common/money'
import type { CreditSummaryRow } from '../../../main/credit/summary/types'
import { rendererApi } from '../../shell/client'
import { type KeyChoice, Keys } from '../../shell/kit/buttons/Keys'
import { NextStep } from '../../shell/kit/buttons/NextStep'
import { Head } from '../../shell/kit/figures/Head'
import { notify } from '../../shell/kit/notices/notify'
import { useRun } from '../../shell/use-run'
import { isOver, sumOf } from '../list/installment'
import { MarkedRows } from '../list/MarkedRows'
import type { CreditDialogs } from '../use-credit-dialogs'

/** All that are ticked with their sum, and what can be done with them together. */
export function MarkedInstallments({
  rows,
  corner,
  show,
  onClear,
}: {
  rows: readonly CreditSummaryRow[]
  corner: Ref<HTMLButtonElement>
  show: CreditDialogs['show']
  onClear(): void
}) {
  const { busy, run } = useRun()
  // Counts people, not rows: installments of customers 4, 4 and 9 give a size of 2, and sending is
  // disabled.
  const customers = new Set(rows.map(row => row.customer_id))
  const ofOne = customers.size === 1
  const send = () =>
    run('send', async () => {
      // The first entry of the set is the one customer. It exists because the send key is disabled
      // unless there is exactly one.
      const [customerId] = customers
      const installmentIds = rows.map(row => row.installment_id)
      const { hint } = await rendererApi.invoke('credit:whatsapp-selected', { customerId: customerId!, installmentIds })
      // A hint in the answer takes the place of the usual message.
      notify(hint || 'Fiados selecionados preparados no WhatsApp.')
    })
  // The names here must match the ids of the keys below; an id without an entry does nothing when
  // pressed.
  const press: Record<string, () => void> = {
    send,
    edit: () => show({ kind: 'bulk-edit' }),
    delete: () => show({ kind: 'bulk-delete' }),
    clear: onClear,
  }
  const keys: KeyChoice[] = [
    {
      id: 'send',
      label: 'Enviar selecionados',
      icon: Send,
      disabled: !!busy || !ofOne,
      title: ofOne ? 'Enviar somente os fiados selecionados deste cliente' : 'Selecione parcelas de um único cliente',
    },
    { id: 'edit', label: 'Editar em massa', icon: Pencil },
    { id: 'delete', label: 'Excluir selecionadas', icon: Trash2, shortcut: 'Delete' },
    { id: 'clear', label: 'Limpar seleção', icon: X, shortcut: 'Esc' },
  ]
  // One installment that is not over is enough to enable receiving, since BulkReceiveDialog leaves
  // the settled ones out. With no rows at all, every() is true and the button is disabled.
  return (
    <>
      <section className="aside marked" aria-label="Parcelas selecionadas">
        <Head
          above={`${customers.size} cliente(s) • total selecionado ${currency(sumOf(rows))}`}
          title={`${rows.length} parcela(s) selecionada(s)`}
          below="Alterações administrativas exigem PIN e ficam na auditoria."
        />
        <MarkedRows of={rows} most={50} />
        <Keys label="As parcelas selecionadas" keys={keys} onPress={id => press[id]?.()} />
      </section>
      <NextStep
        ref={corner}
        shortcut="Ctrl+Enter"
        total={sumOf(rows)}
        disabled={rows.every(isOver)}
        onClick={() => show({ kind: 'bulk-receive' })}
      >
        Receber total/parcial
      </NextStep>
    </>
  )
}
