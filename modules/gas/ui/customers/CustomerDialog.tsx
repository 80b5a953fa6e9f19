import { useState } from 'react'
import { type Fields, idOf, numberOf } from '../../../../common/fields'
import { rendererApi } from '../../../../ui/shell/client'
import { Dialog, DialogActions } from '../../../../ui/shell/kit/dialogs/Dialog'
import { mayLeave } from '../../../../ui/shell/kit/dialogs/may-leave'
import { Field } from '../../../../ui/shell/kit/fields/Field'
import { NumberInput } from '../../../../ui/shell/kit/fields/NumberInput'
import { leadThroughForm } from '../../../../ui/shell/kit/fields/next-field'
import { Notice } from '../../../../ui/shell/kit/notices/Notice'
import { notify } from '../../../../ui/shell/kit/notices/notify'
import { isChanged } from '../../../../ui/shell/kit/record/record'
import type { Deliveries } from '../frame/use-deliveries'
import { CustomerFields } from './CustomerFields'

export function CustomerDialog({
  screen: { busy, run, failure },
  customer,
  onSaved,
  onClose,
}: {
  screen: Pick<Deliveries, 'busy' | 'run' | 'failure'>
  /** With an id it is a known one. */
  customer: Fields
  onSaved(customer: Fields): void
  onClose(): void
}) {
  const [record, setRecord] = useState(customer)

  async function save() {
    const saved = await run('customer', () => rendererApi.invoke('gas:saveCustomer', record))
    if (!saved) return
    onClose()
    onSaved(saved)
    notify('Cliente salvo.')
  }

  async function leave() {
    if (busy) return
    if (await mayLeave(isChanged(record, customer), 'neste cliente')) onClose()
  }

  return (
    <Dialog
      title={idOf(customer.id) ? 'Editar cliente' : 'Cadastrar cliente'}
      wide
      // It may stand over another form.
      topLayer
      busy={busy !== ''}
      onEscape={leave}
      onClose={onClose}
      onSubmit={save}
      onKeyDown={leadThroughForm}
      actions={
        <DialogActions busy={busy === 'customer'} cancelLabel="Voltar" onCancel={onClose}>
          Salvar cliente
        </DialogActions>
      }
    >
      <div className="fields delivery-address">
        <CustomerFields value={record} onChange={setRecord} />
        <Field
          label="Alerta de recompra após quantos dias?"
          full
          hint="Ex.: 30, 60 ou 90 dias desde a última compra. Use 0 para desativar. O alerta aparece no PDV; não envia mensagens automaticamente."
        >
          <NumberInput
            ariaLabel="Alerta de recompra após quantos dias?"
            decimals={0}
            max={365}
            value={numberOf(record.reminder_days)}
            onValueChange={reminder_days => setRecord({ ...record, reminder_days })}
          />
        </Field>
      </div>
      <Notice type="error">{failure.of === 'customer' && failure.message}</Notice>
    </Dialog>
  )
}
