/*
 * Lays out the receipt of a stored sale as a page for the printer. The sale's details, the
 * settings and the fiscal document are gathered into one view, and each section is a function from
 * that view to a string, empty when it has nothing to say. Without a fiscal document, a sale part
 * may supply its own paper instead, and a roll gets a shorter economy form. The payment lines and
 * the total box are also exported for other receipts to use.
 */
import { dayText } from '../../../common/dates'
import { type Fields, numberOf, positive, textOf } from '../../../common/fields'
import { roundCurrency } from '../../../common/money'
import { totalOfSale } from '../../../common/selling/sale-total'
import { localRegisterCode } from '../../computer/register-code'
import { getSetting } from '../../frame/settings'
import { saleParts } from '../../sale/parts'
import { type SaleDetails, saleDetails } from '../../sales-history/details'
import { thermalLayoutConfig } from '../layout/layout'
import { pageLook } from '../layout/styles'
import { type PaperSettings, paperSettings } from '../settings'
import { cell, div, pair, section, text, thermalTextLabel, titled } from './elements'
import { fiscalBlock, fiscalHeading } from './fiscal-block'
import { fiscalStanding } from './fiscal-values'
import {
  cancelledBadge,
  closing,
  companyLines,
  dateAndTime,
  heavyRule,
  receiptPage,
  shopHeader,
  shopMessages,
} from './frame'
import { customerSection, itemsSection } from './goods'
import { bodyMarkers, classes as c, receiptVersion } from './markup'
import { tableOf } from './table'
import { companyNameKey, isCancelledSale, money, surchargeLabelForSale, thermalPaymentMethodLabel } from './texts'

/**
 * What the sections share. It is put together once per receipt, so they all decide from the same
 * state.
 */
export type ReceiptView = {
  details: SaleDetails
  settings: PaperSettings
  document: Fields | null
  economy: boolean
  /** A table or tab: the customer reads when each thing was brought. */
  atTable: boolean
}

/** The receipt of a stored sale. `overrides` are printer settings that are only being tried. */
export function receiptHtml(saleId: number, document: Fields | null, overrides: Fields = {}): string {
  const details = saleDetails(saleId)
  const settings = paperSettings(overrides)
  // Only a sale without a fiscal document may be replaced by another paper; otherwise the note has
  // to appear on this receipt. An empty string means that no part offered one.
  const own = fiscalStanding(document) === 'none' && paperInstead(saleId, settings)
  if (own) return own
  const layout = thermalLayoutConfig(settings)
  const { sale } = details
  // Economy needs both a roll and no fiscal document. It also forces the compact look below,
  // whatever the template says.
  const economy = !layout.isSheet && fiscalStanding(document) === 'none'
  const view: ReceiptView = {
    details,
    settings,
    document,
    economy,
    atTable: sale.fulfillment_type === 'table' || !!numberOf(sale.table_id),
  }
  const compact = economy || settings.receiptTemplate === 'compact' || settings.printerCompactMode
  const messages = shopMessages(settings)
  const markers = { [bodyMarkers.receipt]: receiptVersion, [bodyMarkers.economy]: economy ? '1' : '0' }
  // The order of the list is the order on paper. Sections return '', false or undefined to be left
  // out, and the filter removes them before joining.
  return receiptPage(
    pageLook(settings, layout, { compact, economy }),
    markers,
    settings.receiptTemplate,
    [
      header(view, messages.header),
      heavyRule,
      isCancelledSale(sale.status) && cancelledBadge,
      fiscalHeading(document),
      saleCard(view),
      customerSection(view),
      ...saleParts.map(part => part.receipt?.section?.(saleId, 'receipt')),
      itemsSection(view),
      summary(view),
      payments(view),
      total(view),
      storeCredit(view),
      remarks(view),
      fiscalBlock(view),
      closing(messages.policy, messages.footer, economy ? '' : 'Gerado por '),
    ]
      .filter(Boolean)
      .join('\n'),
  )
}

/** The sale of a delivery, say, prints the customer's copy of its order. */
function paperInstead(saleId: number, settings: PaperSettings): string {
  // The first part that returns a paper wins, so the order of `saleParts` decides between two that
  // could.
  for (const { receipt } of saleParts) {
    const paper = receipt?.instead?.(saleId, settings)
    if (paper) return paper
  }
  return ''
}

function header({ settings, economy }: ReceiptView, message: string): string {
  const { company } = settings
  const code = getSetting('company_code').trim()
  // A header message that merely repeats the shop's name is dropped to save paper, but only in
  // economy. The keys ignore differences such as case, so 'PADARIA CENTRAL' matches 'Padaria
  // Central'.
  const repeatsName = economy && companyNameKey(message) === companyNameKey(company.name)
  return shopHeader(settings, {
    legalName: companyNameKey(company.legalName) === companyNameKey(company.name) ? '' : company.legalName,
    details: companyLines(settings),
    register: economy ? '' : `Loja ${code ? `#${code}` : 'principal'} • Caixa ${localRegisterCode()}`,
    message: repeatsName ? '' : message,
  })
}

function saleCard({ details: { sale }, atTable }: ReceiptView): string {
  const what = atTable ? cell('MESA / COMANDA', tableOf(sale)) : cell('VENDA', textOf(sale.number) || String(sale.id))
  return section(c.saleCard, what, cell('EMISSÃO', ...dateAndTime(sale.created_at)))
}

function summary({ details: { sale, items }, economy }: ReceiptView): string {
  // Adding decimals leaves tiny remainders, as 0.1 + 0.2 does, so the sum is rounded to cents
  // before it is compared and printed.
  const inItems = roundCurrency(items.reduce((sum, item) => sum + positive(item.promotion_discount), 0))
  const surcharge = positive(sale.surcharge_amount)
  const discount = positive(sale.discount)
  // With no discount and no surcharge the total alone says everything, so economy leaves the block
  // out.
  if (economy && !inItems && !surcharge && !discount) return ''
  const row = (label: string, value: string) => pair(c.summaryRow, label, value)
  // The stored figure contains the surcharge, which gets a line of its own: 22,00 less 2,00 prints
  // as 20,00. A missing or zero subtotal falls through to the gross total and then to the total.
  const subtotal = (numberOf(sale.subtotal) || numberOf(sale.gross_total) || numberOf(sale.total)) - surcharge
  return div(
    c.summary,
    !economy && row('Qtd. total de itens', String(items.length)),
    inItems > 0 && row('Desconto nos itens (ja aplicado)', money(inItems)),
    (surcharge > 0 || discount > 0) && row('Subtotal', money(Math.max(0, subtotal))),
    surcharge > 0 && row(surchargeLabelForSale(sale), `+ ${money(surcharge)}`),
    discount > 0 && row('Desconto', `- ${money(discount)}`),
  )
}

/**
 * Escapes the payer here, so callers pass plain text; an empty payer adds no tag.
 */
export const paymentLine = (label: string, amount: unknown, payer = ''): string =>
  div(
    c.pay,
    `<span>${thermalTextLabel(label)}${payer && `<small>Pagador: ${text(payer)}</small>`}</span>`,
    `<b>${text(money(amount))}</b>`,
  )

/**
 * Both lines depend on the change, so an exact payment prints neither.
 */
export const changeLines = (received: unknown, change: unknown): string =>
  positive(change) > 0
    ? pair(`${c.pay} ${c.sub}`, 'Recebido', money(received)) + pair(`${c.pay} ${c.sub}`, 'Troco', money(change))
    : ''

/**
 * When no payment row is left to show, the method recorded on the sale itself is printed, without
 * an amount.
 */
function payments({ details: { sale, payments: rows } }: ReceiptView): string {
  const lines = rows.map(
    ({ method_name, method_code, amount, payer_name, received_amount, change_amount }) =>
      paymentLine(thermalPaymentMethodLabel(method_name || method_code), amount, textOf(payer_name)) +
      changeLines(received_amount, change_amount),
  )
  const recorded = pair(c.pay, 'Forma registrada', thermalPaymentMethodLabel(sale.payment_method))
  return section(c.section, titled('PAGAMENTO'), lines.join('') || recorded)
}

/**
 * Economy omits the change here, since the payment lines above it already show it. A sheet states
 * the sum of all change once more beside the total.
 */
export const totalBox = (total: unknown, change: number, economy: boolean): string =>
  div(
    `${c.totalBox} ${c.receiptTotal}`,
    div(c.grand, '<span>TOTAL</span>', `<span>${text(money(total))}</span>`),
    !economy && change > 0 && pair(c.summaryRow, 'Troco', money(change)),
  )

function total({ details: { sale, credit, payments: rows }, economy }: ReceiptView): string {
  const change = roundCurrency(rows.reduce((sum, row) => sum + positive(row.change_amount), 0))
  // The credit entry, if there is one, takes part in the total: a debt that was brought along for
  // 40,00 prints 40,00 here.
  return totalBox(totalOfSale(sale, credit?.total_due), change, economy)
}

function storeCredit({ details: { sale, credit } }: ReceiptView): string {
  // Paid another way after all, the sale leaves nothing to pay.
  if (!credit || credit.status === 'cancelled') return ''
  const row = (label: string, value: string) =>
    div(c.detailRow, `<span>${thermalTextLabel(label)}</span>`, `<strong>${text(value)}</strong>`)
  // The Brazilian format writes 2.5 as '2,5' before the percent sign is added.
  const interest = numberOf(credit.interest_percent).toLocaleString('pt-BR')
  return section(
    c.credit,
    `<b class="${c.creditTitle}">FIADO / CONVÊNIO</b>`,
    row('Cliente', textOf(sale.customer_name)),
    row('Parcelas / juros', `${numberOf(credit.installments)}x • ${interest}%`),
    row('Total a pagar', money(credit.total_due)),
    div(c.thin),
    ...credit.installmentsList.map(({ installment_number, due_date, amount }) =>
      row(`${installment_number}/${numberOf(credit.installments)} • ${dayText(due_date)}`, money(amount)),
    ),
  )
}

/**
 * The internal number and business date are left out in economy; operator and taxes follow their
 * own settings on any paper, and taxes also need an amount above zero.
 */
function remarks({ details: { sale }, settings, economy }: ReceiptView): string {
  const taxes = positive(sale.tax_total)
  return [
    !economy &&
      div(c.meta, `<span>Cupom interno #${sale.id}</span>`, `<span>${text(dayText(sale.business_date))}</span>`),
    settings.showOperator && div(c.operator, `Operador: ${text(textOf(sale.operator_name) || 'Não informado')}`),
    settings.showTax && taxes > 0 && div(c.tax, `Tributos aproximados incluídos: ${text(money(taxes))}.`),
  ]
    .filter(Boolean)
    .join('')
}
