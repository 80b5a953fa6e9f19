/*
 * Runs one push from start to end. Master data, catalog and returns are exchanged first and their
 * results kept for the summary; then stock movements and sales leave in a single request, and its
 * answer is noted locally. The company may be switched during a wait, so the context is checked
 * again and again before going on; otherwise one company's data could end up in another's
 * database. Callers go through syncLocalData, which keeps two pushes from overlapping.
 */
import { type Fields, textOf } from '../../../common/fields'
import { recordOf } from '../../../common/json'
import { historySyncEnabled } from '../../computer/history-sync'
import { deviceRoleState } from '../../computer/role'
import { statement } from '../../database/statements'
import { now } from '../../frame/clock'
import { Failure, messageOf } from '../../frame/failure'
import { jsonInPieces } from '../../frame/json-in-turns'
import { appendRuntimeLog } from '../../frame/runtime-log'
import { deviceFingerprint, getSetting, setSettings } from '../../frame/settings'
import { state } from '../../frame/state'
import { assertTenantRequestContext, type TenantRequestContext, tenantContextChanged } from '../../frame/tenant-context'
import { inTurns } from '../../frame/turns'
import { saysSomething } from '../../server/answer'
import { assertCloudTenantResponse } from '../../server/own-company'
import { type CloudRecord, reportSyncDiagnostic, serverRequest } from '../../server/request'
import { currentDevicePresencePayload } from '../device/heartbeat'
import { compareSalesInCopy } from '../device/sales-in-copy'
import { noteConfirmed, pullConfirmedStock, takeCompany, takeRoleAndMaster } from './answer'
import { queueTerminalInventoryLedgerBackfill } from './backfill'
import { exchangeCatalog, exchangeMaster, exchangeReturns } from './before'
import { salesToCompare } from './raised-balances'
import { cashSessionRecords } from './records/cash-session'
import { companyProfileSyncPayload } from './records/company-profile'
import { mobileSnapshot } from './records/mobile'
import { expenseRecords, operatorSessionRecords } from './records/shop'
import { collectSales, type SentSale } from './sales/collect'
import { prepareStockMovementOutbox } from './stock/outbox'
import type { StockMovement } from './stock/travel'
import { whileUnderWay } from './stock/under-way'

/**
 * Without a login the push resolves with ok false and skipped; a failed request rejects instead. A
 * summary is there only after success.
 */
export type LocalPush = CloudRecord & {
  ok: boolean
  skipped?: boolean
  reason?: string
  error?: string
  summary?: PushSummary
}

type PushSummary = Awaited<ReturnType<typeof takeAnswer>>

/** Tells the cloud what happened at this computer, and takes over what that changed. */
export async function pushLocalData(full: boolean, context: TenantRequestContext): Promise<LocalPush> {
  if (!getSetting('auth_token')) return { ok: false, skipped: true, reason: 'not_authenticated' }
  setSettings({ sync_last_attempt_at: now(), sync_last_status: 'syncing' })
  const historyShared = historySyncEnabled()
  const master = await exchangeMaster(full, context)
  // Must run before the catalog exchange and collectSales, as both look for sales with an empty
  // synced_at.
  const inventoryBackfill = queueTerminalInventoryLedgerBackfill()
  // raised serves only to pick sales for comparison below and is kept out of the summary.
  const { raised, ...catalog } = await exchangeCatalog(full, context)
  const returns = await exchangeReturns(historyShared, context)
  assertTenantRequestContext(context)
  await compareSalesInCopy(historyShared, context)

  return whileUnderWay(async () => {
    // Fetched after the catalog exchange, whose outcome decides just below whether movements may
    // go at all.
    const movements = await prepareStockMovementOutbox()
    assertTenantRequestContext(context)
    // Without movements a failed catalog does not stop the push, and the sales still go. With them
    // it ends here; the movements keep their keys and stay unsent for the next push.
    if (movements.length && !catalog.ok)
      throw new Failure(
        'CATALOG_REQUIRED_FOR_STOCK_MOVEMENTS',
        `O catálogo ainda não confirmou a base necessária para aplicar ${movements.length} movimento(s) de estoque sem duplicidade.`,
      )
    // These sales are looked at again because the catalog exchange showed a risen stock. With the
    // history kept private there is nothing to compare.
    const again = historyShared ? await inTurns(salesToCompare(raised)) : []
    assertTenantRequestContext(context)
    const { sent, heldBack } = await inTurns(collectSales(historyShared, again))
    assertTenantRequestContext(context)
    try {
      const { text, customers } = await inTurns(bodyOf({ full, historyShared, sent, movements }))
      assertTenantRequestContext(context)
      const answer = await send(text, full, context)
      const before = { master, catalog, returns, historySyncEnabled: historyShared, inventoryBackfill }
      const summary = await takeAnswer(answer, { sent, heldBack, movements, customers, before }, context)
      // ok stands after the spread, so it wins over whatever the answer carries under that name.
      return { ...answer, ok: true, summary }
    } catch (error) {
      // After a switch of company, settings and log would be the new company's, so nothing is
      // written; the error still reaches the caller.
      if (!tenantContextChanged(context)) noteFailure(error, sent)
      throw error
    }
  })
}

type Told = { full: boolean; historyShared: boolean; sent: readonly SentSale[]; movements: readonly StockMovement[] }

/** The request as JSON. It can hold the whole shop, so it is written in turns. */
function* bodyOf({
  full,
  historyShared,
  sent,
  movements,
}: Told): Generator<unknown, { text: Buffer<ArrayBuffer>; customers: number }> {
  const role = deviceRoleState()
  // A terminal leaves snapshot and company profile empty even on a full push, though its expenses
  // and operator sessions still go if the history is shared.
  const ofShop = full && role.role !== 'terminal'
  const snapshot: Fields = ofShop ? yield* mobileSnapshot(historyShared) : {}
  yield
  const sold = sent.map(({ sale }) => sale.id)
  const cashSessions = historyShared ? yield* cashSessionRecords(full ? 250 : 3, sold) : []
  yield
  // A sale without a record drops out of sales but keeps its place in inventorySales. Three such
  // sales give an empty list in the first, three entries in the second, and pendingSales 3.
  const text = yield* jsonInPieces({
    fingerprint: deviceFingerprint(),
    businessVertical: 'retail',
    historySyncEnabled: historyShared,
    syncMode: full ? 'full' : 'realtime',
    pendingSales: sent.length,
    masterSync: {
      revision: Number(getSetting('host_master_revision')) || 0,
      ready: getSetting('host_master_ready') === '1',
      hostDeviceId: role.hostDeviceId,
      syncContract: getSetting('host_master_contract'),
    },
    sales: sent.flatMap(({ record }) => record ?? []),
    inventorySales: sent.map(({ inventory }) => inventory),
    stockMovements: movements,
    expenses: historyShared && full ? expenseRecords() : [],
    cashSessions,
    operatorSessions: historyShared && full ? operatorSessionRecords() : [],
    mobileSnapshot: snapshot,
    companyProfile: ofShop ? companyProfileSyncPayload() : {},
    presence: currentDevicePresencePayload(),
  })
  // An empty snapshot has no customerCount, so this is 0 on realtime pushes and on terminals.
  return { text, customers: Number(snapshot.customerCount) || 0 }
}

async function send(text: Buffer<ArrayBuffer>, full: boolean, context: TenantRequestContext): Promise<CloudRecord> {
  // A full push may take its time in the background; a realtime one gives up sooner, as sales are
  // waiting on it.
  const patience = full
    ? ({ timeout: 120_000, retries: 2, priority: 'background' } as const)
    : ({ timeout: 30_000, retries: 1, priority: 'realtime' } as const)
  const answer = await serverRequest('/api/sync/push', { method: 'POST', text, ...patience })
  assertTenantRequestContext(context)
  // Comes before any use of the answer, so that nothing from another company is taken over.
  assertCloudTenantResponse(answer)
  // Thrown before takeAnswer, so no sale or movement is marked as sent on the strength of such an
  // answer.
  if (!saysSomething(answer)) throw new Error(textOf(answer.error) || 'O Cloud não confirmou a sincronização.')
  return answer
}

type Sent = {
  sent: readonly SentSale[]
  heldBack: number
  movements: readonly StockMovement[]
  customers: number
  before: {
    master: Awaited<ReturnType<typeof exchangeMaster>>
    catalog: Omit<Awaited<ReturnType<typeof exchangeCatalog>>, 'raised'>
    returns: Awaited<ReturnType<typeof exchangeReturns>>
    historySyncEnabled: boolean
    inventoryBackfill: ReturnType<typeof queueTerminalInventoryLedgerBackfill>
  }
}

async function takeAnswer(
  answer: CloudRecord,
  { sent, heldBack, movements, customers, before }: Sent,
  context: TenantRequestContext,
) {
  // Confirmations are noted first, so a failure in the steps that follow does not send these sales
  // again.
  const confirmed = noteConfirmed(answer, sent)
  const pulled = await pullConfirmedStock(confirmed, context)
  const master = await takeRoleAndMaster(answer)
  assertTenantRequestContext(context)
  const stock = recordOf(answer.catalogStock)
  // With 5 sent, 2 held back and 4 confirmed, pendingBefore is 7 and pendingAfter is 1 + 2 = 3.
  // Math.max keeps the difference from going below zero if more are confirmed than were sent.
  const summary = {
    historySyncEnabled: before.historySyncEnabled,
    inventoryBackfill: before.inventoryBackfill,
    accepted: confirmed.sales,
    pendingBefore: sent.length + heldBack,
    pendingAfter: Math.max(0, sent.length - confirmed.sales) + heldBack,
    catalogBlockedSales: heldBack,
    inventoryPendingProducts: Number(stock.pendingProducts) || 0,
    inventoryPendingSales: Array.isArray(stock.pendingSaleIds) ? stock.pendingSaleIds.length : 0,
    stockMovementsPendingBefore: movements.length,
    stockMovementsAccepted: confirmed.movements,
    returns: before.returns,
    products: productCount(),
    customers,
    purchaseItems: purchaseCount(),
    serverTime: textOf(answer.serverTime),
    cloudVersion: textOf(answer.cloudVersion),
    commandsPending: Number(answer.commandsPending) || 0,
    deviceRole: deviceRoleState(),
    master: { before: before.master, after: master },
    catalog: { before: before.catalog, after: pulled, revision: Number(getSetting('catalog_cloud_revision')) || 0 },
  }
  // Clears the error of an earlier push. An empty cloudVersion spreads to nothing, so the version
  // stored before stays.
  setSettings({
    sync_last_status: 'online',
    sync_last_error: '',
    last_sync_at: now(),
    sync_last_payload: JSON.stringify(summary),
    ...(summary.cloudVersion && { sync_cloud_version: summary.cloudVersion }),
  })
  takeCompany(answer)
  return summary
}

/** What was confirmed before it stays so; the rest goes again. */
function noteFailure(error: unknown, sent: readonly SentSale[]): void {
  const message = messageOf(error) || 'Falha na sincronização'
  setSettings({ sync_last_status: 'error', sync_last_error: message })
  appendRuntimeLog(`Sincronização Cloud: ${message}`)
  const details = { pendingSales: sent.length, productCount: productCount(), purchaseCount: purchaseCount() }
  // Not awaited: the report must not delay the error on its way to the caller.
  void reportSyncDiagnostic(error, details)
}

/**
 * The argument becomes part of the SQL, so pass only fixed text as the two counts below do.
 */
const countOf = (rows: string): number =>
  statement<number>(state.db, `SELECT count(*) FROM ${rows}`).pluck().get() as number
const productCount = () => countOf("products WHERE COALESCE(deleted_at, '') = ''")
const purchaseCount = () => countOf("purchase_list_items WHERE status IN ('open', 'ordered')")
