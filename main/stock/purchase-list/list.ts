import { numberOf, textOf } from '../../../common/fields'
import type { ProductRow } from '../../catalog/product-rows'
import { statement } from '../../database/statements'
import { now } from '../../frame/clock'
import { state } from '../../frame/state'
import { productAllowsFractionalStock, smartPurchaseRecommendation } from '../alerts/recommendation'
import { globalLowStockThreshold } from '../alerts/threshold'
import { followStock, listed, type PurchaseListItem } from './automatic'
import { exact, sizesOf, unitOf } from './goods'
import type { PurchaseListData, PurchaseListGroup, PurchaseListRow, PurchaseSize } from './types'

const columns = [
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

/** What the shop has to buy, as the stock is now. */
export function purchaseListData(): PurchaseListData {
  followStock()
  const rows = listedRows("TRUE ORDER BY COALESCE(suppliers.name, ''), products.name, item.id")
  const groups = new Map<number | null, PurchaseListGroup>()
  const totalsByUnit: Record<string, number> = {}
  for (const row of rows) {
    totalsByUnit[row.unit] = exact((totalsByUnit[row.unit] ?? 0) + row.pending_quantity)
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
  const count = (counts: (row: PurchaseListRow) => boolean) => rows.filter(counts).length
  const sum = (figure: (row: PurchaseListRow) => number) => exact(rows.reduce((total, row) => total + figure(row), 0))
  const recommendedItems = count(({ source }) => textOf(source).startsWith('automatic'))
  return {
    rows,
    groups: [...groups.values()],
    totalItems: rows.length,
    recommendedItems,
    manualItems: rows.length - recommendedItems,
    outOfStockItems: count(({ stock }) => stock <= 0),
    withoutSupplierItems: count(({ supplier_id }) => !supplier_id),
    totalUnits: sum(({ pending_quantity }) => pending_quantity),
    totalsByUnit,
    estimatedCost: sum(({ estimated_cost }) => estimated_cost),
    generatedAt: now(),
  }
}

/** Items of the list as it was last brought in line with the stock. The condition is a text of this program. */
export function listedRows(condition: string, ...values: unknown[]): PurchaseListRow[] {
  const stored = statement<Stored>(
    state.db,
    `SELECT item.*, ${columns.map(column => `products.${column}`).join(', ')}, products.name AS product_name,
       products.unit, products.stock, suppliers.id AS buys_from, suppliers.name AS supplier_name, COALESCE(NULLIF(suppliers.whatsapp, ''), suppliers.phone) AS supplier_phone
     FROM purchase_list_items item CROSS JOIN products ON products.id = item.product_id
       LEFT JOIN suppliers ON suppliers.id = COALESCE(item.supplier_id, products.supplier_id)
     WHERE item.${listed} AND ${condition}`,
  ).all(...values)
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
  const size = item.variant_id ? variants.find(({ id }) => id === item.variant_id) : undefined
  const unit = unitOf(item)
  const stock = numberOf((size ?? item).stock)
  const { min_stock } = size ?? item
  const counted = { unit, stock, min_stock, fraction_sale_enabled: item.fraction_sale_enabled }
  const advice = smartPurchaseRecommendation({ ...counted, max_stock: size ? 0 : item.max_stock }, threshold)
  const pending_quantity = pendingOf(item)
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
