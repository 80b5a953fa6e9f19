/*
 * Turns what a page sends, or an older quote being copied, into the one shape in which quotes are
 * stored. normalizeQuote reads each field under its camelCase or snake_case name, cleans every
 * line with itemOf and then has quoteAmounts work out the sums from the cleaned lines. Input that
 * cannot stand throws a message for the operator; other gaps get a default. Nothing is written to
 * the database here.
 */
import { parseDateOnly } from '../../common/dates'
import { type Fields, idOf, listOf, numberOf, positive, textOf } from '../../common/fields'
import { soundAmount } from '../../common/money'
import { discountKind, quoteAmounts, quoteLineAmounts } from '../../common/selling/quote-amounts'
import { isQuoteStatus, type QuoteStatus } from '../../common/selling/quote-status'
import { addDaysDate } from '../frame/clock'
import { state } from '../frame/state'

/** One line of a proposal, as it is stored. */
export type QuoteItem = {
  id: string
  productId: number | null
  sku: string
  barcode: string
  description: string
  quantity: number
  unit: string
  listPrice: number
  /**
   * Given the same value as listPrice by itemOf.
   */
  originalPrice: number
  unitPrice: number
  product_surcharge_applied: boolean
  product_surcharge_percent: number
  /**
   * The unit price with the surcharge taken out again: 110 with 10 percent applied gives 110 / 1.1
   * = 100. Without a surcharge it equals unitPrice.
   */
  surcharge_base_unit_price: number
  discountType: 'fixed' | 'percent'
  discountValue: number
  discountAmount: number
  gross: number
  lineTotal: number
  notes: string
}

/** Nobody reads more, and every list, paper and message would carry it along. */
const longestText = 10_000

/** What somebody typed into a quote, or about it. */
export function quoteText(value: unknown): string {
  const text = textOf(value)
  // Exactly 10,000 characters still pass. Longer text is refused, not cut, so nothing typed is
  // lost silently.
  if (text.length > longestText)
    throw new Error(
      `Um texto do orçamento pode ter até ${longestText.toLocaleString('pt-BR')} caracteres. Resuma o texto.`,
    )
  return text
}

function itemOf(item: Fields, index: number): QuoteItem {
  // A missing or zero quantity counts as 1 and a negative one throws. Anything between 0 and 0.001
  // is raised to 0.001 below.
  const asked = numberOf(item.quantity) || 1
  if (asked < 0) throw new Error('Informe quantidades maiores que zero no orçamento.')
  const quantity = Math.max(0.001, asked)
  const unitPrice = positive(item.unitPrice)
  // Without a list price the unit price stands in, so the line shows no reduction.
  const listPrice = positive(item.listPrice) || unitPrice
  const surcharged = Boolean(item.product_surcharge_applied)
  const percent = Math.min(1000, positive(item.product_surcharge_percent))
  const discountType = discountKind(item.discountType)
  const discountValue = positive(item.discountValue)
  // The index in a made-up id keeps lines apart that are built within the same millisecond.
  return {
    id: textOf(item.id) || `item-${Date.now()}-${index + 1}`,
    productId: idOf(item.productId) || null,
    sku: textOf(item.sku),
    barcode: textOf(item.barcode),
    description: quoteText(item.description) || quoteText(item.name),
    quantity,
    unit: textOf(item.unit).toUpperCase() || 'UN',
    listPrice,
    originalPrice: listPrice,
    unitPrice,
    product_surcharge_applied: surcharged,
    product_surcharge_percent: percent,
    surcharge_base_unit_price: surcharged ? unitPrice / (1 + percent / 100) : unitPrice,
    discountType,
    discountValue,
    ...quoteLineAmounts({ quantity, unitPrice, discountType, discountValue }),
    notes: quoteText(item.notes),
  }
}

export type NormalizedQuote = {
  items: QuoteItem[]
  listSubtotal: number
  /**
   * The lines at their unit prices, before discounts: 2 at 90 make 180, even if 5 is taken off the
   * line.
   */
  subtotal: number
  itemDiscount: number
  globalDiscount: number
  discount: number
  additional: number
  total: number
  customerId: number | null
  customerName: string
  customerDocument: string
  customerPhone: string
  customerEmail: string
  title: string
  validUntil: string
  notes: string
  terms: string
  sellerName: string
  discountType: 'fixed' | 'percent'
  discountValue: number
  status: QuoteStatus
}

/** A proposal as it will be stored. What the page says about its sums is worked out again. */
export function normalizeQuote(payload: Fields): NormalizedQuote {
  // The first name whose value is not undefined wins. An empty string or null therefore counts as
  // given and hides the names after it.
  const field = (...names: string[]) => names.map(name => payload[name]).find(value => value !== undefined)
  const text = (...names: string[]) => quoteText(field(...names))
  // Lines without a description are dropped only after itemOf has run, so a negative quantity in
  // such a line still throws.
  const items = listOf(payload.items)
    .map(itemOf)
    .filter(item => item.description)
  const customerName = text('customerName', 'customer_name')
  if (!customerName) throw new Error('Informe ou selecione o cliente.')
  if (!items.length) throw new Error('Adicione ao menos um produto ou serviço.')

  const discountType = discountKind(field('discountType', 'discount_type', 'discountMode', 'discount_mode'))
  // The plain discount field counts only where neither name of the discount value is present.
  const discountValue = positive(field('discountValue', 'discount_value', 'discount'))
  const additional = field('additional', 'freight', 'shipping')
  const amounts = quoteAmounts(items, { discountType, discountValue, additional })
  soundAmount(amounts.subtotal)
  soundAmount(amounts.additional)
  // An empty or unreadable end date becomes 15 days from now, which is how duplicateQuote renews a
  // copy by passing ''. An unknown status becomes draft.
  return {
    items,
    ...amounts,
    customerId: idOf(field('customerId', 'customer_id')) || null,
    customerName,
    customerDocument: text('customerDocument', 'customer_document'),
    customerPhone: text('customerPhone', 'customer_phone'),
    customerEmail: text('customerEmail', 'customer_email'),
    title: text('title') || 'Orçamento',
    validUntil: parseDateOnly(field('validUntil', 'valid_until')) || addDaysDate(15),
    notes: text('notes'),
    terms: text('terms'),
    sellerName: text('sellerName', 'seller_name') || (state.currentOperator?.name ?? ''),
    discountType,
    discountValue,
    status: isQuoteStatus(payload.status) ? payload.status : 'draft',
  }
}
