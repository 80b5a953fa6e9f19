/*
 * Gives every push name the type of the record that travels with it, by adding to the interface
 * `Pushes` that the frame declares. The frame thus needs no knowledge of the subsystems, while
 * senders and screens can share one description of each record. Where a subsystem already has a
 * type for its record, that type is used here and changes along with it; the rest are described in
 * place or by the three short types below. All imports are of types, so nothing is loaded when the
 * program runs.
 */
import type { Fields } from '../../common/fields'
import type { OperatorView } from '../../common/people/operator'
import type { ScaleReading, ScaleStatus } from '../../common/selling/scale'
import type { ProductImportProgress } from '../catalog/import/commit/commit'
import type { brandingSettings } from '../company/branding'
import type { SettledPage } from '../credit/tracking/types'
import type { ImportCounters } from '../finance/sheets/types'
import type { FiscalQueueNews } from '../fiscal/queue/news'
import type { DeviceFiscalStatus } from '../fiscal/types'
import type { OlderUpdaterStatus } from '../legacy/updater/status'
import type { AccountStatus } from '../login/account/record'
import type { SaleReceiptPrintJob } from '../printing/types'
import type { CatalogPublish } from '../storefront/catalog/publish'
import type { StorefrontProvisioning } from '../storefront/provisioning'
import type { TutorialItem } from '../support/tutorials/items'
import type { PinLoginSync } from '../sync/cycle/login-state'
import type { BackgroundSyncStatus } from '../sync/cycle/status'
import type { ToldUpdateState } from '../updates/records'
import type { CacheMaintenanceStatus } from './cache-maintenance'

/**
 * A sentence for whoever is at the till, with the moment it was said when the sender gives one.
 */
type Said = { message: string; at?: string }
/**
 * News that something changed, with hints about what. Every field is optional, so an empty record
 * is valid and a listener must manage without `scopes` or `productIds`. Other fields are allowed
 * but arrive as unknown, and have to be checked before use.
 */
type Changed = { [field: string]: unknown; source?: string; scopes?: string[]; productIds?: number[] }
/**
 * Setting values are text here, numbers and switches too: a listener receives '1', not 1, and
 * converts it itself.
 */
type SettingsChanged = { keys: string[]; settings: Record<string, string> }

/** Every push of the program with its record. A name that no screen hears fails the test beside this file. */
declare module '../frame/push' {
  // This merges with the frame's own interface instead of replacing it, which works because the
  // file has imports and so counts as a module. A name can have only one record type: declaring it
  // again elsewhere with another type does not compile. `ReturnType<typeof brandingSettings>`
  // follows that function, so a field added to its result appears in the push without a change
  // here.
  interface Pushes {
    'account:state-updated': AccountStatus
    'app:update-state': ToldUpdateState
    'branding:changed': ReturnType<typeof brandingSettings>
    'branding:sync-status': { [field: string]: unknown; ok: boolean; error?: string }
    'business-profile:changed': { template: string; revision: string }
    'cash:close-required': Said
    'catalog:updated': Changed
    'commerce:changed': Changed
    'credit:booklet-paid': SettledPage
    'customers:import:progress': { token: string; processed: number; total: number }
    'data:cleanup-completed': { action: string; at: string }
    'delivery:new-order': { order: Fields }
    /** Somebody pressed the notice of this order. */
    'delivery:open-queue': { id: string }
    'fast-remote:updated': { key: string; at: string; value: unknown }
    'finance:spreadsheet:progress': { token: string; processed: number; total: number } & ImportCounters
    'fiscal:queue-updated': FiscalQueueNews
    'fiscal:training-mode-updated': DeviceFiscalStatus
    'kiosk:blocked': Said
    'maintenance:cache-status-changed': CacheMaintenanceStatus
    'maintenance:activated': { expiresAt: string; tenantName: string }
    'maintenance:ended': { ok: true; restored: boolean; operatorRestored: boolean }
    'navigate:route': string
    'notification:center': Record<string, unknown>
    /** An order, or with 0 any of them. */
    'online-orders:updated': { id: number; at: string }
    'operator:changed': OperatorView
    'operator:session-revoked': Said
    /** What was changed here, or how many records the Host has sent. */
    'petshop:changed': { at: string; reason?: string; source?: 'host-master'; applied?: number }
    'pos:display-settings-changed': Record<string, unknown>
    'products:import-progress': ProductImportProgress & { jobId: string }
    'scale:status': ScaleStatus
    'scale:weight': ScaleReading
    'settings:host-managed-changed': SettingsChanged
    'shortcuts:changed': { shortcuts: unknown; quickActions: unknown }
    /** A new store has its first goods. */
    'storefront:catalog-synced': CatalogPublish & { at: string }
    'storefront:provisioning-updated': StorefrontProvisioning
    'storefront:order-detail-updated': { id: number; detail: Fields; at: string }
    'storefront:order-messages-updated': { [field: string]: unknown; id: number }
    'sync:background-state': BackgroundSyncStatus
    'sync:data-updated': Changed
    'tutorials:updated': TutorialItem[]
    /** Whoever typed a PIN waits longer than usual, and reads why. */
    'operator:pin-wait': { message: string }
    'sync:login-state': PinLoginSync & { source: 'pin_login'; at: string }

    /** For scripts of the page, through its second bridge. */
    'v653:updater-status': OlderUpdaterStatus

    'printer:background-state': SaleReceiptPrintJob
  }
}
