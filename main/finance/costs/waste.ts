/*
 * Turns a list of lost goods into a cost entry, its lines and the matching stock movements.
 * `wastedGoods` merges and checks the request first, so refusals come before anything is written;
 * the entry, movements, lines and audit record then go through one transaction. Each line keeps
 * the id of its stock movement and the stock before and after it. Removing the entry later relies
 * on these lines, read through `itemsOf`, to know what goes back.
 */
import { randomUUID } from 'node:crypto'
import { parseDateOnly } from '../../../common/dates'
import { type Fields, idOf, listOf, positive, textOf } from '../../../common/fields'
import type { CostEntryItem } from '../../../common/finance/cost'
import { roundCurrency, soundAmount } from '../../../common/money'
import { isServiceType } from '../../../common/pricing/catalog-price'
import { decimals } from '../../../common/pricing/rounding'
import { afterCatalogChange } from '../../catalog/after-change'
import { stockFollowsParts } from '../../catalog/price-and-stock/stock'
import { type ProductRow, productById, type VariantRow, variantsOf } from '../../catalog/product-rows'
import { costEntries, costEntryItems } from '../../database/schema/finance'
import { statement } from '../../database/statements'
import { insertRow } from '../../database/write-row'
import { audit } from '../../frame/audit'
import { businessDate, now } from '../../frame/clock'
import { state } from '../../frame/state'
import { quantityText } from '../../returns/goods/stock'
import { moveGoods } from '../../stock/movement'
import { type CostFields, existingDay, includeFlags } from './entry'

export type WasteRequest = CostFields & {
  /** A product with sizes says which one is gone. */
  stockItems?: readonly (Fields & { productId?: number; variantId?: number | null; quantity?: number })[]
}

type SavedWaste = {
  ok: true
  id: number
  amount: number
  /** What the goods cost; 0 where nobody ever said it. */
  calculatedAmount: number
  kind: 'waste'
  items: CostEntryItem[]
}

/** Writes off goods that were spoiled, broken or lost: out of the stock, and as a cost of what they were bought for. */
export function saveStockWaste(request: WasteRequest): SavedWaste {
  const goods = wastedGoods(request.stockItems)
  // Rounded once, on the sum: 2 × 3.333 gives 6.67, whereas rounding the unit cost first would
  // give 6.66.
  const calculatedAmount = roundCurrency(goods.reduce((sum, { quantity, unitCost }) => sum + quantity * unitCost, 0))
  // The amount sent matters only where the goods have no cost; a known cost overrides it.
  const amount = soundAmount(calculatedAmount || roundCurrency(positive(request.amount)))
  if (!amount) throw new Error('Os produtos selecionados estão sem custo. Informe o valor do desperdício.')
  // The title also ends up in the reason of the stock movement, so runs of whitespace and line
  // breaks become single spaces.
  const title = (textOf(request.title) || textOf(request.reason) || 'Desperdício de estoque').replace(/\s+/g, ' ')
  // The default comes from `businessDate`, not from the UTC day that `costDate` takes for other
  // costs.
  const entry_date = existingDay(parseDateOnly(request.entryDate ?? request.entry_date) || businessDate())

  const { db } = state
  const userId = state.currentOperator?.id
  const stamp = now()
  const id = db.transaction(() => {
    // The entry goes first because its id is needed by the movement's reason and by each line.
    const id = insertRow(db, costEntries, {
      kind: 'waste',
      title,
      category: textOf(request.category) || 'Perdas e avarias',
      amount,
      entry_date,
      payment_method: 'other',
      recurrence_group: randomUUID(),
      reason: textOf(request.reason) || title,
      ...includeFlags(request),
      notes: textOf(request.notes),
      created_at: stamp,
      updated_at: stamp,
    })
    for (const { product, size, quantity, unitCost } of goods) {
      // Negative, since the goods leave. For a product without sizes or one sold in portions
      // `size` is undefined and no variant is named.
      const moved = moveGoods(product.id, -quantity, {
        variantId: size?.id,
        reason: `Desperdício #${id} • ${title}`,
        stamp,
      })!
      // Name, unit and cost are copied into the line, so it still tells what was lost after the
      // product is renamed, repriced or deleted; the refusal of a removal takes the name from
      // here.
      insertRow(db, costEntryItems, {
        cost_entry_id: id,
        product_id: product.id,
        product_name: product.name,
        variant_id: size?.id ?? null,
        variant_name: size?.name ?? '',
        quantity,
        unit: unitOf(product),
        unit_cost: unitCost,
        stock_before: moved.before,
        stock_after: moved.after,
        stock_adjustment_id: moved.id,
        created_at: stamp,
      })
    }
    const items = goods.map(({ product, size, quantity, unitCost }) => ({
      productId: product.id,
      ...(size && { variantId: size.id }),
      productName: nameOf(product, size),
      quantity,
      unitCost,
    }))
    audit(userId, 'cost.stock_waste_created', { costEntryId: id, title, amount, calculatedAmount, items })
    return id
  })()

  // Runs after the commit, so a write-off that was rolled back is not announced.
  afterCatalogChange({
    ids: goods.map(({ product }) => product.id),
    reason: 'de um desperdício com baixa de estoque',
    source: 'stock-waste-created',
  })
  return { ok: true, id, amount, calculatedAmount, kind: 'waste', items: itemsOf(id) }
}

/**
 * Ordered by id, which is the order in which the lines were written.
 */
export const itemsOf = (costEntryId: number): CostEntryItem[] =>
  statement<CostEntryItem>(state.db, 'SELECT * FROM cost_entry_items WHERE cost_entry_id = ? ORDER BY id').all(
    costEntryId,
  )

type Wasted = { product: ProductRow; size: VariantRow | undefined; quantity: number; unitCost: number }

/** What is to leave the shelf, each product and size once. Refuses what is not there to be lost. */
function wastedGoods(sent: unknown): Wasted[] {
  // Keyed by product and size, with 0 for no size. Merging has to precede the stock check, or two
  // lines could each pass and together take more than there is.
  const asked = new Map<string, { productId: number; variantId: number; quantity: number }>()
  for (const item of listOf(sent)) {
    const productId = idOf(item.productId ?? item.product_id)
    const variantId = idOf(item.variantId ?? item.variant_id)
    // Six decimals are kept. A quantity that is missing, negative or rounds to 0 drops the line
    // silently, and only a request with no line left is refused.
    const quantity = decimals(positive(item.quantity), 6)
    if (!productId || !quantity) continue
    const key = `${productId} ${variantId}`
    const before = asked.get(key)?.quantity ?? 0
    // Rounded again after adding, because 0.1 + 0.2 would otherwise leave 0.30000000000000004.
    asked.set(key, { productId, variantId, quantity: decimals(before + quantity, 6) })
  }
  if (!asked.size) throw new Error('Adicione ao menos um produto e informe a quantidade desperdiçada.')

  return [...asked.values()].map(({ productId, variantId, quantity }) => {
    const product = productById(productId)
    // An unknown id ends here as well, since `undefined` is not 1.
    if (product?.active !== 1 || textOf(product.deleted_at))
      throw new Error(`O produto #${productId} não está mais disponível.`)
    if (isServiceType(product.product_type))
      throw new Error(`${product.name} é um serviço e não possui estoque para baixar.`)
    // Such a product has no stock of its own to reduce; the loss has to be entered on its
    // components.
    if (stockFollowsParts(product))
      throw new Error(`${product.name}: o estoque é o dos componentes. Lance os produtos que foram perdidos.`)
    const size = sizeOf(product, variantId)
    const { stock } = size ?? product
    // The margin of a millionth keeps a tiny floating-point remainder in the stock from refusing
    // the last of the goods.
    if (stock + 0.000001 < quantity)
      throw new Error(
        `Estoque insuficiente de ${nameOf(product, size)}. Disponível: ${quantityText(stock)} ${unitOf(product)}.`,
      )
    // A size with a cost of 0 takes that of the product, and a negative cost counts as 0.
    return { product, size, quantity, unitCost: Math.max(0, size?.cost || product.cost) }
  })
}

/** Each size has a stock of its own; portions of a box or a barrel have that of their product. */
function sizeOf(product: ProductRow, variantId: number): VariantRow | undefined {
  // Returning undefined makes the caller use the product's stock, even where a size was sent.
  if (product.fraction_sale_enabled === 1) return undefined
  const sizes = variantsOf(product.id).filter(({ active }) => active === 1)
  // Without a choice the sole active size is taken; with none, the result is undefined and the
  // product's own stock counts. Several sizes without a choice are refused below rather than
  // guessed at.
  const size = variantId ? sizes.find(({ id }) => id === variantId) : sizes[0]
  if (variantId && !size)
    throw new Error(`A variação escolhida de “${product.name}” não está ativa. Atualize os produtos e tente novamente.`)
  if (!variantId && sizes.length > 1)
    throw new Error(`Escolha uma variação de “${product.name}” para registrar o desperdício.`)
  return size
}

const nameOf = (product: ProductRow, size: VariantRow | undefined) =>
  size ? `${product.name} • ${size.name}` : product.name

const unitOf = ({ unit }: ProductRow) => textOf(unit) || 'UN'
