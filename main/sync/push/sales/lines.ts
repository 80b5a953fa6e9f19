import { type Fields, numberOf, textOf } from '../../../../common/fields'
import { itemKeyOf } from '../../../../common/selling/sale-movements'
import { registersInCopy } from '../../../computer/registers-in-copy'
import { statement } from '../../../database/statements'
import { state } from '../../../frame/state'
import { saleMovedStock } from '../../../sale/stock/take-stock'
import { unsendableCombos } from '../../catalog/recipes'
import { holdsLeftovers } from '../stock/leftovers'
import { refusedProducts } from './refused'

export type SoldLine = Fields & {
  id: number
  sale_id: number
  product_id: number | null
  quantity: number
  stock_quantity: number
  /** The product's, where the line moves stock that the shared catalog has or will have. */
  catalogKey: string
}

export type SoldGoods = { lines: SoldLine[]; parts: Fields[] }

type Row = Fields & {
  id: number
  sale_id: number
  product_id: number | null
  quantity: number
  stock_quantity: number
  cloud_sync_key: string | null
  cloud_revision: number | null
  sale_origin: string
  recipe_enabled: number | null
}

type Usage = Fields & Pick<Row, 'cloud_sync_key' | 'cloud_revision'> & { component_product_id: number }

/**
 * The lines of these sales, each with its product as the shared catalog knows it, and the parts that their combos took.
 * What a terminal holds beyond the Host's products, and a combo that nobody else can make, have no place there; a sale
 * that was entered days later may have left the stock alone.
 */
export function soldGoods(saleIds: readonly number[]): SoldGoods {
  const { db } = state
  const ids = JSON.stringify(saleIds)
  const rows = statement<Row>(
    db,
    `SELECT i.id, i.sale_id, i.product_id, i.description, i.quantity, i.stock_quantity, i.unit, i.unit_price, i.cost,
       i.total, i.variant_id, i.variant_name, i.variant_sku, i.variant_barcode, i.variant_cloud_sync_key, i.lot_summary,
       i.product_type_snapshot, i.fiscal_item_type_snapshot, s.sale_type, s.sale_origin, s.sale_channel,
       s.origin_device_fingerprint, iif(i.keyed_by_sale, s.sync_uuid, '') AS keyedBySale, p.name AS product_name, p.barcode, p.sku, p.cloud_sync_key, p.cloud_revision, p.recipe_enabled,
       p.cloud_stock_force AS counted
     FROM json_each(?) AS asked CROSS JOIN sales s ON s.id = asked.value
       CROSS JOIN sale_items i ON i.sale_id = s.id LEFT JOIN products p ON p.id = i.product_id
     ORDER BY i.sale_id, i.id`,
  ).all(ids)
  const usages = statement<Usage>(
    db,
    `SELECT u.*, p.cloud_sync_key, p.cloud_revision, p.cloud_stock_force AS counted
     FROM json_each(?) AS asked CROSS JOIN sale_items i ON i.sale_id = asked.value
       CROSS JOIN sale_item_recipe_usage u ON u.sale_item_id = i.id
       LEFT JOIN products p ON p.id = u.component_product_id
     ORDER BY i.sale_id, i.id, u.id`,
  ).all(ids)

  const leftovers = holdsLeftovers()
  const keyOf = ({ cloud_sync_key: key, cloud_revision: revision }: Pick<Row, 'cloud_sync_key' | 'cloud_revision'>) =>
    leftovers && numberOf(revision) <= 0 ? '' : (key ?? '')
  const newCombos = rows.some(row => row.recipe_enabled === 1 && numberOf(row.cloud_revision) <= 0)
  const unsendable = new Set(newCombos ? unsendableCombos().map(({ id }) => id) : [])
  const untouched = new Set(
    [...new Set(rows.filter(row => row.sale_origin === 'retroactive_admin').map(row => row.sale_id))].filter(
      id => !saleMovedStock(id),
    ),
  )
  const refused = refusedProducts()
  const others = registersInCopy()
  return {
    lines: rows.map(({ origin_device_fingerprint: register, ...row }) => ({
      ...row,
      // Told already by the register whose copy this computer got.
      ...(others.has(textOf(register)) && { itemKey: itemKeyOf(row, textOf(register)) }),
      refused: refused.has(row.product_id ?? 0),
      catalogKey: untouched.has(row.sale_id) || unsendable.has(row.product_id ?? 0) ? '' : keyOf(row),
    })),
    parts: usages.map(({ cloud_sync_key, cloud_revision, ...usage }) => ({
      ...usage,
      component_catalog_key: keyOf({ cloud_sync_key, cloud_revision }),
      component_cloud_revision: cloud_revision,
      refused: refused.has(usage.component_product_id),
    })),
  }
}
