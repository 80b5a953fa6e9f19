import { businessModuleOf } from '../../common/company/business-module'
import { type Fields, textOf } from '../../common/fields'
import { recordOf } from '../../common/json'
import { statement } from '../database/statements'
import { now } from '../frame/clock'
import { bumpDataRevision } from '../frame/data-revision'
import { getSetting, setSetting } from '../frame/settings'
import { state } from '../frame/state'

/** Notes what kind of business the company runs, and takes away the products that old versions began with. */
export function ensureDemoCatalogForSubscription(account: Fields) {
  const before = getSetting('active_business_model')
  const told = businessModelOf(account)
  const profile = told || (before === 'delivery' ? 'delivery' : 'retail')
  const segment = getSetting('business_segment')
  // Who says nothing, or what nobody here knows yet, changes nothing.
  if (told) setSetting('active_business_model', profile)
  // The shop may have chosen a closer one in its settings, which a mere refresh of the account must not undo.
  const untouched = segment === ''
  const changed = before !== '' && (before === 'delivery') !== (profile === 'delivery')
  if (untouched || changed) setSetting('business_segment', profile === 'delivery' ? 'restaurant' : 'retail')
  // Once: whoever later gives a product such a code is the shop itself, perhaps before its first sale.
  const removedDemo = getSetting('automatic_demo_catalog') === 'disabled' ? 0 : removeDemoCatalog()
  setSetting('automatic_demo_catalog', 'disabled')
  return {
    ok: true as const,
    changed: false as const,
    inserted: 0,
    removedDemo,
    profile,
    emptyByDefault: true as const,
  }
}

function businessModelOf(account: Fields): 'delivery' | 'retail' | '' {
  const module = businessModuleOf(account)
  if (module) return module === 'delivery' ? 'delivery' : 'retail'
  const branding = recordOf(account.branding)
  const described = [
    account.businessModel,
    account.business_model,
    account.businessVertical,
    account.business_vertical,
    account.vertical,
    branding.businessSegment,
    branding.businessModel,
  ].map(textOf)
  return /delivery|restaurant|pizz[ae]|motoboy|card[aá]pio|gar[cç]om/i.test(described.join(' ')) ? 'delivery' : ''
}

const demoProduct = `COALESCE(deleted_at, '') = '' AND (
  sku GLOB 'DLV[0-9][0-9][0-9]' OR sku GLOB 'LOJ[0-9][0-9][0-9]' OR image_path GLOB 'demo-products/*'
  OR (name IN ('Café Tradicional 500g', 'Açúcar Refinado 1kg', 'Refrigerante Cola 2L', 'Sabonete Neutro 90g')
    AND barcode IN ('7891000000014', '7891000000021', '7891000000038', '7891000000045')))`

/** Only while nothing was ever sold: from then on they may be the shop's own. */
function removeDemoCatalog(): number {
  const { db } = state
  const found = statement<{ count: number }>(db, `SELECT count(*) AS count FROM products WHERE ${demoProduct}`).get()!
  if (statement(db, 'SELECT 1 FROM sales LIMIT 1').get()) return found.count
  const stamp = now()
  const changes = db
    .transaction(() => {
      const products = statement(
        db,
        `UPDATE products SET active = 0, storefront_published = 0, barcode = NULL, sku = '', deleted_at = @stamp,
           updated_at = @stamp WHERE ${demoProduct}`,
      ).run({ stamp })
      const categories = statement(
        db,
        `UPDATE categories SET active = 0, storefront_visible = 0, deleted_at = @stamp, updated_at = @stamp
         WHERE COALESCE(deleted_at, '') = '' AND description GLOB 'Categoria demonstrativa *'
           AND NOT EXISTS (SELECT 1 FROM products p WHERE COALESCE(p.deleted_at, '') = ''
             AND lower(trim(COALESCE(p.category, ''))) = lower(trim(categories.name)))`,
      ).run({ stamp })
      return products.changes + categories.changes
    })
    .immediate()
  if (changes) bumpDataRevision('demo-catalog-removed-v1010')
  return found.count
}
