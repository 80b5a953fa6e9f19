/*
 * Removes the marked installments in one request, after a PIN and a written reason. The shared
 * bulk dialog supplies the frame, the PIN field and the error, and this part adds the rows, the
 * reason and the call.
 */
import { textOf } from '../../../common/fields'
import { digitsIn } from '../../cash/form/PinField'
import { Field } from '../../shell/kit/fields/Field'
import { notify } from '../../shell/kit/notices/notify'
import { useAction } from '../../shell/request'
import { MarkedRows } from '../list/MarkedRows'
import { BulkDialog, type BulkProps } from './BulkDialog'

export function BulkDeleteDialog({ rows, onClose, onDone }: BulkProps) {
  // The count told is the one from the answer, not the number of rows sent. On failure neither the
  // notice nor onDone runs, and the dialog shows the error.
  const remove = useAction('credit:bulk-delete', ({ count }) => {
    notify(`${count} parcela(s) removida(s), preservando o histórico.`)
    onDone()
  })
  // At most 8 rows are asked to be listed, but the ids of all of them are sent.
  return (
    <BulkDialog
      verb="Excluir"
      rows={rows}
      note={[
        'Exclusão protegida e auditada',
        'Somente parcelas sem recebimentos podem ser canceladas. Vendas, estoque, pagamentos e auditoria permanecem preservados.',
      ]}
      submit="Excluir com segurança"
      danger
      by={remove}
      onClose={onClose}
      onSubmit={values =>
        remove({
          installmentIds: rows.map(row => row.installment_id),
          pin: digitsIn(values, 'pin'),
          reason: textOf(values.get('reason')),
        })
      }
    >
      <MarkedRows of={rows} most={8} />
      <Field label="Motivo da exclusão">
        <textarea
          className="input"
          name="reason"
          rows={2}
          required
          minLength={4}
          maxLength={1000}
          placeholder="Explique por que estas parcelas devem ser canceladas"
        />
      </Field>
    </BulkDialog>
  )
}
