/*
 * Edits a tutor's record or registers a new tutor, with the same RecordEditor that serves the
 * animals. A known tutor is fetched and made into a form, and a reload brings a new form into the
 * open editor. Saving checks the name and the WhatsApp consent, sends the fields and then closes
 * the dialog, whether the tutor was new or known. Purchases, bookings, plans and papers follow as
 * parts to read, drawn from the fetched record.
 */
import { useMemo } from 'react'
import { documentText } from '../../../../common/documents'
import { type Fields, isSet, textOf } from '../../../../common/fields'
import { phoneText } from '../../../../common/text'
import { rendererApi } from '../../../../ui/shell/client'
import { Button } from '../../../../ui/shell/kit/buttons/Button'
import { moneyText } from '../../../../ui/shell/kit/fields/money-text'
import { numberText } from '../../../../ui/shell/kit/fields/number-text'
import { Head } from '../../../../ui/shell/kit/figures/Head'
import { Line } from '../../../../ui/shell/kit/figures/Line'
import { notify } from '../../../../ui/shell/kit/notices/notify'
import { isChanged, useRecord } from '../../../../ui/shell/kit/record/record'
import { useRequest } from '../../../../ui/shell/request'
import { formatDate, formatDateTimeShort } from '../../../../ui/shell/words/dates'
import { petStatusLabel } from '../../common/status-labels'
import type { TutorRecord } from '../../main/records/tutors/read'
import type { Faults } from '../frame/refuse'
import { type Petshop, useNews } from '../frame/use-petshop'
import { Entries } from './Entries'
import { type Part, RecordEditor } from './RecordEditor'
import { SheetButtons } from './SheetButtons'
import { TutorFields } from './TutorFields'
import { newTutor, tutorForm } from './tutor-form'
import { Waiting } from './Waiting'

/**
 * Section has a meaning for a known tutor alone; without an id it is dropped.
 */
type Asked = { screen: Petshop; id?: number; section?: string }

/** Who brings the animals: known with all that the shop knows, or new. */
export const TutorDialog = ({ screen, id, section }: Asked) =>
  id ? <KnownTutor screen={screen} id={id} section={section} /> : <Editor screen={screen} />

function KnownTutor({ screen, id, section }: Asked & { id: number }) {
  const request = useRequest('petshop:tutor:get', { id })
  useNews(screen, request.reload)
  // The editor must not be mounted before the data is there: without a record it would take the
  // tutor for a new one.
  if (!request.data) return <Waiting title="Abrindo perfil do tutor" of={request} onClose={screen.close} />
  return <Editor screen={screen} of={request.data} section={section} />
}

/**
 * The second pattern ignores case and covers three words that all lead to the one document field.
 */
const faults: Faults = [
  [/nome/, 'name'],
  [/CPF|CNPJ|documento/i, 'document'],
]

function Editor({ screen, of, section }: { screen: Petshop; of?: TutorRecord; section?: string }) {
  // Taken out here because save and the parts of the dialog both use close.
  const { close, added } = screen
  const id = of?.tutor.id
  // A new tutor gets the shared blank form, which must not be altered in place. Either way the
  // object stays the same between renders, as RecordEditor lays the form in again when it changes.
  const form = useMemo(() => (of ? tutorForm(of.tutor) : newTutor), [of])

  // The fields are what gets sent: all of them for a new tutor, the touched ones for a known
  // tutor. The record is complete in both cases, so the checks read from it.
  async function save(fields: Fields, record: Fields) {
    if (!textOf(record.name)) return { field: 'name', message: 'Informe o nome do tutor.' }
    // True if either half of the consent is among the fields to send. When just the phone of a
    // known tutor was touched it is false: the check below is passed over and neither half is
    // sent.
    const consents = 'whatsappConsent' in fields || 'whatsappCategories' in fields
    // The form must hold a list here, since its length is read next.
    const categories = record.whatsappCategories as string[]
    // Consent needs at least one category. Without consent an empty list is accepted, so it can be
    // withdrawn together with its categories.
    if (consents && isSet(record.whatsappConsent) && !categories.length)
      return {
        field: 'whatsappConsent',
        message: 'Selecione ao menos uma categoria autorizada para WhatsApp.',
      }
    // Both halves come from the record, because an untouched one is missing from the fields: if
    // one category was removed, the consent is sent along. They are spread last, so the consent as
    // isSet reads it replaces the raw value.
    const saved = await rendererApi.invoke('petshop:tutor:save', {
      ...fields,
      ...(id && { id }),
      // One says nothing without the other.
      ...(consents && { whatsappConsent: isSet(record.whatsappConsent), whatsappCategories: categories }),
    })
    // Comes after the answer: if the call fails, this isn't reached and the dialog stays open with
    // what was typed.
    close()
    // A known one may have been opened from a message, where one goes on.
    if (!of) added({ part: 'tutors', id: saved.id })
    notify('Tutor salvo com sucesso.')
    // No refusal, so RecordEditor has no field to point at.
    return undefined
  }

  // The heading of the first part comes from the form and not from the typing. Blank values are
  // filtered out first, so that no bullet stands alone.
  return (
    <RecordEditor
      title={of ? (section ? of.tutor.name : 'Editar tutor') : 'Novo tutor'}
      form={form}
      isNew={!of}
      section={section}
      parts={[
        {
          id: 'data',
          title: 'Cadastro',
          holds: [phoneText(form.whatsapp), form.email].filter(Boolean).join(' • '),
          content: <TutorFields />,
        },
        ...(of ? historyOf(of, screen) : []),
      ]}
      note="Cadastro usado em agenda, venda, planos e comunicações."
      saveLabel="Salvar tutor"
      save={save}
      faults={faults}
      more={of && <SheetButtons kind="tutor" of={of.tutor} />}
      summary={of ? <Summary of={of} /> : <NewTutor />}
      onClose={close}
    />
  )
}

/** Leads on to an animal, unless something would be lost here. */
function PetRecordButton({ onOpen }: { onOpen(): void }) {
  // A component of its own because historyOf runs in Editor, outside RecordEditor, where the
  // record being edited cannot be read. Once the tutor is saved, or the typing undone, the two are
  // equal again and the button is free.
  const { record, loaded } = useRecord()
  const isTouched = isChanged(record, loaded)
  return (
    <Button look="ghost" disabled={isTouched} title={isTouched ? 'Salve o tutor antes.' : undefined} onClick={onOpen}>
      Prontuário
    </Button>
  )
}

/** All that was bought, booked and agreed. */
function historyOf(of: TutorRecord, screen: Petshop): Part[] {
  // The lists are shown in the order in which the record brings them, and the long ones are cut
  // from the front.
  const { pets, appointments, plans, sales, fiscalDocuments, timeline } = of
  // The count is that of the whole list, even where fewer lines are drawn: 12 sales give 12 in the
  // heading and 8 lines. Zero becomes empty text, so that an empty part shows no number.
  const part = (id: string, title: string, count: number, content: Part['content']): Part => ({
    id,
    title,
    holds: count ? String(count) : '',
    content,
  })
  // Plans are listed here even if expired or used up, and their credits never go below zero: 10 in
  // total with 12 used gives 0, not -2. A fiscal document tells its access key, or else its error,
  // or else its date. The ids of the parts are also the sections by which a dialog can be opened,
  // so renaming one means changing its callers.
  return [
    part(
      'pets',
      'Pets vinculados',
      pets.length,
      <Entries
        empty="Sem pets"
        of={pets.map(({ id, name, species, breed }) => ({
          id,
          title: name,
          about: `${species || 'Pet'} • ${breed || 'sem raça'}`,
          side: <PetRecordButton onOpen={() => screen.open({ kind: 'pet', id, section: 'appointments' })} />,
        }))}
      />,
    ),
    part(
      'appointments',
      'Agendamentos',
      appointments.length,
      <Entries
        empty="Sem agendamentos"
        of={appointments.slice(0, 8).map(visit => ({
          id: visit.id,
          title: `${visit.pet_name} • ${visit.service_name}`,
          about: formatDateTimeShort(visit.starts_at),
          side: petStatusLabel(visit.status),
        }))}
      />,
    ),
    part(
      'plans',
      'Planos e créditos',
      plans.length,
      <Entries
        empty="Sem planos"
        of={plans.map(plan => ({
          id: plan.id,
          title: plan.plan_name,
          about: `Válido até ${formatDate(plan.expires_on)}`,
          side: `${numberText(Math.max(0, plan.credits_total - plan.credits_used))} crédito(s)`,
        }))}
      />,
    ),
    part(
      'sales',
      'Compras e serviços',
      sales.length,
      <Entries
        empty="Sem compras"
        of={sales.slice(0, 8).map(sale => ({
          id: sale.id,
          title: `Venda ${sale.number}`,
          about: sale.item_summary || formatDateTimeShort(sale.created_at),
          side: <b>{moneyText(sale.total)}</b>,
        }))}
      />,
    ),
    part(
      'documents',
      'Fiscal e documentos',
      fiscalDocuments.length,
      <Entries
        empty="Sem documentos fiscais"
        of={fiscalDocuments.slice(0, 6).map(document => ({
          id: document.id,
          title: `${(document.document_type || 'documento').toUpperCase()} • venda ${document.sale_number}`,
          about: document.access_key || document.error_message || formatDateTimeShort(document.created_at),
          side: petStatusLabel(document.status),
        }))}
      />,
    ),
    part(
      'timeline',
      'Linha do tempo',
      timeline.length,
      <Entries
        empty="Sem histórico"
        of={timeline.slice(0, 10).map(event => ({
          id: event.id,
          title: event.title,
          about: event.description || formatDateTimeShort(event.created_at),
        }))}
      />,
    ),
  ]
}

/** Somebody new, as far as it is typed. */
function NewTutor() {
  // Follows the typing, as it reads the record being edited. WhatsApp comes before phone, and the
  // phone is used if the first gives no text.
  const { record } = useRecord()
  return (
    <section className="aside" aria-label="Perfil completo do tutor">
      <Head
        above={documentText(record.document) || 'CPF/CNPJ não informado'}
        title={textOf(record.name) || 'Novo tutor'}
        below={phoneText(record.whatsapp) || phoneText(record.phone) || 'sem telefone'}
      />
    </section>
  )
}

/**
 * Shows the stored tutor, so typed changes appear after they are saved and fetched again.
 */
function Summary({ of: { tutor, metrics } }: { of: TutorRecord }) {
  // Missing pieces are left out together with their commas: a street and a city alone give "Rua A,
  // Recife". With none at all the page says that there is no address.
  const place = [tutor.address, tutor.number, tutor.neighborhood, tutor.city, tutor.state].filter(Boolean).join(', ')
  // Colours the open credit when any of it is overdue. Here the line stays even at zero, unlike in
  // the side column.
  const late = metrics.overdue_balance > 0
  return (
    <section className="aside" aria-label="Perfil completo do tutor">
      <Head
        above={documentText(tutor.document) || 'CPF/CNPJ não informado'}
        title={tutor.name}
        below={[phoneText(tutor.whatsapp || tutor.phone) || 'sem telefone', tutor.email].filter(Boolean).join(' • ')}
      />
      <p>{place || 'Endereço não informado'}</p>
      <dl className="bill">
        <Line name="Total gasto" strong>
          {moneyText(metrics.total_spent)}
        </Line>
        <Line name="Ticket médio">{moneyText(metrics.average_ticket)}</Line>
        <Line name="Compras">{metrics.sale_count || 0}</Line>
        <Line name="Fiado em aberto" strong>
          <span className={late ? 'loss' : undefined}>{moneyText(metrics.open_balance)}</span>
        </Line>
        <Line name="Próximo atendimento">{formatDateTimeShort(metrics.next_appointment_at)}</Line>
      </dl>
    </section>
  )
}
