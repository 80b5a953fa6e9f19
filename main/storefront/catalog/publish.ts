import { refreshLinkedCombos } from '../../catalog/combos'
import { deviceRoleState } from '../../computer/role'
import { now } from '../../frame/clock'
import { Failure, messageOf } from '../../frame/failure'
import { appendRuntimeLog } from '../../frame/runtime-log'
import { getSetting, setSetting } from '../../frame/settings'
import { assertTenantRequestContext, type TenantRequestContext, tenantRequestContext } from '../../frame/tenant-context'
import { inTurns, withCheck } from '../../frame/turns'
import { flushStorefrontPending } from '../pending'
import { cachedStorefrontProvisioning, storefrontOnlineReady } from '../provisioning'
import { tellCategories } from './categories'
import { findNewPhotos, sendPhotos } from './photos'
import { Delivery } from './send'
import { forgetOtherStore, type Goods, goodsOf, noteChargedOrders, productsToTell, tellAgain } from './told'

export type CatalogPublish = {
  readonly [field: string]: unknown
  ok: boolean
  /** How many products the store took. */
  count: number
  /** Something still waits for the cloud. */
  queued: boolean
  /** The Host publishes, and this computer is another one. */
  skipped?: true
  offline?: true
  /** There is no store yet. */
  pendingCreation?: true
  error?: string
}

export type PublishRequest = {
  /** Photos that the store hasn't got follow behind. */
  includeImages?: boolean
  /** What the store has confirmed goes once more. */
  everything?: boolean
}

let running: Promise<unknown> = Promise.resolve()
/** Begins when the one that runs has ended: that one has passed some of the goods already. */
let next: { request: PublishRequest; result: Promise<CatalogPublish> } | null = null

/** Brings the online store up to date with this shop's goods. What the cloud can't take now waits. */
export function syncStorefront(asked: PublishRequest = {}): Promise<CatalogPublish> {
  if (next) {
    next.request.includeImages ||= asked.includeImages
    next.request.everything ||= asked.everything
    return next.result
  }
  const company = tenantRequestContext()
  const request = { ...asked }
  const result = running.then(() => {
    if (next?.request === request) next = null
    assertTenantRequestContext(company)
    return publish(request, company)
  })
  next = { request, result }
  running = result.catch(() => {})
  return result
}

/** Another company's goods wait for nobody. */
export function forgetPublishing(): void {
  running = Promise.resolve()
  next = null
}

function waits(more: Partial<CatalogPublish> = {}): CatalogPublish {
  setSetting('storefront_pending_sync', '1')
  return { ok: false, offline: true, queued: true, count: 0, ...more }
}

async function publish(request: PublishRequest, company: TenantRequestContext): Promise<CatalogPublish> {
  // Elsewhere a product's number stands for other goods.
  if (!deviceRoleState().isHost) return { ok: true, skipped: true, queued: false, count: 0 }
  if (!getSetting('auth_token')) return waits()
  if (!storefrontOnlineReady()) {
    try {
      await flushStorefrontPending()
    } catch (error) {
      assertTenantRequestContext(company)
      if (!storefrontOnlineReady()) return waits({ pendingCreation: true, error: messageOf(error) })
    }
    assertTenantRequestContext(company)
    const { created, creationPending } = cachedStorefrontProvisioning()
    if (!created) return waits({ ok: true, offline: undefined, pendingCreation: true, creationPending })
  }
  return orWaits(company, async () => {
    const published = await tellGoods(request, company)
    if (request.includeImages) await findNewPhotos(company)
    sendPhotos()
    return published
  })
}

/** What the store can't be told now, or refuses, is no failure of whoever changed something here. */
export async function orWaits(
  company: TenantRequestContext,
  tell: () => Promise<CatalogPublish>,
): Promise<CatalogPublish> {
  try {
    return await tell()
  } catch (error) {
    assertTenantRequestContext(company)
    // What this computer can't read is no trouble of the line.
    if (!(error instanceof Failure)) throw error
    appendRuntimeLog(`Catálogo online ficará na fila: ${messageOf(error)}`)
    return waits({ error: messageOf(error) })
  }
}

async function tellGoods(
  { everything = false }: PublishRequest,
  company: TenantRequestContext,
): Promise<CatalogPublish> {
  const check = () => assertTenantRequestContext(company)
  refreshLinkedCombos()
  forgetOtherStore()
  noteChargedOrders()
  if (everything) await inTurns(withCheck(tellAgain(), check))

  const delivery = new Delivery(company)
  const ids = productsToTell()
  for (const left: number[] = []; ; ) {
    const goods = await inTurns(withCheck(nextGoods(ids, left), check))
    if (!goods.length) break
    await delivery.tell(goods)
  }
  let categories = 0
  try {
    categories = await tellCategories()
  } catch (error) {
    check()
    delivery.partial = true
    appendRuntimeLog(`Categorias online pendentes: ${messageOf(error)}`)
  }
  delivery.end()

  const { answer, count, sizes, imageCount, imageFailures, partial } = delivery
  if (count || categories) setSetting('storefront_last_sync_at', now())
  setSetting('storefront_pending_sync', partial ? '1' : '0')
  return {
    ...answer,
    ...{ ok: true, count, imageCount, imageFailures, queued: partial, partialSyncPending: partial },
    ...{ categories, variations: sizes, memberships: 0, membershipsSkipped: true },
  }
}

const mostGoods = 500

/** The next ones that the store must hear of, each as it is when its turn comes; none at the end. */
function* nextGoods(ids: Iterator<number[], void>, left: number[]): Generator<void, Goods[]> {
  const goods: Goods[] = []
  while (goods.length < mostGoods) {
    if (left.length) goods.push(...goodsOf(left.splice(0, Math.min(20, mostGoods - goods.length))))
    else {
      const more = ids.next()
      if (more.done) break
      left.push(...more.value)
    }
    yield
  }
  return goods
}
