import { idOf } from '../../../common/fields'
import { creditInstallments } from '../../database/schema/credit'
import { statement } from '../../database/statements'
import { state } from '../../frame/state'
import { isBookable } from '../documents/booklet/charge'
import type { BankCharge, BankChargesRequest } from './types'

/** All but the picture of the code, which is drawn from its text: thousands of them would not fit into an answer. */
const columns = Object.keys(creditInstallments.columns)
  .filter(column => column !== 'booklet_pix_qr_data_url')
  .map(column => `i.${column}`)
  .join(', ')

/** What customers were given to pay their booklets with, the latest due date first. Nobody copies a code that is paid in vain. */
export const listBankCharges = ({ customerId, creditSaleId }: BankChargesRequest = {}): BankCharge[] =>
  statement<BankCharge>(
    state.db,
    `SELECT ${columns}, c.customer_id, c.sale_id, c.installments, c.booklet_code,
       c.booklet_charge_type AS charge_type, c.booklet_provider AS configured_provider, customers.name AS customer_name,
       iif(i.booklet_payment_id = '', c.booklet_charge_type, i.booklet_payment_kind) AS booklet_payment_kind
     FROM credit_installments i JOIN credit_sales c ON c.id = i.credit_sale_id
         AND (c.booklet_enabled = 1 OR i.booklet_payment_id <> '')
       JOIN customers ON customers.id = c.customer_id
     WHERE (@customerId = 0 OR c.customer_id = @customerId) AND (@creditSaleId = 0 OR c.id = @creditSaleId)
     ORDER BY i.due_date DESC, i.id DESC LIMIT 5000`,
  )
    .all({ customerId: idOf(customerId), creditSaleId: idOf(creditSaleId) })
    .map(charge =>
      charge.booklet_pix_payload && !isBookable(charge) ? { ...charge, booklet_pix_payload: '' } : charge,
    )

/** Those of one sale, for whoever sold it. */
export function listSaleSlips({ creditSaleId }: { creditSaleId: number }): BankCharge[] {
  if (!state.currentOperator || !idOf(creditSaleId)) throw new Error('Selecione a venda para consultar os boletos.')
  return listBankCharges({ creditSaleId })
}
