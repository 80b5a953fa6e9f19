import { type Fields, idOf, textOf } from '../../common/fields'
import { toCents } from '../../common/money'
import { nothingToGiveBack, type ToGiveBack } from '../../common/selling/money-back'
import { isQuoteStatus } from '../../common/selling/quote-status'
import { statement } from '../database/statements'
import { state } from '../frame/state'
import { updateSaleItems } from '../sales-history/corrections/items'
import type { NormalizedQuote } from './normalize'
import { type QuoteRecord, quoteRecord, quoteRow } from './records'

/** Of a quote, what its row holds. */
export type StoredQuote = Omit<NormalizedQuote, 'itemDiscount' | 'globalDiscount'>

type Offer = Pick<NormalizedQuote, 'discount' | 'additional' | 'total'> & {
  items: readonly Pick<NormalizedQuote['items'][number], 'productId' | 'quantity' | 'unitPrice' | 'discountAmount'>[]
}

/** Everything that customer and shop agreed on in figures. */
const figuresOf = ({ items, discount, additional, total }: Offer) =>
  JSON.stringify([
    ...[discount, additional, total].map(toCents),
    ...items.map(({ productId, quantity, unitPrice, discountAmount }) => [
      productId,
      quantity,
      unitPrice,
      toCents(discountAmount),
    ]),
  ])

type Edited = { quote: StoredQuote; toGiveBack: ToGiveBack }

/**
 * The quote of a sale as it is to be stored. Other goods or prices in it are first sold in the place of the old ones;
 * where only its words differ, the sale stays as it is.
 */
export function editSoldGoods(before: QuoteRecord, saleId: number, given: NormalizedQuote, pin: unknown): Edited {
  const asked = { ...given, customerId: customerOf(before, saleId, given) }
  const status = isQuoteStatus(before.status) ? before.status : asked.status
  if (figuresOf(before) === figuresOf(asked)) return { quote: { ...asked, status }, toGiveBack: nothingToGiveBack }

  if (asked.items.some(item => !item.productId))
    throw new Error('Este orçamento tem item livre. Edite os produtos pela venda vinculada.')
  const { sale, received, cash } = updateSaleItems({
    saleId,
    items: asked.items,
    pin: textOf(pin),
    reason: 'Edição do orçamento vinculado',
    discountOverride: asked.discount,
    additionalOverride: asked.additional,
  })
  // The sale wrote its own lines and sums into the quote. What the customer reads about a line stays as it was typed.
  const now = quoteRecord(quoteRow(before.id))
  const items = now.items.map((item, at) => {
    const { id, description, sku, barcode, notes } = asked.items[at]!
    return { ...item, id, description, sku, barcode, notes }
  })
  const quote: StoredQuote = {
    ...asked,
    items,
    listSubtotal: now.list_subtotal,
    subtotal: now.subtotal,
    discount: now.discount,
    discountType: 'fixed',
    discountValue: now.discount_value,
    additional: now.additional,
    total: now.total,
    status: sale.payment_status === 'approved' ? 'paid' : 'pending_payment',
  }
  return { quote, toGiveBack: { received, cash } }
}

/** The sale may have registered the customer whom the quote only names, and says who it is from then on. */
function customerOf(before: QuoteRecord, saleId: number, { customerId }: NormalizedQuote): number | null {
  const sold = statement<Fields>(state.db, 'SELECT customer_id FROM sales WHERE id = ?').get(saleId)
  if (!sold) return customerId
  const buyer = idOf(sold.customer_id)
  if (![buyer, idOf(before.customer_id)].includes(idOf(customerId)))
    throw new Error('Altere o cliente pelo cadastro da venda vinculada.')
  return customerId ?? (buyer || null)
}
