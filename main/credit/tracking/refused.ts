import { saysEnded } from '../../../common/finance/charge'
import { currency } from '../../../common/money'
import { statement } from '../../database/statements'
import { quietly } from '../../frame/quietly'
import { state } from '../../frame/state'
import type { ImportantNotice } from '../../notifications/important'
import { emitPdvNotification } from '../../notifications/notify'
import { changeCharge } from '../booklet/store-charge'
import type { BookletInstallment } from '../booklet/types'

/* Money that reached the provider and could not be booked. The installment keeps the reason as long as it holds. */

type Sort = { mark: string; title: string; advice: string }

/** It waits until somebody receives it. */
const unbooked: Sort = {
  mark: 'Pago sem baixa: ',
  title: 'Pagamento recebido sem baixa',
  advice: ' Confira no provedor e receba a parcela manualmente.',
}
/** The shop had the money already, and this goes back. */
const second: Sort = { mark: 'Pago duas vezes: ', title: 'Parcela paga duas vezes', advice: '' }

/** Nobody owed it any more. */
const dropped: Sort = { mark: 'Pago depois de cancelada: ', title: 'Parcela cancelada foi paga', advice: '' }

/** Whether its provider holds money that was not booked. */
export const wasRefused = ({ booklet_admin_note }: Pick<BookletInstallment, 'booklet_admin_note'>): boolean =>
  booklet_admin_note?.startsWith(unbooked.mark) === true

type Whose = { customer_id: number; customer_name: string; installment_number: number }

const bodyOf = ({ customer_name, installment_number }: Whose, reason: string, { advice }: Sort): string =>
  `${customer_name}, parcela ${installment_number}: ${reason}${advice}`
const routeOf = ({ customer_id }: Whose): string => `/fiados?customer=${customer_id}`

/** The provider is asked again every few minutes, and nobody wants to hear the same each time. */
function tell(page: BookletInstallment & Whose, reason: string, sort: Sort): void {
  const note = sort.mark + reason
  if (page.booklet_admin_note === note) return
  changeCharge(page, { booklet_admin_note: note })
  quietly('Aviso de pagamento sem baixa', () =>
    emitPdvNotification({
      title: sort.title,
      body: bodyOf(page, reason, sort),
      route: routeOf(page),
      type: 'error',
    }),
  )
}

export const tellRefusedPayment = (due: BookletInstallment & Whose, refusal: string): void =>
  tell(due, refusal, unbooked)

/** Answers what was told. */
export function tellSecondPayment(page: BookletInstallment & Whose, cents: number): string {
  const way = page.booklet_payment_kind === 'boleto' ? 'boleto' : 'código Pix'
  const isDropped = page.status === 'cancelled'
  const was = isDropped ? 'estava cancelada' : 'já estava paga'
  const reason = `O provedor recebeu ${currency(cents / 100)} pelo ${way}, mas a parcela ${was}. Devolva o valor ao cliente.`
  tell(page, reason, isDropped ? dropped : second)
  return reason
}

/** Those that still wait, for whoever was not there when they were told. */
export const refusedPaymentNotices = (): ImportantNotice[] =>
  statement<Whose & { id: number; note: string; updated_at: string }>(
    state.db,
    `SELECT i.id, i.installment_number, i.booklet_admin_note AS note, i.updated_at, c.customer_id,
       customers.name AS customer_name
     FROM credit_installments i JOIN credit_sales c ON c.id = i.credit_sale_id AND c.status <> 'cancelled'
       JOIN customers ON customers.id = c.customer_id
     WHERE i.booklet_payment_provider IN ('mercadopago', 'pagbank', 'stone')
       AND i.booklet_admin_note LIKE CASE i.status WHEN 'paid' THEN '${second.mark}%' WHEN 'cancelled' THEN '${dropped.mark}%'
         ELSE '${unbooked.mark}%' END
       AND (i.status IN ('open', 'overdue') OR NOT ${saysEnded('i.booklet_payment_status')})
     ORDER BY i.id DESC LIMIT 20`,
  )
    .all()
    .map(row => {
      const sort = [second, dropped].find(({ mark }) => row.note.startsWith(mark)) ?? unbooked
      return {
        id: `booklet-refused-${row.id}`,
        category: 'failure',
        type: 'error',
        title: sort.title,
        message: bodyOf(row, row.note.slice(sort.mark.length), sort),
        route: routeOf(row),
        createdAt: row.updated_at,
        read: false,
      }
    })
