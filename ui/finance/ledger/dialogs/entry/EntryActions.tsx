import type { LedgerEntry } from '../../../../../common/finance/ledger'
import { Button } from '../../../../shell/kit/buttons/Button'
import { AttachmentButton } from '../../../entry/AttachmentButton'
import { isCancelled, type LedgerAction } from '../../actions'
import { useLedgerRights } from '../../use-ledger-rights'
import type { EntryDialogProps } from '../EntryDialog'

/** What can be done with a bill besides paying it. */
export function EntryActions({
  entry,
  show,
  onClose,
  onReopen,
  onParty,
}: { entry: LedgerEntry } & Omit<EntryDialogProps, 'id' | 'today'>) {
  const may = useLedgerRights()
  const cancelled = isCancelled(entry)
  const action = (action: LedgerAction, label: string) =>
    may(action) && (
      <Button look="ghost" onClick={() => show({ kind: action, entries: [entry] })}>
        {label}
      </Button>
    )
  const elsewhere = (label: string, go: (entry: LedgerEntry) => void) => (
    <Button
      look="ghost"
      onClick={() => {
        onClose()
        go(entry)
      }}
    >
      {label}
    </Button>
  )
  return (
    <>
      <AttachmentButton of={entry} />
      {action('edit', 'Editar conta')}
      {!cancelled && action('cancel', 'Cancelar conta')}
      {cancelled && action('reactivate', 'Reativar')}
      {cancelled && action('delete', 'Excluir cancelada')}
      {onReopen &&
        may('cancel') &&
        entry.status === 'paid' &&
        !entry.credit_installment_id &&
        elsewhere('Estornar', onReopen)}
      {!!entry.customer_id && elsewhere('Selecionar dívidas do cliente', onParty)}
    </>
  )
}
