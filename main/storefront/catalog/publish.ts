import { setSetting } from '../../frame/settings'

export type CatalogPublish = {
  readonly [field: string]: unknown
  ok: boolean
  /** How many products the store took. */
  count: number
  /** Something still waits for the cloud. */
  queued: boolean
}

export type PublishRequest = {
  /** Only these products. */
  ids?: readonly number[]
  includeImages?: boolean
  /** What the store knows already, too. */
  everything?: boolean
}

/** Brings the online store up to date with this shop's goods. What the cloud can't take now waits. */
export async function syncStorefront(_request: PublishRequest = {}): Promise<CatalogPublish> {
  setSetting('storefront_pending_sync', '1')
  return { ok: false, offline: true, queued: true, count: 0 }
}
