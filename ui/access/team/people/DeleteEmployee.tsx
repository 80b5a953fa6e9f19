/*
 * Asks for confirmation, sends the deletion of one employee and reports how far it got. The result
 * has two grades: deleted with the revocation confirmed by the Cloud, or deleted on this Host with
 * the revocation still pending.
 */
import { Button } from '../../../shell/kit/buttons/Button'
import { Dialog } from '../../../shell/kit/dialogs/Dialog'
import { Notice } from '../../../shell/kit/notices/Notice'
import { notify } from '../../../shell/kit/notices/notify'
import { useAction } from '../../../shell/request'
import type { Employee } from './employee'

export function DeleteEmployee({
  employee,
  onDeleted,
  onClose,
}: {
  employee: Employee
  onDeleted(): void
  onClose(): void
}) {
  // `sync` tells of the Cloud step alone. When it is not ok the text gives its error, or
  // "aguardando conexão" if there is none, as a warning and not as a failed deletion.
  const remove = useAction('operator:delete', ({ sync }) => {
    if (sync.ok) notify('Funcionário excluído. PIN removido e revogação confirmada no Cloud.')
    else
      notify(
        `Funcionário excluído neste Host. Revogação no Cloud pendente: ${sync.error || 'aguardando conexão'}`,
        'warning',
      )
    // Stands outside the branch because the employee counts as deleted in both cases.
    onDeleted()
  })
  return (
    <Dialog
      title="Excluir funcionário"
      busy={remove.busy}
      onClose={onClose}
      actions={
        <>
          <Button disabled={remove.busy} onClick={onClose}>
            Manter funcionário
          </Button>
          <Button
            danger
            busy={remove.busy && 'Excluindo…'}
            onClick={() => remove({ id: employee.id, confirmed: true })}
          >
            Excluir e revogar PIN
          </Button>
        </>
      }
    >
      <h3>Excluir {employee.name}?</h3>
      <p>
        O cadastro sai da equipe e o PIN deixa de funcionar. A revogação será enviada ao Cloud e aos caixas conectados.
        Vendas, caixas e auditoria serão preservados.
      </p>
      <p className="quiet">Computadores sem conexão recebem a revogação quando sincronizarem.</p>
      <Notice of={remove} />
    </Dialog>
  )
}
