import { creditInstallments } from '../../database/schema/customers'
import { updateRow } from '../../database/write-row'
import { now } from '../../frame/clock'
import { quietly } from '../../frame/quietly'
import { state } from '../../frame/state'
import { emitPdvNotification } from '../../notifications/notify'
import type { DuePage } from './settle'

/**
 * Money that reached the provider and could not be booked. The installment keeps the reason: the provider is asked again
 * every few minutes, and nobody wants to hear the same each time.
 */
export function tellRefusedPayment(due: DuePage, refusal: string): void {
  if (due.booklet_admin_note === refusal) return
  updateRow(state.db, creditInstallments, due.id, { booklet_admin_note: refusal, updated_at: now() })
  quietly('Aviso de pagamento sem baixa', () =>
    emitPdvNotification({
      title: 'Pagamento recebido sem baixa',
      body: `${due.customer_name}, parcela ${due.installment_number}: ${refusal} Confira no provedor e receba a parcela manualmente.`,
      route: `/fiados?customer=${due.customer_id}`,
      type: 'error',
    }),
  )
}
