import { byOwner, onHost } from '../../access/guards'
import { createPurchase } from './create'
import { listPurchases } from './list'

export const purchaseChannels = {
  'purchases:create': byOwner('lançar notas de entrada', onHost('As notas de entrada e o estoque', createPurchase)),
  'purchases:list': listPurchases,
}
