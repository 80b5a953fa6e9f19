import { statement } from '../../database/statements'
import { quietly } from '../../frame/quietly'
import { state } from '../../frame/state'
import type { ImportantNotice } from '../../notifications/important'
import { emitPdvNotification } from '../../notifications/notify'
import { changeCharge } from '../booklet/store-charge'
import type { DuePage } from './settle'

/* Money that reached the provider and could not be booked. The installment keeps the reason until somebody receives it. */

const mark = 'Pago sem baixa: '
const title = 'Pagamento recebido sem baixa'

/** Whether its provider holds money that was not booked. */
export const wasRefused = ({ booklet_admin_note }: Pick<DuePage, 'booklet_admin_note'>): boolean =>
  booklet_admin_note?.startsWith(mark) === true

type Refused = Pick<DuePage, 'customer_id' | 'customer_name' | 'installment_number'>

const bodyOf = ({ customer_name, installment_number }: Refused, refusal: string): string =>
  `${customer_name}, parcela ${installment_number}: ${refusal} Confira no provedor e receba a parcela manualmente.`
const routeOf = ({ customer_id }: Refused): string => `/fiados?customer=${customer_id}`

/** The provider is asked again every few minutes, and nobody wants to hear the same each time. */
export function tellRefusedPayment(due: DuePage, refusal: string): void {
  const note = mark + refusal
  if (due.booklet_admin_note === note) return
  changeCharge(due, { booklet_admin_note: note })
  quietly('Aviso de pagamento sem baixa', () =>
    emitPdvNotification({ title, body: bodyOf(due, refusal), route: routeOf(due), type: 'error' }),
  )
}

/** Those that still wait, for whoever was not there when they were told. */
export const refusedPaymentNotices = (): ImportantNotice[] =>
  statement<Refused & { id: number; note: string; updated_at: string }>(
    state.db,
    `SELECT i.id, i.installment_number, i.booklet_admin_note AS note, i.updated_at, c.customer_id,
       customers.name AS customer_name
     FROM credit_installments i JOIN credit_sales c ON c.id = i.credit_sale_id AND c.status <> 'cancelled'
       JOIN customers ON customers.id = c.customer_id
     WHERE i.booklet_payment_provider IN ('mercadopago', 'pagbank', 'stone') AND i.status IN ('open', 'overdue')
       AND i.booklet_admin_note LIKE '${mark}%' ORDER BY i.id DESC LIMIT 20`,
  )
    .all()
    .map(row => ({
      id: `booklet-refused-${row.id}`,
      category: 'failure',
      type: 'error',
      title,
      message: bodyOf(row, row.note.slice(mark.length)),
      route: routeOf(row),
      createdAt: row.updated_at,
      read: false,
    }))
