/*
 * Turns the sale on the till's screen into a conference paper. Lines without a quantity are
 * dropped, the sums come from the cart where it gives them and are worked out here where it
 * doesn't, and the finished blocks go to the shared conference printer. Nothing is written to the
 * database here.
 */
import { type Fields, listOf, positive, textOf } from '../../../common/fields'
import { currency, roundCurrency } from '../../../common/money'
import { lineTotal } from '../../../common/pricing/totals'
import { dishName } from '../../../common/selling/kitchen'
import { formatBusinessDateTime, now } from '../../frame/clock'
import { surchargeLabelForSale } from '../../printing/receipt/texts'
import { type ConferenceItem, pairs } from './page'
import { operatorAtTill, type Printed, printConference } from './print'

/** The sale as it stands on the screen; nothing of it is stored yet. */
export type CartToCheck = {
  items?: unknown
  reference?: string
  customerName?: string
  operatorName?: string
  subtotal?: number
  surchargeMode?: string
  surchargePercent?: number
  /**
   * Serves only to word the label; the money added is surchargeAmount.
   */
  surchargeAmount?: number
  surchargeCategory?: string
  surchargeLabel?: string
  discount?: number
  total?: number
  /** What the customer has a credit for, and keeps back for this sale. */
  creditApplied?: number
}

/**
 * Zero counts as given, so a sale discounted down to 0 keeps its total of 0 instead of having it
 * worked out again.
 */
const isGiven = (value: unknown) => value !== undefined && value !== null && value !== ''

export async function printCartConference(cart: CartToCheck = {}): Promise<Printed> {
  const items = listOf(cart.items)
    .filter(item => positive(item.quantity) > 0)
    .map(itemOf)
  if (!items.length) throw new Error('Adicione produtos antes de imprimir a conferência.')

  // Used only when the cart brings no subtotal; it goes by price and quantity, not by a line's own
  // total.
  const listed = items.reduce((sum, { unitPrice, quantity }) => sum + lineTotal(unitPrice, quantity), 0)
  const subtotal = roundCurrency(isGiven(cart.subtotal) ? positive(cart.subtotal) : listed)
  const surcharge = positive(cart.surchargeAmount)
  const discount = positive(cart.discount)
  const own = Math.max(0, subtotal + surcharge - discount)
  const total = roundCurrency(isGiven(cart.total) ? positive(cart.total) : own)
  // A credit can't cover more than the sale: 20 on a total of 50 leaves 30 for other means, 80
  // counts as 50 and leaves 0.
  const credit = Math.min(total, positive(cart.creditApplied))
  const label = surchargeLabelForSale({
    surcharge_mode: cart.surchargeMode,
    surcharge_percent: cart.surchargePercent,
    surcharge_category: cart.surchargeCategory,
    surcharge_label: cart.surchargeLabel,
  })
  const customer = textOf(cart.customerName)
  // Entries whose condition is false don't get on the paper, so a sale without surcharge, discount
  // or credit shows just its subtotal and total.
  return printConference({
    reference: textOf(cart.reference) || 'Venda no PDV',
    notice: 'NÃO É DOCUMENTO FISCAL',
    meta: pairs(
      ['Operador', textOf(cart.operatorName) || operatorAtTill()],
      ['Horário', formatBusinessDateTime(now())],
      customer !== '' && ['Cliente', customer],
    ),
    title: 'ITENS',
    items,
    totals: pairs(
      ['Subtotal', currency(subtotal)],
      surcharge > 0 && [label, `+ ${currency(surcharge)}`],
      discount > 0 && ['Desconto', `- ${currency(discount)}`],
    ),
    grand: ['TOTAL', currency(total)],
    rest: pairs(
      credit > 0 && ['Crédito reservado para esta venda', currency(credit)],
      credit > 0 && ['Restante em outras formas', currency(total - credit)],
    ),
  })
}

function itemOf(item: Fields): ConferenceItem {
  const quantity = positive(item.quantity)
  // A price of 0 stands; unitPrice is asked only when price is null or undefined.
  const unitPrice = positive(item.price ?? item.unitPrice)
  // The moment of adding goes by three names, depending on where the line comes from; the first
  // that isn't empty is taken.
  return {
    ...{ name: dishName(textOf(item.name) || 'Item', item), quantity, unitPrice },
    total: isGiven(item.total) ? positive(item.total) : lineTotal(unitPrice, quantity),
    time: textOf(item.addedAt) || textOf(item.added_at) || textOf(item.table_added_at),
  }
}
