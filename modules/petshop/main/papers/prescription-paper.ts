/*
 * Lays out one stored prescription as a printable sheet with its patient, medicines and
 * veterinarian. The row comes from knownPrescription, and the result has the shape that the
 * printing and PDF functions take.
 */
import { listOf } from '../../../../common/fields'
import { escapeHtml } from '../../../../common/text'
import { formatBusinessDateTime } from '../../../../main/frame/clock'
import { petshopCompany } from '../frame/company'
import { factsOf, petshopSheet, tableOf } from '../frame/document'
import type { Paper } from './hand-over'
import { knownPrescription } from './prescriptions'

/**
 * Throws when the prescription is unknown. Pet and tutor names are read as they are now, while
 * medicines and veterinarian are those kept in the prescription. The instructions are escaped here
 * because they are placed straight into HTML. A draft has no issue date and prints "Emitida em
 * rascunho".
 */
export function prescriptionPaper(asked: unknown): Paper {
  const prescription = knownPrescription(asked)
  const { id, prescription_number: number, issued_at: issuedAt } = prescription
  const html = petshopSheet({
    title: prescription.title,
    subtitle: number,
    company: petshopCompany(),
    sections: [
      {
        title: 'Paciente',
        html: factsOf([
          ['Pet', prescription.pet_name],
          ['Tutor', prescription.customer_name],
          ['Espécie/Raça', [prescription.species, prescription.breed].filter(Boolean).join(' • ')],
        ]),
      },
      {
        title: 'Prescrição',
        html: `${tableOf(
          ['Medicamento', 'Dose', 'Frequência', 'Duração'],
          listOf(prescription.medications_json).map(({ name, dose, frequency, duration }) => [
            name,
            dose,
            frequency,
            duration,
          ]),
        )}
<p>${escapeHtml(prescription.instructions)}</p>`,
      },
      {
        title: 'Médico-veterinário',
        text: [
          prescription.veterinarian_name,
          `CRMV ${prescription.veterinarian_crmv}`,
          `Emitida em ${issuedAt ? formatBusinessDateTime(issuedAt) : 'rascunho'}`,
          `Hash: ${prescription.document_hash}`,
        ].join('\n'),
      },
    ],
    footer: 'Receita versionada; alterações exigem nova emissão.',
  })
  // The number also becomes the PDF's file name.
  return { id, number, html }
}
