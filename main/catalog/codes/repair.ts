import { textOf } from '../../../common/fields'
import { deviceRoleState } from '../../computer/role'
import type { Db } from '../../database/connection'
import { statement } from '../../database/statements'
import { now } from '../../frame/clock'
import { sha256 } from '../../frame/sha256'
import { state } from '../../frame/state'
import { tableExists } from '../../frame/values'
import { productById } from '../product-rows'
import { codeIdentity, identityConflict, ownCodes, ownersOf } from './identity'

type Incoming = { kind?: 'product' | 'variant'; id?: number; key?: string }

/**
 * Makes room for a record that another computer of the company sends. An internal code may change for that, by a rule
 * that gives the same new code everywhere; a barcode or scale code is printed on goods and never does.
 */
export function makeCodesFit(
  row: Record<string, unknown>,
  { kind = 'product', id = 0, key = '' }: Incoming = {},
): boolean {
  const { db } = state
  createRepairs(db)
  const ownerKey = `${kind}:${key || id}`
  const received = textOf(row.sku)
  const hard = kind === 'variant' ? [codeIdentity(row.barcode)].filter(Boolean) : ownCodes(row)
  const effective = codeIdentity(received || (kind === 'product' && id ? id : ''))
  const incoming = new Set([...hard, ...(effective ? [effective] : [])])
  const others = (code: string) => ownersOf(code).filter(owner => owner.kind !== kind || owner.owner_id !== id)

  for (const code of incoming)
    for (const { kind: ownerKind, owner_id } of others(code))
      if (ownerKind === 'product' && (hard.includes(code) || !isSharedNumber(owner_id)))
        freeAutomaticCode(owner_id, code, incoming)

  for (const code of hard) {
    const [owner] = others(code)
    if (owner)
      throw identityConflict(
        `O código de barras/PLU ${code} de “${textOf(row.name)}” já pertence a “${productById(owner.product_id)?.name}”. Os demais produtos continuam sincronizando; confira este código em Produtos.`,
      )
  }

  const before = statement<{ new_code: string }>(
    db,
    'SELECT new_code FROM catalog_code_repairs498 WHERE owner_key = ? AND original_code = ?',
  ).get(ownerKey, received)?.new_code
  const fits = (code: string) => !others(codeIdentity(code)).length && !hard.includes(codeIdentity(code))
  let code = received
  if (before && fits(before)) code = before
  else if (others(effective).length || (kind === 'product' && !id && !received)) code = freeCode(ownerKey, hard)
  if (code === received) return false
  row.sku = code
  record(ownerKey, received, code, row.name)
  return true
}

/** The tills know the Host's product by its number, and keep it against another internal code. So does the Host. */
const isSharedNumber = (id: number): boolean =>
  (productById(id)?.cloud_revision ?? 0) > 0 && deviceRoleState().role !== 'terminal'

/** A product that is known by its number alone gives the number up for one who has it as a code. */
function freeAutomaticCode(id: number, code: string, incoming: ReadonlySet<string>): void {
  const product = productById(id)
  if (!product || textOf(product.sku) || String(id) !== code || ownCodes(product).includes(code)) return
  const ownerKey = `product:${textOf(product.cloud_sync_key) || id}`
  const replacement = freeCode(ownerKey, [...incoming])
  statement(
    state.db,
    `UPDATE products SET sku = ?, cloud_payload_hash = '', cloud_synced_at = '', updated_at = ?
     WHERE id = ? AND TRIM(COALESCE(sku, '')) = ''`,
  ).run(replacement, now(), id)
  record(ownerKey, String(id), replacement, product.name)
}

function freeCode(ownerKey: string, reserved: readonly string[]): string {
  const base = `AUTO-${sha256(ownerKey).slice(0, 12).toUpperCase()}`
  let code = base
  for (let turn = 1; reserved.includes(codeIdentity(code)) || ownersOf(codeIdentity(code)).length; turn++)
    code = `${base}-${turn}`
  return code
}

const createRepairs = (db: Db) =>
  db.exec(
    `CREATE TABLE IF NOT EXISTS catalog_code_repairs498 (
       owner_key TEXT NOT NULL, original_code TEXT NOT NULL, new_code TEXT NOT NULL, product_name TEXT NOT NULL,
       created_at TEXT NOT NULL, PRIMARY KEY (owner_key, original_code))`,
  )

const record = (ownerKey: string, original: string, code: string, name: unknown) =>
  statement(
    state.db,
    `INSERT INTO catalog_code_repairs498 VALUES (?, ?, ?, ?, ?) ON CONFLICT (owner_key, original_code)
     DO UPDATE SET new_code = excluded.new_code, product_name = excluded.product_name WHERE new_code <> excluded.new_code`,
  ).run(ownerKey, original, code, textOf(name) || 'Produto', now())

type Repair = { owner_key: string; original_code: string; new_code: string; product_name: string; created_at: string }

/** What the notification centre tells about codes that were replaced, newest first. */
export function codeRepairNotices() {
  if (!tableExists('catalog_code_repairs498')) return []
  const repairs = statement<Repair>(
    state.db,
    'SELECT * FROM catalog_code_repairs498 ORDER BY created_at DESC LIMIT 20',
  ).all()
  return repairs.map(repair => ({
    id: `catalog-code-${repair.owner_key}-${repair.original_code}`,
    category: 'admin' as const,
    type: 'warning' as const,
    title: 'Código interno ajustado na sincronização',
    message: `${repair.product_name} • ${repair.original_code || 'código automático'} → ${repair.new_code}. Cadastro preservado; sincronização continuou.`,
    route: '/produtos',
    createdAt: repair.created_at,
    read: false,
  }))
}
