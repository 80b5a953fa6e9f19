/*
 * Works out what a purchase put into the stock, takes it out again and reports the balances that
 * result. Collecting throws on a lost product or size, so a caller that gathers all goods before
 * moving any stops with the stock untouched. The movements then tell which balances they touched,
 * and the report is built from that list. It reads the products afresh, so it must run after the
 * last movement.
 */
import { productById, type VariantRow } from '../../catalog/product-rows'
import type { purchaseItems } from '../../database/schema/stock'
import type { RowOf } from '../../database/schema/table'
import { statement } from '../../database/statements'
import { state } from '../../frame/state'
import { moveGoods } from '../../stock/movement'
import { incomingInvoiceAppliedQuantity } from './applied-quantity'
import type { Purchase } from './records'

type Item = RowOf<typeof purchaseItems>

/** Goods that a line has put into the stock. */
type ReceivedGoods = {
  /**
   * Kept for the invoice number that the movement's reason names.
   */
  purchase: Purchase
  quantity: number
  productId: number
  variantId: number | null
}

/** What these purchases have put into the stock. Refuses goods whose place there is gone: nobody could take them out. */
export function receivedGoods(purchase: Purchase): ReceivedGoods[] {
  return statement<Item>(state.db, 'SELECT * FROM purchase_items WHERE purchase_id = ? ORDER BY id')
    .all(purchase.id)
    .flatMap(item => {
      // Lines that moved nothing drop out before their place is looked up, so a lost product does
      // not block them.
      const quantity = incomingInvoiceAppliedQuantity(item)
      return quantity ? [{ purchase, quantity, ...placeOf(item, quantity) }] : []
    })
}

function placeOf(item: Item, quantity: number) {
  const { product_id: productId, variant_id: variantId } = item
  const named = item.description || String(item.id)
  if (!productId)
    throw new Error(
      `Não foi possível excluir: o item “${named}” movimentou ${quantity} unidade(s), mas perdeu o vínculo com o produto. Corrija o vínculo na nota antes de excluir.`,
    )
  const product = productById(productId)
  if (!product)
    throw new Error(
      `Não foi possível excluir: o produto de “${named}” não existe mais. Restaure ou corrija o vínculo antes de estornar a nota.`,
    )
  // The size must belong to this very product; one that exists under another counts as gone.
  if (variantId && !sizeOf(variantId, productId))
    throw new Error(
      `Não foi possível excluir: a variação vinculada a “${item.description || product.name}” não existe mais. Corrija o vínculo antes de estornar a nota.`,
    )
  return { productId, variantId }
}

const sizeOf = (id: number, productId: number) =>
  statement<VariantRow>(state.db, 'SELECT * FROM product_variants WHERE id = ? AND product_id = ?').get(id, productId)

/** Takes them out again, below zero where they have been sold meanwhile. Answers which balances have moved. */
export function takeGoodsBack(goods: readonly ReceivedGoods[], reason: string, stamp: string) {
  // Two lines of the same product and size share one balance and are answered once. The key uses
  // the size that the movement reports, not the one the line asked for.
  const moved = new Map<string, { productId: number; variantId: number | null }>()
  for (const { purchase, quantity, productId, variantId } of goods) {
    const invoice = purchase.invoice_number || purchase.id
    const change = moveGoods(productId, -quantity, {
      variantId,
      reason: `${reason} • estorno da entrada de nota NF-e ${invoice}`,
      stamp,
    })!
    moved.set(`${productId}:${change.variantId}`, { productId, variantId: change.variantId })
  }
  return [...moved.values()]
}

/** The balances of products as they stand, and those that lie below zero, each size by its name. */
export function balancesOf(moved: ReturnType<typeof takeGoodsBack>) {
  const affectedProducts = [...new Set(moved.map(({ productId }) => productId))].map(id => {
    const { name, stock } = productById(id)!
    return { id, name, stock }
  })
  // A product can be above zero while one size is below: sizes of -1 and 5 make 4 in sum, yet the
  // first is reported. The small margin keeps rounding remnants out.
  const negativeProducts = moved
    .map(({ productId, variantId }) => {
      const { id, name, stock } = affectedProducts.find(product => product.id === productId)!
      const size = variantId ? sizeOf(variantId, productId) : undefined
      return size ? { id, name: `${name} • ${size.name}`, stock: size.stock } : { id, name, stock }
    })
    .filter(({ stock }) => stock < -0.000001)
  return { affectedProducts, negativeProducts }
}
