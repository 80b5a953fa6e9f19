/*
 * Turns a stored notification into a printed sheet, a PDF or plain text to copy. All three take it
 * from `knownNotification`, so a reminder that has not left yet carries today's words, and an
 * unknown id throws before anything is produced. Printing and saving share one HTML sheet.
 */
import { type SavedPdf, saveHtmlAsPdf } from '../../../../main/printing/page/pdf'
import { printHtmlDocument } from '../../../../main/printing/pipeline/print'
import type { PrintResult } from '../../../../main/printing/types'
import { petStatusLabel } from '../../common/status-labels'
import { reasonOf } from '../../common/unsent-message'
import { petshopCompany } from '../frame/company'
import { petshopSheet } from '../frame/document'
import { type KnownNotification, knownNotification } from './list'

/* Where WhatsApp doesn't reach a tutor, somebody hands over a sheet or writes the message by hand. */

type Asked = { id: number }

/**
 * Empty texts are dropped, so a missing pet name or reason leaves no blank line.
 */
const lines = (...texts: string[]) => texts.filter(Boolean).join('\n')

const notificationHtml = (row: KnownNotification): string =>
  petshopSheet({
    title: row.title,
    subtitle: `Comunicação ${row.event_code}`,
    company: petshopCompany(),
    sections: [
      {
        title: 'Destinatário',
        text: lines(
          [row.customer_name || 'Não informado', row.pet_name].filter(Boolean).join(' • '),
          row.recipient || 'Sem telefone',
        ),
      },
      { title: 'Mensagem', text: row.message },
      { title: 'Situação', text: lines(petStatusLabel(row.status), reasonOf(row)) },
    ],
    footer: 'Alternativa impressa; este documento não indica entrega por WhatsApp.',
  })

export const printNotification = ({ id }: Asked): Promise<PrintResult> =>
  printHtmlDocument(notificationHtml(knownNotification(id)))

export function saveNotificationPdf({ id }: Asked): Promise<SavedPdf> {
  // The row is read once, so the sheet and the file name come from the same record; number 12
  // gives "Comunicacao-12.pdf".
  const row = knownNotification(id)
  return saveHtmlAsPdf(notificationHtml(row), `Comunicacao-${row.id}.pdf`)
}

export function notificationText({ id }: Asked): { text: string } {
  const { title, message } = knownNotification(id)
  return { text: `${title}\n\n${message}` }
}
