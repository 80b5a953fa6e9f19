import { type Fields, listOf, positive, textOf } from '../../../../common/fields'
import { recordOf, storedRecord } from '../../../../common/json'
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
type Waiting = { type: Kind; syncUuid: string; reason: string; row: Fields }

const kinds = {
  obligation: { list: 'obligations', identityOf: obligationIdentity, take: takeObligation },
  return: { list: 'returns', identityOf: returnIdentity, take: takeReturn },
} satisfies Record<Kind, { list: string; identityOf(row: Fields): string; take(row: Fields, page: Page): Taken }>

/** Takes in a page of the cloud and remembers how far it went: both or neither. */
export function importProductReturnCloudSnapshot(snapshot: Fields) {
  const stored = positive(getSetting('returns_cloud_revision'))
  const nextSince = positive(snapshot.nextSince ?? snapshot.since ?? stored)
  const done = state.db
    .transaction(() => {
      const taken = materialize(snapshot)
      setSetting('returns_cloud_revision', nextSince)
      setSetting('returns_last_materialized_at', now())
      return taken
    })
    .immediate()
  const stamp = stampOf(snapshot)
  const { closed } = reconcileDeletedProductReturnables({
    stamp,
    reason: 'Pendência recebida do Cloud com produto excluído',
  })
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
  const kept = storedRecord<Record<Kind, Waiting[]>>(getSetting('returns_waiting_rows'))
  const waiting: Record<Kind, Waiting[]> = { obligation: [], return: [] }
  const inserted = { obligation: 0, return: 0 }
  let alreadyPresent = 0
  for (const type of ['obligation', 'return'] as const) {
    const { take } = kinds[type]
    for (const [syncUuid, row] of newestRows(type, snapshot, kept[type] ?? [])) {
      const taken = take(row, page)
      if (taken === 'new') inserted[type]++
      else if (taken === 'known') alreadyPresent++
      else waiting[type].push({ type, syncUuid, reason: taken.missing, row })
    }
  }
  const unresolved = [...waiting.obligation, ...waiting.return]
  setSetting('returns_waiting_rows', unresolved.length ? JSON.stringify(waiting) : '')

  const counts = {
    obligationsInserted: inserted.obligation,
    returnsInserted: inserted.return,
    itemsInserted: page.itemsInserted,
    alreadyPresent,
    unresolved: unresolved.map(({ row: _, ...link }) => link),
    stockApplied: false,
  }
  if (inserted.obligation + inserted.return)
    audit(null, 'returns.cloud_materialized', {
      ...counts,
      identityRule: 'catalog_key/customer_key/sale_sync_uuid',
    })
  return { ok: true as const, ...counts }
}

/** One row for each record, the last that was heard of it. */
function newestRows(type: Kind, snapshot: Fields, waiting: readonly Waiting[]): Map<string, Fields> {
  const { list, identityOf } = kinds[type]
  const told = listOf(snapshot.events).flatMap((event): Fields[] => {
    const result = recordOf(event.result)
    const row = recordOf(result.entity ?? event.entity)
    return textOf(event.entityType ?? result.entityType) === type ? [row] : []
  })
  const rows = [...waiting.map(({ row }) => row), ...listOf(snapshot[list]), ...told]
  const newest = new Map(rows.map(row => [identityOf(row), row]))
  newest.delete('')
  return newest
}
