/*
 * Asks for the final destination of one quarantined item, with a note and a PIN, and sends them to
 * 'returns:resolve-quarantine'. The fields are not held in state: the submit handler reads them
 * from the form by their name attributes. An answer goes to onDone as a message built from the
 * stored return, while an error stays in the open dialog.
 */
import { textOf } from '../../../common/fields'
import type { QuarantineResolution, ReturnAnswer } from '../../../main/returns/goods/types'
import { Dialog, DialogActions } from '../../shell/kit/dialogs/Dialog'
import { Field } from '../../shell/kit/fields/Field'
import { Notice } from '../../shell/kit/notices/Notice'
import { useAction } from '../../shell/request'
import type { ApartItem } from '../list/returns'
import { AuthorizationPin } from './AuthorizationPin'
import type { ReturnsDialogProps } from './types'

/** Somebody decides where goods go that were set apart: once, whoever else has this open. */
export function QuarantineDialog({ item, onClose, onDone }: ReturnsDialogProps & { item: ApartItem }) {
  // An idempotent answer means the item had been resolved before this request, so its message goes
  // out as a warning instead of a success.
  const resolve = useAction('returns:resolve-quarantine', answer =>
    onDone(resolvedText(answer, item.id!), answer.idempotent ? 'warning' : 'success'),
  )
  return (
    <Dialog
      title={`Resolver quarentena • ${item.product_name}`}
      className="long-title"
      busy={resolve.busy}
      onClose={onClose}
      onSubmit={values =>
        resolve({
          itemId: item.id!,
          resolution: textOf(values.get('resolution')) as QuarantineResolution['resolution'],
          notes: textOf(values.get('notes')),
          pin: textOf(values.get('pin')),
        })
      }
      actions={
        <DialogActions busy={resolve.busy} onCancel={onClose}>
          Resolver
        </DialogActions>
      }
    >
      <Field label="Destino final">
        <select className="input" name="resolution" required defaultValue="restock">
          <option value="restock">Liberar para revenda e somar ao estoque</option>
          <option value="loss">Confirmar como perda</option>
        </select>
      </Field>
      <Field label="Observação">
        <textarea className="input" name="notes" rows={3} maxLength={1000} />
      </Field>
      <AuthorizationPin label="PIN autorizado" required refusal={resolve.asks && resolve.error} />
      <Notice type="error">{resolve.error}</Notice>
    </Dialog>
  )
}

/** What became of it: somebody else may have decided before, and otherwise. */
function resolvedText({ detail, idempotent }: ReturnAnswer, itemId: number): string {
  // The answer brings the whole return, so this item has to be found by its id among the others.
  // The 'in' checks are there because some item shapes lack these fields.
  const stored = detail.items.find(item => 'id' in item && item.id === itemId)
  // The wording follows the stored status, not what was selected here. If this user chose 'loss'
  // but the item had been released before, the text says it was released.
  const released = stored && 'quarantine_status' in stored && stored.quarantine_status === 'released'
  if (idempotent)
    return `Este item já tinha sido resolvido: ${released ? 'liberado para o estoque' : 'confirmado como perda'}. Nada foi alterado agora.`
  return released ? 'Produto liberado da quarentena e somado ao estoque.' : 'Quarentena confirmada como perda.'
}
