import { textOf } from '../../../common/fields'
import { isRecord, type JsonRecord, recordOf } from '../../../common/json'
import { emitSyncedDataUpdated } from '../../changes/data-updated'
import { requestBackgroundSync } from '../../changes/schedule'
import { storeRemoteCheck, syncRemoteBranding } from '../../company/record/receive'
import { deviceRoleState, saveDeviceRoleState } from '../../computer/role'
import { applyFiscalCloudSnapshot } from '../../fiscal/mode/snapshot'
import { now } from '../../frame/clock'
import { messageOf } from '../../frame/failure'
import { getSetting, setSetting } from '../../frame/settings'
import { state } from '../../frame/state'
import { assertTenantRequestContext, type TenantRequestContext } from '../../frame/tenant-context'
import type { CloudRecord } from '../../server/request'
import { type CatalogPull, pullSharedCatalogChanges } from '../catalog/download/pull'
import { applyHostMasterSnapshot } from '../people/master/apply'
import { acknowledgeSales } from './sales/acknowledge'
import type { SentSale } from './sales/collect'
import { raiseStockOverlayAckRevision } from './stock/ack-revision'
import { acknowledgeStockMovementOutbox } from './stock/outbox'
import { readStockAgain } from './stock/read-again'

const listed = (value: unknown): string[] => (Array.isArray(value) ? value.map(textOf).filter(Boolean) : [])
const counted = (value: unknown): number => Number(value) || 0
const firstNumber = (...values: unknown[]): number =>
  Math.max(0, Number(values.find(value => value !== undefined && value !== null)) || 0)

export type Confirmed = {
  sales: number
  /** Those whose goods the ledger has taken, and the other changes of stock. */
  stock: number
  movements: number
}

/** What the cloud says of each sale and movement. One that it doesn't name goes again. */
export function noteConfirmed(answer: CloudRecord, sent: readonly SentSale[]): Confirmed {
  const stock = recordOf(answer.catalogStock)
  const pending = new Set(listed(stock.pendingSaleIds))
  const inLedger = new Set(listed(stock.acceptedSales))
  const stored = new Set(listed(answer.accepted))
  const confirmed = sent.filter(({ sale, movesStock }) => {
    const uuid = textOf(sale.sync_uuid)
    return uuid && !pending.has(uuid) && (inLedger.has(uuid) || (!movesStock && stored.has(uuid)))
  })

  const stamp = now()
  if (confirmed.some(({ movesStock }) => movesStock))
    readStockAgain(firstNumber(stock.pullFromRevision, stock.pull_from_revision))
  const marked = new Set(
    acknowledgeSales(
      state.db,
      confirmed.map(({ sale }) => sale),
      stamp,
    ),
  )
  if (marked.size) raiseStockOverlayAckRevision()
  const movements = acknowledgeStockMovementOutbox(listed(stock.acceptedMovementKeys), stamp)
  const withGoods = confirmed.filter(({ sale, movesStock }) => movesStock && marked.has(textOf(sale.sync_uuid)))
  return { sales: marked.size, stock: withGoods.length + movements, movements }
}

type PullAfter = CatalogPull | { ok: false; error: string; applied: 0; currentRevision: number }

/** The push has arrived; a catalog that cannot be read now is read by the next one. */
export async function pullConfirmedStock(confirmed: Confirmed, context: TenantRequestContext): Promise<PullAfter> {
  try {
    // Where the ledger has taken something, the pull itself knows from where the stock is to be read again.
    const pulled = await pullSharedCatalogChanges({ authoritativeStock: confirmed.stock > 0 })
    assertTenantRequestContext(context)
    if (pulled.preserved > 0) requestBackgroundSync('catalog-rebase-after-inventory', { delayMs: 25 })
    if (pulled.applied + pulled.stockOnlyApplied + confirmed.movements > 0)
      emitSyncedDataUpdated({
        source: 'operational-sync-pull',
        applied: pulled.applied,
        stockOnlyApplied: pulled.stockOnlyApplied,
        stockMovementsAccepted: confirmed.movements,
        catalogRevision: pulled.currentRevision,
        scopes: ['products', 'stock', 'variations', 'combos'],
      })
    return pulled
  } catch (error) {
    assertTenantRequestContext(context)
    const currentRevision = counted(getSetting('catalog_cloud_revision'))
    return { ok: false, error: messageOf(error), applied: 0, currentRevision }
  }
}

/** This computer's part in the company, and on a terminal the Host's people and rules that came along. */
export async function takeRoleAndMaster(answer: CloudRecord) {
  if (isRecord(answer.deviceRole)) saveDeviceRoleState(answer.deviceRole)
  const { deviceId, device_id, currentDeviceId, current_device_id } = answer
  const id = [deviceId, device_id, currentDeviceId, current_device_id].map(textOf).find(Boolean)
  if (id) setSetting('cloud_device_id', id)
  if (deviceRoleState().role === 'terminal') return applyHostMasterSnapshot(recordOf(answer.master))
  return { ok: true as const, skipped: true as const, revision: counted(getSetting('host_master_revision')) }
}

/** What else the answer says of the company. */
export function takeCompany(answer: CloudRecord): void {
  const at = textOf(answer.serverTime) || now()
  if (isRecord(answer.branding)) syncRemoteBranding({ ...answer, syncedAt: at })
  const status: JsonRecord | null = isRecord(answer.companyProfileStatus) ? answer.companyProfileStatus : null
  if (status) {
    const missing = Array.isArray(status.missingCompanyFields) ? status.missingCompanyFields : []
    storeRemoteCheck({ complete: status.profileComplete === true, missing, at })
  }
  const { config } = recordOf(answer.fiscal)
  if (isRecord(config)) applyFiscalCloudSnapshot(config)
}
