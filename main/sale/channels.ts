import type { SalePayload } from '../../common/selling/sale'
import { byOperator, byOwnerOnHost } from '../access/guards'
import { catalogEdit } from '../catalog/guard'
import { localCheckoutFiscalState } from '../fiscal/checkout-state'
import { agreeSale } from './agreement/agree'
import { authorizeClearSale, authorizeDiscount } from './checkout/discount-authorization'
import { createSale } from './create'
import { oncePerRequest, withCheckoutDiagnostics } from './create-once'
import { posBootstrap } from './pos/bootstrap'
import { findProduct } from './pos/product-find'
import { productsPage } from './pos/products-page'
import { quickUpdateProduct, toggleCustomProduct } from './pos/quick-update'
import { priceSchedule, savePriceSchedule } from './pricing/price-schedule'
import { tabSales } from './tab-sales'

export const saleChannels = byOperator({
  'sales:agree': (payload: SalePayload) => withCheckoutDiagnostics(payload, agreeSale),
  'sales:create': oncePerRequest(createSale),
  'sales:authorize-discount': authorizeDiscount,
  'pos:clear-sale-authorize': authorizeClearSale,
  'pos:bootstrap': posBootstrap,
  'pos:fiscal-state': localCheckoutFiscalState,
  'pos:product-find': findProduct,
  'pos:products-page': productsPage,
  'pos:product-quick-update': catalogEdit('A edição rápida do catálogo', quickUpdateProduct),
  'pos:custom-products:toggle': catalogEdit('Os produtos escolhidos do frente de caixa', toggleCustomProduct),
  'pos:tab-sales': tabSales,
})

/** Needed by the till whatever its operator may do. */
export const priceScheduleChannels = byOperator({
  'pricing:schedule:get': priceSchedule,
  'pricing:schedule:save': byOwnerOnHost('Preços por horário', savePriceSchedule),
})
