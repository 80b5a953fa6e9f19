/*
 * Brings pages of returns and lent containers from the cloud into the local tables. Rows that
 * waited from earlier pages join those of the new page, the newest row of each record is tried,
 * and one that still lacks something here is put back to wait. The rows and the revision to ask
 * from next are written in one transaction; afterwards the containers of deleted products are
 * reconciled. The result tells the caller what was inserted and whether to ask for more.
 */
import { type Fields, listOf, positive, textOf } from '../../../../common/fields'
import { recordOf, storedRecord } from '../../../../common/json'
import { returnsWaiting } from '../../../database/schema/returns'
import { statement } from '../../../database/statements'
import { insertRow } from '../../../database/write-row'
import { audit } from '../../../frame/audit'
import { now } from '../../../frame/clock'
import { getSetting, setSetting } from '../../../frame/settings'
import { state } from '../../../frame/state'
import { reconcileDeletedProductReturnables } from '../../containers/deleted'
import { textIn } from './fields'
import { obligationIdentity, takeObligation } from './obligations'
import { type Page, pageAt, type Taken } from './page'
import { returnIdentity, takeReturn } from './returns'

type Kind = 'obligation' | 'return'

/**
 * The two kinds differ only in the snapshot's list, the way a row is identified and the function
 * that takes it in; the loop below treats them alike.
 */
const kinds = {
  obligation: { list: 'obligations', identityOf: obligationIdentity, take: takeObligation },
  return: { list: 'returns', identityOf: returnIdentity, take: takeReturn },
} satisfies Record<Kind, { list: string; identityOf(row: Fields): string; take(row: Fields, page: Page): Taken }>

/** Takes in a page of the cloud and remembers how far it went: both or neither. */
export function importProductReturnCloudSnapshot(snapshot: Fields) {
  const stored = positive(getSetting('returns_cloud_revision'))
  // A page that names no revision leaves the stored one in place, so the next request starts from
  // the same point.
  const nextSince = positive(snapshot.nextSince ?? snapshot.since ?? stored)
  // Immediate takes the write lock at the start, before anything is read inside.
  const done = state.db
    .transaction(() => {
      const taken = materialize(snapshot)
      setSetting('returns_cloud_revision', nextSince)
      setSetting('returns_last_materialized_at', now())
      return taken
    })
    .immediate()
  const stamp = stampOf(snapshot)
  // Runs once the page is committed, so it also sees the containers that have just come in. If it
  // fails, the page stays taken.
  const { closed } = reconcileDeletedProductReturnables({
    stamp,
    reason: 'Pendência recebida do Cloud com produto excluído',
  })
  // The current revision is never reported below the point reached: 140 told with a nextSince of
  // 150 gives 150.
  return {
    ...done,
    orphanedClosed: closed,
    nextSince,
    currentRevision: Math.max(nextSince, positive(snapshot.currentRevision)),
    hasMore: snapshot.hasMore === true || Number(snapshot.hasMore) === 1,
  }
}

const stampOf = (snapshot: Fields): string => textIn(snapshot, 'syncedAt', 'serverTime') || now()

/**
 * Containers come before the returns that bring them back. A row that names a product, a customer or containers that this
 * computer does not have yet waits for them, and holds up nothing else.
 */
function materialize(snapshot: Fields) {
  const page = pageAt(stampOf(snapshot))
  const count = { obligation: 0, return: 0, known: 0 }
  const unresolved: { type: Kind; syncUuid: string; reason: string }[] = []
  for (const type of ['obligation', 'return'] as const) {
    for (const [syncUuid, row] of newestRows(type, snapshot)) {
      const taken = kinds[type].take(row, page)
      // Forgotten whatever the outcome. A row that still lacks something is inserted again just
      // below, which moves it behind the others waiting, so that the 200 tried at a time are not
      // the same ones for ever.
      forgetWaiting(type, syncUuid)
      if (taken === 'new') count[type]++
      else if (taken === 'known') count.known++
      else {
        insertRow(state.db, returnsWaiting, { type, sync_uuid: syncUuid, row_json: JSON.stringify(row) })
        unresolved.push({ type, syncUuid, reason: taken.missing })
      }
    }
  }

  const counts = {
    obligationsInserted: count.obligation,
    returnsInserted: count.return,
    itemsInserted: page.itemsInserted,
    alreadyPresent: count.known,
    unresolved,
    stockApplied: false,
  }
  // A page that only repeats known records, or only adds to those waiting, leaves no audit entry.
  if (count.obligation + count.return)
    audit(null, 'returns.cloud_materialized', {
      ...counts,
      unresolved: unresolved.length,
      identityRule: 'catalog_key/customer_key/sale_sync_uuid',
    })
  return { ok: true as const, ...counts }
}

/** One row for each record, the last that was heard of it. */
function newestRows(type: Kind, snapshot: Fields): Map<string, Fields> {
  const { list, identityOf } = kinds[type]
  // Events may carry the record and its type in their result or on themselves; those of the other
  // kind are dropped.
  const told = listOf(snapshot.events).flatMap((event): Fields[] => {
    const result = recordOf(event.result)
    const row = recordOf(result.entity ?? event.entity)
    return textOf(event.entityType ?? result.entityType) === type ? [row] : []
  })
  // The order decides which row wins, as a later one replaces an earlier one of the same identity:
  // what waited, then the page's list, then its events.
  const rows = [...waitingRows(type), ...listOf(snapshot[list]), ...told]
  const newest = new Map(rows.map(row => [identityOf(row), row]))
  // Rows without an identity all fall under '' and could be neither recognised again nor kept
  // waiting.
  newest.delete('')
  return newest
}

/** A new register hears of years of returns before it has the catalog: they are tried some at a time, in turns. */
const waitingRows = (type: Kind): Fields[] =>
  statement<string>(state.db, 'SELECT row_json FROM returns_waiting WHERE type = ? ORDER BY id LIMIT 200')
    .pluck()
    .all(type)
    .map(storedRecord)

const forgetWaiting = (type: Kind, syncUuid: string) =>
  statement(state.db, 'DELETE FROM returns_waiting WHERE type = ? AND sync_uuid = ?').run(type, syncUuid)
