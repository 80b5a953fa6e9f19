import { positive, textOf } from '../../../../common/fields'
import { isRecord, type JsonRecord, recordOf } from '../../../../common/json'
import { awaitOtherHost } from '../../../computer/host-ids'
import { refreshCustomerCreditBalance } from '../../../credit/customer-balance'
import { now } from '../../../frame/clock'
import { getSetting, setSetting } from '../../../frame/settings'
import { state } from '../../../frame/state'
import { applyHostMasterSettings } from '../../device/host-settings'
import { applyAccountOperatorState, changeOperators } from '../operators'
import { applyHostMasterRows } from './apply-rows'
import { assertCompatibleMasterContract, contractOf, type MasterState, revisionOf } from './contract'
import { followEntry } from './follow-entry'
import { type MasterKind, masterKinds } from './kinds'
import { waitingPetRows } from './pet-sections'
import { retireRemoved, type Taken } from './retire-rows'
import { linkSupplierProducts } from './supplier-products'
import { inPieces, oneByOne, type Work } from './turns'

export type MasterApplied = { ok: true; skipped?: true; revision: number; [figure: string]: unknown }

/** In this order each record finds those that it names: a customer the vendor, an entry the customer. */
const { categories, vendors, suppliers, customers, paymentMethods, reminders, accounts } = masterKinds
const inOrder = [categories, vendors, suppliers, customers, paymentMethods, reminders, accounts]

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
  const figures: JsonRecord = {}
  for (const kind of inOrder) {
    const rows = snapshot[kind.section]
    // Every shop takes money somehow: a list without any way to pay is half an answer.
    const isMissing = kind === paymentMethods && Array.isArray(rows) && !rows.length
    figures[kind.section] = yield* takeOverRows(kind, isMissing ? null : rows, { exact: true })
    if (kind === suppliers) {
      const links = Array.isArray(snapshot.supplierProducts)
        ? yield* linkSupplierProducts(snapshot.supplierProducts, { exact: true })
        : undefined
      figures.supplierProducts = links?.applied ?? 0
      figures.supplierProductsPending = links?.pending ?? 0
    }
  }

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
    petshop: waitingPetRows(snapshot, { exact: true }),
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

/** Whoever's entries changed, or are gone, owes something else in all. */
function* takeOverRows(
  kind: MasterKind,
  rows: unknown,
  { exact, removed }: { exact: boolean; removed?: unknown },
): Work<number> {
  const debtors = new Set<number>()
  const changed: number[] = []
  const taken: Taken = (before, now) => {
    if (kind !== accounts) return
    if (before) changed.push(Number(before.id))
    for (const customer of [before?.customer_id, now.customer_id]) if (customer) debtors.add(Number(customer))
  }
  const applied = yield* applyHostMasterRows(kind, rows, exact, taken)
  yield* retireRemoved(kind, removed, taken)
  yield* inPieces(state.db, changed, followEntry)
  yield* inPieces(state.db, [...debtors], id => refreshCustomerCreditBalance(id))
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
  const figures: JsonRecord = {}
  for (const kind of inOrder) {
    const { section } = kind
    figures[section] = yield* takeOverRows(kind, delta[section], { exact: false, removed: removed[section] })
  }
  const { applied } = yield* linkSupplierProducts(delta.supplierProducts, { removed: removed.supplierProducts })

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
    supplierProducts: applied,
    petshop: waitingPetRows(delta, { exact: false }),
  }
}
