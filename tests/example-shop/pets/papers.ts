/*
 * Writes the papers of the pet shop and sets up its reminders. Templates are saved before the
 * contracts that refer to them by id, and contracts and prescriptions go to guests picked by their
 * place in the list. Reminders are a separate step, to be run once pets, vaccinations and
 * appointments exist, since it scans for what is due.
 */
import { shiftDate } from '../../../common/dates'
import { businessDate } from '../../../main/frame/clock'
import { saveRule } from '../../../modules/petshop/main/messages/rules'
import { scanReminders } from '../../../modules/petshop/main/messages/scan'
import { saveContract } from '../../../modules/petshop/main/papers/contracts'
import { savePrescription } from '../../../modules/petshop/main/papers/prescriptions'
import { saveTemplate } from '../../../modules/petshop/main/papers/templates'
import type { Guest } from './records'

export function writePapers(guests: readonly Guest[]): void {
  const hotel = saveTemplate({
    name: 'Hospedagem',
    category: 'hotel',
    bodyHtml:
      '<p>O tutor autoriza atendimento veterinário de urgência durante a hospedagem.</p><p>A retirada depois das 18:00 conta mais uma diária.</p>',
  })
  const bath = saveTemplate({
    name: 'Banho e tosa',
    bodyHtml: '<p>O tutor informou alergias, doenças e o temperamento do animal antes do serviço.</p>',
  })
  const today = businessDate()
  // The first six guests alternate between the hotel and the bath template. Places 0 and 3 get no
  // signature name, so signed and unsigned contracts both occur with each template.
  for (const [at, guest] of guests.slice(0, 6).entries())
    saveContract({
      customerId: guest.customerId,
      petId: guest.id,
      templateId: at % 2 ? bath.id : hotel.id,
      startsOn: today,
      expiresOn: shiftDate(today, 365),
      ...(at % 3 && { signatureName: 'Assinado no balcão' }),
    })
  // Four other guests, at places 10 to 13; only the first and third prescriptions are issued.
  for (const [at, guest] of guests.slice(10, 14).entries())
    savePrescription({
      petId: guest.id,
      veterinarianName: 'Helena Prado',
      veterinarianCrmv: 'SP 21043',
      medications: [
        { name: 'Amoxicilina 250 mg', dose: '1 comprimido', frequency: 'a cada 12 horas', duration: '7 dias' },
      ],
      instructions: 'Dar junto com a comida.',
      issue: at % 2 === 0,
    })
}

/** Tutors hear of their appointments by WhatsApp, which isn't connected yet: these messages wait. */
export async function prepareMessages(): Promise<void> {
  // The offset is minus 24 times 60 minutes, one day ahead of the event. Both rules are saved
  // before the scan below runs.
  for (const eventCode of ['appointment_reminder', 'vaccine_due'] as const)
    saveRule({ eventCode, enabled: true, channels: ['whatsapp'], offsetMinutes: -1440 })
  await scanReminders()
}
