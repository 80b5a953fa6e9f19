/*
 * Gathers the handler objects of the subsystems into two lists, split by whether they are
 * registered before or after the guards, and derives from the same objects the types of every
 * request the page can make. Channels merges the groups, ChannelName takes its keys, and PayloadOf
 * and ResultOf look up one handler's input and output. The lists work at run time and the
 * interface only for the compiler, so a group missing from one of them isn't made up for by the
 * other. PushName covers the opposite direction and is kept by hand, with names only and no
 * payload types.
 */
import { accountChannels } from '../access/account-channels'
import { operatorChannels } from '../access/operator-channels'
import { businessChannels } from '../business/channels'
import { cashChannels } from '../cash/channels'
import { catalogChannels } from '../catalog/channels'
import { catalogImageChannels } from '../catalog/images/channels'
import { catalogSpreadsheetChannels } from '../catalog/import/channels'
import { creditChannels } from '../credit/channels'
import { customerChannels } from '../customers/channels'
import { cleanupChannels } from '../database/cleanup/execute'
import { recordChannels } from '../database/records/channels'
import { notificationChannels } from '../notifications/important'
import { paymentChannels } from '../payments/channels'
import { quoteChannels } from '../quotes/channels'
import { priceScheduleChannels, saleChannels } from '../sale/channels'
import { posDisplayChannels } from '../sale/display'
import { lookChannels } from '../settings/look/channels'
import { settingsChannels } from '../settings/save/save'
import { syncChannels } from '../sync/cloud-health'
import { hostOperationChannels } from '../sync/host-operations'
import { teamChannels } from '../team/channels'
import { maintenanceChannels } from './cache-maintenance'
import { frameChannels, frameFocusChannels } from './page/channels'
import { shortcutChannels } from './shortcut/shortcuts'
import { kioskChannels } from './window/kiosk'

/**
 * Every operation that the page may ask for, by channel name. A subsystem adds its own object here, once in the list
 * and once in the interface; `rendererApi.invoke` takes its payload and result types from there.
 */
export const channelGroups = [
  // In the order of registration. A name used twice stops the start.
  frameChannels,
  kioskChannels,
  maintenanceChannels,
  shortcutChannels,
  operatorChannels,
  accountChannels,
  cashChannels,
  hostOperationChannels,
  syncChannels,
  saleChannels,
  posDisplayChannels,
  catalogChannels,
  catalogImageChannels,
  catalogSpreadsheetChannels,
  paymentChannels,
  lookChannels,
  recordChannels,
  cleanupChannels,
  settingsChannels,
  notificationChannels,
  teamChannels,
  businessChannels,
  customerChannels,
  creditChannels,
  quoteChannels,
] as const

/** Registered before the finance rights and the once-per-request rule are in place; they would change nothing there. */
export const unguardedChannelGroups = [frameFocusChannels, priceScheduleChannels] as const

/**
 * An interface can extend a named type but not a "typeof" expression, so each group gets an alias
 * first. The aliases follow the handlers: a changed parameter or result reaches the callers' types
 * with no edit here.
 */
type Cleanup = typeof cleanupChannels
type Frame = typeof frameChannels
/**
 * This group and PriceSchedule stand in the unguarded list, yet need their types here as much as
 * the others, since the interface makes no difference between the two lists.
 */
type FrameFocus = typeof frameFocusChannels
type Kiosk = typeof kioskChannels
type Maintenance = typeof maintenanceChannels
type Operators = typeof operatorChannels
type Account = typeof accountChannels
type Cash = typeof cashChannels
type Catalog = typeof catalogChannels
type CatalogImages = typeof catalogImageChannels
type CatalogSpreadsheets = typeof catalogSpreadsheetChannels
type HostOperations = typeof hostOperationChannels
type Look = typeof lookChannels
type Notifications = typeof notificationChannels
type Payments = typeof paymentChannels
type Records = typeof recordChannels
type Sale = typeof saleChannels
type Settings = typeof settingsChannels
type Shortcut = typeof shortcutChannels
type PosDisplay = typeof posDisplayChannels
type PriceSchedule = typeof priceScheduleChannels
type Sync = typeof syncChannels
type Team = typeof teamChannels
type Business = typeof businessChannels
type Credit = typeof creditChannels
type Customers = typeof customerChannels
type Quotes = typeof quoteChannels

/**
 * Extending, rather than joining with "&", lets the compiler object when two groups declare the
 * same channel with incompatible handlers. Two handlers of identical type under one name would
 * still compile; that case is left to the registration. The order of the names has no effect here,
 * unlike in channelGroups.
 */
export interface Channels
  extends Account,
    Business,
    Sync,
    Team,
    Frame,
    FrameFocus,
    Kiosk,
    Operators,
    Maintenance,
    Cash,
    Cleanup,
    Catalog,
    CatalogImages,
    CatalogSpreadsheets,
    Credit,
    Customers,
    HostOperations,
    Look,
    Notifications,
    Payments,
    PosDisplay,
    PriceSchedule,
    Quotes,
    Records,
    Sale,
    Settings,
    Shortcut {}

/**
 * A union of the literal channel names, so a misspelt one fails to compile. This holds only while
 * each group keeps its exact keys: a group annotated as Record<string, ...> would widen the union
 * to any string. namingFields returns the type it was given, so wrapping a group in it loses
 * nothing.
 */
export type ChannelName = keyof Channels
// biome-ignore lint/suspicious/noExplicitAny: any handler's parameters and result
type Handler<C extends ChannelName> = Channels[C] extends (...payload: any[]) => any ? Channels[C] : never
/**
 * Only the first parameter counts, so whatever a handler needs from the page must travel in one
 * value. For a handler without parameters this comes out as undefined.
 */
export type PayloadOf<C extends ChannelName> = Parameters<Handler<C>>[0]
/**
 * Awaited removes the promise, so a handler that returns a number and one that returns a promise
 * of a number both give number. A handler can become asynchronous without changing this type.
 */
export type ResultOf<C extends ChannelName> = Awaited<ReturnType<Handler<C>>>

/** What the main process tells the page without being asked. */
export type PushName =
  | 'account:state-updated'
  | 'app:notification'
  | 'app:update-state'
  | 'branding:changed'
  | 'branding:sync-status'
  | 'business-profile:changed'
  | 'cash:close-required'
  | 'catalog:updated'
  | 'commerce:changed'
  | 'credit:booklet-paid'
  | 'customers:import:progress'
  | 'data:cleanup-completed'
  | 'delivery:new-order'
  | 'delivery:open-queue'
  | 'fast-remote:updated'
  | 'finance:spreadsheet:progress'
  | 'fiscal:queue-updated'
  | 'fiscal:training-mode-updated'
  | 'kiosk:blocked'
  | 'maintenance:activated'
  | 'maintenance:cache-status-changed'
  | 'maintenance:ended'
  | 'navigate:route'
  | 'notification:center'
  | 'online-orders:updated'
  | 'operator:session-revoked'
  | 'petshop:changed'
  | 'pos:display-settings-changed'
  | 'printer:background-state'
  | 'products:import-progress'
  | 'scale:status'
  | 'scale:weight'
  | 'settings:host-managed-changed'
  | 'shortcuts:changed'
  | 'storefront:catalog-synced'
  | 'storefront:order-detail-updated'
  | 'storefront:order-messages-updated'
  | 'storefront:provisioning-updated'
  | 'sync:background-state'
  | 'sync:data-updated'
  | 'sync:login-state'
  | 'tutorials:updated'
  | 'v653:updater-status'
