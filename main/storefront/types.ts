import type { Fields } from '../../common/fields'
import type { BusinessProfile } from '../business/profile'
import type { StorefrontProvisioning } from './provisioning'

/** The online store's settings by the cloud's own names, such as `trade_name`. Any of them may be missing. */
export type StoreConfig = Fields

type StoreState = {
  created: boolean
  /** The store was asked for and waits for the cloud. */
  creationPending: boolean
  /** Something that was saved here waits for the cloud. */
  queued: boolean
  businessProfile: BusinessProfile
  operationSections: string[]
}

/** What lies here, at once; "fast-remote:updated" with the key "storefront_config" brings what is newer. */
export type StoreConfigAnswer = StoreConfig &
  StoreState & { localFirst: true; refreshing: boolean; provisioning: StorefrontProvisioning }

export type SavedStoreConfig = StoreConfig & StoreState & { offline?: true; pendingCreation?: true; warning?: string }

/** `available` is null where nobody could be asked. */
export type SlugAnswer = {
  readonly [field: string]: unknown
  available: boolean | null
  slug: string
  message: string
}

export type NewStore = { slug: string; templateKey: string; resetVisual?: boolean }

/** With `queued`, the request waits here and is sent again by itself. */
export type StoreCreation = StorefrontProvisioning & {
  queued: boolean
  offline?: boolean
  reconciled?: true
  warning?: string
}

export type StoreRetry = StorefrontProvisioning & { retryError?: string; offline?: boolean }

export type StoreIntegrations = Fields & { localFirst: true; refreshing: boolean; pendingCreation: boolean }

export type StoreMediaKind = 'logo' | 'banner' | 'product' | 'gallery' | 'image' | 'video'
/** Where the chosen file is now, or that nobody chose one. */
export type StoreMedia = { readonly [field: string]: unknown; url?: string; canceled?: true }

/** What the cloud's commerce service is asked for the panels of the store. */
export const commercePaths = [
  'shipping',
  'domain',
  'domain/check',
  'marketing',
  'reviews',
  'review-moderate',
  'messages',
  'customer-insights',
  'inquiries',
  'inquiry-status',
  'order-detail',
  'order-action',
  'checkout-settings',
] as const
export type CommercePath = (typeof commercePaths)[number]
export type CommerceRequest = { path: CommercePath; method?: 'GET' | 'POST'; data?: Fields }
