/*
 * Lets devices fetch the product catalog page by page and lets the Host replace it. Staging notes
 * on the company which Host device is sending and how far it had pulled, pushes hand over the
 * products, and finalizing switches off what the Host didn't name and clears that note.
 */
import { type CompanyAsk, type CompanyRoutes, number, records, text } from '../ask'
import { counts, isActive, takeProducts } from '../catalog'
import { findDevice, hostOnly } from '../devices'
import { changedSince } from '../in-order'
import type { CatalogRow } from '../state'

export const catalogRoutes: CompanyRoutes = {
  'GET /api/sync/catalog/pull': pull,
  'POST /api/sync/catalog/push': push,
  'POST /api/sync/catalog/host-stage': ask => {
    const { id: deviceId, pulled = 0 } = hostOnly(ask)
    ask.company.replica = { deviceId, pulled }
    return { ok: true, currentRevision: ask.company.catalogRevision }
  },
  'POST /api/sync/catalog/host-finalize': finalize,
}

/**
 * A change of stock alone must send the row again: with revision 12 and stockRevision 40, it goes
 * to whoever asks since 30.
 */
const changedAt = (row: CatalogRow) => Math.max(row.revision, row.stockRevision)

function pull(ask: CompanyAsk) {
  const { company, query } = ask
  if (query.get('metadataOnly') === '1') return { ok: true, rows: [], hasMore: false, nextSince: 0, ...counts(company) }
  const since = number(query.get('since'))
  // 0 or no limit means 500; 5000 is cut to 1000 and -3 raised to 1.
  const limit = Math.min(1000, Math.max(1, number(query.get('limit')) || 500))
  const latest = company.catalogRevision
  const { page: rows, hasMore } = changedSince(company.catalog, { latest, changedAt, since, limit })
  const device = findDevice(ask)
  // Noted on the last page only, since before that the device still lacks rows.
  if (device && !hasMore) device.pulled = latest
  const last = rows.at(-1)
  return { ok: true, rows, hasMore, nextSince: last ? changedAt(last) : since, ...counts(company) }
}

function push(ask: CompanyAsk) {
  const { company, body } = ask
  const sender = { device: hostOnly(ask), authoritative: body.authoritative === true }
  const { accepted, conflicts } = takeProducts(company, records(body.products), ask, sender)
  return {
    ok: true,
    accepted,
    unchanged: [],
    conflicts,
    acceptedCount: accepted.length,
    conflictCount: conflicts.length,
    ...counts(company),
  }
}

/**
 * What the Host does not name as active is switched off, not deleted: it sent its active products alone, and would take
 * a deletion back over the inactive ones that it still has.
 */
function finalize(ask: CompanyAsk) {
  hostOnly(ask)
  const { company, body } = ask
  const named = new Set((Array.isArray(body.activeKeys) ? body.activeKeys : []).map(key => text(key).toLowerCase()))
  for (const row of company.catalog.values()) {
    if (!isActive(row) || named.has(row.catalogKey)) continue
    row.product = { ...row.product, active: 0 }
    // Each row takes a revision of its own, so later pulls include the switch-off: from 70, two
    // rows get 71 and 72.
    row.revision = ++company.catalogRevision
  }
  company.replica = null
  return { ok: true, ...counts(company) }
}
