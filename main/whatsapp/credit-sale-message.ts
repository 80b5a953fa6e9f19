/*
 * Gathers what a customer is told of a sale on credit: goods, total, instalments and the means to
 * pay the first of them. It serves both the first scheduling and the outbox, which calls it again
 * just before sending and takes only the context. So everything is read afresh on each call.
 */
import { toCents } from '../../common/money'
import { creditBookletInstallments } from '../credit/booklet/booklet'
import { chargeOf } from '../credit/documents/booklet/charge'
import { goodsOf } from '../credit/documents/words'
import { statement } from '../database/statements'
import { state } from '../frame/state'
import { companyWhatsappInstallments } from './installments'
import type { CompanyMessage } from './notify-company'
import { companyWhatsappStoreName } from './store-name'

/**
 * The names are the aliases of the query below. The type is not checked against the rows at run
 * time, so both must change together.
 */
type Credit = {
  id: number
  customer_id: number
  total_due: number
  first_due_date: string
  installments: number
  booklet_enabled: number
  booklet_code: string | null
  booklet_charge_type: string | null
  sync_uuid: string | null
  sale_number: string
  created_at: string
  customer_name: string
  phone: string
}

/** What is told of the sale's debt; null where nothing is owed. */
export function companyWhatsappCreditContextBySale(saleId: number): CompanyMessage | null {
  // Takes the newest credit of the sale that isn't cancelled. NULLIF lets an empty number count as
  // missing: with '' on the credit and NULL as the customer's WhatsApp, the customer's phone is
  // used.
  const credit = statement<Credit>(
    state.db,
    `SELECT c.id, c.customer_id, c.total_due, c.first_due_date, c.installments, c.booklet_enabled, c.booklet_code,
       c.booklet_charge_type, s.sync_uuid, s.number AS sale_number, s.created_at, customers.name AS customer_name,
       COALESCE(NULLIF(c.whatsapp, ''), NULLIF(customers.whatsapp, ''), customers.phone, '') AS phone
     FROM credit_sales c JOIN sales s ON s.id = c.sale_id JOIN customers ON customers.id = c.customer_id
     WHERE c.sale_id = ? AND c.status <> 'cancelled' ORDER BY c.id DESC LIMIT 1`,
  ).get(saleId)
  if (!credit) return null
  const [first] = creditBookletInstallments(credit.id)
  // Without instalments there is no charge either, and the payment link and Pix code stay empty.
  const charge = first && chargeOf(first, credit)
  const summary = companyWhatsappInstallments(credit.id)
  // Naming the credit sale but no payment is what lets the outbox renew the context. The entity is
  // the sale's sync id, or for example "credit-12" where it has none.
  return {
    event: credit.booklet_enabled ? 'booklet_created' : 'credit_created',
    phone: credit.phone,
    entityId: credit.sync_uuid || `credit-${credit.id}`,
    customerKey: String(credit.customer_id),
    consentGranted: true,
    localCreditSaleId: credit.id,
    context: {
      store_name: companyWhatsappStoreName(),
      customer_name: credit.customer_name,
      reference: `Venda #${credit.sale_number}`,
      purchase_date: credit.created_at,
      items_summary: goodsOf(saleId).map(({ description, quantity, total }) => ({
        ...{ name: description, quantity, total_cents: toCents(total) },
      })),
      amount: toCents(credit.total_due),
      due_date: credit.first_due_date,
      installments_summary: summary,
      statement_url: '',
      booklet_code: credit.booklet_code ?? '',
      payment_url: charge?.address ?? '',
      pix_copy_paste: charge?.pixPayload ?? '',
      installment_number: first?.installment_number ?? 1,
      installment_count: credit.installments || summary.length || 1,
      booklet_enabled: credit.booklet_enabled === 1,
    },
  }
}
