import { type Fields, numberOf } from '../../../common/fields'
import { noteStanding } from '../../../common/fiscal/standing'
import { now } from '../../frame/clock'
import { thermalLayoutConfig } from '../layout/layout'
import { pageLook } from '../layout/styles'
import { paperSettings } from '../settings'
import { cell, div, pair, section, text, titled } from './elements'
import {
  accessKeyBlock,
  cancelledBadge,
  closing,
  companyLines,
  dateAndTime,
  heavyRule,
  notFiscal,
  receiptPage,
  shopHeader,
  shopMessages,
} from './frame'
import { customerCard, itemList, namesSomebody } from './goods'
import { bodyMarkers, classes as c, receiptVersion } from './markup'
import { changeLines, paymentLine, totalBox } from './receipt'
import type { SyncedSaleReceipt } from './synced-sale'
import { isCancelledSale, money, thermalPaymentMethodLabel } from './texts'

const reais = (cents: unknown) => numberOf(cents) / 100

type Fiscal = SyncedSaleReceipt['fiscal']

/** Whether the sale still stands under a fiscal document. */
const hasDocument = ({ number, accessKey, status }: Fiscal) =>
  !!(number || accessKey) && (!status || noteStanding(status) === 'authorized')

/** A sale of another register, printed again here. */
export function syncedSaleReceiptHtml(sale: SyncedSaleReceipt, overrides: Fields = {}): string {
  const settings = paperSettings(overrides)
  const layout = thermalLayoutConfig(settings)
  const economy = !layout.isSheet && !Object.values(sale.fiscal).some(Boolean)
  const compact = economy || settings.receiptTemplate === 'compact' || settings.printerCompactMode
  const messages = shopMessages(settings)
  const { customerName, customerDocument, totalCents, discountCents } = sale
  const change = sale.payments.reduce((sum, payment) => sum + Math.max(0, payment.changeCents), 0)
  const items = sale.items.map(item => ({
    name: item.name || 'Produto',
    code: settings.showSku ? item.sku || item.barcode : '',
    quantity: item.quantity,
    unit: item.unit,
    unitPrice: reais(item.unitPriceCents),
    total: reais(item.totalCents),
    discount: reais(item.promotionDiscountCents),
  }))
  const row = (label: string, value: string) => pair(c.summaryRow, label, value)
  const markers = { [bodyMarkers.receipt]: receiptVersion, [bodyMarkers.economy]: economy ? '1' : '0' }

  const body = [
    shopHeader(settings, {
      legalName: settings.company.legalName,
      details: companyLines(settings),
      register: `REIMPRESSÃO • ${sale.deviceName || 'Caixa sincronizado'}`,
      message: messages.header,
    }),
    heavyRule,
    isCancelledSale(sale.status) && cancelledBadge,
    section(
      c.saleCard,
      !economy && cell('VENDA', sale.number || sale.saleUuid),
      cell('EMISSÃO ORIGINAL', ...dateAndTime(sale.soldAt || now())),
    ),
    settings.showCustomer &&
      (!economy || namesSomebody(customerName, customerDocument)) &&
      customerCard(customerName, customerDocument),
    itemList(items, !economy),
    (!economy || discountCents > 0) &&
      div(
        c.summary,
        !economy && row('Qtd. total de itens', String(items.length)),
        discountCents > 0 && row('Subtotal', money(reais(Math.max(sale.grossCents, totalCents)))),
        discountCents > 0 && row('Desconto', `- ${money(reais(discountCents))}`),
      ),
    section(c.section, titled('PAGAMENTO'), paymentsOf(sale)),
    totalBox(reais(Math.max(0, totalCents)), reais(change), economy),
    !economy &&
      div(
        c.meta,
        `<span>Venda sincronizada <span class="${c.textSeparator}" aria-hidden="true">• </span></span>`,
        `<span>${text(sale.saleUuid.slice(0, 12))}</span>`,
      ),
    settings.showOperator && div(c.operator, `Operador original: ${text(sale.operatorName || 'Não informado')}`),
    returned(sale),
    fiscal(sale.fiscal),
    closing(messages.policy, messages.footer, economy ? '' : 'Reimpresso por '),
  ]
  return receiptPage(
    pageLook(settings, layout, { compact, economy }),
    markers,
    settings.receiptTemplate,
    body.filter(Boolean).join('\n'),
  )
}

function paymentsOf({ payments, paymentMethod }: SyncedSaleReceipt): string {
  const lines = payments.map(
    ({ label, method, amountCents, receivedCents, changeCents }) =>
      paymentLine(thermalPaymentMethodLabel(label || method), reais(amountCents)) +
      changeLines(reais(Math.max(receivedCents, amountCents)), reais(changeCents)),
  )
  return lines.join('') || pair(c.pay, 'Forma registrada', thermalPaymentMethodLabel(paymentMethod))
}

function returned({ returnAdjustment447: adjustment }: SyncedSaleReceipt): string {
  if (!adjustment || !(adjustment.amountCents > 0)) return ''
  return section(
    c.section,
    titled('DEVOLUÇÃO REGISTRADA'),
    `<div>Valor devolvido: ${text(money(reais(adjustment.amountCents)))}</div>`,
    `<div>Valor líquido da venda: ${text(money(reais(adjustment.netTotalCents)))}</div>`,
    '<small>Este cupom preserva os itens e pagamentos originais.</small>',
  )
}

function fiscal(document: Fiscal): string {
  if (!hasDocument(document)) return notFiscal
  const { status, number, series, protocol, accessKey } = document
  const standing = [status.toUpperCase() || 'AUTORIZADA', number && `Nº ${number}`, series && `SÉRIE ${series}`]
  return section(
    c.fiscal,
    div(c.fiscalTitle, 'DOCUMENTO FISCAL DA VENDA ORIGINAL'),
    div(c.fiscalStatus, text(standing.filter(Boolean).join(' • '))),
    protocol && div(c.fiscalMeta, `Protocolo ${text(protocol)}`),
    accessKey && accessKeyBlock(accessKey),
  )
}
