import type { Fields } from '../../../../common/fields'
import { CustomerAssetForm } from '../../../../ui/customers/editor/assets/CustomerAssetForm'
import { rendererApi } from '../../../../ui/shell/client'
import { notify } from '../../../../ui/shell/kit/notices/notify'
import { MoneyField, SelectField, TextAreaField, TextField } from '../../../../ui/shell/kit/record/fields'
import type { Stay } from '../../main/agenda/stays'
import { refuseBy } from '../frame/refuse'
import { TutorAndPet } from '../frame/TutorAndPet'
import type { Petshop, Whom } from '../frame/use-petshop'
import { missingIn, newStay, petOfTutorNeeded, sentOf, showBooked, stayForm } from './booking'

const period = 'Informe entrada e saída válidas para a hospedagem.'
const needed = [...petOfTutorNeeded, ['checkinAt', period], ['checkoutAt', period]] as const

const refusalOf = refuseBy([
  [/hospedagem/, 'checkoutAt'],
  [/pet/, 'petId'],
])

const kinds = [
  ['hotel', 'Hotel'],
  ['daycare', 'Creche / day care'],
  ['observation', 'Observação'],
] as const
const statuses = [
  ['reserved', 'Reservada'],
  ['checked_in', 'Recepcionado'],
  ['in_stay', 'Hospedado'],
  ['pickup_ready', 'Pronto para retirada'],
  ['checked_out', 'Finalizada'],
  ['cancelled', 'Cancelada'],
] as const

/** Books a place in the hotel or the day care. */
export function StayDialog({ screen, of: stored, tutor, pet }: { screen: Petshop; of?: Stay } & Whom) {
  async function save(record: Fields, loaded: Fields) {
    const missing = missingIn(record, needed)
    if (missing) return missing
    const saved = await rendererApi.invoke('petshop:stay:save', sentOf(record, loaded, stored?.id))
    showBooked(screen, 'stays', { id: saved.id, moment: saved.checkin_at, before: stored?.checkin_at })
    notify('Hospedagem salva e vinculada ao prontuário do pet.')
    return undefined
  }

  return (
    <CustomerAssetForm
      title={stored ? 'Editar hospedagem' : 'Nova hospedagem / creche'}
      eyebrow="Entrada, saída, alimentação, medicamentos e pertences ficam no histórico do pet."
      saveLabel="Salvar hospedagem"
      stored={stored && stayForm(stored)}
      blank={newStay({ tutor, pet })}
      first={tutor || stored ? 'checkinAt' : 'customerId'}
      save={save}
      refusalOf={refusalOf}
      onClose={screen.close}
    >
      <div className="fields petshop-form">
        <TutorAndPet />
        <SelectField name="stayType" label="Modalidade" options={kinds} />
        <SelectField name="status" label="Status" options={statuses} />
        <TextField name="checkinAt" label="Entrada" type="datetime-local" max="9999-12-31T23:59" />
        <TextField name="checkoutAt" label="Saída" type="datetime-local" max="9999-12-31T23:59" />
        <MoneyField name="dailyRate" label="Diária / período" />
        <TextAreaField name="feeding" label="Alimentação (um item por linha)" rows={4} />
        <TextAreaField name="medication" label="Medicamentos (um item por linha)" rows={4} />
        <TextAreaField name="belongings" label="Pertences (um item por linha)" rows={4} />
        <TextAreaField name="notes" label="Observações e manejo" rows={4} />
      </div>
    </CustomerAssetForm>
  )
}
