import { idOf, isSet, numberOf, positive, textOf } from '../../../../common/fields'
import { roundCurrency } from '../../../../common/money'
import { lineTotal } from '../../../../common/pricing/totals'
import { isReturnableSaleCharge } from '../../../../common/selling/line-kinds'
import { quoteFreightSku } from '../../../../common/selling/quote-line'
import type { CartLine } from '../../../../common/selling/sale'
import type { CheckoutFigures } from '../../../pos/figures'
import { agreedAt } from '../load/lines'

/** Freight came into the cart as a line and leaves it as what it was. */
const isFreight = (line: CartLine) => isSet(line.synthetic) && line.sku === quoteFreightSku

export const freightOf = (cart: readonly CartLine[]): number =>
  roundCurrency(cart.filter(isFreight).reduce((sum, line) => sum + lineTotal(line.price, line.quantity), 0))

/** What the customer reads on the proposal: containers are charged beside it. */
export const quoteTotal = ({ checkoutTotal, deposit, unpaidDepositAmount }: CheckoutFigures): number =>
  roundCurrency(positive(checkoutTotal - (deposit - unpaidDepositAmount)))

const isQuoted = (line: CartLine) => !isReturnableSaleCharge(line) && !isFreight(line)

const itemIdOf = (line: CartLine, index: number) => textOf(line.quote_item_id) || `checkout-${index + 1}`

/** The cart once its quote is approved: each line is the quote's own, and keeps the price that it has there. */
export function approvedCart(cart: readonly CartLine[]): CartLine[] {
  const quoted = cart.filter(isQuoted)
  return cart.map(line => {
    const index = quoted.indexOf(line)
    return index < 0 ? line : { ...line, ...agreedAt(line.price), quote_item_id: itemIdOf(line, index) }
  })
}

/**
 * A cart as a proposal. Containers are left out: whoever loads the quote is charged for them anew, by what is then
 * brought back.
 */
export const quoteItems = (cart: readonly CartLine[]) =>
  cart.filter(isQuoted).map((line, index) => {
    const presentation = textOf(line.variant_name) || textOf(line.fraction_preset_label)
    const price = positive(line.price)
    return {
      id: itemIdOf(line, index),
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
