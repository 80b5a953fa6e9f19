import { byOwner, onHost } from '../../access/guards'
import {
  addToPurchaseList,
  changePurchaseListItem,
  changePurchaseListItems,
  recalculatePurchaseList,
  removeFromPurchaseList,
} from './edit'
import { purchaseListOptions } from './goods'
import { purchaseListData } from './list'
import { writeToShop, writeToSupplier } from './messages'
import { printPurchaseList } from './paper'
import { receivePurchase, receivePurchases } from './receive'

/** The list is the Host's, and for owner and administrators. */
const listEdit = <H extends (payload: never) => unknown>(
  handler: H,
  label = 'A lista de compras e a entrada de estoque',
): H => byOwner(`alterar ${label.toLowerCase()}`, onHost(label, handler))

export const purchaseListChannels = {
  'purchase-list:get': purchaseListData,
  'purchase-list:options': purchaseListOptions,
  'purchase-list:recalculate': listEdit(recalculatePurchaseList, 'O recálculo da lista de compras'),
  'purchase-list:print': printPurchaseList,
  'purchase-list:whatsapp': writeToSupplier,
  'purchase-list:whatsapp-admin': writeToShop,
  'purchase-list:add': listEdit(addToPurchaseList),
  'purchase-list:update': listEdit(changePurchaseListItem),
  'purchase-list:update-bulk': listEdit(changePurchaseListItems),
  'purchase-list:remove': listEdit(removeFromPurchaseList),
  'purchase-list:remove-bulk': listEdit(removeFromPurchaseList),
  'purchase-list:receive': listEdit(receivePurchase),
  'purchase-list:receive-bulk': listEdit(receivePurchases),
}
