/*
 * Asks for an administrative PIN and sends it to the main process, which answers with the operator
 * who now has the till. A rejected request is not caught here: it goes back to the PIN dialog, and
 * onSwitched is not called.
 */
import type { OperatorView } from '../../../../common/people/operator'
import { rendererApi } from '../../client'
import { PinAuthorizationDialog } from '../../kit/dialogs/PinAuthorizationDialog'

/** An administrator takes over the till as it stands. */
export function SwitchToAdminDialog({
  name,
  onClose,
  onSwitched,
}: {
  /**
   * Only used in the description; an empty name becomes "este funcionário".
   */
  name: string
  onClose(): void
  onSwitched(operator: OperatorView): void
}) {
  return (
    <PinAuthorizationDialog
      title="Trocar funcionário • PIN administrativo"
      description={`O caixa e a venda de ${name || 'este funcionário'} permanecerão exatamente como estão. Com o caixa aberto, somente o PIN do proprietário ou de um administrador pode fazer a troca.`}
      confirmLabel="Entrar como administrador"
      cancelLabel="Voltar ao funcionário"
      onClose={onClose}
      onConfirm={async ({ pin }) => onSwitched(await rendererApi.invoke('operator:switch-admin', { pin }))}
    />
  )
}
