/*
 * Applies one edit to a list of products inside a single transaction: plain and computed columns
 * first, then prices, then the counted stock. The stock step can refuse a product after the
 * earlier writes were made, and its error rolls all of them back. Each changed stock is also noted
 * as a count, with its operator and time.
 */
import { decimals } from '../../common/pricing/rounding'
import { type NewPrice, setPrices } from '../catalog/price-and-stock/prices'
import { differs } from '../catalog/price-and-stock/sizes'
import { setStock, stockFollowsParts } from '../catalog/price-and-stock/stock'
import type { ProductRow } from '../catalog/product-rows'
import { statement } from '../database/statements'
import { state } from '../frame/state'
import { noteStockCount } from './absolute-stock'

export type BulkProductEdit = {
  /** New values by column; price, cost and stock stand apart. */
  values: Readonly<Record<string, unknown>>
  /**
   * Undefined leaves the stock alone, while 0 is a real count that empties the products.
   */
  price?: NewPrice | undefined
  cost?: number | undefined
  /** What was counted: every selected product ends with it. */
  stock?: number | undefined
  /** Columns that are worked out of what the product had before, as SQL. */
  computed?: Readonly<Record<string, string>>
  /** What the computed columns refer to. */
  parameters?: Readonly<Record<string, unknown>>
  ids: readonly number[]
  stamp: string
  operatorId?: number | null
}

type Selected = Pick<ProductRow, 'id' | 'name' | 'stock' | 'deleted_at' | 'recipe_enabled' | 'recipe_stock_mode'>

/** One edit of many products: of all of them or, when one refuses, of none. */
export function applyBulkProductUpdate(edit: BulkProductEdit) {
  const { computed = {}, parameters = {}, price, cost, stock, ids, stamp, operatorId } = edit
  const values = { ...edit.values, updated_at: stamp }
  const balance = stock === undefined ? undefined : decimals(stock, 6)
  const { db } = state
  const idList = JSON.stringify(ids)
  // The transaction is immediate, so it takes the write lock before the first read and the stocks
  // compared below cannot be changed by another connection in between.
  return db
    .transaction(() => {
      const selected = statement<Selected>(
        db,
        `SELECT id, name, stock, deleted_at, recipe_enabled, recipe_stock_mode FROM products
         WHERE id IN (SELECT value FROM json_each(?)) ORDER BY id`,
      ).all(idList)
      if (!selected.length) throw new Error('Os produtos selecionados não foram encontrados.')
      // A column given both ways is set only by its expression. Every expression sees the row as
      // it was before the update, so the order of the columns does not matter.
      const set = Object.keys(values)
        .filter(column => !(column in computed))
        .map(column => `${column} = @${column}`)
        .concat(Object.entries(computed).map(([column, expression]) => `${column} = ${expression}`))
      const { changes } = db
        .prepare(`UPDATE products SET ${set.join(', ')} WHERE id IN (SELECT value FROM json_each(@idList))`)
        .run({ ...values, ...parameters, idList })
      setPrices(ids, { price, cost })
      // The stocks were read before the update. With a count of 5, products at 5, 8 and 5 give one
      // recount, and only that product can be refused for being removed or made of parts.
      const recounted = balance === undefined ? [] : selected.filter(product => differs(product.stock, balance))
      let retired = 0
      for (const product of recounted) {
        if (product.deleted_at)
          throw new Error(`${product.name}: o produto foi removido. Atualize a seleção antes de alterar o estoque.`)
        if (stockFollowsParts(product))
          throw new Error(
            `${product.name}: o estoque do combo vem dos componentes. Conte os componentes. Nenhum produto foi alterado.`,
          )
        retired += setStock(product, balance!, stamp)
        const reason = 'Contagem de estoque em massa (saldo absoluto)'
        noteStockCount({ product, newStock: balance!, reason, stamp, userId: operatorId })
      }
      return { changes, stockCounts: recounted.length, retiredPendingStockMovements: retired }
    })
    .immediate()
}
