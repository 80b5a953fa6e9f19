import { type ComponentProps, useState } from 'react'
import type { Fields } from '../../../../common/fields'
import { Dialog, DialogActions } from '../../../shell/kit/dialogs/Dialog'
import { Field } from '../../../shell/kit/fields/Field'
import { leadThroughForm } from '../../../shell/kit/fields/next-field'
import { dispatchFields, isWhole, type OwnCourier } from './own-courier'

/** 99Food wants to know who brings the order, and when. */
export function OwnCourierDialog({
  busy,
  onClose,
  onSend,
}: {
  busy: boolean
  onClose(): void
  onSend(fields: Fields): void
}) {
  const [courier, setCourier] = useState<OwnCourier>({
    ...{ firstName: '', lastName: '', phone: '', pickup: '', delivery: '' },
  })
  const field = (label: string, name: keyof OwnCourier, rest?: ComponentProps<'input'>) => (
    <Field label={label}>
      <input
        className="input"
        autoComplete="off"
        {...rest}
        value={courier[name]}
        onChange={({ target }) => setCourier(before => ({ ...before, [name]: target.value }))}
      />
    </Field>
  )
  const time = { type: 'datetime-local', max: '9999-12-31T23:59' }
  return (
    <Dialog
      title="Informar saída com motoboy próprio"
      wide
      busy={busy}
      onClose={onClose}
      onKeyDown={leadThroughForm}
      onSubmit={() => isWhole(courier) && onSend(dispatchFields(courier))}
      actions={
        <DialogActions busy={busy} disabled={!isWhole(courier)} onCancel={onClose}>
          Confirmar saída para entrega
        </DialogActions>
      }
    >
      <div className="fields">
        {field('Nome', 'firstName')}
        {field('Sobrenome', 'lastName')}
      </div>
      {field('Telefone com DDD', 'phone', { type: 'tel', placeholder: '(11) 99999-9999' })}
      <div className="fields">
        {field('Retirada prevista', 'pickup', time)}
        {field('Entrega prevista', 'delivery', { ...time, min: courier.pickup })}
      </div>
    </Dialog>
  )
}
