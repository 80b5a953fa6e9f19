import { roundCurrency, soundAmount } from '../../../../common/money'
import { isServiceType } from '../../../../common/pricing/catalog-price'
import { decimals } from '../../../../common/pricing/rounding'
import type { InvoiceStockEdit, InvoiceStockRow } from '../../../../common/purchasing/stock'
import { differs, sizesInStock } from '../../../catalog/price-and-stock/sizes'
import { type ProductRow, productById, type VariantRow } from '../../../catalog/product-rows'
import { purchaseItems } from '../../../database/schema/stock'
import { statement } from '../../../database/statements'
import { updateRow } from '../../../database/write-row'
import { state } from '../../../frame/state'
import { moveGoods } from '../../../stock/movement'
import { incomingInvoiceAppliedQuantity } from '../../removal/applied-quantity'
import { type Destination, destinationOf } from './destination'
import type { Run } from './run'
import { sizeOf } from './size'
import { tellProduct } from './tell-product'
import { type Item, type TypedLine, typedLine } from './typed'

/** Where a line's goods belong. */
export type Place = Destination & { size: VariantRow | null }

export type AppliedLine = {
  row: InvoiceStockRow
  changed: boolean
  /** By how much the line's goods cost more than before. */
  costs: number
}

/** Puts into the stock what a line says and the stock does not have of it yet, and takes out what is too much. */
export function applyLine(item: Item, edit: InvoiceStockEdit | undefined, run: Run): AppliedLine {
  const { purchase, supplierId, stamp } = run
  const line = typedLine(item, edit)
  const old = item.product_id ? productById(item.product_id) : undefined
  const asked = { item, edit, line, supplierId, stamp }
  const destination = destinationOf(asked)
  const { product, action } = destination
  const size = sizeOf(destination, asked)
  const corrected = correctionOf(purchase.id, product.id, size?.id ?? 0)
  if (action === 'created') run.created.add(product.id)
  run.found.push({ item, old, product: run.created.has(product.id) ? 'new' : product, size, edit, corrected })

  const recorded = incomingInvoiceAppliedQuantity(item)
  const isAtHome = old !== undefined && product.id === item.product_id
  const gotSizes = isAtHome && !item.variant_id && size !== null
  const stays = isAtHome && (gotSizes ? sizesHold(product) : (size?.id ?? null) === item.variant_id)
  const leaves = recorded > 0 && old !== undefined && !stays && !gotSizes
  if (leaves) takeAway(old, recorded, item, line, run)

  const previousApplied = stays ? recorded : 0
  const before = balanceOf(product.id, size)
  const delta = decimals(line.inStock - previousApplied, 6)
  if (delta) receive(product, size, delta, run)
  const after = balanceOf(product.id, size)

  const isElsewhere = product.id !== item.product_id || (size?.id ?? null) !== item.variant_id || action !== 'existing'
  const costsOtherwise = Math.abs(line.unitCost - item.unit_cost) > 0.0000005
  if (isElsewhere || costsOtherwise || (delta && line.inStock))
    tellProduct({ ...destination, size }, line.unitCost, item, run)
  const saysOtherwise = line.quantity !== item.quantity || line.description !== item.description
  const changed = isElsewhere || costsOtherwise || delta !== 0 || saysOtherwise
  const costs = roundCurrency(line.quantity * line.unitCost) - roundCurrency(item.quantity * item.unit_cost)
  if (changed)
    updateRow(state.db, purchaseItems, item.id, {
      ...lineColumns(item, line, costs),
      product_id: product.id,
      variant_id: size?.id ?? null,
      update_stock: line.inStock > 0 ? 1 : 0,
      stock_applied_quantity: line.inStock,
      stock_before: decimals(after - line.inStock, 6),
      stock_after: after,
      link_updated_at: stamp,
    })
  return {
    row: {
      itemId: item.id,
      productId: product.id,
      variantId: size?.id ?? 0,
      name: product.name,
      price: product.price,
      action,
      before,
      quantity: line.inStock,
      previousApplied,
      delta,
      correction: 0,
      after,
      alreadyCorrected: corrected !== null,
      missingOldProduct: recorded > 0 && !old,
      finalStock: after,
      groupQuantity: line.inStock,
    },
    changed,
    costs: changed ? costs : 0,
  }
}

/** What a corrected line says of its goods, wherever they are. `costs` is what they cost more than before. */
export function lineColumns(item: Item, { description, quantity, unitCost }: TypedLine, costs: number) {
  const original = item.original_unit_cost || item.unit_cost || unitCost
  return {
    description,
    quantity,
    unit_cost: unitCost,
    original_unit_cost: original,
    cost_adjustment_percent: original ? decimals((unitCost / original - 1) * 100, 2) : 0,
    internal_cost_adjusted: Math.abs(unitCost - original) > 0.0000005 ? 1 : 0,
    total: Math.max(0, roundCurrency(item.total + costs)),
  }
}

/**
 * Goods that came in before their product had sizes have been shared out among them since. An older version left them with
 * the product alone.
 */
const sizesHold = ({ id, stock }: ProductRow): boolean => !differs(stock, sizesInStock(id) ?? stock)

/** Takes what a line had put into a stock out of it again. */
export function takeAway(old: ProductRow, quantity: number, item: Item, line: TypedLine, { number, stamp }: Run): void {
  const { variant_id: variantId } = item
  const size = statement(state.db, 'SELECT 1 FROM product_variants WHERE id = ? AND product_id = ?')
  if (variantId && !size.get(variantId, old.id))
    throw new Error(`${line.description}: a variação anterior não existe mais. Confira o vínculo.`)
  moveGoods(old.id, -quantity, { variantId, reason: `Reversão do vínculo da nota ${number}`, stamp })
}

function receive(product: ProductRow, size: VariantRow | null, delta: number, { number, stamp }: Run): void {
  const hasStock = product.recipe_enabled !== 1 && !isServiceType(product.product_type)
  if (delta > 0 && !hasStock)
    throw new Error(`${product.name}: confira o produto de estoque antes de lançar esta entrada.`)
  const reason = `Entrada da nota ${number}`
  soundAmount(moveGoods(product.id, delta, { variantId: size?.id, reason, stamp })!.after)
}

/** The balance that a line moves: the size's, where there is one. */
export const balanceOf = (productId: number, size: Pick<VariantRow, 'id'> | null): number =>
  statement<{ stock: number }>(
    state.db,
    size ? 'SELECT stock FROM product_variants WHERE id = ?' : 'SELECT stock FROM products WHERE id = ?',
  ).get(size ? size.id : productId)!.stock

const correctionOf = (purchaseId: number, productId: number, variantId: number): number | null =>
  statement<{ quantity: number }>(
    state.db,
    `SELECT quantity FROM purchase_stock_corrections458 WHERE purchase_id = ? AND product_id = ? AND variant_id = ?`,
  ).get(purchaseId, productId, variantId)?.quantity ?? null
