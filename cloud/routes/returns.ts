/*
 * Keeps returned goods and container obligations that registers share through events. Incoming
 * events pass through takeReturnEvents, which picks an entry of effects; the effects write records
 * through keep and move stock through moveStock. Every write by keep takes the next shared
 * revision, and pageSince uses these revisions to hand registers what changed after the one they
 * name. Event uuids are remembered, so a repeated event is confirmed without being carried out
 * again.
 */
import { randomUUID } from 'node:crypto'
import { type CompanyRoutes, now, number, record, records, text } from '../ask'
import { findDevice } from '../devices'
import { moveOnce } from '../ledger/ledger'
import type { Company, Json, ReturnRecord, SharedReturns } from '../state'

/** Returned goods and containers, told by one register and fetched by the others. */
export const returnRoutes: CompanyRoutes = {
  'POST /api/returns/sync': ask => {
    const { company, body } = ask
    const answer = takeReturnEvents(company, records(body.events), findDevice(ask)?.id)
    return { ok: true, ...answer, snapshot: pageSince(company, number(body.since), number(body.limit)) }
  },
  'GET /api/returns/snapshot': ({ company, query }) => ({
    ok: true,
    ...pageSince(company, number(query.get('since')), number(query.get('limit'))),
  }),
}

export function sharedReturns(company: Company): SharedReturns {
  // Created at first use and then shared by reference: callers change this very object. The
  // refuses map holds a message by event type, and pageSize caps a page.
  company.returns ??= { revision: 0, records: new Map(), events: new Set(), refuses: {}, pageSize: 500 }
  return company.returns
}

/** Each event counts once, however often it comes. Whoever plays another register calls it with that one's events. */
export function takeReturnEvents(company: Company, events: readonly Json[], deviceId = '') {
  const shared = sharedReturns(company)
  const confirmedEventUuids: string[] = []
  const rejected: { eventUuid: string; error: string }[] = []
  for (const event of events) {
    const eventUuid = text(event.eventUuid)
    const type = text(event.type)
    // Three outcomes: undefined lets the event through, a message rejects it, and a falsy entry
    // that is not undefined leaves it in neither list. The own-property check keeps a type such as
    // 'toString' from reaching an inherited function.
    const refusal = Object.hasOwn(effects, type) ? shared.refuses[type] : `Evento desconhecido: ${type}.`
    if (refusal) rejected.push({ eventUuid, error: refusal })
    if (refusal !== undefined) continue
    // A known uuid skips the effect but is still confirmed below, so the register can stop sending
    // it.
    if (!shared.events.has(eventUuid)) effects[type]!(company, record(event.data), deviceId)
    shared.events.add(eventUuid)
    confirmedEventUuids.push(eventUuid)
  }
  return { confirmedEventUuids, rejected }
}

/**
 * Another register does what was done last, once more: "sold" gives the same customer the same containers, "settled" takes
 * the same goods back and pays for them there.
 */
export function playRegister(company: Company, what: string): void {
  const kind = what === 'sold' ? 'obligation' : 'return'
  // A Map keeps a key at its first position when it is set again, so this finds the row first
  // recorded last, not the one changed last.
  const last = [...sharedReturns(company).records.values()].findLast(row => row.kind === kind)?.fields
  if (!last) return
  const id = randomUUID()
  const there = { originRegisterCode: 'CX-OUTRO', originDeviceName: 'Outro caixa', originDeviceFingerprint: 'outro' }
  const sold = { obligationId: id, quantityReturned: 0, status: 'pending', settledAt: null, issuedAt: now() }
  // The links to the containers of the first return are cleared, so the copy does not count
  // against the same obligation twice.
  const items = records(last.items).map(item => ({ ...item, obligationId: '', returnableSyncUuid: '' }))
  const settled = { returnId: id, refundStatus: 'completed', items, returnedAt: now() }
  const type = kind === 'obligation' ? 'obligation.upsert' : 'return.record'
  takeReturnEvents(company, [
    { eventUuid: id, type, data: { ...last, ...there, ...(kind === 'return' ? settled : sold) } },
  ])
}

function pageSince(company: Company, since: number, limit: number) {
  const shared = sharedReturns(company)
  // Sorted because the Map is in order of first recording, and nextSince is the revision of the
  // last row: out of order, rows would be skipped.
  const later = [...shared.records.values()]
    .filter(({ revision }) => revision > since)
    .sort((one, other) => one.revision - other.revision)
  // Both kinds share one page. With revisions 5, 6 and 7, since 4 and limit 2, the page holds 5
  // and 6, nextSince is 6 and hasMore is true. A limit of 0 means 500, still capped by pageSize.
  const page = later.slice(0, Math.min(limit || 500, shared.pageSize))
  const of = (kind: ReturnRecord['kind']) => page.filter(row => row.kind === kind).map(row => row.fields)
  return {
    obligations: of('obligation'),
    returns: of('return'),
    events: [],
    since,
    nextSince: page.at(-1)?.revision ?? since,
    currentRevision: shared.revision,
    hasMore: later.length > page.length,
    serverTime: now(),
  }
}

/**
 * Merges changes over the known fields and stores the row under a new revision, even when changes
 * returns nothing new. An unknown id starts from an empty record, so this also creates. The
 * changes callback may call keep for another record; that one then gets the lower revision.
 */
function keep(company: Company, kind: ReturnRecord['kind'], id: unknown, changes: (known: Json) => Json): void {
  const shared = sharedReturns(company)
  const key = `${kind}:${text(id)}`
  const known = shared.records.get(key)?.fields ?? {}
  const fields = { ...known, ...changes(known), updatedAt: now() }
  shared.records.set(key, { kind, revision: ++shared.revision, fields })
}

/**
 * What each event type does. In 'obligation.upsert' the defaults yield to known fields and those
 * to the event, so a repeat that leaves out quantityReturned keeps what bringBack has counted.
 */
const effects: Record<string, (company: Company, data: Json, deviceId: string) => void> = {
  'obligation.upsert': (company, data) =>
    keep(company, 'obligation', data.obligationId, known => ({
      quantityReturned: 0,
      status: 'pending',
      ...known,
      ...data,
    })),
  'obligation.cancel': closeObligation,
  'obligation.discard': closeObligation,
  'return.record': (company, data, deviceId) => {
    keep(company, 'return', data.returnId, () => ({ ...data, status: 'active' }))
    for (const item of records(data.items)) {
      bringBack(company, item, 1)
      moveStock(company, deviceId, data, item, 'taken', number(item.stockDelta))
    }
  },
  'return.cancel': (company, data, deviceId) =>
    keep(company, 'return', data.returnId, known => {
      // A second cancellation under another event uuid must not undo containers and stock again.
      if (known.status === 'cancelled') return {}
      // Undone from the stored items, not from the event. A stockDelta of 3 goes out as -3,
      // including what a quarantine release has added to it.
      for (const item of records(known.items)) {
        bringBack(company, item, -1)
        moveStock(company, deviceId, { ...known, ...data }, item, 'cancelled', -number(item.stockDelta))
      }
      const { cancelledAt, cancelledBy: cancelledByName, reason: cancellationReason } = data
      return { status: 'cancelled', cancelledAt, cancelledByName, cancellationReason }
    }),
  'return.quarantine.resolve': (company, data, deviceId) =>
    keep(company, 'return', data.returnId, known => {
      const items = records(known.items)
      // Once resolved, an item is no longer pending, so a second resolution finds nothing and
      // moves no stock.
      const item = items.find(one => one.itemKey === data.itemKey && one.quarantineStatus === 'pending')
      if (!item) return {}
      const quantity = number(item.quantity)
      const released = data.resolution === 'restock'
      if (released) moveStock(company, deviceId, { ...known, ...data }, item, 'released', quantity)
      // A release raises stockDelta, so that a later cancellation takes those pieces out again:
      // from 0 with quantity 2 it becomes 2, and cancelling moves -2.
      Object.assign(item, {
        quarantineStatus: released ? 'released' : 'lost',
        stockDelta: number(item.stockDelta) + (released ? quantity : 0),
        resolvedAt: data.resolvedAt,
        resolvedByName: data.resolvedBy,
      })
      const grown = released ? 'restockQuantity' : 'lossQuantity'
      return {
        items,
        quarantineQuantity: number(known.quarantineQuantity) - quantity,
        [grown]: number(known[grown]) + quantity,
      }
    }),
}

function closeObligation(company: Company, { obligationId, cancelledAt }: Json): void {
  keep(company, 'obligation', obligationId, () => ({ obligationId, status: 'cancelled', cancelledAt }))
}

function bringBack(company: Company, item: Json, sign: 1 | -1): void {
  const { obligationId } = item
  // Without this check keep would create an obligation out of a mere return.
  if (!sharedReturns(company).records.has(`obligation:${text(obligationId)}`)) return
  keep(company, 'obligation', obligationId, known => {
    // With 3 issued and 2 back the status is 'partial'; one more makes 3 and 'settled'; cancelling
    // that return goes back to 2, 'partial' and no settledAt. The count stops at 0, and reaching
    // quantityIssued outranks 'cancelled'.
    const quantityReturned = Math.max(0, number(known.quantityReturned) + sign * number(item.quantity))
    const settled = quantityReturned >= number(known.quantityIssued)
    const status = known.status === 'cancelled' ? 'cancelled' : quantityReturned ? 'partial' : 'pending'
    return { quantityReturned, status: settled ? 'settled' : status, settledAt: settled ? now() : null }
  })
}

/** The pieces of an exchange travel as movements of their own. */
function moveStock(
  company: Company,
  deviceId: string,
  { returnId, stockTransport }: Json,
  item: Json,
  step: string,
  delta: number,
): void {
  if (stockTransport || !delta) return
  // The key is built from return, item and step, so a repeat of one step makes the same key, while
  // taking, cancelling and releasing stay three separate movements.
  const movement = {
    movementKey: `return:${text(returnId)}:${text(item.itemKey)}:${step}`,
    catalogKey: text(item.catalogKey).toLowerCase(),
    variantKey: text(item.variantKey).toLowerCase(),
    measure: 'stock',
    delta,
  }
  moveOnce(company, movement, deviceId)
}
