/*
 * Turns the lines of a sale back into the items and amounts of a quote. Freight leaves the items
 * and joins the surcharge in `additional`, while the discount stands on the quote as a whole and
 * not on its items. The amounts must agree with the sale's total to within a cent, or an error
 * stops the caller before anything is returned. `soldColumns` then shapes the result for the
 * quote's row.
 */
import { isSet, positive, textOf } from '../../common/fields'
import { roundCurrency, toCents } from '../../common/money'
import { quoteFreightSku } from '../../common/selling/quote-line'
import type { SaleLine } from '../sale/sale-line'
import type { QuoteRow } from './records'

export type SoldAmounts = { surchargeAmount?: number; discount?: number; total: number }

/** The till carries a quote's freight as a line of its own. */
const isFreight = (line: SaleLine) => !line.id && line.sku === quoteFreightSku

/** A quote as it was really sold: what was taken out at the till is gone, prices and quantities are the sale's. */
export function snapshotQuoteCheckout(
  lines: readonly SaleLine[],
  { surchargeAmount = 0, discount = 0, total }: SoldAmounts,
) {
  // Begins with the surcharge and grows with each freight line: 5.00 and a freight of 12.50 give
  // 17.50.
  let additional = roundCurrency(surchargeAmount)
  // The index counts freight lines too, so goods standing after one freight line get the fallback
  // id `sale-item-2`.
  const items = lines.flatMap((line, index) => {
    const { quantity, base_unit_price: unitPrice } = line
    // Written as a negation so that NaN, which fails each comparison, is refused too. A price of
    // zero passes, a quantity of zero does not.
    if (!(quantity > 0 && Number.isFinite(quantity) && unitPrice >= 0 && Number.isFinite(unitPrice)))
      throw new Error('Item inválido ao atualizar o orçamento concluído.')
    // A gross amount kept by the line wins, even when it is zero; otherwise 0.5 at 9.90 gives
    // 4.95.
    const gross = roundCurrency(line.base_line_gross ?? quantity * unitPrice)
    if (isFreight(line)) {
      additional = roundCurrency(additional + gross)
      return []
    }
    // Without a regular price the sold price stands in, so the item shows no reduction.
    const listPrice = positive(line.regular_price) || unitPrice
    return {
      id: textOf(line.quote_item_id) || `sale-item-${index + 1}`,
      productId: line.id || null,
      description: line.description || 'Item',
      sku: textOf(line.variant_sku) || textOf(line.sku),
      barcode: textOf(line.variant_barcode) || textOf(line.barcode),
      quantity,
      unit: line.unit || 'UN',
      unitPrice,
      listPrice,
      originalPrice: listPrice,
      gross,
      lineTotal: gross,
      discountType: 'fixed',
      discountValue: 0,
      discountAmount: 0,
      product_surcharge_applied: isSet(line.product_surcharge_applied),
      product_surcharge_percent: positive(line.product_surcharge_percent),
      surcharge_base_unit_price: positive(line.surcharge_base_unit_price) || unitPrice,
      notes: textOf(line.notes),
      variantId: line.variant?.id ?? null,
      variantName: line.variant?.name ?? '',
      stockQuantity: line.stock_quantity || quantity,
    }
  })
  const sum = (amount: (item: (typeof items)[number]) => number) =>
    roundCurrency(items.reduce((all, item) => all + amount(item), 0))
  const subtotal = sum(item => item.gross)
  // Compared in whole cents: 100.00 plus 12.50 less 10.00 is 102.50, so a total of 102.51 passes
  // and 102.52 throws. A sale of freight alone fails as well, having no items left.
  if (!items.length || Math.abs(toCents(subtotal + additional - discount) - toCents(total)) > 1)
    throw new Error('O orçamento não confere com o total da venda. Revise os itens antes de concluir.')
  return {
    items,
    subtotal,
    listSubtotal: sum(item => item.listPrice * item.quantity),
    additional,
    discount: roundCurrency(discount),
    total: roundCurrency(total),
  }
}

/** The same as the quote stores it. The published paper shows the former goods, so its links go. */
export const soldColumns = (sold: ReturnType<typeof snapshotQuoteCheckout>): Partial<QuoteRow> => ({
  items_json: JSON.stringify(sold.items),
  list_subtotal: sold.listSubtotal,
  subtotal: sold.subtotal,
  discount: sold.discount,
  discount_type: 'fixed',
  discount_mode: 'fixed',
  discount_value: sold.discount,
  additional: sold.additional,
  total: sold.total,
  cloud_public_url: '',
  cloud_pdf_url: '',
  cloud_synced_at: '',
})
