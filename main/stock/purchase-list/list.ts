/*
 * Reads the purchase list and works out what the screens, messages and printouts show of it. The
 * full list first follows the stock, then reads rows, groups them by supplier and adds the overall
 * figures; the other readers take the table as it was last brought in line. Rows are joined in SQL
 * and completed in rowOf, while the figures are counted in SQL alone, so the rule for what is
 * pending exists in both places and must stay the same.
 */
import { numberOf } from '../../../common/fields'
import type { ProductRow } from '../../catalog/product-rows'
import { statement } from '../../database/statements'
import { now } from '../../frame/clock'
import { state } from '../../frame/state'
import { productAllowsFractionalStock, smartPurchaseRecommendation } from '../alerts/recommendation'
import { globalLowStockThreshold } from '../alerts/threshold'
import { followStock, listed, type PurchaseListItem } from './automatic'
import { exact, sizesOf, unitOf } from './goods'
import type { PurchaseFigures, PurchaseListData, PurchaseListGroup, PurchaseListRow, PurchaseSize } from './types'

/**
 * The query and the type Stored are both built from these names, so a column added here reaches
 * both.
 */
const columns = [
  'cloud_sync_key',
  'barcode',
  'sku',
  'min_stock',
  'max_stock',
  'cost',
  'price',
  'product_type',
  'lot_control',
  'expiry_tracking',
  'fraction_sale_enabled',
] as const

type Stored = PurchaseListItem &
  Pick<ProductRow, (typeof columns)[number] | 'unit' | 'stock'> &
  Pick<PurchaseListRow, 'product_name' | 'supplier_name' | 'supplier_phone' | 'buys_from'>

/** By supplier, and there by name. */
const inOrder = "pdv_fold(COALESCE(suppliers.name, '')), products.natural_sort_key, item.id"

/** What the shop has to buy, as the stock is now. */
export function purchaseListData(): PurchaseListData {
  // Must come before the rows are read, or a product that has just run low would be missing.
  followStock()
  const rows = listedRows(`TRUE ORDER BY ${inOrder}`)
  // A Map keeps the order of insertion, so the groups follow the sorted rows. Items without a
  // supplier sort under an empty name and come first.
  const groups = new Map<number | null, PurchaseListGroup>()
  const totalsByUnit: Record<string, number> = {}
  for (const row of rows) {
    // Units are never added to one another. Rounding at each step keeps sums such as 0.1 + 0.2 at
    // 0.3.
    totalsByUnit[row.unit] = exact((totalsByUnit[row.unit] ?? 0) + row.pending_quantity)
    // The item's own supplier, or else the one of its product.
    const { buys_from } = row
    const group = groups.get(buys_from) ?? {
      supplier_id: buys_from,
      supplier_name: row.supplier_name ?? 'Sem fornecedor definido',
      supplier_phone: row.supplier_phone ?? '',
      items: [],
      estimated_cost: 0,
    }
    groups.set(buys_from, group)
    group.items.push(row)
    group.estimated_cost = exact(group.estimated_cost + row.estimated_cost)
  }
  const { supplierCount: _, ...figures } = purchaseFigures()
  return { rows, groups: [...groups.values()], totalsByUnit, ...figures }
}

/** The first of the list, as it was last brought in line with the stock. */
export const firstToBuy = (most: number): PurchaseListRow[] => listedRows(`TRUE ORDER BY ${inOrder} LIMIT ${most}`)

/** What the list comes to, as it was last brought in line with the stock: there may be thousands of items. */
export function purchaseFigures(): PurchaseFigures {
  // The same rule as pendingOf: 5 planned and 3 received give 2, and more received than planned
  // gives 0.
  const pending = 'MAX(0, ROUND(item.requested_quantity - item.received_quantity, 6))'
  // The pattern also counts "automatic_custom" as recommended. Stock is that of the size if it is
  // still bought for itself, otherwise that of the product. TOTAL gives 0 for an empty list where
  // SUM would give NULL.
  const figures = statement<Omit<PurchaseFigures, 'manualItems' | 'generatedAt'>>(
    state.db,
    `SELECT COUNT(*) AS totalItems, COUNT(*) FILTER (WHERE item.source LIKE 'automatic%') AS recommendedItems,
       COUNT(*) FILTER (WHERE COALESCE(size.stock, products.stock) <= 0) AS outOfStockItems,
       COUNT(*) FILTER (WHERE COALESCE(item.supplier_id, 0) = 0) AS withoutSupplierItems,
       COUNT(DISTINCT suppliers.id) AS supplierCount, ROUND(TOTAL(${pending}), 6) AS totalUnits,
       ROUND(TOTAL(${pending} * item.unit_cost), 6) AS estimatedCost
     FROM purchase_list_items item CROSS JOIN products ON products.id = item.product_id
       LEFT JOIN product_variants size ON size.id = item.variant_id AND size.product_id = products.id AND size.active = 1
         AND products.fraction_sale_enabled <> 1
       LEFT JOIN suppliers ON suppliers.id = COALESCE(item.supplier_id, products.supplier_id)
     WHERE item.${listed}`,
  ).get()!
  // Whatever is not recommended counts as manual, items with the source "remote" included.
  return { ...figures, manualItems: figures.totalItems - figures.recommendedItems, generatedAt: now() }
}

/** Items of the list as it was last brought in line with the stock. The condition is a text of this program. */
export function listedRows(condition: string, ...values: unknown[]): PurchaseListRow[] {
  // The condition becomes part of the SQL text, so whatever varies belongs in the bound values.
  // The left join keeps items that have no supplier at all.
  const stored = statement<Stored>(
    state.db,
    `SELECT item.*, ${columns.map(column => `products.${column}`).join(', ')}, products.name AS product_name,
       products.unit, products.stock, suppliers.id AS buys_from, suppliers.name AS supplier_name, COALESCE(NULLIF(suppliers.whatsapp, ''), suppliers.phone) AS supplier_phone
     FROM purchase_list_items item CROSS JOIN products ON products.id = item.product_id
       LEFT JOIN suppliers ON suppliers.id = COALESCE(item.supplier_id, products.supplier_id)
     WHERE item.${listed} AND ${condition}`,
  ).all(...values)
  // One query fetches the sizes of all products at once, instead of one for each row.
  const sizes = sizesOf([...new Set(stored.map(({ product_id }) => product_id))])
  const threshold = globalLowStockThreshold()
  return stored.map(item => rowOf(item, sizes.get(item.product_id) ?? [], threshold))
}

export const pendingOf = ({
  requested_quantity,
  received_quantity,
}: Pick<PurchaseListItem, 'requested_quantity' | 'received_quantity'>): number =>
  Math.max(0, exact(requested_quantity - received_quantity))

function rowOf(item: Stored, variants: PurchaseSize[], threshold: number): PurchaseListRow {
  // A size that is no longer active, or whose product now shares one stock, is not found; the row
  // then shows the product's figures.
  const size = item.variant_id ? variants.find(({ id }) => id === item.variant_id) : undefined
  const unit = unitOf(item)
  const stock = numberOf((size ?? item).stock)
  const { min_stock } = size ?? item
  const counted = { unit, stock, min_stock, fraction_sale_enabled: item.fraction_sale_enabled }
  // The product's maximum is meant for its whole stock, so a size is passed 0 instead.
  const advice = smartPurchaseRecommendation({ ...counted, max_stock: size ? 0 : item.max_stock }, threshold)
  const pending_quantity = pendingOf(item)
  // These fields are spread last and win over the stored ones: id becomes the product's, and the
  // item's own id moves to list_id. With a stock of 4, 2 pending and a cost of 4, the new stock is
  // 6 and the estimate 8.
  const known = {
    id: item.product_id,
    list_id: item.id,
    suggested_quantity: item.requested_quantity,
    name: size ? `${item.product_name} • ${size.name}` : item.product_name,
    unit,
    stock,
    fractional: productAllowsFractionalStock(counted),
    variants,
    variant_name: size?.name ?? '',
    requires_variant: !size && variants.length > 0,
    shared_stock: item.fraction_sale_enabled === 1,
    pending_quantity,
    new_stock: exact(stock + pending_quantity),
    estimated_cost: exact(pending_quantity * item.unit_cost),
    stock_threshold: advice.stock_threshold,
    replenishment_target: advice.replenishment_target,
  }
  // Joining two records takes a quarter of the time of listing fields behind one, and there may be thousands.
  return { ...item, ...known }
}
