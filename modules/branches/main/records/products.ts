import { type Fields, idOf, isSet, numberOf, textOf } from '../../../../common/fields'
import { decimals } from '../../../../common/pricing/rounding'
import { partsOfKits } from '../../../../main/catalog/kits'
import { statement } from '../../../../main/database/statements'
import { type Company, hasTable } from '../hub/books'

/** What a product has, what is promised of it, and what may leave. */
export type Balance = { stock: number; reserved: number; available: number }

export const plain = (amount: number): number => decimals(amount, 6)

export function balanceOf(company: Company, product: Fields, variant?: Fields): Balance {
  const [productId, variantId] = [idOf(product.id), idOf(variant?.id)]
  const promised = company
    .reserved()
    .filter(line => line.product_id === productId && (!variantId || line.variant_id === variantId))
  const stock = plain(numberOf((variant ?? product).stock))
  const reserved = plain(promised.reduce((sum, { quantity }) => sum + quantity, 0))
  return { stock, reserved, available: Math.max(0, plain(stock - reserved)) }
}

const isService = ({ product_type, fiscal_item_type }: Fields) => [product_type, fiscal_item_type].includes('service')

/** Such goods are counted in their own way: neither their records nor their stock go to another company by themselves. */
const isPutTogether = (product: Fields) =>
  [
    product.recipe_enabled,
    product.returnable_enabled,
    product.shared_fraction_enabled,
    product.fraction_sale_enabled,
  ].some(isSet) || numberOf(product.stock_in_use) > 0

/** Why products can't go to another company, by their ids. Those that can are missing. */
export function obstaclesOf({ db }: Company, products: readonly Fields[]): Map<number, string> {
  const ids = products.map(({ id }) => idOf(id))
  const kits = partsOfKits(db, ids)
  const numbered = new Set(
    hasTable(db, 'product_serials')
      ? statement<number>(
          db,
          'SELECT DISTINCT product_id FROM product_serials WHERE product_id IN (SELECT value FROM json_each(?))',
        )
          .pluck()
          .all(JSON.stringify(ids))
      : [],
  )
  const found = new Map<number, string>()
  for (const [at, product] of products.entries()) {
    const id = ids[at]!
    if (isService(product)) found.set(id, 'Serviço não movimenta estoque.')
    else if (isPutTogether(product) || kits.has(id))
      found.set(id, 'Produto composto, retornável ou fracionado: use seu controle específico.')
    else if (numbered.has(id)) found.set(id, 'Produto com número de série exige conferência individual.')
  }
  return found
}

export const isLive = (row: Fields | undefined): boolean => isSet(row?.active) && !textOf(row?.deleted_at)

export const rowOf = ({ db }: Company, table: string, id: unknown): Fields | undefined =>
  statement<Fields>(db, `SELECT * FROM ${table} WHERE id = ?`).get(idOf(id))

/** A product that may go to another company, or the reason why it may not. */
export function movableProduct(company: Company, id: unknown): Fields {
  const product = rowOf(company, 'products', id)
  if (!product || !isLive(product)) throw new Error('Produto não encontrado ou inativo. Atualize a lista.')
  const obstacle = obstaclesOf(company, [product]).get(idOf(product.id))
  if (obstacle) throw new Error(`${textOf(product.name)}: ${obstacle}`)
  return product
}

/** Its sizes and colours that are sold, in their order. */
export const activeVariants = ({ db }: Company, productId: unknown): Fields[] =>
  statement<Fields>(
    db,
    'SELECT * FROM product_variants WHERE product_id = ? AND active = 1 ORDER BY sort_order, id',
  ).all(idOf(productId))

/** The size that a line names; none for a product without sizes. */
export function variantOfLine(company: Company, product: Fields, variantId: number): Fields | undefined {
  const variants = activeVariants(company, product.id)
  if (!variantId && variants.length) throw new Error(`${textOf(product.name)}: selecione a variação.`)
  const variant = variants.find(({ id }) => idOf(id) === variantId)
  if (variantId && !variant) throw new Error(`Variação indisponível para ${textOf(product.name)}.`)
  return variant
}
