/*
 * Binds the purchase channels to their handlers; creating has the byOwnerOnHost guard besides
 * byOperator.
 */
import { byOperator, byOwnerOnHost } from '../../access/guards'
import { createPurchase } from './create'
import { listPurchases } from './list'

export const purchaseChannels = byOperator({
  'purchases:create': byOwnerOnHost('As notas de entrada e o estoque', createPurchase),
  'purchases:list': listPurchases,
})
