import { numberOf, positive } from '../../common/fields'
import type { Db } from '../database/connection'
import { saleItemRecipeUsage } from '../database/schema/sales'
import { statement } from '../database/statements'
import { insertRow } from '../database/write-row'
import { now } from '../frame/clock'
import { Failure } from '../frame/failure'
import { assertSizesAreClear } from './price-and-stock/sizes'
import { moveStock } from './price-and-stock/stock'
import { productById } from './product-rows'

export type KitComponent = {
  relation_id: number
  component_product_id: number
  quantity: number
  product_name: string
  cost: number
  stock: number
  unit: string
  costPerKit: number
}

/** Whether the product with this number is a kit, as a condition of a query. */
export const isKit = (product: string): string => `EXISTS (SELECT 1 FROM autoparts_product_relations kit
  WHERE kit.product_id = ${product} AND kit.relation_type = 'kit_component' AND kit.active = 1)`

type Parts = {
  /** Kits that were promised or handed over hold all their parts, also those that nobody sells any more. */
  settled?: boolean
}

/** What each kit among these products is made of, whether or not it can be sold so. */
export function partsOfKits(
  db: Db,
  productIds: readonly number[],
  { settled = false }: Parts = {},
): Map<number, KitComponent[]> {
  const kits = new Map<number, KitComponent[]>()
  if (!productIds.length) return kits
  const rows = statement<Omit<KitComponent, 'costPerKit'> & { kit: number }>(
    db,
    `SELECT r.product_id AS kit, r.id AS relation_id, p.id AS component_product_id, r.quantity,
       p.name AS product_name, p.cost, p.stock, p.unit
     FROM autoparts_product_relations r JOIN products p ON p.id = r.related_product_id
     WHERE r.product_id IN (SELECT value FROM json_each(?)) AND r.relation_type = 'kit_component' AND r.active = 1
       AND (? OR p.active = 1 AND COALESCE(p.deleted_at, '') = '')
     ORDER BY pdv_fold(p.name), p.id`,
  ).all(JSON.stringify(productIds), Number(settled))
  for (const { kit, ...row } of rows) {
    const quantity = Math.max(0.001, numberOf(row.quantity) || 1)
    const part = { ...row, quantity, costPerKit: positive(row.cost) * quantity }
    kits.set(kit, [...(kits.get(kit) ?? []), part])
  }
  return kits
}

/** How many of each kit among these products its parts are enough for. 0.6 l make three of 0.2 l: hence the rounding. */
export const kitStocks = (db: Db, productIds: readonly number[]): Map<number, number> =>
  new Map(
    [...partsOfKits(db, productIds)].map(([kit, parts]) => [
      kit,
      Math.min(...parts.map(({ stock, quantity }) => Math.trunc(Number((stock / quantity).toFixed(6))))),
    ]),
  )

/** The components of every kit among these products, in one query. */
export function kitsAmong(db: Db, productIds: readonly number[], which?: Parts): Map<number, KitComponent[]> {
  const kits = partsOfKits(db, productIds, which)
  for (const [kit, parts] of kits)
    assertSizesAreClear(
      parts.map(part => part.component_product_id),
      `O kit ${productById(kit)?.name ?? ''}`,
    )
  return kits
}

/** The products that a kit is put together from; none for an ordinary product. */
export const kitComponents = (db: Db, productId: number): KitComponent[] =>
  kitsAmong(db, [productId]).get(productId) ?? []

type Sold = {
  productId: number
  /** As the sale was agreed on; else those that the kit has now. */
  components?: readonly KitComponent[]
  saleItemId: number
  quantity?: number
  stamp?: string
  allowNegative?: boolean
}
export type ConsumedKit = { components: (KitComponent & { consumedQuantity: number })[]; costPerKit: number }

const amount = (value: number) => value.toLocaleString('pt-BR', { maximumFractionDigits: 3 })

/** Takes a sold kit's components from stock and notes them on the sold line, so that a cancellation gives them back. */
export function consumeKitComponents(
  db: Db,
  {
    productId,
    components: parts = kitComponents(db, productId),
    saleItemId,
    quantity = 1,
    stamp = now(),
    allowNegative = true,
  }: Sold,
): ConsumedKit | null {
  const kits = Math.max(0.000001, numberOf(quantity) || 1)
  const components = parts.map(part => ({ ...part, consumedQuantity: part.quantity * kits }))
  if (!components.length) return null
  const short = !allowNegative && components.find(part => part.consumedQuantity > part.stock + 0.00000001)
  if (short)
    throw new Failure(
      'SALE_STOCK_BLOCKED',
      `${short.product_name} está sem estoque suficiente para montar este kit. Necessário: ${amount(short.consumedQuantity)}; disponível: ${amount(positive(short.stock))}.`,
    )
  db.transaction(() => {
    for (const part of components) {
      moveStock(part.component_product_id, -part.consumedQuantity, { stamp })
      insertRow(db, saleItemRecipeUsage, {
        sale_item_id: saleItemId,
        combo_product_id: productId,
        component_product_id: part.component_product_id,
        component_name: part.product_name,
        quantity_base: part.consumedQuantity,
        base_unit: part.unit || 'UN',
        package_quantity_base: 1,
        package_cost: positive(part.cost),
        cost_amount: part.consumedQuantity * positive(part.cost),
        created_at: stamp,
      })
    }
  })()
  return { components, costPerKit: components.reduce((sum, part) => sum + part.costPerKit, 0) }
}
