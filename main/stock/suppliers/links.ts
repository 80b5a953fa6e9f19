import { idOf, textOf } from '../../../common/fields'
import { products } from '../../database/schema/catalog'
import { statement } from '../../database/statements'
import { updateRow } from '../../database/write-row'
import { now } from '../../frame/clock'
import { setSetting } from '../../frame/settings'
import { state } from '../../frame/state'
import { rememberSupplierEffect } from './effects'
import { usable } from './picker'
import type { SupplierRow } from './types'

/** The supplier whom somebody has just chosen, as long as one can buy from him. */
export function requireSupplier(id: unknown): SupplierRow {
  const row = statement<SupplierRow>(state.db, `SELECT * FROM suppliers WHERE id = ? AND ${usable}`).get(idOf(id))
  if (!row) throw new Error('O fornecedor selecionado não está disponível. Pesquise e escolha um fornecedor ativo.')
  return row
}

export type SupplierLink = {
  purchaseId: number
  productId: number
  supplierId: number
  /** 0 where the line names none: the supplier's price stays. */
  unitCost?: number
  supplierCode?: string | null
  /** Of a link that is new: how it came about. */
  note?: string
  stamp: string
}

/** The product now comes from this supplier, at this price. Runs inside the purchase's transaction. */
export function linkPurchaseSupplier(link: SupplierLink): boolean {
  if (!link.supplierId || !link.productId) return false
  requireSupplier(link.supplierId)
  linkSupplier(link)
  return true
}

/** The same where it is known that the supplier may be named. */
export function linkSupplier(link: SupplierLink): void {
  const { purchaseId, productId, supplierId, unitCost = 0, supplierCode, note = '', stamp } = link
  const { db } = state
  const product = statement<{ supplier_id: number | null }>(db, 'SELECT supplier_id FROM products WHERE id = ?').get(
    productId,
  )
  if (!product) throw new Error('O produto da nota não foi encontrado.')
  rememberSupplierEffect(purchaseId, productId, supplierId, product.supplier_id, stamp)
  updateRow(db, products, productId, {
    supplier_id: supplierId,
    cloud_payload_hash: '',
    cloud_synced_at: '',
    updated_at: stamp,
  })
  statement(
    db,
    `INSERT INTO supplier_products
       (supplier_id, product_id, supplier_code, unit_cost, last_purchase_at, note, created_at, updated_at)
     VALUES (@supplierId, @productId, @code, @unitCost, @stamp, @note, @stamp, @stamp)
     ON CONFLICT (supplier_id, product_id) DO UPDATE SET
       supplier_code = CASE WHEN @code <> '' THEN @code ELSE supplier_code END,
       unit_cost = CASE WHEN @unitCost > 0 THEN @unitCost ELSE unit_cost END,
       last_purchase_at = @stamp, active = 1, updated_at = @stamp`,
  ).run({ supplierId, productId, code: textOf(supplierCode), unitCost, note, stamp })
}

/**
 * Older versions stored a purchase without telling its products who had supplied them. Those that nobody has edited since
 * learn it from their latest purchase.
 */
export function repairManualSupplierLinks(): void {
  const { db } = state
  const missing = statement<Omit<SupplierLink, 'stamp'>>(
    db,
    `WITH latest AS MATERIALIZED (
       SELECT product_id, max(purchase_id) AS purchase_id, unit_cost FROM purchase_items
       WHERE purchase_id IN (SELECT id FROM purchases WHERE status = 'received') GROUP BY product_id)
     SELECT products.id AS productId, purchases.id AS purchaseId, purchases.supplier_id AS supplierId,
       latest.unit_cost AS unitCost
     FROM latest JOIN purchases ON purchases.id = latest.purchase_id JOIN products ON products.id = latest.product_id
     WHERE COALESCE(products.deleted_at, '') = '' AND COALESCE(products.supplier_id, 0) = 0
       AND products.updated_at <= purchases.updated_at AND purchases.supplier_effects_json IN ('', '{}')
       AND purchases.supplier_id IN (SELECT id FROM suppliers WHERE ${usable})
       AND products.id NOT IN (SELECT product_id FROM supplier_products)
       AND purchases.id IN (SELECT purchase_id FROM purchase_invoices WHERE status = 'manual')
     ORDER BY products.id`,
  ).all()
  const stamp = now()
  for (const link of missing) linkPurchaseSupplier({ ...link, stamp })
  setSetting('supplier_manual_link_repair505_count', String(missing.length))
}
