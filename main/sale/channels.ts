import type { CheckoutRefusal, SalePayload, SaleResult } from '../../common/selling/sale'
import { localCheckoutFiscalState } from '../fiscal/sale-request'
import { createSale } from './create'
import { authorizeClearSale, authorizeDiscount } from './discount-authorization'
import { posBootstrap } from './pos/bootstrap'
import { findProduct } from './pos/product-find'
import { productsPage } from './pos/products-page'
import { quickUpdateProduct, toggleCustomProduct } from './pos/quick-update'
import { priceSchedule, savePriceSchedule } from './pricing/price-schedule'
import { tabSales } from './tab-sales'

/** Once per request id, and with the figures of an incomplete payment as an answer: both are seen to on the way here. */
const create: (payload: SalePayload) => Promise<SaleResult | CheckoutRefusal> = createSale

export const saleChannels = {
  'sales:create': create,
  'sales:authorize-discount': authorizeDiscount,
  'pos:clear-sale-authorize': authorizeClearSale,
  'pos:bootstrap': posBootstrap,
  'pos:fiscal-state': localCheckoutFiscalState,
  'pos:product-find': findProduct,
  'pos:products-page': productsPage,
  'pos:product-quick-update': quickUpdateProduct,
  'pos:custom-products:toggle': toggleCustomProduct,
  'pos:tab-sales': tabSales,
}

/** Needed by the till whatever its operator may do. */
export const priceScheduleChannels = {
  'pricing:schedule:get': priceSchedule,
  'pricing:schedule:save': savePriceSchedule,
}
