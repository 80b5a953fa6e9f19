/*
 * Brings linked combos up to date first, then sends one record on two channels and returns it.
 */
import { refreshLinkedCombos } from '../catalog/combos'
import { now } from '../frame/clock'
import { bumpDataRevision } from '../frame/data-revision'
import { push } from '../frame/push'

export type DataUpdated = {
  [field: string]: unknown
  source?: string
  applied?: number
  scopes?: string[]
  productIds?: number[]
}

/** Tells the screens that data changed in bulk or from elsewhere, and which parts of it. */
export function emitSyncedDataUpdated(change: DataUpdated = {}) {
  const combos = refreshLinkedCombos()
  const told = { ...change }
  // Without scopes of its own, a change starts from products and stock here, so that adding combos
  // doesn't narrow it to combos alone.
  if (combos.length) {
    told.productIds = [...new Set([...(change.productIds ?? []), ...combos])]
    told.scopes = [...new Set([...(change.scopes ?? ['products', 'stock']), 'combos'])]
  }
  // The order counts: an `at` or `revision` in the change replaces the one made here, while an
  // empty scope list gives way to the default.
  const record = {
    at: now(),
    revision: bumpDataRevision(change.source ?? 'cloud-sync'),
    ...told,
    scopes: told.scopes?.length ? told.scopes : ['products', 'stock', 'variations', 'combos'],
  }
  push('catalog:updated', record)
  push('sync:data-updated', record)
  return record
}
