/*
 * Keeps the catalogue of events that messages can be about, and writes a rule into the database
 * for each one that a company lacks. The one list feeds the type, the exported codes and the
 * seeding, so a new event is added in one place. Seeding can be run again at any time, because it
 * first compares the list with the codes already stored.
 */
import type { Db } from '../../../../main/database/connection'
import { now } from '../../../../main/frame/clock'

/** What a pet shop can tell its tutors about: code, name, and the minutes from the event, negative before it. */
const events = [
  ['tutor_created', 'Boas-vindas do tutor', 0],
  ['pet_created', 'Cadastro do pet', 0],
  ['appointment_confirmation', 'Confirmação de agendamento', 0],
  ['appointment_reminder', 'Lembrete de agendamento', -1440],
  ['appointment_confirmation_request', 'Pedido de confirmação', -2880],
  ['appointment_changed', 'Alteração de horário', 0],
  ['appointment_cancelled', 'Cancelamento', 0],
  ['bath_grooming_reminder', 'Lembrete de banho e tosa', -1440],
  ['consultation_reminder', 'Lembrete de consulta', -1440],
  ['pet_received', 'Pet recebido', 0],
  ['service_started', 'Serviço iniciado', 0],
  ['service_completed', 'Serviço concluído', 0],
  ['pickup_ready', 'Pet pronto para retirada', 0],
  ['pickup_confirmation', 'Confirmação de retirada', 0],
  ['vaccine_due', 'Vacina próxima', -10080],
  ['vaccine_overdue', 'Vacina vencida', 0],
  ['vaccine_next_dose', 'Próxima dose', -10080],
  ['vaccine_booster', 'Reforço de vacina', -10080],
  ['medication_reminder', 'Lembrete de medicamento', 0],
  ['return_reminder', 'Lembrete de retorno', -1440],
  ['vaccination_card_updated', 'Carteira de vacinação atualizada', 0],
  ['birthday', 'Aniversário do pet', 540],
  ['plan_renewal', 'Renovação do plano', -10080],
  ['tutor_birthday', 'Aniversário do tutor', 540],
  ['campaign', 'Campanha segmentada', 540],
  ['plan_charge', 'Cobrança do plano', 0],
  ['plan_expired', 'Plano vencido', 0],
  ['plan_payment_pix', 'PIX do plano', 0],
  ['service_payment_pix', 'PIX do serviço', 0],
  ['payment_approved', 'Pagamento aprovado', 0],
  ['payment_pending', 'Pagamento pendente', 0],
  ['credit_low', 'Créditos do plano baixos', 0],
  ['credit_exhausted', 'Créditos esgotados', 0],
  ['credits_expiring', 'Créditos próximos de vencer', -10080],
  ['credits_available', 'Créditos disponíveis', 0],
  ['credit_due', 'Parcela a vencer', -4320],
  ['credit_overdue', 'Parcela vencida', 0],
  ['contract_expiring', 'Contrato próximo do vencimento', -10080],
  ['contract_signature_pending', 'Assinatura pendente', 0],
  ['contract_signed', 'Contrato assinado', 0],
  ['document_ready', 'Documento disponível', 0],
  ['prescription_ready', 'Receita disponível', 0],
  ['hotel_checkin', 'Check-in confirmado', 0],
  ['hotel_update', 'Atualização da hospedagem', 0],
  ['hotel_checkout', 'Check-out confirmado', 0],
] as const

/**
 * `as const` on the list keeps each code a literal, so this is a union of the codes and a misspelt
 * event fails to compile.
 */
export type PetEvent = (typeof events)[number][0]

export const petEvents: readonly PetEvent[] = events.map(([code]) => code)

const variables = JSON.stringify(['empresa', 'tutor', 'pet', 'data', 'hora', 'servico'])

/** Gives a company the rules that it lacks. What somebody has changed stays. */
export function seedNotificationRules(db: Db): void {
  const known = new Set(db.prepare<[], string>('SELECT event_code FROM petshop_notification_rules').pluck().all())
  // The code alone decides. A label or offset altered in the list above therefore reaches
  // companies that have no such rule yet, while existing rows keep their values.
  const missing = events.filter(([code]) => !known.has(code))
  if (!missing.length) return
  const stamp = now()
  // Columns that are not named here are left to the table's defaults. The event's code also serves
  // as the first template code.
  const insert = db.prepare(
    `INSERT INTO petshop_notification_rules
       (event_code, label, offset_minutes, template_code, variables_json, created_at, updated_at)
     VALUES (?, ?, ?, ?, ?, ?, ?)`,
  )
  // A reminder of an appointment is stored with -1440, a day before it, and a birthday with 540,
  // nine hours after the day begins if that is where the event is placed. All rows of one run
  // share a stamp.
  for (const [code, label, offset] of missing) insert.run(code, label, offset, code, variables, stamp, stamp)
}
