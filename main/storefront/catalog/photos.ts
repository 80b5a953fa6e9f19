import { setImmediate as nextTurn, setTimeout as wait } from 'node:timers/promises'
import { statement } from '../../database/statements'
import { createCompanyGate } from '../../frame/company-gate'
import { messageOf } from '../../frame/failure'
import { interactionPerformance } from '../../frame/performance'
import { appendRuntimeLog } from '../../frame/runtime-log'
import { state } from '../../frame/state'
import {
  assertTenantRequestContext,
  type TenantRequestContext,
  tenantContextChanged,
  tenantRequestContext,
} from '../../frame/tenant-context'
import { photosSignature, picturesOf } from './pictures'
import { Delivery } from './send'
import { type Goods, goodsOf, notePhotos } from './told'

/*
 * Photos are megabytes, and making one ready takes longer than telling of a hundred products. They follow behind the goods
 * by themselves, one after the other; which ones are due is on the disk.
 */

type Pictured = { id: number; image_path: string; storefront_gallery_json: string; photos: string; photos_due: number }

const pictured = `SELECT p.id, p.image_path, p.storefront_gallery_json, COALESCE(told.photos, '') AS photos,
  COALESCE(told.photos_due, 0) AS photos_due FROM`

/** These products have got other photos, or may have. One that never had any owes the store none. */
export const photosChanged = (ids: readonly number[]): void =>
  void statement(
    state.db,
    `INSERT INTO storefront_told_products (product_id, photos_due)
     SELECT id, 1 FROM products AS p WHERE id IN (SELECT value FROM json_each(?))
       AND (COALESCE(image_path, '') <> '' OR COALESCE(storefront_gallery_json, '') NOT IN ('', '[]')
         OR EXISTS (SELECT 1 FROM storefront_told_products WHERE product_id = p.id AND photos <> ''))
     ON CONFLICT (product_id) DO UPDATE SET photos_due = photos_due + 1`,
  ).run(JSON.stringify(ids))

/** Looks for photos that the store hasn't got. */
export async function findNewPhotos(company: TenantRequestContext): Promise<void> {
  for (let after = 0; ; ) {
    const products = statement<Pictured>(
      state.db,
      `${pictured} products AS p LEFT JOIN storefront_told_products AS told ON told.product_id = p.id
       WHERE p.id > ? AND COALESCE(p.deleted_at, '') = ''
         AND (COALESCE(p.image_path, '') <> '' OR COALESCE(p.storefront_gallery_json, '') NOT IN ('', '[]'))
       ORDER BY p.id LIMIT 100`,
    ).all(after)
    if (!products.length) return
    after = products.at(-1)!.id
    const signatures = await Promise.all(products.map(photosSignature))
    assertTenantRequestContext(company)
    const changed = products.filter(({ photos, photos_due }, at) => !photos_due && photos !== signatures[at])
    if (changed.length) photosChanged(changed.map(({ id }) => id))
  }
}

const oneAtATime = createCompanyGate()

/** Sends the photos that are due, where nobody is served meanwhile. What can't go now goes with the next ones. */
export function sendPhotos(): void {
  const company = tenantRequestContext()
  oneAtATime(() => send(company)).catch(error => {
    if (!tenantContextChanged(company)) appendRuntimeLog(`Fotos da loja online pendentes: ${messageOf(error)}`)
  })
}

const mostText = 3_000_000
const mostGoods = 50

async function send(company: TenantRequestContext): Promise<void> {
  const delivery = new Delivery(company)
  let [goods, length, after]: [Goods[], number, number] = [[], 0, 0]
  for (;;) {
    // Most photos are known already: whoever looks through thousands of them lets others in between.
    await nextTurn()
    assertTenantRequestContext(company)
    // From the few that are due to their products: the other way round all the goods would be read.
    const product = statement<Pictured>(
      state.db,
      `${pictured} storefront_told_products AS told CROSS JOIN products AS p ON p.id = told.product_id
       WHERE told.photos_due > 0 AND told.product_id > ? ORDER BY told.product_id LIMIT 1`,
    ).get(after)
    if (goods.length && (!product || length > mostText || goods.length === mostGoods)) {
      await delivery.tell(goods)
      ;[goods, length] = [[], 0]
    }
    if (!product) return delivery.end()
    after = product.id
    const ready = await withPhotos(product, company)
    if (!ready) continue
    goods.push(ready.goods)
    length += ready.length
  }
}

/** The product with its photos; nothing where the store has them. */
async function withPhotos({ id, photos, photos_due: due, ...product }: Pictured, company: TenantRequestContext) {
  const signature = await photosSignature(product)
  assertTenantRequestContext(company)
  if (signature === photos) return void notePhotos(id, { signature, due })
  while (interactionPerformance.busy()) {
    await wait(1000, undefined, { ref: false })
    assertTenantRequestContext(company)
  }
  const pictures = await picturesOf(product)
  assertTenantRequestContext(company)
  const [goods] = goodsOf([id], pictures)
  const length = [...pictures.values()].reduce((sum, text) => sum + text.length, 0)
  return goods && { goods: { ...goods, photos: { signature, due } }, length }
}
