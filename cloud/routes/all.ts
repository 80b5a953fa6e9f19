/*
 * Joins the route tables of the single modules into two: one answered without a login, one for a
 * company that is logged in. Each table maps a method and path, such as "GET /api/branding", to
 * its handler. Some modules give a part to both, as accounts does with login in the open table and
 * logout in the other. Which table a route is spread into therefore decides whether it needs a
 * login.
 */
import type { CompanyRoutes, OpenRoutes } from '../ask'
import { accountRoutes, openAccountRoutes } from './accounts'
import { autopartsRoutes, openPriceTableRoutes } from './autoparts'
import { backupRoutes } from './backups'
import { cashRoutes } from './cash/cash'
import { catalogRoutes } from './catalog'
import { commandRoutes } from './commands'
import { deviceRoutes } from './devices'
import { documentRoutes } from './fiscal/documents'
import { noteRoutes } from './fiscal/notes'
import { purchaseRoutes } from './fiscal/purchases'
import { setUpRoutes } from './fiscal/set-up'
import { assistantRoutes } from './help/assistant'
import { ticketRoutes } from './help/tickets'
import { tutorialRoutes } from './help/tutorials'
import { libraryRoutes } from './library'
import { masterRoutes } from './master'
import { officeRoutes, openOfficeRoutes } from './office'
import { paymentRoutes } from './payments/payments'
import { openPlaceRoutes, placeRoutes } from './places'
import { pushRoutes } from './push'
import { returnRoutes } from './returns'
import { productTransactionRoutes } from './sales/product-transactions'
import { saleActionRoutes } from './sales/sale-actions'
import { saleRoutes } from './sales/sales'
import { storefrontReportRoutes } from './sales/storefront-reports'
import { commerceRoutes } from './store/commerce'
import { storeCustomerRoutes } from './store/customers'
import { marketplaceRoutes } from './store/marketplaces'
import { storeOrderRoutes } from './store/orders'
import { publishedRoutes } from './store/published'
import { storeReportRoutes } from './store/reports'
import { storeSettingRoutes } from './store/settings'
import { storeSiteRoutes } from './store/site'
import { whatsappRoutes } from './store/whatsapp'
import { openUpdateRoutes } from './updates'

/** Answered without a login. */
export const openRoutes: OpenRoutes = {
  ...openAccountRoutes,
  ...openOfficeRoutes,
  ...openPlaceRoutes,
  ...openPriceTableRoutes,
  ...openUpdateRoutes,
}

/**
 * Two modules that use the same method and path raise no error here: the later spread replaces the
 * earlier handler. A new key should therefore be searched for in the other tables first. A path
 * written with another parameter name is a different key, so such a pair stays side by side.
 */
export const companyRoutes: CompanyRoutes = {
  ...accountRoutes,
  ...assistantRoutes,
  ...autopartsRoutes,
  ...backupRoutes,
  ...cashRoutes,
  ...catalogRoutes,
  ...commandRoutes,
  ...deviceRoutes,
  ...setUpRoutes,
  ...noteRoutes,
  ...documentRoutes,
  ...purchaseRoutes,
  ...libraryRoutes,
  ...masterRoutes,
  ...officeRoutes,
  ...paymentRoutes,
  ...placeRoutes,
  ...productTransactionRoutes,
  ...pushRoutes,
  ...returnRoutes,
  ...saleActionRoutes,
  ...saleRoutes,
  ...storefrontReportRoutes,
  ...marketplaceRoutes,
  ...storeOrderRoutes,
  ...storeCustomerRoutes,
  ...storeReportRoutes,
  ...storeSettingRoutes,
  ...storeSiteRoutes,
  ...ticketRoutes,
  ...tutorialRoutes,
  ...publishedRoutes,
  ...commerceRoutes,
  ...whatsappRoutes,
}
