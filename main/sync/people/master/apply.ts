import { positive, textOf } from '../../../../common/fields'
import { isRecord, type JsonRecord, recordOf } from '../../../../common/json'
import { awaitOtherHost } from '../../../computer/host-ids'
import { inPieces, type Work } from '../../../database/in-pieces'
import { now } from '../../../frame/clock'
import { getSetting, setSetting } from '../../../frame/settings'
import { state } from '../../../frame/state'
import { applyHostMasterSettings } from '../../../settings/host-settings'
import { linkSupplierProducts, type SupplierLinks } from '../../../stock/suppliers/host-links'
import { applyAccountOperatorState, changeOperators } from '../replace-operators'
import { applyHostMasterRows } from './apply-rows'
import { assertCompatibleMasterContract, contractOf, type MasterState, revisionOf } from './contract'
import { letGoOfTakenOver } from './inherit'
import { masterKinds } from './lists'
import { retireRemoved, type Taken } from './retire-rows'
import type { MasterKind } from './travel'
import { oneByOne } from './turns'

export type MasterApplied = { ok: true; skipped?: true; revision: number; [figure: string]: unknown }

const appliedRevision = () => revisionOf(getSetting('host_master_revision'))
const hasNewerOperators = (revision: number) => revision < revisionOf(getSetting('host_operators_revision'))

/**
 * Makes this computer's people, goods' neighbours and rules those of the Host. What was made here stays. It takes as many
 * turns as it needs, and counts as received only when all of it is here.
 */
export const applyHostMasterSnapshot = (master: MasterState, { force = false } = {}): Promise<MasterApplied> =>
  oneByOne(() => takeOverSnapshot(master, force))

function* takeOverSnapshot(master: MasterState, force: boolean): Work<MasterApplied> {
  const revision = revisionOf(master.revision)
  const { snapshot } = master
  if (!isRecord(snapshot) || !revision || (!force && revision <= appliedRevision()))
    return { ok: true, skipped: true, revision: appliedRevision() }
  assertCompatibleMasterContract(contractOf(master))
  if (master.ready === false)
    throw new Error(
      'O Host ainda não confirmou a primeira carga completa desta empresa. Aguarde o envio terminar no computador principal.',
    )

  numberedBy(textOf(master.hostDeviceId))
  const settings = applyHostMasterSettings(recordOf(snapshot.settings), { source: 'host-master-snapshot' })
  const { operators = 0 } = hasNewerOperators(revision)
    ? {}
    : applyAccountOperatorState(
        { ready: true, revision, operators: snapshot.operators, operatorHash: master.operatorHash },
        true,
      )
  const figures = yield* takeOverLists(snapshot, { exact: true, removed: {} })

  setSetting('host_master_revision', revision)
  setSetting('host_master_expected_product_count', positive(snapshot.productCount))
  setSetting('host_master_synced_at', now())
  setSetting('host_master_ready', '1')
  return {
    ok: true,
    revision,
    settings: settings.applied,
    settingsChanged: settings.changedKeys,
    operators,
    ...figures,
  }
}

/**
 * Until a new Host has sent its first copy the cloud still gives out the former one's, and each counts its records for
 * itself: by the numbers of the one the other's debts would stand under the wrong people.
 */
function numberedBy(host: string): void {
  const before = getSetting('host_master_numbered_by')
  if (!host || host === before) return
  state.db
    .transaction(() => {
      if (before) awaitOtherHost()
      setSetting('host_master_numbered_by', host)
    })
    .immediate()
}

type Taking = { exact: boolean; removed: JsonRecord }

/** Answers how many records of each list were taken over. */
function* takeOverLists(copy: JsonRecord, how: Taking): Work<JsonRecord> {
  // First: what the Host has counted since lacks the goods of bills that are its own now.
  letGoOfTakenOver()
  const figures: JsonRecord = {}
  for (const kind of masterKinds)
    if ('takeOver' in kind) Object.assign(figures, yield* kind.takeOver(copy, how))
    else figures[kind.section] = yield* takeOverRows(kind, copy[kind.section], how)
  return figures
}

function* takeOverRows(kind: MasterKind, rows: unknown, { exact, removed }: Taking): Work<number> {
  const following = (kind.followers ?? []).map(follower => ({ ...follower, ids: new Set<number>() }))
  const taken: Taken = (before, now) => {
    for (const { of, ids } of following) for (const id of of(before, now)) if (id) ids.add(Number(id))
  }
  const isMissing = kind.neverEmpty && Array.isArray(rows) && !rows.length
  const applied = yield* applyHostMasterRows(kind, isMissing ? null : rows, exact, taken)
  yield* retireRemoved(kind, removed[kind.section], taken)
  for (const { ids, run } of following) yield* inPieces(state.db, [...ids], run)
  return applied
}

/** Takes over what changed at the Host since the revision that is here. */
export const applyHostMasterDelta = (delta: JsonRecord, revision: unknown): Promise<MasterApplied> =>
  oneByOne(() => takeOverChanges(isRecord(delta.delta) ? delta.delta : delta, revisionOf(revision)))

function* takeOverChanges(delta: JsonRecord, revision: number): Work<MasterApplied> {
  if (revision <= appliedRevision()) return { ok: true, skipped: true, revision: appliedRevision() }
  if (getSetting('host_master_ready') !== '1')
    throw new Error('A cópia principal do Host precisa ser recebida antes das atualizações incrementais.')

  const removed = recordOf(delta.removed)
  const settings = applyHostMasterSettings(recordOf(delta.settings), { source: 'host-master-delta' })
  const operators = hasNewerOperators(revision) ? null : changeOperators(delta.operators, removed.operators)
  const figures = yield* takeOverLists(delta, { exact: false, removed })

  setSetting('host_master_revision', revision)
  if (delta.productCount !== undefined) setSetting('host_master_expected_product_count', positive(delta.productCount))
  if (operators !== null) {
    setSetting('host_operators_ready', '1')
    setSetting('host_operators_revision', revision)
    setSetting('host_operators_synced_at', now())
  }
  setSetting('host_master_synced_at', now())
  return {
    ok: true,
    revision,
    settings: settings.applied,
    settingsChanged: settings.changedKeys,
    operators: operators ?? 0,
    ...figures,
  }
}

/** After goods have come in: a supplier's product may be among them. */
export const applyHostSupplierProducts = (): Promise<SupplierLinks> => oneByOne(() => linkSupplierProducts())
