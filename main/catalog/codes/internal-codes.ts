import { businessModuleOf } from '../../../common/company/business-module'
import type { Fields } from '../../../common/fields'
import { isSet, textOf } from '../../../common/fields'
import { statement } from '../../database/statements'
import { now } from '../../frame/clock'
import { getSetting } from '../../frame/settings'
import { state } from '../../frame/state'
import { cachedAccountRecord } from '../../login/account/record'
import { codeIdentity, ownersOf } from './identity'

type Digits = 3 | 4

/** Hands out the lowest free short codes. One that was handed out never comes again, used or not. */
function internalCodes(rows: readonly Fields[] = [], digits: Digits = 3): () => string {
  const { db } = state
  db.exec('CREATE TABLE IF NOT EXISTS product_code_reservations424 (code TEXT PRIMARY KEY, created_at TEXT NOT NULL)')
  const reserved = statement<{ code: string }>(db, 'SELECT code FROM product_code_reservations424').all()
  const taken = new Set(
    [...reserved.map(row => row.code), ...rows.flatMap(row => [row.sku, row.barcode])].map(codeIdentity),
  )
  const end = 10 ** digits
  let next = end / 10
  return () => {
    while (next < end && (taken.has(String(next)) || ownersOf(String(next)).length)) next++
    if (next >= end)
      throw new Error(
        digits === 3
          ? 'Os códigos de 3 números acabaram. Escolha 4 números para gerar o próximo código.'
          : 'Os códigos de 4 números acabaram. Informe um código interno próprio.',
      )
    const code = String(next++)
    statement(db, 'INSERT INTO product_code_reservations424 (code, created_at) VALUES (?, ?)').run(code, now())
    return code
  }
}

const chosenDigits = (): Digits => (getSetting('fashion_internal_code_digits') === '4' ? 4 : 3)

/** A fashion shop labels every size and colour, so each gets a short code of its own when it has none. */
export function fillFashionCodes(product: Record<string, unknown>, variants: readonly Record<string, unknown>[]): void {
  if (getSetting('fashion_internal_codes_enabled') !== '1') return
  if (businessModuleOf(cachedAccountRecord()) !== 'fashion') return
  const next = internalCodes([product, ...variants], chosenDigits())
  for (const row of [product, ...variants.filter(variant => isSet(variant.active))])
    if (!textOf(row.sku)) row.sku = next()
}

type CodeRequest = { pattern?: string; currentCode?: unknown; barcode?: unknown }

/** A short code for the product's form. It is the form's to store it. */
export function generateInternalCode({ pattern, currentCode, barcode }: CodeRequest = {}) {
  const digits = pattern === 'padded4' ? 4 : pattern === 'simple' ? 3 : chosenDigits()
  return {
    ok: true as const,
    code: internalCodes([{ sku: currentCode, barcode }], digits)(),
    pattern: digits === 4 ? ('short4' as const) : ('short3' as const),
    reserved: true as const,
    neverReuse: true as const,
    source: 'host_local_sequence' as const,
  }
}
