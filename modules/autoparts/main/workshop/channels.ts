/*
 * Ties the names of the workshop's channels to their handlers and wraps each group in the guard it
 * needs. Orders ask for one right and warranties for another, while the shelves and counts go
 * through byOperator.
 */
import { type Fields, idOf } from '../../../../common/fields'
import { byOperator, byOwnerOnHost, byOwnerWhereItIs, byRight } from '../../../../main/access/guards'
import { partWarranties, workshopOrders } from '../../../../main/database/schema/autoparts'
import { namingFields } from '../../../../main/frame/field-refusal'
import { listOrders } from './orders/list'
import { printOrder, saveOrderPdf } from './orders/paper'
import { saveOrder } from './orders/save'
import { countHistory, countStock } from './shelves/counts'
import { locationsOf, saveLocations, transfer } from './shelves/locations'
import { listWarranties } from './warranties/list'
import { saveWarranty } from './warranties/save'

/**
 * Only the two saves of orders and warranties are wrapped in namingFields: a refused field then
 * comes back inside the answer as fieldRefusal, and the caller must look for it there. On the
 * shelves, the two reading channels go without an owner's guard; saving locations, transferring
 * and counting have one.
 */
export const workshopChannels = {
  ...byRight('autoparts_workshop', {
    'autoparts:work-orders:list': listOrders,
    ...namingFields({
      'autoparts:work-orders:save': byOwnerWhereItIs('As ordens de serviço', workshopOrders, saveOrder),
    }),
    'autoparts:work-orders:print': printOrder,
    'autoparts:work-orders:pdf': saveOrderPdf,
  }),
  ...byRight('autoparts_warranty', {
    'autoparts:warranties:list': listWarranties,
    ...namingFields({
      'autoparts:warranties:save': byOwnerWhereItIs('As garantias e devoluções', partWarranties, saveWarranty),
    }),
  }),
  ...byOperator({
    'autoparts:stock-locations:list': ({ productId }: Fields) => locationsOf(idOf(productId)),
    'autoparts:stock-locations:save': byOwnerOnHost('Os depósitos e localizações da peça', saveLocations),
    'autoparts:stock-locations:transfer': byOwnerOnHost('A transferência entre depósitos', transfer),
    'autoparts:inventory:count': byOwnerOnHost('A contagem física do estoque', countStock),
    'autoparts:inventory:history': countHistory,
  }),
}
