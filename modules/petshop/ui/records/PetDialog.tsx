/*
 * Edits an animal's record, or registers a new one, in a dialog made of parts. A known animal is
 * fetched first and turned into a flat form; a new one starts from a blank form, with its tutor if
 * one was given. RecordEditor keeps what is typed and calls save with the fields to send and the
 * whole record to check. The history parts and the summary are drawn from the fetched record, so
 * they exist for a known animal alone; a new one gets a preview of what is typed.
 */
import { useMemo } from 'react'
import { type Fields, idOf, numberOf, textOf } from '../../../../common/fields'
import { rendererApi } from '../../../../ui/shell/client'
import { Line } from '../../../../ui/shell/kit/figures/Line'
import { notify } from '../../../../ui/shell/kit/notices/notify'
import { useRecord } from '../../../../ui/shell/kit/record/record'
import { useRequest } from '../../../../ui/shell/request'
import { formatDate, formatDateTimeShort } from '../../../../ui/shell/words/dates'
import { kilosText } from '../../common/kilos'
import { petStatusLabel } from '../../common/status-labels'
import type { PetRecord } from '../../main/records/pets/read'
import { emptyCustomerPet } from '../customer/blank-pet'
import { PetFields } from '../customer/PetFields'
import { petFields, sexName } from '../customer/pet-fields'
import type { Faults } from '../frame/refuse'
import { TutorField } from '../frame/TutorAndPet'
import { type Petshop, type Tutor, useNews } from '../frame/use-petshop'
import { Entries } from './Entries'
import { PetFacts } from './PetFacts'
import { PetHead } from './PetHead'
import { ContactsPart, VaccinesPart, WeightPart } from './pet-entries'
import { describedPet } from './pet-words'
import { type Part, RecordEditor } from './RecordEditor'
import { SheetButtons } from './SheetButtons'
import { Waiting } from './Waiting'

/**
 * Section counts for a known animal and tutor for a new one; PetDialog drops the other. An id of 0
 * is treated as no id.
 */
type Asked = { screen: Petshop; id?: number; section?: string; tutor?: Tutor }

/** An animal with its whole history, or one that comes for the first time. */
export const PetDialog = ({ screen, id, section, tutor }: Asked) =>
  id ? <KnownPet screen={screen} id={id} section={section} /> : <Editor screen={screen} tutor={tutor} />

function KnownPet({ screen, id, section }: Asked & { id: number }) {
  const request = useRequest('petshop:pet:get', { id })
  useNews(screen, request.reload)
  // Editor is mounted once there is data, because RecordEditor takes its first record and its open
  // part from what it gets at that moment.
  if (!request.data) return <Waiting title="Abrindo prontuário" of={request} onClose={screen.close} />
  return <Editor screen={screen} of={request.data} section={section} />
}

/**
 * Pairs a word of a failure message with the form field it concerns. The field names are the ones
 * save uses in its own refusals.
 */
const faults: Faults = [
  [/tutor/, 'customerId'],
  [/nome/, 'name'],
]

/**
 * The tutor goes by customerId and customerName here, while the other fields keep the names of the
 * stored record. Null and undefined become empty text, but 0 and false stay as they are, because
 * ?? is used and not ||.
 */
const formOf = ({ pet }: PetRecord): Fields => ({
  customerId: pet.customer_id,
  customerName: pet.customer_name,
  photo_path: pet.photo_path ?? '',
  active: pet.active,
  ...Object.fromEntries(petFields.map(({ name }) => [name, (pet as Fields)[name] ?? ''])),
})

function newPet(tutor: Tutor | undefined): Fields {
  // The blank animal's customer_id is taken out, since this form carries its tutor as customerId.
  // Without a tutor that stays empty until one is chosen.
  const { customer_id, ...blank } = emptyCustomerPet(0)
  return { ...blank, customerId: tutor?.id ?? '', customerName: tutor?.name ?? '' }
}

function Editor({ screen, of, section, tutor }: { screen: Petshop; of?: PetRecord; section?: string; tutor?: Tutor }) {
  const id = of?.pet.id
  // The form must stay the same object between renders, because RecordEditor lays it in anew
  // whenever it changes. After a reload it is a new one, and typed values are put on top: if the
  // name became Max elsewhere while 12 was typed as weight, the record holds Max and 12.
  const form = useMemo(() => (of ? formOf(of) : newPet(tutor)), [of, tutor])

  // What is checked is the record, not the fields. For a known animal the fields hold just what
  // was touched, so an untouched name would look missing there. A failed call isn't caught here:
  // it goes up to RecordEditor, which has the faults to place it.
  async function save(fields: Fields, record: Fields) {
    if (!idOf(record.customerId)) return { field: 'customerId', message: 'Selecione um tutor válido.' }
    if (!textOf(record.name)) return { field: 'name', message: 'Informe o nome do pet.' }
    // Without an id nothing is spread in, so a new animal is sent with no id key at all.
    const saved = await rendererApi.invoke('petshop:pet:save', { ...fields, ...(id && { id }) })
    notify('Pet salvo e prontuário atualizado.')
    // Now it has a record, which is what one wants to see.
    if (!id) {
      // The id comes from the answer, as a new animal has none before it is saved. A known one
      // skips this and its dialog stays open.
      screen.added({ part: 'pets', id: saved.pet.id })
      screen.open({ kind: 'pet', id: saved.pet.id })
    }
    // Undefined means that it went well: RecordEditor then takes the record as loaded, and its
    // count of changes falls to zero.
    return undefined
  }

  // With a section the title is the bare name and no field is focused. Without one a known animal
  // is titled as being edited, and the cursor goes to its name. A new animal gets that focus if
  // its tutor came along.
  return (
    <RecordEditor
      title={of ? (section ? of.pet.name : `Editar ${of.pet.name}`) : 'Cadastrar pet'}
      form={form}
      isNew={!of}
      section={section}
      // Whose it is stands there already.
      first={tutor || (of && !section) ? 'name' : undefined}
      parts={[
        {
          id: 'data',
          title: 'Cadastro',
          holds: of ? describedPet(of.pet) : '',
          content: (
            <>
              <div className="fields">
                <TutorField full />
              </div>
              <PetFields known={!!of} />
            </>
          ),
        },
        ...(of ? historyOf(of) : []),
      ]}
      note="Dados clínicos e operacionais ficam disponíveis no prontuário."
      saveLabel="Salvar pet"
      save={save}
      faults={faults}
      more={of && <SheetButtons kind="pet" of={of.pet} />}
      summary={of ? <Summary of={of} /> : <NewPet />}
      onClose={screen.close}
    />
  )
}

/**
 * Builds the parts that follow the editable one. What a part holds is told in its heading and is
 * empty when there is nothing. Lists are cut but counts are not: with 12 stays the heading says 12
 * and the part lists the first 8.
 */
function historyOf(of: PetRecord): Part[] {
  const { weights, vaccinations, appointments, contacts, stays, timeline } = of
  // The first weight is taken as the latest, so the record must bring them newest first. With no
  // weights this is undefined and the heading stays blank.
  const [latest] = weights
  return [
    {
      id: 'weights',
      title: 'Peso',
      holds: latest ? `${kilosText(latest.weight)} • ${formatDate(latest.measured_at)}` : '',
      content: <WeightPart of={of} />,
    },
    {
      id: 'vaccines',
      title: 'Vacinas',
      holds: vaccinations.map(({ vaccine_name }) => vaccine_name).join(' • '),
      content: <VaccinesPart of={of} />,
    },
    {
      id: 'appointments',
      title: 'Atendimentos',
      holds: appointments[0] ? `${appointments[0].service_name} • ${formatDate(appointments[0].starts_at)}` : '',
      content: (
        <Entries
          empty="Sem atendimentos"
          of={appointments.slice(0, 8).map(visit => ({
            id: visit.id,
            title: visit.service_name,
            about: formatDateTimeShort(visit.starts_at),
            side: petStatusLabel(visit.status),
          }))}
        />
      ),
    },
    {
      id: 'contacts',
      title: 'Contatos autorizados',
      holds: contacts.map(({ name }) => name).join(' • '),
      content: <ContactsPart of={of} />,
    },
    {
      id: 'stays',
      title: 'Hospedagem e creche',
      holds: stays.length ? String(stays.length) : '',
      content: (
        <Entries
          empty="Sem hospedagens"
          of={stays.slice(0, 8).map(stay => ({
            id: stay.id,
            title: stay.stay_number,
            about: `${formatDateTimeShort(stay.checkin_at)} até ${formatDateTimeShort(stay.checkout_at)}`,
            side: petStatusLabel(stay.status),
          }))}
        />
      ),
    },
    {
      id: 'timeline',
      title: 'Linha do tempo',
      holds: timeline[0]?.title ?? '',
      content: (
        <Entries
          empty="Sem histórico"
          of={timeline.slice(0, 10).map(event => ({
            id: event.id,
            title: event.title,
            about: event.description || formatDateTimeShort(event.created_at),
          }))}
        />
      ),
    },
  ]
}

/** Somebody new, as far as it is typed. */
function NewPet() {
  // Reads the record being edited, which works because RecordEditor draws this as its summary. The
  // head therefore follows the typing before anything is saved.
  const { record } = useRecord()
  const text = (name: string) => textOf(record[name])
  return (
    <section className="aside" aria-label="Prontuário">
      <PetHead
        pet={{
          name: text('name') || 'Novo pet',
          customer_name: text('customerName'),
          species: text('species'),
          breed: text('breed'),
          birth_date: text('birth_date'),
          photo_path: text('photo_path'),
          allergies: text('allergies'),
          weight: numberOf(record.weight),
        }}
      />
    </section>
  )
}

function Summary({ of }: { of: PetRecord }) {
  const { pet } = of
  // These are stored values, so a change that is typed but not saved doesn't show here. A fact
  // without a value gets no line.
  const facts = [
    ['Sexo', sexName(pet.sex)],
    ['Porte', pet.size],
    ['Cor', pet.color],
    ['Microchip', pet.microchip],
    ['Alimentação', pet.feeding_notes],
    ['Temperamento', pet.temperament],
  ] as const
  return (
    <section className="aside" aria-label="Prontuário">
      <PetHead pet={pet} />
      <dl className="bill">
        <PetFacts of={of} />
        {facts.map(
          ([name, value]) =>
            value && (
              <Line key={name} name={name}>
                {value}
              </Line>
            ),
        )}
      </dl>
    </section>
  )
}
