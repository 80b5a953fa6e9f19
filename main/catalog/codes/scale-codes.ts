/*
 * Corrects scale codes that were stored with one digit too many in front, using the sample label
 * saved in each product's profile. The opening routine calls the repair, which picks out the wrong
 * codes first and then writes them in one transaction together with a single audit entry. Products
 * that cannot be proved wrong by both their SKU and their label are left alone.
 */
import { validBarcode } from '../../../common/catalog/gtin'
import type { Db } from '../../database/connection'
import { now } from '../../frame/clock'
import { messageOf } from '../../frame/failure'
import { appendRuntimeLog } from '../../frame/runtime-log'
import type { ProductRow } from '../product-rows'
import { codeIdentity } from './identity'

export type ScaleCodeRepair = {
  productId: number
  name: string
  previousCode: string
  code: string
  previousProfile: string
}

type Candidate = Pick<ProductRow, 'id' | 'name' | 'sku' | 'scale_code' | 'scale_label_profile'>

/** Earlier versions read a scale's label from one digit too early. The label they kept tells the right code. */
export function repairShiftedScaleCodes(db: Db, stamp = now()): ScaleCodeRepair[] {
  const candidates = db
    .prepare<[], Candidate>(
      `SELECT id, name, sku, scale_code, scale_label_profile FROM products
       WHERE COALESCE(deleted_at, '') = '' AND scale_code <> '' AND scale_label_profile <> ''`,
    )
    .all()
  const repairs = candidates.flatMap(product => {
    const profile = learnedProfile(product.scale_label_profile)
    if (!profile) return []
    // A sample that begins 2112345 gives the code 12345, while the reading from one digit earlier
    // gives 112345.
    const code = profile.sample.slice(2, 7)
    const [key, current, shifted] = [code, product.scale_code, profile.sample.slice(1, 7)].map(codeIdentity)
    // All three must agree: the SKU equals the right code, the stored code differs from it, and
    // the stored code equals the early reading. After a repair the second test fails, so running
    // again changes nothing.
    const wrong = codeIdentity(product.sku) === key && current !== key && current === shifted
    return wrong ? [{ product, profile, code }] : []
  })
  if (!repairs.length) return []

  // The conditions on deleted_at and scale_code repeat those of the lookup index in schema.ts,
  // which SQLite needs in order to use that partial index.
  const taken = db
    .prepare<[string, number], number>(
      `SELECT 1 FROM products WHERE pdv_product_code_key(scale_code, 'scale_code') = ?
         AND COALESCE(deleted_at, '') = '' AND scale_code <> '' AND id <> ?`,
    )
    .pluck()
  const update = db.prepare(
    "UPDATE products SET scale_code = ?, scale_label_profile = ?, updated_at = ?, cloud_synced_at = '' WHERE id = ?",
  )
  return db.transaction(() => {
    const done: ScaleCodeRepair[] = []
    for (const { product, profile, code } of repairs) {
      // Asked after the earlier updates of this loop, so of two products due the same code only
      // the first gets it. The other keeps its old code and is tried again on the next run.
      if (taken.get(codeIdentity(code), product.id)) continue
      update.run(code, JSON.stringify({ ...profile, learnedVersion: 2 }), stamp, product.id)
      done.push({
        productId: product.id,
        name: product.name,
        previousCode: product.scale_code!,
        code,
        previousProfile: product.scale_label_profile!,
      })
    }
    if (done.length)
      db.prepare('INSERT INTO audit_logs (user_id, action, details, created_at) VALUES (NULL, ?, ?, ?)').run(
        'product.scale_identity_repair',
        JSON.stringify(done),
        stamp,
      )
    return done
  })()
}

type Profile = { sample: string; [field: string]: unknown }

/**
 * Accepts just one layout: 2 prefix, 5 product, 5 value digits and 1 check digit make the 13 of
 * the sample. With other lengths the product digits would not lie at positions 2 to 6. Text that
 * is not JSON, or is JSON null, ends in the catch as null.
 */
function learnedProfile(text: unknown): Profile | null {
  try {
    const profile = JSON.parse(String(text))
    const { prefix, prefixLength, productDigits, valueDigits, checkDigit } = profile
    const sample = String(profile.sample ?? '')
    const known =
      /^2\d{12}$/.test(sample) &&
      prefixLength === 2 &&
      productDigits === 5 &&
      valueDigits === 5 &&
      checkDigit === true &&
      String(prefix) === sample.slice(0, 2)
    // The other fields are carried along because the repair writes the whole profile back.
    return known && validBarcode(sample) ? { ...profile, sample } : null
  } catch {
    return null
  }
}

/** At every opening; the shop opens all the same when it fails. */
export function repairScaleCodesAtOpening(db: Db): void {
  try {
    const repairs = repairShiftedScaleCodes(db)
    if (!repairs.length) return
    const told = repairs.map(({ productId, previousCode, code }) => ({ productId, previousCode, code }))
    appendRuntimeLog(`PLUs corrigidos pelo perfil salvo e SKU: ${JSON.stringify(told)}`)
  } catch (error) {
    appendRuntimeLog(`Revisao dos PLUs: ${messageOf(error)}`)
  }
}
