/*
 * Binds the channel names that the screens call to the functions that answer them, and says which
 * right an operator needs for some of them. The whole table passes through `byOperator`; within
 * it, `byRule` and `byRight` wrap groups of handlers together with the words of a refusal, and the
 * wrapped groups are spread back into the same table. No work is done here: reading, saving and
 * sending belong to the imported handlers.
 */
import { hasPermission } from '../../common/people/roles'
import { byOperator, byRight, byRule } from '../access/guards'
import {
  readDeliverySettings,
  readStoreDeliverySettings,
  saveCoverage,
  saveDeliverySettings,
  saveStoreDeliverySettings,
} from './coverage/save'
import { deliveryDashboard, deliveryRuns } from './dashboard'
import {
  listDrivers,
  listPoints,
  listStoreDrivers,
  listStoreTables,
  listWaiters,
  listZones,
  readProfile,
  saveDrivers,
  savePoints,
  saveProfile,
  saveStoreDrivers,
  saveStoreTables,
  saveWaiters,
  saveZones,
} from './lists'
import { askMarketplace, ordersOverview } from './marketplaces'
import {
  answerRequest,
  answerReview,
  assignDriver,
  createRoute,
  listRequests,
  listReviews,
  readEmailTemplates,
  saveEmailTemplates,
} from './orders'
import { createPhoneOrder } from './phone-order'
import { companyLocation, openDriverApp, openWaiterApp } from './place'
import { deliveryReportChannels } from './reports'

/**
 * The place of an entry decides its guard. Orders and marketplaces open to whoever has `sell` or
 * `reports`; the other groups ask for one right each. `byRight` takes a table of handlers or a
 * single one, as for `storefront:save-tables`, whose result stands under its name instead of being
 * spread. All of it ends up in one object, so a name written twice would keep the later handler
 * with the later guard only.
 */
export const deliveryChannels = byOperator({
  'delivery:drivers:list': listDrivers,
  'storefront:delivery-drivers': listStoreDrivers,
  'delivery:settings': readDeliverySettings,
  'storefront:delivery-settings': readStoreDeliverySettings,
  'storefront:delivery-zones': listZones,
  'delivery:points:list': listPoints,
  'delivery:points:save': savePoints,
  'delivery:waiters:list': listWaiters,
  'delivery:waiters:save': saveWaiters,
  'storefront:tables': listStoreTables,
  'delivery:operation-profile': readProfile,
  'delivery:operation-profile:save': saveProfile,
  'delivery:dashboard': deliveryDashboard,
  'delivery:runs': deliveryRuns,
  ...deliveryReportChannels,

  'delivery:email-templates': readEmailTemplates,
  'delivery:email-templates:save': saveEmailTemplates,
  'delivery:reviews': listReviews,
  'delivery:review:action': answerReview,
  'delivery:requests': listRequests,
  'delivery:request:action': answerRequest,
  'storefront:assign-driver': assignDriver,
  'delivery:route:create': createRoute,
  'delivery:phone-order:create': createPhoneOrder,

  'delivery:company-location': companyLocation,
  'account:open-waiter': openWaiterApp,
  'account:open-driver': openDriverApp,

  ...byRule(
    operator => hasPermission(operator, 'sell') || hasPermission(operator, 'reports'),
    'Sem permissão para consultar pedidos.',
    { 'delivery:channel430': askMarketplace, 'delivery:overview428': ordersOverview },
  ),
  ...byRight(
    'delivery_drivers',
    { 'delivery:drivers:save': saveDrivers, 'storefront:save-delivery-drivers': saveStoreDrivers },
    'Seu operador não tem permissão para alterar entregadores.',
  ),
  'storefront:save-tables': byRight(
    'tables',
    saveStoreTables,
    'Seu operador não tem permissão para alterar mesas e comandas.',
  ),
  ...byRight(
    'settings',
    {
      'delivery:settings:save': saveDeliverySettings,
      'delivery:coverage:save': saveCoverage,
      'storefront:save-delivery-settings': saveStoreDeliverySettings,
      'storefront:save-delivery-zones': saveZones,
    },
    'Seu operador não tem permissão para alterar taxas e áreas de entrega.',
  ),
})
