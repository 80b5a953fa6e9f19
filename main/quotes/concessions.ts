import { type Fields, idOf, textOf } from '../../common/fields'
import { currency, roundCurrency, toCents } from '../../common/money'
import { productAsSold } from '../../common/pricing/fractions'
import { methodDiscount } from '../../common/pricing/method-fees'
import { sellsByPackage } from '../../common/pricing/package'
import { cents } from '../../common/pricing/rounding'
import { lineTotal } from '../../common/pricing/totals'
import { presentationOfQuoteItem } from '../../common/selling/quote-line'
import { currentOperatorHas, currentOperatorIsOwnerAdmin } from '../access/rights'
import { productsByIds, variantsByProduct } from '../catalog/product-rows'
import { businessDate } from '../frame/clock'
import { state } from '../frame/state'
import { paymentMethodList } from '../payments/methods'
import { type DiscountAuthorization, discountAuthorization } from '../sale/checkout/discount-authorization'
import { priceAsSold } from '../sale/pricing/catalog-pricing'
import { productOf } from '../sale/pricing/identity'
import { agreedPrice, agreedPriceOf, type DocumentForSale } from '../sale/sale-line'
import type { NormalizedQuote, QuoteItem } from './normalize'
import { quotedForSale } from './quoted-lines'
import type { QuoteRecord } from './records'

/*
 * Whatever stands in a quote can be charged at any till. So what it takes off the shop's prices needs the word that the
 * till asks for the same; what was granted in it before stays granted.
 */

type Catalogued = { item: QuoteItem; product: Fields | null; variant?: Fields; fields: Fields }

/** Every line with the product that the till would sell for it. */
function catalogued(items: readonly QuoteItem[]): Catalogued[] {
  const known = productsByIds(items.flatMap(item => item.productId ?? []))
  const found = items.map(({ productId, sku, barcode }) =>
    productOf({ id: productId, sku, barcode, [agreedPrice]: 0 }, known),
  )
  const variants = variantsByProduct(found.flatMap(product => product?.id ?? []))
  return items.map((item, index) => {
    const row = found[index]
    const product = row ? { ...row, variants: variants.get(row.id) ?? [] } : null
    return { item, product, ...(product ? presentationOfQuoteItem(product, item) : { fields: {} }) }
  })
}

/** What the catalog asks for a line; where nothing says which size is meant, the cheapest one's price. */
function catalogPriceOf({ item, product, variant, fields }: Catalogued, today: string): number {
  if (!product) return 0
  const sizes = (product.variants as Fields[]).filter(({ active }) => active === 1)
  const meant = variant ? [variant] : sizes.length && !sellsByPackage(product) ? sizes : [null]
  const prices = meant.map(size => {
    const sold = sellsByPackage(product) ? productAsSold(product, fields, size) : product
    return priceAsSold(product, sold, size, item.quantity, today).expected
  })
  return Math.min(...prices)
}

/** Refuses what the operator may not grant. The answer is the authorization that the quote uses up, if it needs one. */
export function assertMayOffer(
  quote: NormalizedQuote,
  before: QuoteRecord | null,
  given: Fields,
): DiscountAuthorization | null {
  const lines = catalogued(quote.items)
  const asked = lines.map(({ item: { id, productId, sku, quantity }, variant, fields }) => ({
    ...{ id: productId, sku, quantity, quote_item_id: id, variant_id: idOf(variant?.id) },
    ...fields,
  }))
  const granted: DocumentForSale = before ? quotedForSale(before, asked) : { lines: asked, discount: 0 }
  if (!currentOperatorHas('pos_price_edit')) refuseCheaper(lines, granted.lines)
  return currentOperatorIsOwnerAdmin() ? null : authorizationFor(quote, granted.discount, given)
}

function refuseCheaper(lines: readonly Catalogued[], granted: readonly Fields[]): void {
  const today = businessDate()
  for (const [index, line] of lines.entries()) {
    const { description, quantity, lineTotal: offered } = line.item
    const price = agreedPriceOf(granted[index]!) ?? catalogPriceOf(line, today)
    if (toCents(offered) < toCents(lineTotal(price, quantity)))
      throw new Error(
        `${description} custa ${currency(price)}. Para orçar por menos é preciso a função Alterar preço no caixa.`,
      )
  }
}

/** What a payment method takes off by itself needs nobody's word, and neither does what was granted before. */
function authorizationFor(
  { globalDiscount, subtotal, itemDiscount, additional }: NormalizedQuote,
  granted: number,
  { discountAuthorizationToken, manualDiscount, requestId }: Fields,
): DiscountAuthorization | null {
  const base = roundCurrency(subtotal - itemDiscount + additional)
  const methods = paymentMethodList({ activeOnly: true })
  const byMethod = (amount: number) => Math.max(0, ...methods.map(method => methodDiscount(method, amount)))
  const covers = (discount: number) => toCents(globalDiscount) <= toCents(discount)
  if (covers(granted) || covers(byMethod(base))) return null
  const manual = Math.min(base, cents(manualDiscount))
  const enough = covers(manual + byMethod(roundCurrency(base - manual)))
  return discountAuthorization(enough ? discountAuthorizationToken : '', {
    operatorId: state.currentOperator?.id ?? 0,
    amount: manual,
    requestId: textOf(requestId),
  })
}
