/*
 * Gathers the channel objects of the subsystems into two lists and derives from them the types
 * that describe a call from the page. The lists are values, read in order at registration; the
 * types below exist only for the compiler and follow the lists by themselves. From the lists comes
 * a union of groups, from the union one object type with every channel, and from that the name,
 * payload and result of a single channel. So a group added to either list extends all of these at
 * once, and a group in neither has no typed channels.
 */
import type { Written } from '../../desktop/channel'
import { autopartsChannels } from '../../modules/autoparts/main/channels'
import { branchChannels } from '../../modules/branches/main/channels'
import { gasChannels } from '../../modules/gas/main/channels'
import { petshopChannels } from '../../modules/petshop/main/channels'
import { repairChannels } from '../../modules/repairs/main/channels'
import { assistantChannels } from '../assistant/channels'
import { backupChannels } from '../backup/channels'
import { businessChannels } from '../business/channels'
import { cashChannels } from '../cash/channels'
import { catalogChannels } from '../catalog/channels'
import { catalogImageChannels } from '../catalog/images/channels'
import { catalogSpreadsheetChannels } from '../catalog/import/channels'
import { cleanupChannels } from '../cleanup/execute'
import { ownerQuestionChannels } from '../computer/owner-questions'
import { creditChannels } from '../credit/channels'
import { customerChannels } from '../customers/channels'
import { addressChannels } from '../delivery/address/channels'
import { deliveryChannels } from '../delivery/channels'
import { consumptionChannels } from '../finance/consumption/channels'
import { costChannels } from '../finance/costs/channels'
import { financeDashboardChannels } from '../finance/dashboard/channels'
import { financeEntryChannels } from '../finance/entries/channels'
import { ledgerChannels } from '../finance/ledger/channels'
import { financePurgeChannels } from '../finance/purge/channels'
import { financeSheetChannels } from '../finance/sheets/channels'
import { slipChannels } from '../finance/slips/channels'
import { fiscalChannels } from '../fiscal/channels'
import type { Groups } from '../frame/registration'
import { invoiceArchiveChannels } from '../invoices/archive/channels'
import { invoiceCorrectionChannels } from '../invoices/correction/channels'
import { invoiceEntryChannels } from '../invoices/entry/channels'
import { invoicePhotoChannels } from '../invoices/photos/channels'
import { invoicePreviewChannels } from '../invoices/preview/channels'
import { invoiceRemovalChannels } from '../invoices/removal/channels'
import { kitchenChannels } from '../kitchen/channels'
import { labelChannels } from '../labels/channels'
import { legacyChannels } from '../legacy/channels'
import { accountChannels } from '../login/account-channels'
import { operatorChannels } from '../login/operator-channels'
import { notificationChannels } from '../notifications/important'
import { reminderChannels } from '../notifications/reminders/channels'
import { onlineOrderChannels } from '../online-orders/channels'
import { paymentChannels } from '../payments/channels'
import { tefChannels } from '../payments/tef/channels'
import { printingChannels } from '../printing/channels'
import { quoteChannels } from '../quotes/channels'
import { recordChannels } from '../records/channels'
import { costRepairChannels } from '../reports/costs/channels'
import { dashboardChannels } from '../reports/dashboard/channels'
import { reportDocumentChannels } from '../reports/document/channels'
import { studioChannels } from '../reports/studio/channels'
import { reportTypeChannels } from '../reports/types/channels'
import { productReportChannels } from '../reports/types/products/channels'
import { exchangeChannels } from '../returns/exchange/channels'
import { returnedGoodsChannels } from '../returns/goods/channels'
import { returnMoneyChannels } from '../returns/money/channels'
import { returnSyncChannels } from '../returns/sync/channels'
import { priceScheduleChannels, saleChannels } from '../sale/channels'
import { posDisplayChannels } from '../sale/display'
import { salesHistoryChannels } from '../sales-history/channels'
import { scaleChannels } from '../scales/channels'
import { scaleLoadChannels } from '../scales/load/channels'
import { lookChannels } from '../settings/look/channels'
import { settingsChannels } from '../settings/save/save'
import { stockChannels } from '../stock/channels'
import { purchaseListChannels } from '../stock/purchase-list/channels'
import { purchaseChannels } from '../stock/purchases/channels'
import { supplierChannels } from '../stock/suppliers/channels'
import { storefrontCatalogChannels } from '../storefront/catalog/channels'
import { storefrontChannels } from '../storefront/channels'
import { storefrontCustomerChannels } from '../storefront/customers/channels'
import { supportChannels } from '../support/channels'
import { technicianChannels } from '../support/technician/channels'
import { tutorialChannels } from '../support/tutorials/channels'
import { syncChannels } from '../sync/cycle/channels'
import { hostOperationChannels } from '../sync/history/host-operations'
import { tableChannels } from '../tables/channels'
import { tabChannels } from '../tables/tab/channels'
import { teamChannels } from '../team/channels'
import { updateChannels } from '../updates/channels'
import { whatsappChannels } from '../whatsapp/channels'
import { maintenanceChannels } from './cache-maintenance'
import { frameChannels, frameFocusChannels } from './page/channels'
import { shortcutChannels } from './shortcut/shortcuts'
import { kioskChannels } from './window/kiosk'

/**
 * Every operation that the page may ask for, by channel name. A subsystem adds its own object to this list;
 * `rendererApi.invoke` takes its payload and result types from there. Each channel names beside it who may ask
 * (main/access/guards.ts).
 */
export const channelGroups = [
  // In the order of registration. A name used twice stops the start.
  frameChannels,
  kioskChannels,
  maintenanceChannels,
  shortcutChannels,
  operatorChannels,
  accountChannels,
  technicianChannels,
  supportChannels,
  cashChannels,
  hostOperationChannels,
  syncChannels,
  ownerQuestionChannels,
  saleChannels,
  posDisplayChannels,
  catalogChannels,
  catalogImageChannels,
  catalogSpreadsheetChannels,
  paymentChannels,
  tefChannels,
  printingChannels,
  scaleChannels,
  labelChannels,
  scaleLoadChannels,
  fiscalChannels,
  kitchenChannels,
  onlineOrderChannels,
  tableChannels,
  tabChannels,
  deliveryChannels,
  addressChannels,
  storefrontChannels,
  storefrontCatalogChannels,
  storefrontCustomerChannels,
  lookChannels,
  recordChannels,
  cleanupChannels,
  backupChannels,
  settingsChannels,
  notificationChannels,
  reminderChannels,
  tutorialChannels,
  teamChannels,
  businessChannels,
  customerChannels,
  creditChannels,
  quoteChannels,
  salesHistoryChannels,
  returnMoneyChannels,
  returnedGoodsChannels,
  exchangeChannels,
  returnSyncChannels,
  stockChannels,
  supplierChannels,
  purchaseListChannels,
  purchaseChannels,
  invoicePreviewChannels,
  invoiceEntryChannels,
  invoiceRemovalChannels,
  invoiceCorrectionChannels,
  invoiceArchiveChannels,
  invoicePhotoChannels,
  ledgerChannels,
  financePurgeChannels,
  financeEntryChannels,
  slipChannels,
  financeSheetChannels,
  financeDashboardChannels,
  costChannels,
  consumptionChannels,
  reportTypeChannels,
  productReportChannels,
  dashboardChannels,
  costRepairChannels,
  studioChannels,
  reportDocumentChannels,
  updateChannels,
  legacyChannels,
  whatsappChannels,
  autopartsChannels,
  petshopChannels,
  gasChannels,
  branchChannels,
  repairChannels,
  assistantChannels,
] as const satisfies Groups

/** Registered before the finance rights and the once-per-request rule are in place; they would change nothing there. */
export const unguardedChannelGroups = [frameFocusChannels, priceScheduleChannels] as const satisfies Groups

/**
 * The union of the group types from both lists, so that the unguarded channels are typed like the
 * others. This depends on `as const satisfies Groups` above: it checks the lists but keeps the
 * exact type of each element. With an annotation such as `: Groups` the elements would have the
 * general type and the individual channel names would be lost here.
 */
type Group = (typeof channelGroups | typeof unguardedChannelGroups)[number]
/**
 * Turns a union into an intersection. The first condition is spread over the union, so A | B
 * becomes ((each: A) => void) | ((each: B) => void); a single parameter type that suits both
 * functions must be A & B, and that is what `infer All` finds. The step is needed because `keyof
 * (A | B)` gives only the names that both groups share, while `keyof (A & B)` gives the names of
 * both. A name found in two groups is no type error here: its two handler types are simply
 * intersected.
 */
type AllOf<Union> = (Union extends unknown ? (each: Union) => void : never) extends (all: infer All) => void
  ? All
  : never

/** Every channel with its handler's type. */
export type Channels = AllOf<Group>

/**
 * The names as a union of literal strings, so a misspelt channel fails to compile. A group whose
 * type had a plain string index would widen this to every string and end that check.
 */
export type ChannelName = keyof Channels
// biome-ignore lint/suspicious/noExplicitAny: any handler's parameters and result
type Handler<C extends ChannelName> = Channels[C] extends (...payload: any[]) => any ? Channels[C] : never
/**
 * The type of the handler's first parameter; further parameters are not seen here. For a handler
 * `(payload?: { enabled?: boolean }) => ...` it is that object or undefined, and for one without
 * parameters it is undefined. `Handler` stands in between because `Parameters` accepts only
 * function types, which the compiler cannot assume of `Channels[C]` while C is still open; an
 * entry that is no function comes out as never.
 */
export type PayloadOf<C extends ChannelName> = Parameters<Handler<C>>[0]
/**
 * Takes the value type out of `Written` and leaves other types as they are. A union is treated
 * member by member, so `Written<A> | B` becomes `A | B` when B is not a `Written` itself.
 */
type Crossed<Result> = Result extends Written<infer Value> ? Value : Result
/**
 * What the caller holds after awaiting the call. The promise has to come off before `Crossed`
 * looks: a handler that returns `Promise<Written<A>>` gives `Written<A>` and then A, whereas
 * `Crossed` applied to the promise would not see the `Written` inside. A handler that answers
 * without a promise gives the same type, since `Awaited` leaves a plain value unchanged.
 */
export type ResultOf<C extends ChannelName> = Crossed<Awaited<ReturnType<Handler<C>>>>
