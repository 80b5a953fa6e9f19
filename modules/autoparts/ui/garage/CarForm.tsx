import { useLayoutEffect, useRef } from 'react'
import { type Fields, textOf } from '../../../../common/fields'
import { CustomerAssetModal } from '../../../../ui/customers/editor/assets/CustomerAssetModal'
import { rendererApi } from '../../../../ui/shell/client'
import { errorMessage } from '../../../../ui/shell/error-message'
import { DialogActions } from '../../../../ui/shell/kit/dialogs/Dialog'
import { focusField } from '../../../../ui/shell/kit/record/focus'
import { RecordContext, useEdited } from '../../../../ui/shell/kit/record/record'
import { useSaving } from '../../../../ui/shell/kit/record/use-saving'
import type { CustomerVehicleRow } from '../../main/records'
import { CarPhoto, emptyCar, IdentityFields, TechnicalFields } from './CarFields'

type FormProps = { car?: CustomerVehicleRow; customerId: number; onClose(): void; onSaved(): void }

/** One car of a customer whose record is open. */
export function CarForm({ car, customerId, onClose, onSaved }: FormProps) {
  const { record, loaded, edit } = useEdited(() => {
    const first: Fields = car ?? { ...emptyCar, vehicle_type: 'motorcycle' }
    return { record: first, loaded: first }
  })
  const { busy, refusal, run } = useSaving()
  const form = useRef<HTMLFormElement>(null)
  useLayoutEffect(() => {
    if (refusal?.field) focusField(form.current, refusal.field)
  }, [refusal])

  const save = () =>
    run(
      async () => {
        const missing = ['make', 'model'].find(name => !textOf(record[name]))
        if (missing) return { message: 'Informe a montadora e o modelo.', field: missing }
        await rendererApi.invoke('autoparts:customer-vehicles:save', { ...record, customerId })
        onSaved()
        return undefined
      },
      failure => ({ message: errorMessage(failure), field: 'plate' }),
    )

  return (
    <CustomerAssetModal
      title={car ? 'Editar veículo do cliente' : 'Cadastrar veículo ou moto'}
      eyebrow="AUTOPEÇAS • GARAGEM DO CLIENTE"
      initialFocus="[name='plate']"
      onClose={busy ? () => {} : onClose}
      form={{
        ref: form,
        noValidate: true,
        onSubmit: event => {
          event.preventDefault()
          event.stopPropagation()
          save()
        },
      }}
      footer={
        <DialogActions busy={busy} onCancel={onClose}>
          Salvar e vincular
        </DialogActions>
      }
    >
      <RecordContext value={{ record, loaded: car ? loaded : record, edit, refusals: refusal ? [refusal] : [] }}>
        <CarPhoto />
        <div className="fields">
          <IdentityFields required />
          <TechnicalFields />
        </div>
      </RecordContext>
    </CustomerAssetModal>
  )
}
