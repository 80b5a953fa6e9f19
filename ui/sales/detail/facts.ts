import { type Fields, isSet, numberOf, positive, textOf } from '../../../common/fields'
import { roundCurrency } from '../../../common/money'
import { isOnlineSale, isRemoteSale, isSalePaid } from '../../../common/selling/sale-record'
import { isCommanded, type SoldStep, soldObstacleHere } from '../../../common/selling/sale-steps'
import { totalOfSale } from '../../../common/selling/sale-total'
import type { SaleAccess } from '../../../main/sales-history/access'
import type { SaleDetailAnswer } from '../../../main/sales-history/detail'
import { moneyText } from '../../shell/kit/fields/money-text'
import { formatDocument, formatQuantity3 } from '../../shell/words/formats'
import { isFiscalAuthorized } from '../../shell/words/sale/fiscal-badge'
import { paymentMethodLabel, saleCreditName } from '../../shell/words/sale/labels'

/* What is said of one sale, worked out from its record. */

export type ItemFacts = {
  name: string
  quantity: string
  code: string
  price: number
  total: number
  /** Opens its product; 0 where there is none any more. */
  productId: number
  gone: boolean
}

/** Its prices are those that the customer saw on the shelf: see `goodsAsShown`. */
export function itemFacts(item: Fields): ItemFacts {
  const quantity = numberOf(item.quantity ?? item.qty ?? 1)
  const price = numberOf(item.unit_price ?? item.price)
  const gone = isSet(item.product_deleted)
  const productId = gone ? 0 : numberOf(item.product_id)
  const name = textOf(item.description) || textOf(item.name) || textOf(item.product_name)
  return {
    name: name || (productId ? 'Item' : 'Item online'),
    quantity: formatQuantity3(quantity),
    code: textOf(item.sku) || textOf(item.barcode) || textOf(item.notes) || 'Sem código informado',
    price: roundCurrency(price),
    total: roundCurrency(numberOf(item.total ?? item.line_total ?? price * quantity)),
    productId,
    gone,
  }
}

/** The goods at their prices, and what was put on top and taken off. */
export function sumsOf(sale: Fields) {
  const surcharge = positive(sale.surcharge_amount)
  return {
    base: Math.max(0, roundCurrency(numberOf(sale.subtotal) - surcharge)),
    surcharge,
    discount: positive(sale.discount),
  }
}

/** Payments that stand: what was taken back is none. */
export const livePayments = ({ payments }: SaleDetailAnswer) =>
  payments.filter(({ status }) => textOf(status).toLowerCase() !== 'cancelled')

/** The sale with its newest note, as the list knows them both. */
export const withNote = ({ sale, fiscalDocument: note, fiscalQueue }: SaleDetailAnswer): Fields => ({
  ...sale,
  ...(note && {
    fiscal_document_type: note.document_type,
    // Sent, and nobody answered: the attempt failed, the note may exist.
    fiscal_status: fiscalQueue?.unanswered_since ? 'submitting' : note.status,
    fiscal_number: note.number,
    fiscal_access_key: note.access_key,
    fiscal_error: note.error_message,
  }),
})

/** A line of the list tells it as well as the whole sale does. */
type Known = { sale: Fields; access?: Partial<SaleAccess> }

export function kindOf({ sale, access }: Known, isHostAdministrator: boolean) {
  const known = { ...sale, access }
  return {
    isOnline: isOnlineSale(sale),
    isRemote: isRemoteSale(known),
    isOver: sale.status === 'cancelled',
    /** The Host has the register that made the sale do it. */
    commands: isCommanded(known, isHostAdministrator),
    /** Why a step cannot be taken here; empty where it can. */
    obstacle: (step: SoldStep) => soldObstacleHere(known, step, isHostAdministrator),
  }
}

export const hasNote = ({ fiscalDocument, sale }: SaleDetailAnswer): boolean =>
  isFiscalAuthorized(fiscalDocument ?? { ...sale, status: (sale as Fields).fiscal_status })

type DebtStatus = 'Pago' | 'Cancelado' | 'A receber'
const debtStatuses: Record<string, DebtStatus> = { paid: 'Pago', cancelled: 'Cancelado' }

/** Installments count as paid where money came, whatever was paid when the goods were taken. */
export function debtFacts({ credit }: SaleDetailAnswer) {
  if (!credit) return undefined
  const name = saleCreditName(credit)
  const paid = credit.installmentsList.reduce((sum, row) => sum + numberOf(row.paid_amount), 0)
  const status = debtStatuses[textOf(credit.status)] ?? 'A receber'
  const booklet = isSet(credit.booklet_enabled)
  const waits = { Pago: 'Pago', Cancelado: 'Cancelado', 'A receber': 'Aguardando pagamento' }[status]
  const received = credit.receiptMethods.length
    ? `Recebido por ${credit.receiptMethods.map(paymentMethodLabel).join(', ')}. `
    : ''
  return {
    name,
    status,
    open: status === 'Cancelado' ? 0 : Math.max(0, roundCurrency(numberOf(credit.total_due) - paid)),
    title: booklet
      ? `${name === 'Boleto' ? 'Boleto' : 'Carnê'} ${textOf(credit.booklet_code)} • ${waits}`
      : status === 'Pago'
        ? 'Fiado pago'
        : status === 'Cancelado'
          ? 'Fiado cancelado'
          : 'Fiado aguardando pagamento',
    text: `${received}${numberOf(credit.installments) || 1} parcela(s) • a venda só entra no realizado quando houver pagamento.`,
  }
}

/** What it came to. A debt that no sale here made hangs on a sale of nothing. */
export const totalOf = ({ sale, credit }: SaleDetailAnswer): number => totalOfSale(sale, credit?.total_due)

/** The four things that one asks first: each with its figure and a quiet line. */
export function cardsOf(details: SaleDetailAnswer) {
  const { sale, credit, payments } = details
  const row: Fields = sale
  const online = details.online === true || isOnlineSale(sale)
  const { base, surcharge, discount } = sumsOf(row)
  const methods = payments.map(({ method_name }) => method_name).filter(Boolean)
  const debt = debtFacts(details)
  const paid = { Pago: 'Confirmado', Cancelado: 'Cobrança cancelada', 'A receber': 'A receber' }
  return {
    origin: online
      ? { value: 'Online', hint: textOf(row.fulfillment_label) || textOf(row.fulfillment_type) || 'Pedido online' }
      : { value: 'PDV', hint: textOf(row.operator_name) || 'Venda presencial' },
    total: {
      value: moneyText(totalOf(details)),
      hint: surcharge
        ? `Base ${moneyText(base)} • Acréscimo + ${moneyText(surcharge)}${discount ? ` • Desconto - ${moneyText(discount)}` : ''}`
        : '',
    },
    customer: {
      value: textOf(row.customer_name) || 'Consumidor final',
      hint:
        textOf(row.customer_phone) ||
        (textOf(row.customer_document) ? formatDocument(row.customer_document) : 'Sem contato'),
    },
    payment: {
      value: credit ? saleCreditName(credit) : methods.join(' + ') || textOf(row.payment_method) || 'Não informado',
      hint:
        sale.status === 'cancelled'
          ? 'Venda cancelada'
          : debt
            ? paid[debt.status]
            : isSalePaid(row)
              ? 'Confirmado'
              : 'A cobrar',
    },
  }
}

/** One payment: how, with what the terminal said, and how much came over the counter. */
export function paymentLines(payment: Fields, sale: Fields) {
  const [installments, fee] = [numberOf(payment.installments), numberOf(payment.fee_amount)]
  const [received, change] = [numberOf(payment.received_amount), numberOf(payment.change_amount)]
  const last4 = textOf(payment.tef_card_last4)
  const authorization = textOf(payment.tef_authorization_code)
  const card = textOf(payment.tef_nsu) && [
    textOf(payment.tef_card_brand),
    last4 && `final ${last4}`,
    `NSU ${textOf(payment.tef_nsu)}`,
    authorization && `Aut. ${authorization}`,
  ]
  return {
    name: textOf(payment.method_name) || textOf(sale.payment_method),
    hints: [
      [installments > 1 && `${installments} parcelas`, `taxa ${moneyText(fee)}`].filter(Boolean).join(' • '),
      card ? card.filter(Boolean).join(' • ') : '',
      received > 0 || change > 0
        ? `Recebido ${moneyText(received || payment.amount)}${change > 0 ? ` • troco ${moneyText(change)}` : ''}`
        : '',
    ].filter(Boolean),
    amount: numberOf(payment.amount),
  }
}
