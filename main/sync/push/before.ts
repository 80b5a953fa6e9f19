import { salesWaitingForCatalog } from '../../../common/selling/sale-movements'
import { deviceRoleState } from '../../computer/role'
import { statement } from '../../database/statements'
import { messageOf } from '../../frame/failure'
import { getSetting } from '../../frame/settings'
import { state } from '../../frame/state'
import { assertTenantRequestContext, type TenantRequestContext } from '../../frame/tenant-context'
import { inTurns } from '../../frame/turns'
import { pendingReturns, type ReturnsSync, syncProductReturns } from '../../returns/sync/sync'
import { type CatalogSyncResult, runningSharedCatalogSync, syncSharedCatalog } from '../catalog/upload/sync'
import { type HostMasterSync, syncHostMasterData } from '../people/host-master'
import { type Balances, raisedBalances, readBalances } from './raised-balances'
import { soldGoods } from './sales/lines'
import { returnsOfCountedGoods } from './sales/returns'
import { readStockAgain } from './stock/read-again'

/*
 * What goes before the sales themselves. None of it can stop them: a failure is noted in the push's summary.
 */

const fastPath = { ok: true, skipped: true, reason: 'realtime_fast_path' } as const

export async function exchangeMaster(full: boolean, context: TenantRequestContext): Promise<HostMasterSync> {
  if (!full) return { ...fastPath, deviceRole: deviceRoleState() }
  try {
    const master = await syncHostMasterData()
    assertTenantRequestContext(context)
    return master
  } catch (error) {
    assertTenantRequestContext(context)
    return { ok: false, error: messageOf(error), deviceRole: deviceRoleState() }
  }
}

type CatalogBefore = CatalogSyncResult & { raised: string[] }

/** The catalog goes first where a sale waits for it. On a terminal it also tells which stocks have risen. */
export async function exchangeCatalog(full: boolean, context: TenantRequestContext): Promise<CatalogBefore> {
  if (!full && !saleNeedsCatalog())
    return { ...fastPath, currentRevision: Number(getSetting('catalog_cloud_revision')) || 0, raised: [] }
  const terminal = deviceRoleState().role === 'terminal'
  const balances = () => inTurns(readBalances())
  const before: Balances | null = terminal ? await balances() : null
  assertTenantRequestContext(context)
  let catalog: CatalogSyncResult
  try {
    catalog = await syncSharedCatalog()
  } catch (error) {
    catalog = { ok: false, error: messageOf(error) }
  }
  assertTenantRequestContext(context)
  const raised = before && catalog.ok ? raisedBalances(before, await balances()) : []
  assertTenantRequestContext(context)
  return { ...catalog, raised }
}

/**
 * Whether a sale that is to be sent has goods that are still on their way into the catalog. What was refused there is
 * offered again by the catalog's own exchange, not with every sale.
 */
function saleNeedsCatalog(): boolean {
  const unknown = (id: string) =>
    `EXISTS (SELECT 1 FROM products p WHERE p.id = ${id} AND COALESCE(p.cloud_revision, 0) <= 0)`
  const sales = statement<number>(
    state.db,
    `SELECT s.id FROM sales s WHERE COALESCE(s.synced_at, '') = '' AND EXISTS (
       SELECT 1 FROM sale_items i WHERE i.sale_id = s.id AND (${unknown('i.product_id')} OR EXISTS (
         SELECT 1 FROM sale_item_recipe_usage u WHERE u.sale_item_id = i.id AND ${unknown('u.component_product_id')})))
     ORDER BY s.id LIMIT 100`,
  )
    .pluck()
    .all() as number[]
  if (!sales.length) return false
  const { lines, parts } = soldGoods(sales)
  return salesWaitingForCatalog(lines, parts).coming.size > 0
}

type ReturnsPush = ReturnsSync | { ok: false; pending: number; error: string }

export async function exchangeReturns(historyShared: boolean, context: TenantRequestContext): Promise<ReturnsPush> {
  if (!historyShared) return { ok: false, skipped: true, reason: 'operational_sync_disabled' }
  // A count on its way up could undo what comes back at the same moment.
  if (runningSharedCatalogSync() && returnsOfCountedGoods())
    return { ok: false, skipped: true, reason: 'catalog_running', pending: pendingReturns() }
  try {
    return await syncProductReturns(readStockAgain)
  } catch (error) {
    assertTenantRequestContext(context)
    return { ok: false, pending: pendingReturns(), error: messageOf(error) }
  }
}
