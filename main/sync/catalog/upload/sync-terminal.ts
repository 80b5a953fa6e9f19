/*
 * Brings a terminal up to date by pulling; it pushes no products. After an ordinary pull it
 * compares the cloud's count with its own and, if they differ, reads the whole catalog at most
 * once per run. Photos and supplier links follow, and the screens' data is announced as changed
 * only if rows or photos were. A difference that remains is remembered between runs in a module
 * variable.
 */
import { emitSyncedDataUpdated } from '../../../changes/data-updated'
import { requestBackgroundSync } from '../../../changes/schedule'
import { deviceRoleState } from '../../../computer/role'
import { setSetting } from '../../../frame/settings'
import { assertTenantRequestContext, tenantRequestContext } from '../../../frame/tenant-context'
import { applyHostSupplierProducts } from '../../people/master/apply'
import { sharedCatalogDeferredActiveCount } from '../download/conflicts'
import { pullSharedCatalogChanges } from '../download/pull'
import { repairSharedCatalogImages } from '../photos/repair'
import { sharedCatalogPreflight } from './preflight'
import { sharedCatalogLocalStats } from './stats'
import type { CatalogSyncResult } from './sync'

export const catalogScopes = ['products', 'stock', 'variations', 'combos']
export const photosAtOnce = 240

/** A difference that a whole reading of the catalog did not explain is not asked about again. */
let unexplained = ''
/**
 * After this, a difference that was already known leads to a full reading again.
 */
export function forgetUnexplained(): void {
  unexplained = ''
}

/** Fetches the Host's catalog. */
export async function exchangeAsTerminal(): Promise<Omit<CatalogSyncResult, 'ok'>> {
  const context = tenantRequestContext()
  const preflight = await sharedCatalogPreflight()
  const initialPull = await pullSharedCatalogChanges()
  assertTenantRequestContext(context)
  let applied = initialPull.applied

  // A pull that reports 0 falls back to the count of the preflight.
  const remote = initialPull.activeCount || preflight.remote.active
  const here = () => sharedCatalogLocalStats().cloudBoundActive + sharedCatalogDeferredActiveCount()
  // Revision, cloud count and local count together, such as 57:120:118. The same text in the next
  // run skips the full reading; a change in one of the three allows it again.
  const difference = `${initialPull.currentRevision}:${remote}:${here()}`
  if (!preflight.forceFull && remote !== here() && difference !== unexplained) {
    applied += (await pullSharedCatalogChanges({ forceFull: true })).applied
    assertTenantRequestContext(context)
    // Built anew because the full pull may have changed the local count, and the next run will
    // compare with what is here now.
    unexplained = remote === here() ? '' : `${initialPull.currentRevision}:${remote}:${here()}`
  }

  const photos = await repairSharedCatalogImages(photosAtOnce)
  assertTenantRequestContext(context)
  setSetting('background_catalog_image_repair_pending', photos.remaining > 0 ? '1' : '0')
  // Goes on at once only if this run repaired something; otherwise photos that can't be repaired
  // would start one run after another.
  if (photos.repaired > 0 && photos.remaining > 0) requestBackgroundSync('catalog-images-continue', { delayMs: 120 })
  const supplierProductLinks = await applyHostSupplierProducts()
  assertTenantRequestContext(context)
  if (applied || photos.repaired)
    emitSyncedDataUpdated({
      source: 'catalog-pull',
      applied,
      repairedImages: photos.repaired,
      scopes: catalogScopes,
    })
  return {
    pulledOnly: true,
    deviceRole: deviceRoleState().role,
    applied,
    preflight,
    initialPull,
    local: sharedCatalogLocalStats(),
    images: photos.repaired,
    supplierProductLinks,
  }
}
