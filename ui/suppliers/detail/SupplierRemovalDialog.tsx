/*
 * Asks for an authorization and a reason, then sends them with the supplier's id to
 * 'suppliers:delete'.
 */
import { rendererApi } from '../../shell/client'
import { PinAuthorizationDialog } from '../../shell/kit/dialogs/PinAuthorizationDialog'
import { notify } from '../../shell/kit/notices/notify'

/** Takes a supplier out of use, once an owner or administrator has agreed to it. */
export const SupplierRemovalDialog = ({
  supplier: { id, name },
  onClose,
  onDone,
}: {
  supplier: { id: number; name: string }
  onClose(): void
  onDone(): void
}) => (
  <PinAuthorizationDialog
    title={`Remover ${name || 'fornecedor'}`}
    description="O fornecedor deixará de aparecer na operação e nas novas compras. Notas, contas pagas e demais registros fiscais permanecem preservados para conferência e auditoria."
    reasonLabel="Motivo da remoção"
    confirmLabel="Remover fornecedor"
    danger
    onClose={onClose}
    onConfirm={async authorization => {
      // The authorization's fields are spread into the request beside the id. Notice and onDone
      // wait for it to succeed; a rejection skips both and passes on to PinAuthorizationDialog,
      // which called this function.
      await rendererApi.invoke('suppliers:delete', { id, ...authorization })
      notify('1 fornecedor removido da operação. O histórico fiscal e financeiro permaneceu protegido.')
      onDone()
    }}
  />
)
