/*
 * Reads the lines of a purchase invoice and stores them with their effects. purchaseLines turns
 * raw input into checked figures without touching the database; storePurchaseLine then resolves
 * the product, moves stock and cost through receive, links the supplier and writes the row. It
 * opens no transaction of its own, so the caller must supply one if an error in a later line is to
 * undo the earlier ones.
 */
import { idOf, textOf, writtenNumber } from '../../../common/fields'
import { roundCurrency, soundAmount } from '../../../common/money'
import { decimals } from '../../../common/pricing/rounding'
import { setCost } from '../../catalog/price-and-stock/cost'
import { soldInSizes } from '../../catalog/price-and-stock/sizes'
import { type ProductRow, productById, type VariantRow } from '../../catalog/product-rows'
import { purchaseItems } from '../../database/schema/stock'
import { statement } from '../../database/statements'
import { insertRow } from '../../database/write-row'
import { state } from '../../frame/state'
import { goodsTarget } from '../goods-target'
import { moveGoods } from '../movement'
import { linkPurchaseSupplier } from '../suppliers/links'
import type { PurchaseLineRequest } from './types'

/** An amount or a quantity of an invoice: what is empty is 0, and what is no figure is refused before anything moves. */
export function figureOf(value: unknown): number {
  const text = textOf(value)
  const figure = text ? writtenNumber(text) : 0
  // The negated comparison refuses NaN as well as negative numbers; a plain test for figure < 0
  // would let NaN through.
  if (!(figure >= 0)) throw new Error('Confira os valores e as quantidades da nota. Nada foi registrado.')
  return soundAmount(figure)
}

const longestText = 2000

/** Lists, papers and every copy of the books carry these texts along. */
export function invoiceText(value: unknown): string {
  const text = textOf(value)
  if (text.length > longestText)
    throw new Error(`Cada texto da nota pode ter até ${longestText} caracteres. Resuma o que foi informado.`)
  return text
}

/** The lines that name a quantity, with their figures read. */
export function purchaseLines(items: unknown) {
  const lines: PurchaseLineRequest[] = Array.isArray(items) ? items : []
  // Figures are read before lines without a quantity are dropped, so a malformed cost stops the
  // invoice even on a line that would not be kept.
  return lines
    .map(line => {
      const quantity = decimals(figureOf(line.quantity), 6)
      const unitCost = figureOf(line.unitCost)
      // A missing or zero line total is worked out, so 3 at 2.50 gives 7.50. Stock moves unless
      // updateStock is exactly false, and never for a line without a product.
      return {
        productId: idOf(line.productId),
        variantId: idOf(line.variantId ?? line.variant_id),
        description: invoiceText(line.description) || 'Item da compra',
        barcode: invoiceText(line.barcode),
        ncm: invoiceText(line.ncm),
        cfop: invoiceText(line.cfop),
        unit: invoiceText(line.unit) || 'UN',
        quantity,
        unitCost,
        total: roundCurrency(figureOf(line.total) || quantity * unitCost),
        movesStock: idOf(line.productId) > 0 && line.updateStock !== false,
      }
    })
    .filter(({ quantity }) => quantity > 0)
}

export type PurchaseLine = ReturnType<typeof purchaseLines>[number]

type Goods = { product: ProductRow; variant: VariantRow | null }

/**
 * Gives null for a line that names no product; such a line is stored by its description alone. A
 * size must belong to the product and be active.
 */
function goodsOf({ productId, variantId }: PurchaseLine): Goods | null {
  if (!productId) return null
  const product = productById(productId)
  if (!product) throw new Error('O produto escolhido na nota não existe mais.')
  if (!variantId) return { product, variant: null }
  const variant = statement<VariantRow>(
    state.db,
    'SELECT * FROM product_variants WHERE id = ? AND product_id = ? AND active = 1',
  ).get(variantId, productId)
  if (!variant) throw new Error('A variação escolhida na nota não pertence ao produto ou foi desativada.')
  return { product, variant }
}

export type LineOf = { purchaseId: number; supplierId: number; invoice: string; stamp: string }

/** Stores one line and what it changes: stock, cost, and who supplies the product. */
export function storePurchaseLine(line: PurchaseLine, { purchaseId, supplierId, invoice, stamp }: LineOf): void {
  const goods = goodsOf(line)
  const { productId, variantId, quantity, unitCost, movesStock, ...described } = line
  // Taken before anything moves. A line that leaves stock alone records this balance as both
  // before and after, and one without a product records null for both.
  const balance = goods ? (goods.variant ?? goods.product).stock : null
  const stock = goods && movesStock ? receive(line, goods.product, invoice, stamp) : { before: balance, after: balance }
  // A supplierId of 0 stands for no supplier, so nothing is linked.
  if (goods && supplierId) linkPurchaseSupplier({ purchaseId, productId, supplierId, unitCost, stamp })
  insertRow(state.db, purchaseItems, {
    ...described,
    purchase_id: purchaseId,
    product_id: productId || null,
    variant_id: goods?.variant?.id ?? null,
    quantity,
    unit_cost: unitCost,
    update_stock: movesStock ? 1 : 0,
    stock_applied_quantity: movesStock ? quantity : 0,
    stock_before: stock.before,
    stock_after: stock.after,
    link_updated_at: stamp,
  })
}

/**
 * Does the stock side of a line and returns the balance around it. A product sold in fractions may
 * not name a size, and one sold in sizes must.
 */
function receive(line: PurchaseLine, { name, fraction_sale_enabled }: ProductRow, invoice: string, stamp: string) {
  const { productId, variantId, quantity, unitCost } = line
  if (variantId && fraction_sale_enabled === 1) throw new Error('Faça a entrada do produto fracionado na unidade-base.')
  if (!variantId && soldInSizes(productId))
    throw new Error(`Escolha o tamanho/cor de ${name} antes de lançar o estoque.`)
  // Cost and movement go to the product and size that goodsTarget returns, which need not be taken
  // for the line's own ids.
  const { product, variant } = goodsTarget(productId, variantId)
  // A line with no cost, such as a free item, leaves the current cost as it is.
  if (unitCost > 0) setCost(product.id, variant, unitCost, stamp)
  const reason = `Entrada manual da nota ${invoice}`
  const { before, after } = moveGoods(product.id, quantity, { variantId: variant?.id, reason, stamp })!
  // Called for its check alone, as the result is dropped. It comes after the move, so an error
  // here relies on the caller's transaction to take the movement back.
  soundAmount(after)
  return { before, after }
}
