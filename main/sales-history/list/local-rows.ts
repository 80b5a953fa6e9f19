/*
 * Turns a list of sale ids into the rows of the sales list. Two queries take the same ids as one
 * JSON array: one reads the sales with their cash session, newest fiscal document and debt, the
 * other reads the payments of all these sales at once. The payments are matched to their sales in
 * memory and give the payment texts and sums; the texts for store credit come last, since they
 * replace or extend the plain ones. The rows come back in no set order, so the caller has to sort
 * them.
 */
import { numberOf, textOf } from '../../../common/fields'
import { roundCurrency } from '../../../common/money'
import { totalOfSale } from '../../../common/selling/sale-total'
import type { Db } from '../../database/connection'
import { statement } from '../../database/statements'
import type { SaleRow } from '../../sale/store/store-sale'
import { saleAccessDescriptor } from '../access'
import { counts, withSession } from './local-filter'
import { paidStates } from './states'
import type { SaleListRow } from './types'

type Payment = {
  sale_id: number
  method_name: string
  amount: number
  received_amount: number
  change_amount: number
  installments: number
}

/** The newest debt of a sale; of a receipt it is the debt that was paid. */
type Debt = {
  /**
   * 0 stands for a sale with no debt, or with cancelled ones only.
   */
  credit_sale_id: number
  debt_total: number
  booklet_enabled: number
  booklet_charge_type: string
  booklet_code: string
  booklet_installments: number
  booklet_pdf_path: string
}

type Stored = SaleRow &
  Debt & {
    device_key: string
    device_name: string
    register_code: string
    work_shift: string
    cash_operator_name: string
    /**
     * The one fiscal column that stays null when the sale has no document; the others fall back to
     * '' or 0.
     */
    fiscal_document_id: number | null
    fiscal_document_type: string
    fiscal_status: string
    fiscal_number: string
    fiscal_series: string
    fiscal_access_key: string
    fiscal_protocol: string
    fiscal_error: string
    fiscal_has_xml: number
    /**
     * 1 only for a receipt whose parent sale has a cancelled debt and no other debt left. No debt
     * is joined then, so the booklet columns are empty or 0 as well.
     */
    credit_cancelled: number
  }

/**
 * A receipt with parent_sale_id 10 looks up the debts of sale 10; any other sale looks up its own.
 */
const saleWithDebt = "iif(s.sale_type = 'credit_receipt', s.parent_sale_id, s.id)"

/**
 * The aliases s, c and u come from withSession. The LEFT JOINs keep a sale in the list when it has
 * no fiscal document, queue entry or debt. Taking max(id) picks one document and one debt, where a
 * plain join on the sale would repeat it for each of them. A queue entry with unanswered_since set
 * makes the status 'submitting', whatever the document itself says.
 */
const rowQuery = `
  SELECT s.*, COALESCE(NULLIF(c.device_fingerprint, ''), 'local') AS device_key,
    COALESCE(NULLIF(c.device_name, ''), 'Este computador') AS device_name, COALESCE(c.register_code, '') AS register_code,
    COALESCE(NULLIF(c.work_shift, ''), NULLIF(u.work_shift, ''), 'morning') AS work_shift,
    COALESCE(NULLIF(c.operator_name, ''), NULLIF(s.operator_name, ''), u.name, 'Operador') AS cash_operator_name,
    f.id AS fiscal_document_id, COALESCE(f.document_type, '') AS fiscal_document_type,
    iif(q.unanswered_since IS NULL, COALESCE(f.status, ''), 'submitting') AS fiscal_status,
    COALESCE(f.number, '') AS fiscal_number, COALESCE(f.series, '') AS fiscal_series, COALESCE(f.access_key, '') AS fiscal_access_key,
    COALESCE(f.protocol, '') AS fiscal_protocol, COALESCE(f.error_message, '') AS fiscal_error,
    COALESCE(length(f.xml_content) > 20, 0) AS fiscal_has_xml,
    d.id IS NULL AND s.sale_type = 'credit_receipt' AND EXISTS (SELECT 1 FROM credit_sales
      WHERE sale_id = s.parent_sale_id AND status = 'cancelled') AS credit_cancelled,
    COALESCE(d.id, 0) AS credit_sale_id, COALESCE(d.total_due, 0) AS debt_total, COALESCE(d.booklet_enabled, 0) AS booklet_enabled,
    COALESCE(d.booklet_charge_type, '') AS booklet_charge_type, COALESCE(d.booklet_code, '') AS booklet_code,
    COALESCE(d.installments, 0) AS booklet_installments, COALESCE(d.booklet_pdf_path, '') AS booklet_pdf_path
  FROM ${withSession('sales')}
  LEFT JOIN fiscal_documents f ON f.id = (SELECT max(id) FROM fiscal_documents WHERE sale_id = s.id)
  LEFT JOIN fiscal_retry_queue q ON q.sale_id = s.id
  LEFT JOIN credit_sales d ON d.id =
    (SELECT max(id) FROM credit_sales WHERE sale_id = ${saleWithDebt} AND status <> 'cancelled')
  WHERE s.id IN (SELECT value FROM json_each(?))`

/**
 * Ordered by id within a sale, so that the joined payment texts name the payments in the same
 * order on each reading.
 */
const paymentQuery = `SELECT sale_id, method_name, amount, received_amount, change_amount, installments
  FROM sale_payments WHERE sale_id IN (SELECT value FROM json_each(?)) AND ${counts('status')} ORDER BY sale_id, id`

/** These sales as the list shows them. */
export function localRows(db: Db, ids: readonly number[]): SaleListRow[] {
  // One bound text serves a list of any length. An empty list becomes '[]' and matches nothing.
  const asked = JSON.stringify(ids)
  const payments = statement<Payment>(db, paymentQuery).all(asked)
  return statement<Stored>(db, rowQuery)
    .all(asked)
    .map(sale => {
      const paid = paymentFields(
        sale,
        payments.filter(({ sale_id }) => sale_id === sale.id),
      )
      // The order of the spreads matters: paid adds to the stored columns, labels then overrides
      // payment_label and payment_details for boletos and booklets, and the fields below win over
      // all three.
      return {
        ...sale,
        ...paid,
        ...labels(sale, paid),
        // A debt that no sale here made hangs on a sale of nothing.
        total: totalOfSale(sale, sale.debt_total),
        sale_channel: sale.sale_channel || 'pdv',
        payment_status: sale.payment_status || 'approved',
        unseen: false,
        access: saleAccessDescriptor(sale),
      }
    })
}

const times = (installments: number) => (installments > 1 ? `${installments}x` : '')
const reais = (amount: number) => `R$ ${numberOf(amount).toFixed(2)}`

/**
 * Without payment rows the label falls back to the sale's own payment_method, and the received sum
 * to the sale's stored total if its status is a paid one, else to 0. With rows only their amounts
 * count: 60 and 40 received give 100, whatever the status.
 */
function paymentFields(sale: Stored, payments: readonly Payment[]) {
  const sum = (field: 'received_amount' | 'change_amount') =>
    roundCurrency(payments.reduce((total, payment) => total + payment[field], 0))
  const settled = paidStates.includes(textOf(sale.payment_status).toLowerCase())
  return {
    payment_count: payments.length,
    payment_label: payments.length
      ? payments.map(({ method_name, installments }) => `${method_name} ${times(installments)}`.trim()).join(' + ')
      : sale.payment_method,
    payment_details: payments.map(detailOf).join(' | '),
    received_total: payments.length ? sum('received_amount') : settled ? sale.total : 0,
    change_total: sum('change_amount'),
  }
}

/**
 * A payment of 50 with 100 received and 50 change ends in "R$ 50.00 • recebido R$ 100.00 • troco
 * R$ 50.00". Without change the received part is left out too; 3 installments add " (3x)" after
 * the amount.
 */
function detailOf({ method_name, amount, installments, received_amount, change_amount }: Payment): string {
  const often = installments > 1 ? ` (${times(installments)})` : ''
  const change = change_amount > 0 ? ` • recebido ${reais(received_amount)} • troco ${reais(change_amount)}` : ''
  return `${method_name}: ${reais(amount)}${often}${change}`
}

/** A sale on store credit and each receipt of it say what they are. */
function labels(sale: Stored, paid: { payment_label: string; payment_details: string }) {
  const receipt = sale.sale_type === 'credit_receipt'
  const code = textOf(sale.booklet_code) || `#${sale.credit_sale_id}`
  // Tested before the booklet, so a debt with both marks reads as a boleto. These texts replace
  // those of the payments completely.
  if (sale.booklet_charge_type === 'boleto' || textOf(sale.booklet_code).startsWith('BOL-'))
    return {
      payment_label: `Boleto ${receipt ? 'recebido' : 'a receber'} • ${code}`,
      payment_details: `Boleto bancário • ${receipt ? 'pagamento confirmado' : 'aguardando pagamento'}`,
      source_label: receipt ? 'Boleto recebido' : 'Boleto • a receber',
    }
  const booklet = sale.booklet_enabled === 1
  const source_label = sourceOf(sale, booklet, receipt)
  // payment_label and payment_details are left out here, so the ones from paid stay in the row.
  if (!booklet) return { source_label }
  // Dropping the empty text avoids a dangling " • " when the sale has no payments.
  const details = (text: string) => [text, paid.payment_details].filter(Boolean).join(' • ')
  return receipt
    ? {
        payment_label: `Parcela de carnê recebida • ${code}`,
        payment_details: details('Baixa de parcela reconhecida nesta data'),
        source_label,
      }
    : {
        payment_label: `Carnê ${code} • ${sale.booklet_installments || 1} parcela(s)`,
        payment_details: details('Carnê parcelado • sem recebimento no caixa nesta venda'),
        source_label,
      }
}

function sourceOf(sale: Stored, booklet: boolean, receipt: boolean): string {
  // Has to come first: a receipt of a cancelled debt has no booklet joined and would otherwise
  // read as an ordinary 'Recebimento fiado'.
  if (sale.credit_cancelled) return 'Fiado cancelado • recebimento preservado'
  if (booklet) return receipt ? 'Recebimento de carnê' : 'Carnê • aguardando parcelas'
  if (sale.sale_type === 'credit_origin') return 'Fiado não recebido'
  return receipt ? 'Recebimento fiado' : 'PDV'
}
