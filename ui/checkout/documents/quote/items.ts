import { idOf, isSet, numberOf, positive, textOf } from '../../../../common/fields'
import { roundCurrency } from '../../../../common/money'
import { lineTotal } from '../../../../common/pricing/totals'
import { isReturnableSaleCharge } from '../../../../common/selling/line-kinds'
import { orderFeeSku } from '../../../../common/selling/order-line'
import { quoteFreightSku } from '../../../../common/selling/quote-line'
import type { CartLine } from '../../../../common/selling/sale'
import type { CheckoutFigures } from '../../../pos/figures'
import { agreedAt } from '../load/lines'

/** Goods of a quote, of a service order or of an online one, at the price that they have there. */
export const isDocumentsGoods = (line: CartLine): boolean =>
  textOf(line.quote_item_id) !== '' || idOf(line.technical_order_item_id) > 0 || idOf(line.online_order_item_id) > 0

/** Freight came into the cart as a line and leaves it as what it was. */
const isFreight = (line: CartLine) => isSet(line.synthetic) && line.sku === quoteFreightSku

const isOrderFee = (line: CartLine) => isSet(line.synthetic) && line.sku === orderFeeSku

export const isOfDocument = (line: CartLine): boolean => isDocumentsGoods(line) || isFreight(line) || isOrderFee(line)

export const freightOf = (cart: readonly CartLine[]): number =>
  roundCurrency(cart.filter(isFreight).reduce((sum, line) => sum + lineTotal(line.price, line.quantity), 0))

/** What the customer reads on the proposal: containers are charged beside it. */
export const quoteTotal = ({ checkoutTotal, deposit, unpaidDepositAmount }: CheckoutFigures): number =>
  roundCurrency(positive(checkoutTotal - (deposit - unpaidDepositAmount)))

const isQuoted = (line: CartLine) => !isReturnableSaleCharge(line) && !isFreight(line)

/**
 * The cart once it is stored as a quote: from then on each line is the quote's own. What was added to it later gets a
 * number that none of its lines has.
 */
export function quotedCart(cart: readonly CartLine[]): CartLine[] {
  const known = new Set(cart.map(line => textOf(line.quote_item_id)))
  let last = 0
  const newId = (): string => (known.has(`checkout-${++last}`) ? newId() : `checkout-${last}`)
  return cart.map(line => (isQuoted(line) ? { ...line, quote_item_id: textOf(line.quote_item_id) || newId() } : line))
}

/** Once the quote is approved, it keeps the price that it has there, too. */
export const approvedCart = (cart: readonly CartLine[]): CartLine[] =>
  quotedCart(cart).map(line => (isQuoted(line) ? { ...line, ...agreedAt(line.price) } : line))

/**
 * A cart as a proposal. Containers are left out: whoever loads the quote is charged for them anew, by what is then
 * brought back.
 */
export const quoteItems = (cart: readonly CartLine[]) =>
  quotedCart(cart.filter(isQuoted)).map(line => {
    const presentation = textOf(line.variant_name) || textOf(line.fraction_preset_label)
    const price = positive(line.price)
    return {
      id: line.quote_item_id,
      productId: isSet(line.synthetic) ? null : idOf(line.id) || null,
      sku: textOf(line.variant_sku) || textOf(line.fraction_preset_code) || textOf(line.sku),
      barcode: textOf(line.variant_barcode) || textOf(line.fraction_preset_barcode) || textOf(line.barcode),
      description: [textOf(line.name), presentation].filter(Boolean).join(' • ') || 'Produto',
      quantity: Math.max(0.001, numberOf(line.quantity) || 1),
      unit: textOf(line.unit) || 'UN',
      listPrice: positive(line.regular_price ?? line.original_price ?? price),
      product_surcharge_applied: Boolean(line.product_surcharge_applied),
      product_surcharge_percent: positive(line.product_surcharge_percent),
      surcharge_base_unit_price: positive(line.surcharge_base_unit_price ?? price),
      unitPrice: price,
      notes: textOf(line.notes),
    }
  })
