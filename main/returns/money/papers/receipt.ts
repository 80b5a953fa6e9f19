/*
 * Builds the HTML slip for a return from its stored money record. The common head lists sale,
 * customer, goods and amounts; then the presence of a code decides between the voucher part and
 * the refund part. Amounts arrive in cents and are turned into currency text at the last moment.
 * Nothing is written here, so printing again shows the status and balance as they were read for
 * that call.
 */
import { currency } from '../../../../common/money'
import { escapeHtml } from '../../../../common/text'
import { formatBusinessDateTime } from '../../../frame/clock'
import { localQrCodeSvg } from '../../../payments/pix/qr-code'
import { code128Svg } from '../../../printing/code128'
import { classes } from '../../../printing/receipt/markup'
import { compactPrintHtml } from '../../../reports/compact-print'
import { companyName, note, paragraph, section, strongNote } from '../../../reports/report-rows'
import type { ReturnFinancialReceipt } from '../types'
import { scanCode } from '../vouchers/code'

/**
 * 5000 becomes 50 reais; null, as with voucher columns of a return without a voucher, counts as
 * zero.
 */
const reais = (cents: number | null) => currency((cents ?? 0) / 100)

/** What a customer holds for returned goods: what was paid back, or the code that pays the next purchase. */
export function returnReceiptHtml(receipt: ReturnFinancialReceipt | null, store = companyName()): string {
  // returnMoneyReceipt gives null for a return without a money record, and that ends here instead
  // of on an empty slip.
  if (!receipt) throw new Error('Comprovante da devolução não encontrado.')
  const { technicalOrder: order, sale_number: sale } = receipt
  return compactPrintHtml(
    escapeHtml(store),
    [
      section('COMPROVANTE DE DEVOLUÇÃO'),
      ...lines(
        receipt.return_number,
        `Venda: ${sale ?? ''}`,
        ...(order ? [`OS: ${order.order_number}`] : []),
        `Cliente: ${receipt.customer_name}`,
        formatBusinessDateTime(receipt.created_at),
      ),
      ...receipt.items.map(item => paragraph(`${item.quantity} × ${item.name} — ${reais(item.amount_cents)}`)),
      strongNote(`Valor devolvido: ${reais(receipt.amount_cents)}`),
      paragraph(`Abatido na dívida: ${reais(receipt.debt_cents)}`),
      ...(receipt.code ? voucherOf(receipt, receipt.code) : refundOf(receipt)),
      ...lines(
        `Operador: ${receipt.operator_name}`,
        `Status: ${receipt.status === 'cancelled' ? 'Cancelada' : 'Registrada'}`,
      ),
      note('Comprovante operacional. O documento fiscal e eventual estorno bancário são tratados separadamente.'),
    ].join('\n'),
  )
}

/**
 * Callers pass names as they were typed, since paragraph escapes them; only text put straight into
 * markup, like the code in voucherOf, needs escapeHtml of its own.
 */
const lines = (...texts: string[]) => texts.map(paragraph)

function voucherOf(receipt: ReturnFinancialReceipt, code: string): string[] {
  // Both conditions count: a cancelled return and a spent voucher still print the code in letters,
  // but without bars or QR code to scan.
  const spendable = receipt.status === 'active' && (receipt.balance_cents ?? 0) > 0
  return [
    section('CRÉDITO PARA PRÓXIMA COMPRA'),
    `<div class="center" style="margin: 6px 0; padding: 6px 0; font-size: 1.7em; font-weight: 900; overflow-wrap: anywhere; border: dashed; border-width: 1px 0">${escapeHtml(code)}</div>`,
    spendable ? codesOf(code) : paragraph('Crédito sem saldo disponível.'),
    paragraph(`Crédito emitido: ${reais(receipt.issued_cents)}`),
    strongNote(`Saldo disponível: ${reais(receipt.balance_cents)}`),
    paragraph(`Caixa de origem: ${receipt.origin_register}`),
    paragraph(
      'Qualquer pessoa com este código pode usar o crédito inteiro em uma única compra, no caixa de origem. A compra deve ser igual ou maior que o crédito. Não há troco em dinheiro. O código é consumido somente ao concluir a venda.',
    ),
  ]
}

/** For whichever scanner the till has. Its class keeps printers from turning the page into text, which nobody scans. */
function codesOf(code: string): string {
  // Bars, QR code and the small print carry the same digits, 97 and twenty more, so scanning
  // either or typing them gives the same code.
  const digits = scanCode(code)
  return `<div class="center ${classes.fiscalQr}" style="break-inside: avoid">
${code128Svg(digits, 'Código de barras do crédito')}
<small style="display: block">${digits}</small>
<div style="width: 30mm; max-width: 100%; margin: 0 auto">${localQrCodeSvg(digits).replace('<svg', '<svg style="width: 100%; height: auto"')}</div>
<small>Leia o código de barras ou QR Code em Usar crédito de devolução.</small>
</div>`
}

/**
 * recordRefund writes a row for these two methods alone, so no other name is looked up.
 */
const methodNames: Record<string, string> = { cash: 'DINHEIRO', pix: 'PIX' }

/**
 * Reached whenever there is no code: goods returned without a settlement, a return that went
 * wholly against the debt, or money handed back. Only the last has a refund row and gets the
 * second section. Once reversed_at is set, the recovery replaces the line that confirms the
 * handover.
 */
function refundOf({ refund }: ReturnFinancialReceipt): string[] {
  const none = paragraph('Sem geração de crédito para próxima compra.')
  if (!refund) return [none]
  const { method, amount_cents, approved_by_name, reversed_at, reference } = refund
  return [
    none,
    section(`REEMBOLSO EM ${methodNames[method]}`),
    ...lines(
      `Valor: ${reais(amount_cents)}`,
      `Autorizado por: ${approved_by_name}`,
      reversed_at
        ? `Reembolso recuperado em ${formatBusinessDateTime(reversed_at)}`
        : 'Entrega confirmada pelo operador',
      ...(reference ? [`Referência: ${reference}`] : []),
    ),
  ]
}
