/*
 * Keeps one snapshot of a company's master data, its revision and the deltas that led up to it. A
 * full upload replaces the snapshot and empties the list of deltas; a delta is merged into the
 * snapshot and also kept for readers. A reader gets the whole state or, if it names a revision,
 * the changes after it. When the kept deltas do not reach back that far, it gets the snapshot
 * instead.
 */
import { createHash } from 'node:crypto'
import { type CompanyAsk, type CompanyRoutes, number, Refusal, record, records, text } from '../ask'
import { deviceOf, deviceRole, hostOnly } from '../devices'
import type { Company, Json } from '../state'

/** Customers, operators, settings and the like: the Host uploads them, the terminals follow it revision by revision. */
export const masterRoutes: CompanyRoutes = {
  'GET /api/sync/master': ask => {
    const { company, query } = ask
    const answer = { ok: true, tenantId: company.tenantId, deviceRole: deviceRole(company, deviceOf(ask)) }
    if (!query.has('since')) return { ...answer, master: masterState(company) }
    return { ...answer, changes: changesSince(company, number(query.get('since'))) }
  },
  'POST /api/sync/master': keepMaster,
  'GET /api/sync/master/operators': ask => {
    const { company } = ask
    const { ready, revision, operatorHash } = masterState(company)
    return {
      ok: true,
      tenantId: company.tenantId,
      deviceRole: deviceRole(company, deviceOf(ask)),
      operatorState: { ready, revision, operatorHash, operators: records(company.master.snapshot?.operators) },
    }
  },
}

/** A large company's data take a while to read, so whoever names the revision that it has gets them only when there is a newer one. */
export function masterState({ master }: Company, known?: string | null) {
  const { revision, hostDeviceId, snapshot } = master
  // A missing or empty revision never counts as having it, so such a caller gets the snapshot.
  const hasIt = Boolean(known) && number(known) === revision
  // The hash is taken over JSON text, so another order of operators or of their fields changes it
  // too. Missing operators hash like an empty list.
  return {
    ready: snapshot !== null,
    revision,
    syncContract: text(snapshot?.syncContract),
    hostDeviceId,
    operatorHash: createHash('sha256')
      .update(JSON.stringify(snapshot?.operators ?? []))
      .digest('hex'),
    productCount: number(snapshot?.productCount),
    ...(!hasIt && { snapshot }),
  }
}

const changesPerPage = 50

function changesSince(company: Company, since: number) {
  const { revision, changes, snapshot } = company.master
  const productCount = number(snapshot?.productCount)
  // The oldest delta still kept. With deltas 8 to 12, a reader at 7 gets all five, while one at 6
  // or at 13 gets the snapshot. With none kept, only the current revision passes, and its list of
  // changes is empty.
  const first = changes[0]?.revision ?? revision + 1
  // Whoever missed the last full upload, or knows a revision that was never given, begins anew.
  if (since < first - 1 || since > revision) return { full: true, master: masterState(company), productCount }
  // With 120 later deltas a reader gets 50 and hasMore, and goes on by asking again from the last
  // revision it received.
  const later = changes.filter(change => change.revision > since)
  return {
    full: false,
    changes: later
      .slice(0, changesPerPage)
      .map(change => ({ revision: change.revision, payload: { mode: 'delta', delta: change.delta } })),
    hasMore: later.length > changesPerPage,
    productCount,
  }
}

function keepMaster(ask: CompanyAsk) {
  const { company, body } = ask
  const host = hostOnly(ask)
  const { master } = company
  if (body.mode === 'full') {
    master.revision++
    master.snapshot = record(body.snapshot)
    // Older deltas do not lead to this snapshot, so every reader at an earlier revision has to
    // take it whole.
    master.changes = []
  } else if (body.mode === 'delta') {
    // Without the upload that it builds on a delta is worth nothing: "not ready" makes the Host send everything.
    if (!master.snapshot) return { ok: true, tenantId: company.tenantId, master: { ready: false, revision: 0 } }
    const delta = record(body.delta)
    master.revision++
    // The delta is merged before it is listed, so snapshot and changes both end at the same
    // revision.
    master.snapshot = merge(master.snapshot, delta)
    // At most 501 deltas stay: the last 500 and the new one.
    master.changes = [...master.changes.slice(-500), { revision: master.revision, delta }]
  } else {
    throw new Refusal(422, 'Envio do Host sem modo conhecido.')
  }
  // Reached only once an upload is stored. An unknown mode or a delta without a snapshot leaves
  // the former host in place.
  master.hostDeviceId = host.id
  const { ready, revision } = masterState(company)
  return { ok: true, tenantId: company.tenantId, deviceRole: deviceRole(company, host), master: { ready, revision } }
}

/**
 * The source id goes first, so both merging and removing match a row by it whenever it has one.
 */
const idOf = (row: Json) => text(row.sourceMasterId) || text(row.id)

/**
 * Returns a new object and leaves the old snapshot as it was. A value that is not a list replaces
 * its section; a list is merged row by row.
 */
function merge(snapshot: Json, { removed, ...delta }: Json): Json {
  const merged = { ...snapshot }
  for (const [section, value] of Object.entries(delta)) {
    if (!Array.isArray(value)) {
      merged[section] = value
      continue
    }
    const rows = new Map(records(merged[section]).map(row => [idOf(row), row]))
    // A known row is replaced whole, not field by field, and keeps its place; a new one goes to
    // the end.
    for (const row of records(value)) rows.set(idOf(row), row)
    merged[section] = [...rows.values()]
  }
  // Removal comes last, so a row that is both sent and removed in one delta is gone.
  for (const [section, ids] of Object.entries(record(removed))) {
    // Ids become strings to be comparable with what idOf gives: a 7 sent as a number removes the
    // row whose id is "7".
    const gone = new Set((Array.isArray(ids) ? ids : []).map(String))
    if (gone.size > 0) merged[section] = records(merged[section]).filter(row => !gone.has(idOf(row)))
  }
  return merged
}
