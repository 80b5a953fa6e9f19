import { decimals } from '../../common/pricing/rounding'
import type { ProductRow } from '../catalog/product-rows'
import { statement } from '../database/statements'
import { state } from '../frame/state'
import { noteStockCount, retirePendingStockMovements } from './absolute-stock'

export type BulkProductEdit = {
  /** New values by column. */
  values: Readonly<Record<string, unknown>>
  /** Columns that are worked out of what the product had before, as SQL. */
  computed?: Readonly<Record<string, string>>
  /** What the computed columns refer to. */
  parameters?: Readonly<Record<string, unknown>>
  ids: readonly number[]
  stamp: string
  operatorId?: number | null
}

type Selected = Pick<ProductRow, 'id' | 'name' | 'stock' | 'deleted_at' | 'fraction_sale_enabled'> & {
  variants: number
  variant_stock: number
}

const differs = (one: number, other: number) => Math.abs(one - other) > 0.0000005

/** One edit of many products. A stock among the values is a count: every selected product ends with it. */
export function applyBulkProductUpdate(edit: BulkProductEdit) {
  const { computed = {}, parameters = {}, ids, stamp, operatorId } = edit
  const values: Record<string, unknown> = { ...edit.values, updated_at: stamp }
  const counted = 'stock' in values
  const balance = decimals(Number(values.stock), 6)
  if (counted && !Number.isFinite(Number(values.stock)))
    throw new Error('Informe um saldo de estoque válido. Nenhum produto foi alterado.')
  if (counted) values.stock = balance

  const { db } = state
  const idList = JSON.stringify(ids)
  return db
    .transaction(() => {
      const selected = statement<Selected>(
        db,
        `SELECT id, name, stock, deleted_at, fraction_sale_enabled,
           (SELECT count(*) FROM product_variants WHERE product_id = products.id AND active = 1) AS variants,
           (SELECT total(stock) FROM product_variants WHERE product_id = products.id AND active = 1) AS variant_stock
         FROM products WHERE id IN (SELECT value FROM json_each(?)) ORDER BY id`,
      ).all(idList)
      if (!selected.length) throw new Error('Os produtos selecionados não foram encontrados.')
      const recounted = counted ? selected.filter(({ stock }) => differs(stock, balance)) : []
      for (const product of recounted) assertCountable(product, balance)
      const retired = recounted.length
        ? retirePendingStockMovements(
            recounted.map(({ id }) => id),
            stamp,
          )
        : 0

      const set = Object.keys(values)
        .filter(column => !(column in computed))
        .map(column => `${column} = @${column}`)
        .concat(Object.entries(computed).map(([column, expression]) => `${column} = ${expression}`))
      if (counted)
        set.push('cloud_stock_force = CASE WHEN abs(stock - @stock) > 0.0000005 THEN 1 ELSE cloud_stock_force END')
      const { changes } = db
        .prepare(`UPDATE products SET ${set.join(', ')} WHERE id IN (SELECT value FROM json_each(@idList))`)
        .run({ ...values, ...parameters, idList })
      const reason = 'Contagem de estoque em massa (saldo absoluto)'
      for (const product of recounted) noteStockCount({ product, newStock: balance, reason, stamp, userId: operatorId })
      return { changes, stockCounts: recounted.length, retiredPendingStockMovements: retired }
    })
    .immediate()
}

function assertCountable(product: Selected, balance: number): void {
  if (product.deleted_at)
    throw new Error(`${product.name}: o produto foi removido. Atualize a seleção antes de alterar o estoque.`)
  const sumOfVariants = product.fraction_sale_enabled !== 1 && product.variants > 0
  if (sumOfVariants && differs(product.variant_stock, balance))
    throw new Error(
      `${product.name}: o estoque é a soma das variações. Informe o saldo de cada tamanho/cor no cadastro ou use Entrada de estoque. Nenhum produto foi alterado.`,
    )
}
