/*
 * Builds the paper that a customer signs for a credit sale and sends it to the printer. The HTML
 * is put together from one query for the debt and its customer, plus the goods of the sale and the
 * installments of the booklet. Printing first checks that the operator may manage the sale, then
 * waits for the printer, and writes an audit entry only for a delivered paper. A reprint differs
 * by its SEGUNDA VIA heading and by the flag in the audit entry.
 */
import { dayText } from '../../../common/dates'
import { documentText } from '../../../common/documents'
import { idOf, textOf } from '../../../common/fields'
import { currency } from '../../../common/money'
import { escapeHtml, phoneText } from '../../../common/text'
import { statement } from '../../database/statements'
import { audit } from '../../frame/audit'
import { getSetting } from '../../frame/settings'
import { state } from '../../frame/state'
import { tenantContextChanged, tenantRequestContext } from '../../frame/tenant-context'
import { isDelivered } from '../../printing/delivered'
import { paperSettings } from '../../printing/settings'
import { joined } from '../../quotes/paper/texts'
import { compactPrintHtml } from '../../reports/compact-print'
import { bold, center, listOr, section } from '../../reports/report-rows'
import { assertSaleLocalManage } from '../../sales-history/access'
import { creditBookletInstallments } from '../booklet/booklet'
import { debtNumber } from '../receive/details'
import type { CreditInstallmentRow, CreditSaleRow } from '../rows'
import { centred, noteOf, row, signatures, total, words } from './elements'
import { printCreditDocument } from './print'
import { companyName, goodsOf, type Sold, soldText } from './words'

/**
 * The address fields, state among them, belong to the customer and come from the joined row.
 */
type Agreed = CreditSaleRow & {
  id: number
  sale_number: string
  sale_date: string
  customer_name: string
  customer_document: string
  contact: string
  customer_email: string
  address: string
  number: string
  complement: string
  neighborhood: string
  city: string
  state: string
}

/**
 * Left out, reprint counts as a first print.
 */
type Wanted = { creditSaleId: number; reprint?: boolean }

/** What a customer signs who takes goods on credit. */
export function creditAgreementHtml({ creditSaleId, reprint = false }: Wanted): string {
  // The sale is joined loosely, so a credit whose sale row is gone can still be found. An empty
  // business date falls back to the creation time, and an empty WhatsApp number to the phone. A
  // cancelled credit yields no row and ends in the error below.
  const credit = statement<Agreed>(
    state.db,
    `SELECT c.*, ${debtNumber} AS sale_number, COALESCE(NULLIF(s.business_date, ''), s.created_at) AS sale_date,
       customers.name AS customer_name, customers.document AS customer_document, customers.email AS customer_email,
       COALESCE(NULLIF(customers.whatsapp, ''), customers.phone) AS contact, customers.address, customers.number,
       customers.complement, customers.neighborhood, customers.city, customers.state
     FROM credit_sales c JOIN customers ON customers.id = c.customer_id LEFT JOIN sales s ON s.id = c.sale_id
     WHERE c.id = ? AND c.status <> 'cancelled'`,
  ).get(creditSaleId)
  if (!credit) throw new Error('Venda fiada não encontrada para impressão.')
  // Renamed to region because state is already the imported application state.
  const { address, number, complement, neighborhood, city, state: region } = credit
  const home = joined(' • ', address, number, complement, neighborhood, city, region)
  // The spread parts add nothing when they are empty, so a customer without an address gets no
  // blank heading. The goods list shows a fallback text instead of disappearing.
  return compactPrintHtml(
    'TERMO DE VENDA FIADA',
    [
      ...(reprint ? [center(bold('SEGUNDA VIA'))] : []),
      centred(bold(companyName()), escapeHtml(`Venda ${credit.sale_number} • ${dayText(credit.sale_date)}`)),
      section('CLIENTE'),
      row('Nome', credit.customer_name),
      row('CPF/CNPJ', documentText(credit.customer_document) || 'Não informado'),
      row('Contato', phoneText(credit.contact) || 'Não informado'),
      ...(home ? [words(home, 'Endereço:')] : []),
      section('PRODUTOS'),
      listOr(goodsOf(credit.sale_id).map(soldRow), 'Produtos não disponíveis'),
      section('CONDIÇÕES DO FIADO'),
      row('Valor da compra', currency(credit.principal)),
      row('Juros combinados', currency(credit.interest_amount)),
      total('TOTAL A PAGAR', currency(credit.total_due)),
      ...creditBookletInstallments(creditSaleId).map(installment => installmentRow(installment, credit.installments)),
      ...noteOf('OBSERVAÇÃO / COMBINADO', textOf(credit.note)),
      ...signatures(credit.customer_name, 'Assinatura do responsável pela loja'),
      center('<small>Declaro que recebi os itens acima e concordo com valores e vencimentos deste termo.</small>'),
    ].join('\n'),
  )
}

const soldRow = (item: Sold) => row(soldText(item), currency(item.total), `${currency(item.unit_price)} por unidade`)

/**
 * The count comes from the credit, not from the rows at hand, so the second of three reads 2/3. At
 * zero interest the value passed on is false rather than a text about R$ 0,00.
 */
function installmentRow(installment: CreditInstallmentRow, count: number): string {
  const { installment_number, due_date, interest_amount, amount } = installment
  const interest = interest_amount > 0 && `juros ${currency(interest_amount)}`
  return row(
    `Parcela ${installment_number}/${count}`,
    currency(amount),
    joined(' • ', `Vencimento ${dayText(due_date)}`, interest),
  )
}

/** Prints the agreement of a debt, or prints it again, and keeps who did. */
export async function printCreditAgreement(wanted: Wanted) {
  const creditSaleId = idOf(wanted.creditSaleId)
  // Only a literal true marks a second copy; a text such as "true" does not.
  const reprint = wanted.reprint === true
  // pluck gives the bare column value. An unknown credit and one without a sale both come out
  // falsy and get the same error, before access is checked against the sale.
  const saleId = statement<number>(state.db, 'SELECT sale_id FROM credit_sales WHERE id = ?').pluck().get(creditSaleId)
  if (!saleId) throw new Error('Venda fiada não encontrada.')
  assertSaleLocalManage(saleId, 'imprimir o termo do fiado')

  // Company and operator are taken before the wait for the printer, since either may have changed
  // when it ends. The audit entry must name who started the print.
  const company = tenantRequestContext()
  const operator = state.currentOperator?.id ?? null
  const { silentPrint, printerWidth } = paperSettings()
  const printer = getSetting('printer_name').trim()
  const width = Number(printerWidth)
  // A width of 58 prints at 58 mm and one of 72 at 80 mm. Zero, or a text that is no number, gives
  // null, which leaves the paper size to the settings.
  const printed = await printCreditDocument(creditAgreementHtml({ creditSaleId, reprint }), {
    silent: silentPrint,
    printerName: printer,
    // A sheet keeps the size that the settings name.
    paperWidthMm: width ? (width <= 60 ? 58 : 80) : null,
  })
  // Cancelling is an ordinary outcome: it goes back to the caller as it is, with no audit entry
  // and no error.
  if ('cancelled' in printed) return printed
  // Without confirmed delivery this throws before the audit, so the log holds no print that may
  // not have come out.
  if (!isDelivered(printed))
    throw new Error('O driver não confirmou o envio do termo do fiado. Faça o teste e tente reimprimir pelo cliente.')
  // The name reported by the print wins over the configured one. If both are empty, the audit
  // entry keeps the empty name and only the caller sees the text for the Windows default printer.
  const printerName = printed.printerName || printer
  // The paper is out, whichever company is open by now.
  if (!tenantContextChanged(company))
    audit(operator, 'credit.agreement_printed', {
      creditSaleId,
      printerName,
      source: 'credit_checkout_or_customer',
      reprint,
    })
  return {
    ...printed,
    creditSaleId,
    documentType: 'credit_agreement' as const,
    printerName: printerName || 'Impressora padrão do Windows',
  }
}
