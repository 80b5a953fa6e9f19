/*
 * Fills in blank barcodes of the open company's products from a backup database. Inside one write
 * transaction the tenant ids are compared, both product tables are read into memory, live products
 * without a barcode are matched by sync key or else by SKU and name, and the barcodes found are
 * written. The plan that comes back tells what was written and what was refused.
 */
import type { Db } from '../../database/connection'
import { sqliteReadSetting } from '../../database/files/sqlite-file'
import { columnsOf } from '../../database/schema/columns'

type Product = {
  id: number
  name: string
  sku: string | null
  barcode: string | null
  cloud_sync_key: string | null
  deleted_at: string | null
}

/**
 * A product whose single match has no barcode in the backup either stands in neither list.
 */
export type BarcodeRecoveryPlan = {
  tenantId: string
  changes: { id: number; name: string; barcode: string }[]
  skipped: { id: number; reason: string }[]
}

const text = (value: string | null | undefined) => (value ?? '').trim()

/** Stands before every restore: another company's backup must never get into this one's books. */
export function validateTenant(target: Db, source: Db): string {
  const tenantId = sqliteReadSetting(target, 'tenant_id')
  // Two files that both lack the setting would compare as equal, so a missing id is refused first.
  if (!tenantId || tenantId !== sqliteReadSetting(source, 'tenant_id'))
    throw new Error('Este backup não foi identificado como pertencente à empresa aberta. Nenhum dado foi alterado.')
  return tenantId
}

const productsOf = (db: Db) =>
  db.prepare<[], Product>('SELECT id, name, sku, barcode, cloud_sync_key, deleted_at FROM products').all()

const sameName = (one: string, other: string) => comparable(one) === comparable(other)
const comparable = (name: string) => name.normalize('NFKC').trim().replace(/\s+/g, ' ').toLocaleLowerCase('pt-BR')

/**
 * Blank keys stay out, so a lookup of '' finds nothing. Rows that share a key are kept together,
 * which lets the caller see that a match is doubtful.
 */
function indexBy(rows: readonly Product[], field: 'cloud_sync_key' | 'sku'): Map<string, Product[]> {
  const index = new Map<string, Product[]>()
  for (const row of rows) {
    const key = text(row[field])
    if (key) index.set(key, [...(index.get(key) ?? []), row])
  }
  return index
}

/** Which products without a barcode had one in the backup. A doubtful match gets none. */
function barcodeRecoveryPlan(target: Db, source: Db): BarcodeRecoveryPlan {
  const plan: BarcodeRecoveryPlan = { tenantId: validateTenant(target, source), changes: [], skipped: [] }
  const products = productsOf(target)
  const backup = productsOf(source)
  // Deleted products count here too, so a barcode still on one of them is not given to another
  // product.
  const inUse = new Set(products.map(({ barcode }) => text(barcode)).filter(Boolean))
  const byKey = indexBy(backup, 'cloud_sync_key')
  const bySku = indexBy(backup, 'sku')

  for (const product of products) {
    if (text(product.barcode) || text(product.deleted_at)) continue
    const sameKey = byKey.get(text(product.cloud_sync_key)) ?? []
    // SKU and name are tried only when the sync key finds no row. 'Café  Preto ' and 'café preto'
    // pass as the same name.
    const candidates = sameKey.length
      ? sameKey
      : (bySku.get(text(product.sku)) ?? []).filter(({ name }) => sameName(name, product.name))
    const barcode = text(candidates[0]?.barcode)
    if (candidates.length !== 1)
      plan.skipped.push({ id: product.id, reason: 'Produto sem correspondência única no backup' })
    else if (inUse.has(barcode)) plan.skipped.push({ id: product.id, reason: 'Código já utilizado por outro cadastro' })
    else if (barcode) {
      // If two products match the same backup row, the first takes the barcode and the second is
      // skipped.
      inUse.add(barcode)
      plan.changes.push({ id: product.id, name: product.name, barcode })
    }
  }
  return plan
}

/** Gives the barcodes back, all or none. */
export function applyBarcodeRecovery(target: Db, source: Db): BarcodeRecoveryPlan {
  const columns = columnsOf(target, 'products')
  const resend = ['cloud_payload_hash', 'cloud_synced_at'].filter(column => columns.has(column))
  const update = target.prepare(
    `UPDATE products SET ${['barcode = ?', ...resend.map(column => `${column} = ''`)].join(', ')}
     WHERE id = ? AND TRIM(COALESCE(barcode, '')) = ''`,
  )
  // The write lock is taken before the plan is read, so no other connection can change a product
  // between plan and update. A throw rolls back every barcode.
  return target
    .transaction(() => {
      const plan = barcodeRecoveryPlan(target, source)
      for (const { id, barcode } of plan.changes)
        if (update.run(barcode, id).changes !== 1)
          throw new Error('O cadastro mudou durante a recuperação; nenhuma alteração foi aplicada.')
      return plan
    })
    .immediate()
}
