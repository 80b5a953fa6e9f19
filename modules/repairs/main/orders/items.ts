/*
 * Turns the items of a repair form into checked rows, stores them, and compares them with what an
 * order held before. `writtenItems` goes over the list twice: first it refuses bad figures and
 * inactive goods, then it builds each row, through `asGiven` for a charged order and through
 * `asSold` for one still open. `writeItems` deletes before it inserts, so it belongs inside the
 * caller's transaction. `isSameGoods` serves charged orders, whose items may only be repeated, not
 * changed.
 */
import { type Fields, idOf, numberOf, positive, textOf, writtenNumber } from '../../../../common/fields'
import { roundCurrency, soundAmount } from '../../../../common/money'
import { isServiceLine } from '../../../../common/pricing/catalog-price'
import {
  type ProductRow,
  productsByIds,
  type VariantRow,
  variantsByProduct,
} from '../../../../main/catalog/product-rows'
import { repairItems } from '../../../../main/database/schema/repairs'
import { statement } from '../../../../main/database/statements'
import { insertRow } from '../../../../main/database/write-row'
import { checkField, FieldRefused } from '../../../../main/frame/field-refusal'
import { state } from '../../../../main/frame/state'
import type { RepairItem } from '../records'

export type ItemType = 'service' | 'part'
export type WrittenItem = Omit<RepairItem, 'id' | 'order_id' | 'created_at' | 'updated_at'>

const mostItems = 500

export const catalogType = (product: Fields): ItemType => (isServiceLine(product) ? 'service' : 'part')

/** The catalog says what a product is; of a free item whoever writes it does. */
export function itemType(item: Fields, product: Fields | null | undefined): ItemType {
  if (product) return catalogType(product)
  // A free item that names no type counts as a service.
  const type = textOf(item.itemType || item.item_type || 'service').toLowerCase()
  if (type !== 'service' && type !== 'part') throw new Error('Escolha Peça ou Serviço para o item da assistência.')
  return type
}

/**
 * A field may come in camel case, in snake case or under the name a sale gives it. `??` is used
 * for cost and price so that a 0 is kept and doesn't fall through to the next name.
 */
const read = (item: Fields) => ({
  productId: idOf(item.productId || item.product_id),
  description: textOf(item.description || item.name).slice(0, 300),
  quantity: item.quantity,
  unitCost: item.unitCost ?? item.unit_cost ?? item.cost,
  unitPrice: item.unitPrice ?? item.unit_price ?? item.price,
})

/** Of a text that is no number nothing may be taken for granted. */
const amountIn = (value: unknown): number =>
  typeof value === 'string' ? writtenNumber(value || '0') : Number(value ?? 0)
/**
 * A missing price counts as 0 and passes; a negative or non-finite one doesn't.
 */
const isAmount = (value: unknown) => Number.isFinite(amountIn(value)) && amountIn(value) >= 0

const refused = (message: string) => new FieldRefused(message, 'items')

/**
 * What the form lists, checked. Of an order that was charged the catalog is asked nothing: it may have been tidied up. What
 * the order had before stays in the device, also where nobody sells it any more.
 */
export function writtenItems(given: unknown, charged: boolean, before: readonly RepairItem[]): WrittenItem[] {
  if (!Array.isArray(given) || given.length > mostItems) throw refused('Confira as peças e serviços da OS.')
  const items = given as Fields[]
  const ids = items.map(item => read(item).productId)
  const products = productsByIds(ids)
  const variants = variantsByProduct(ids)
  const had = new Set(before.map(item => item.product_id))
  const hadSizes = new Set(before.map(item => item.variant_id))
  for (const item of items) {
    const { description, quantity, unitPrice, unitCost, productId } = read(item)
    if (!description || !isAmount(quantity) || !(amountIn(quantity) > 0) || !isAmount(unitPrice))
      throw refused('Preencha a descrição, a quantidade maior que zero e o preço de cada peça ou serviço.')
    const figures = [quantity, unitPrice, unitCost].map(amountIn)
    // The line's total goes through the same check as its figures, since two acceptable numbers
    // can still multiply to a far larger one.
    checkField('items', () => [...figures, figures[0]! * figures[1]!].forEach(soundAmount))
    // A product that the catalog no longer has fails here as well, because its `active` is then
    // undefined and not 1.
    if (!charged && productId && products.get(productId)?.active !== 1 && !had.has(productId))
      throw refused('Uma peça ou serviço não está mais ativo no catálogo. Atualize esse item na OS.')
  }
  return items.map(item => {
    const { productId, description, quantity, unitCost, unitPrice } = read(item)
    const product = products.get(productId)
    // Tiny quantities are raised to 0.001, so 0.0004 at a price of 100 is stored as 0.001 with a
    // total of 0.10.
    const amount = Math.max(0.001, numberOf(quantity))
    const price = positive(unitPrice)
    // The variants that may be chosen: the active ones and those the order already had. A size
    // switched off after the order was opened therefore doesn't block the next save.
    const sizes = variants.get(productId)?.filter(({ id, active }) => active === 1 || hadSizes.has(id)) ?? []
    return {
      product_id: productId || null,
      description,
      quantity: amount,
      unit_cost: positive(unitCost),
      unit_price: price,
      total: roundCurrency(amount * price),
      notes: textOf(item.notes).slice(0, 600),
      ...(charged ? asGiven(item) : asSold(item, product, sizes)),
    }
  })
}

type Kind = Pick<WrittenItem, 'item_type' | 'unit' | 'variant_id' | 'variant_name'>

/**
 * Copies the form without asking the catalog, so that `isSameGoods` compares what was charged and
 * not what the product has become since.
 */
const asGiven = (item: Fields): Kind => ({
  item_type: textOf(item.itemType || item.item_type) || 'service',
  unit: textOf(item.unit).slice(0, 12) || 'UN',
  variant_id: idOf(item.variantId || item.variant_id) || null,
  variant_name: textOf(item.variantName || item.variant_name),
})

const byThePiece = ['UN', 'UND', 'PC', 'PÇ']

/**
 * Here the catalog goes before the form. A product sold by weight is in KG and one sold by the
 * meter in M, whatever unit was sent; otherwise the product's own unit counts, then the form's,
 * then UN.
 */
function asSold(item: Fields, product: ProductRow | undefined, sizes: readonly VariantRow[]): Kind {
  const type = itemType(item, product)
  const variantId = idOf(item.variantId || item.variant_id)
  if (variantId && !product) throw refused('Variação exige um produto cadastrado.')
  const variant = sizes.find(({ id }) => id === variantId)
  if (variantId && !variant) throw refused('A variação não pertence ao produto ou está inativa.')
  const measured = { weight: 'KG', meter: 'M' }[textOf(product?.product_type)]
  const unit = (measured || textOf(product?.unit) || textOf(item.unit) || 'UN').toUpperCase()
  // For a part from the catalog 3 UN passes, 1.5 UN is refused and 1.5 M is fine. Services and
  // free items may have fractions in any unit.
  if (product && type === 'part' && byThePiece.includes(unit) && !Number.isInteger(numberOf(item.quantity)))
    throw refused('Peças em unidade precisam de quantidade inteira.')
  // Reached with a variant id of 0 too: a product that has variants to choose from can't be stored
  // without one.
  if (sizes.length && !variant) throw refused('Escolha a variação da peça antes de salvar a ordem.')
  return { item_type: type, unit, variant_id: variant?.id ?? null, variant_name: textOf(variant?.name) }
}

/**
 * The order by id matters, because `isSameGoods` pairs these rows with the form's items by
 * position.
 */
export const storedItems = (orderId: number): RepairItem[] =>
  statement<RepairItem>(state.db, 'SELECT * FROM technical_service_order_items WHERE order_id = ? ORDER BY id').all(
    orderId,
  )

/**
 * `total` is left out because it follows from quantity and price. In the comparison null, 0 and an
 * empty text count as equal, so a missing variant matches a stored null.
 */
const compared = [
  'product_id',
  'item_type',
  'description',
  'quantity',
  'unit_price',
  'unit_cost',
  'unit',
  'notes',
  'variant_id',
] as const

/** Whether a form that was opened on a charged order still lists what was charged. */
export const isSameGoods = (items: readonly WrittenItem[], stored: readonly RepairItem[]): boolean =>
  items.length === stored.length &&
  items.every((item, at) => compared.every(field => (item[field] || 0) === (stored[at]![field] || 0)))

/** Puts items in the place of those that an order had. */
export function writeItems(orderId: number, items: readonly WrittenItem[], stamp: string): void {
  // Items are stored anew at each call, so their ids may change and their `created_at` is the
  // stamp of the latest write.
  statement(state.db, 'DELETE FROM technical_service_order_items WHERE order_id = ?').run(orderId)
  for (const item of items)
    insertRow(state.db, repairItems, { order_id: orderId, ...item, created_at: stamp, updated_at: stamp })
}
