/*
 * Turns a tutor's or a pet's record into an HTML sheet, which is then printed or saved as a PDF.
 * Each builder reads the whole record, picks what belongs on paper and hands titled sections to
 * petshopSheet, with rows laid out by tableOf. Printing and saving go through the same builder, so
 * a changed section changes in both. Empty fields are replaced by a Portuguese phrase, so that a
 * reader can tell "not informed" from a line that went missing.
 */
import { dayText } from '../../../../common/dates'
import { type Fields, textOf } from '../../../../common/fields'
import { currency } from '../../../../common/money'
import { state } from '../../../../main/frame/state'
import { type SavedPdf, saveHtmlAsPdf } from '../../../../main/printing/page/pdf'
import { printHtmlDocument } from '../../../../main/printing/pipeline/print'
import type { PrintResult } from '../../../../main/printing/types'
import { kilosText } from '../../common/kilos'
import { petStatusLabel } from '../../common/status-labels'
import { hourText } from '../agenda/moments'
import { petshopCompany } from '../frame/company'
import { petshopSheet, tableOf } from '../frame/document'
import { knownPet, petRecord } from './pets/read'
import { knownTutor, tutorRecord } from './tutors/read'

/**
 * The `||` covers an operator with an empty name as well as nobody being signed in, so the footer
 * is never left without an issuer.
 */
const issuedBy = () => state.currentOperator?.name || 'usuário autorizado'

/**
 * Empty parts are dropped before joining, so no separator is doubled: "Rua A", "" and "Centro"
 * become "Rua A, Centro". With nothing left it gives an empty string, on which the fallback for
 * the address relies.
 */
const joined = (parts: readonly unknown[], between: string) => parts.map(textOf).filter(Boolean).join(between)

/**
 * The figures come from tutorRecord, which refreshes credit states first, so the open balance is
 * as current as on the screen. It lists visits by latest start first: those still ahead stand
 * above past ones, and the sheet ends after twenty of them.
 */
export function tutorSheet(id: unknown): string {
  const { tutor, pets, metrics, appointments } = tutorRecord(id)
  const place = joined([tutor.address, tutor.number, tutor.neighborhood, tutor.city, tutor.state], ', ')
  return petshopSheet({
    title: `Ficha do tutor — ${tutor.name}`,
    subtitle: tutor.document || 'Documento não informado',
    company: petshopCompany(),
    sections: [
      {
        title: 'Contato e endereço',
        text: [
          tutor.whatsapp || tutor.phone || 'Sem telefone',
          tutor.email || 'Sem e-mail',
          place || 'Endereço não informado',
        ].join('\n'),
      },
      {
        title: 'Pets vinculados',
        html: tableOf(
          ['Pet', 'Espécie', 'Raça'],
          pets.map(pet => [pet.name, pet.species, pet.breed]),
        ),
      },
      {
        title: 'Resumo financeiro',
        text: [
          `Total gasto: ${currency(metrics.total_spent)}`,
          `Ticket médio: ${currency(metrics.average_ticket)}`,
          `Compras: ${metrics.sale_count}`,
          `Fiado em aberto: ${currency(metrics.open_balance)}`,
        ].join('\n'),
      },
      {
        title: 'Próximos e últimos atendimentos',
        html: tableOf(
          ['Data', 'Pet', 'Serviço', 'Status'],
          appointments
            .slice(0, 20)
            .map(visit => [
              hourText(visit.starts_at),
              visit.pet_name,
              visit.service_name,
              petStatusLabel(visit.status),
            ]),
        ),
      },
    ],
    footer: `Ficha emitida por ${issuedBy()}.`,
  })
}

/**
 * Takes up to thirty visits in the order in which petRecord lists them; nothing is sorted again
 * here.
 */
export function petSheet(id: unknown): string {
  const { pet, weights, vaccinations, appointments } = petRecord(id)
  // The first entry is printed as the current weight, so this depends on the order of petRecord's
  // weights. No entry, or a weight of 0, prints "não informado".
  const weight = weights[0]?.weight
  return petshopSheet({
    title: `Ficha do pet — ${pet.name}`,
    subtitle: `${pet.species || 'Pet'} • ${pet.breed || 'Raça não informada'}`,
    company: petshopCompany(),
    sections: [
      {
        title: 'Tutor e identificação',
        text: [
          `Tutor: ${pet.customer_name}`,
          `Nascimento: ${dayText(pet.birth_date) || 'não informado'}`,
          `Microchip: ${pet.microchip || 'não informado'}`,
          `Peso atual: ${weight ? kilosText(weight) : 'não informado'}`,
        ].join('\n'),
      },
      {
        title: 'Cuidados e alertas',
        text: [
          `Alergias: ${pet.allergies || 'não informadas'}`,
          `Condições: ${pet.medical_conditions || 'não informadas'}`,
          `Medicamentos: ${pet.medications || 'não informados'}`,
          `Alimentação: ${pet.feeding_notes || 'não informada'}`,
          `Manejo: ${pet.handling_notes || 'não informado'}`,
        ].join('\n'),
      },
      {
        title: 'Carteira de vacinação',
        html: tableOf(
          ['Vacina', 'Aplicação', 'Próxima dose'],
          vaccinations.map(line => [line.vaccine_name, dayText(line.application_date), dayText(line.next_due_date)]),
        ),
      },
      {
        title: 'Histórico de atendimento',
        html: tableOf(
          ['Data', 'Serviço', 'Status'],
          appointments
            .slice(0, 30)
            .map(visit => [hourText(visit.starts_at), visit.service_name, petStatusLabel(visit.status)]),
        ),
      },
    ],
    footer: `Prontuário emitido por ${issuedBy()}.`,
  })
}

/** A name may hold what no file name can: "Rex/Luna". */
export const fileNameOf = (kind: string, name: string): string =>
  `${kind}-${name
    .replace(/[\p{Cc}\\/:*?"<>|]+/gu, '-')
    .slice(0, 80)
    .trim()}.pdf`

/**
 * These are not async functions: the sheet is built before there is a promise, so an unknown tutor
 * throws straight at the caller instead of rejecting.
 */
export const printTutor = ({ id }: Fields): Promise<PrintResult> => printHtmlDocument(tutorSheet(id))
export const printPet = ({ id }: Fields): Promise<PrintResult> => printHtmlDocument(petSheet(id))

/**
 * The sheet comes back as plain HTML, so the name for the file is read once more. A tutor
 * "Ana/Bia" is saved as "Tutor-Ana-Bia.pdf".
 */
export const saveTutorPdf = ({ id }: Fields): Promise<SavedPdf> =>
  saveHtmlAsPdf(tutorSheet(id), fileNameOf('Tutor', knownTutor(id).name))
export const savePetPdf = ({ id }: Fields): Promise<SavedPdf> =>
  saveHtmlAsPdf(petSheet(id), fileNameOf('Pet', knownPet(id).name))
