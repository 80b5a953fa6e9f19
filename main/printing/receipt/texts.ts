import { type Fields, numberOf, textOf } from '../../../common/fields'
import { currency, roundCurrency } from '../../../common/money'
import { agreedSurchargePercent } from '../../../common/pricing/totals'
import type { PaymentWords } from '../../../common/selling/payment-kinds'
import { foldSearchText } from '../../../common/text'

/** "R$ 10,00" with a plain blank: printers know no other. */
export const money = (value: unknown): string => currency(roundCurrency(value)).replace(/\u00a0/g, ' ')

/** "2", but "1,500". */
export function quantityText(value: unknown): string {
  const quantity = numberOf(value)
  const digits = Number.isInteger(quantity) ? 0 : 3
  return quantity.toLocaleString('pt-BR', { minimumFractionDigits: digits, maximumFractionDigits: digits })
}

const methods: PaymentWords = {
  cash: 'Dinheiro',
  money: 'Dinheiro',
  dinheiro: 'Dinheiro',
  pix: 'Pix',
  pix_manual: 'Pix manual',
  manual_pix: 'Pix manual',
  pix_mp: 'Pix Checkout',
  mercado_pago: 'Pix Checkout',
  debit: 'Cartão de débito',
  debit_card: 'Cartão de débito',
  credit: 'Cartão de crédito',
  credit_card: 'Cartão de crédito',
  card: 'Cartão',
  voucher: null,
  custom: null,
  credit_receivable: 'Carnê / fiado — a receber',
  credit_origin: 'Venda a prazo',
  credit_receipt: 'Recebimento de parcela',
  debt_payment: 'Recebimento de parcela',
  booklet: 'Carnê parcelado',
  carne: 'Carnê parcelado',
  fiado: 'Fiado / convênio',
  split: 'Pagamento dividido',
  other: 'Outra forma',
}

/** How a way of paying is called on paper. */
export function thermalPaymentMethodLabel(method: unknown): string {
  const given = textOf(method)
  const code = given.toLowerCase()
  return (Object.hasOwn(methods, code) && methods[code]) || given.replaceAll('_', ' ') || 'Pagamento'
}

const surcharges: Record<string, string> = {
  freight: 'Frete / entrega',
  packaging: 'Embalagem',
  service: 'Taxa de serviço',
}

export function surchargeLabelForSale(sale: Fields): string {
  const own = textOf(sale.surcharge_label).slice(0, 80)
  const percent = agreedSurchargePercent(sale).toLocaleString('pt-BR', { maximumFractionDigits: 2 })
  return (
    own ||
    surcharges[textOf(sale.surcharge_category)] ||
    (sale.surcharge_mode === 'fixed' ? 'Acréscimo fixo' : `Acréscimo (${percent}%)`)
  )
}

/** Trimmed lines without repeats; accents, blanks and capitals make no new line. */
export function uniqueReceiptMessageLines(lines: readonly string[]): string[] {
  const seen = new Map<string, string>()
  for (const line of lines) {
    const key = foldSearchText(line).replace(/\s+/g, ' ')
    if (key && !seen.has(key)) seen.set(key, line.trim())
  }
  return [...seen.values()]
}

const policy =
  /indispens[áa]vel|apresenta[çc][ãa]o.{0,30}cupom|(?<!\p{L})trocas?(?!\p{L})|devolu[çc][ãa]o|prazo.{0,24}(?<!\p{L})dias?(?!\p{L})|pol[íi]tica.{0,20}(troca|garantia)/iu

/** What a shop writes for its receipts, with the rules of exchange apart from the greeting. */
export function receiptMessageParts(message: unknown): { regular: string[]; policy: string[] } {
  const lines = uniqueReceiptMessageLines(textOf(message).split(/\r?\n/))
  return { regular: lines.filter(line => !policy.test(line)), policy: lines.filter(line => policy.test(line)) }
}

const legalForms =
  /\b(sociedade\s+limitada|empresa\s+individual\s+de\s+responsabilidade\s+limitada|ltda|limitada|eireli|epp|mei|me|slu|s\s*a)\b/g

/** Two names with one key are one company, with or without its legal form. */
export const companyNameKey = (name: unknown): string =>
  foldSearchText(name)
    .replace(/[^a-z0-9]+/g, ' ')
    .replace(legalForms, ' ')
    .replace(/\s+/g, ' ')
    .trim()

/** Whom a receipt doesn't name. */
export const isNobody = (name: unknown): boolean =>
  ['', 'consumidor nao identificado', 'consumidor final', 'cliente avulso'].includes(foldSearchText(name))

const cancelledStatus = /cancel|void|refund/i
export const isCancelledSale = (status: unknown): boolean => cancelledStatus.test(textOf(status))
