import { CustomerAssetModal } from '../../../../ui/customers/editor/assets/CustomerAssetModal'
import { HistoryPart } from '../../../../ui/customers/editor/assets/HistoryPart'
import { formatDate, formatDateTimeShort } from '../../../../ui/shell/words/dates'
import { kilosText } from '../../common/kilos'
import { petStatusLabel } from '../../common/status-labels'
import type { PetRecord } from '../../main/records/pets/read'

const mostEvents = 100

type HistoryProps = { of: PetRecord; onClose(): void }

/** Everything that happened to an animal here. */
export const PetHistory = ({ of: { pet, appointments, vaccinations, weights, timeline }, onClose }: HistoryProps) => (
  <CustomerAssetModal
    title={`${pet.name || 'Pet'} • prontuário completo`}
    eyebrow="SAÚDE, SERVIÇOS E HISTÓRICO"
    onClose={onClose}
  >
    <HistoryPart
      title="Atendimentos"
      empty="Nenhum atendimento registrado."
      entries={appointments.map(visit => ({
        id: visit.id,
        title: visit.service_name,
        about: [
          formatDateTimeShort(visit.starts_at),
          petStatusLabel(visit.status),
          visit.notes || visit.professional_name || visit.professional_user_name || 'Atendimento registrado',
        ],
        total: visit.total,
      }))}
    />
    <HistoryPart
      title="Vacinas"
      empty="Nenhuma vacina registrada."
      entries={vaccinations.map(line => ({
        id: line.id,
        title: line.vaccine_name,
        about: [`Aplicação ${formatDate(line.application_date)}`, `próxima ${formatDate(line.next_due_date)}`],
      }))}
    />
    <HistoryPart
      title="Pesos e evolução"
      empty="Nenhum peso registrado."
      entries={weights.map(weighing => ({
        id: weighing.id,
        title: kilosText(weighing.weight),
        about: [formatDate(weighing.measured_at), weighing.notes || 'Peso registrado'],
      }))}
    />
    <HistoryPart
      title="Linha do tempo"
      empty="Nenhum evento clínico ou operacional registrado."
      entries={timeline.slice(0, mostEvents).map(event => ({
        id: event.id,
        title: event.title,
        about: [formatDateTimeShort(event.created_at), event.description || 'Atualização do prontuário'],
      }))}
    />
  </CustomerAssetModal>
)
