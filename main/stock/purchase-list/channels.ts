/*
 * Ties the purchase list's channel names to the functions that answer them. The whole map passes
 * through `byOperator`; entries that edit the list, recalculate it or receive goods are wrapped in
 * `byOwnerOnHost` as well.
 */
import { byOperator, byOwnerOnHost } from '../../access/guards'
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

const list = 'A lista de compras e a entrada de estoque'

/**
 * A new channel that changes the list or the stock needs the inner guard here, since the outer one
 * is the same for reading and writing. Single and bulk removal share one function.
 */
export const purchaseListChannels = byOperator({
  'purchase-list:get': purchaseListData,
  'purchase-list:options': purchaseListOptions,
  'purchase-list:recalculate': byOwnerOnHost('O recálculo da lista de compras', recalculatePurchaseList),
  'purchase-list:print': printPurchaseList,
  'purchase-list:whatsapp': writeToSupplier,
  'purchase-list:whatsapp-admin': writeToShop,
  'purchase-list:add': byOwnerOnHost(list, addToPurchaseList),
  'purchase-list:update': byOwnerOnHost(list, changePurchaseListItem),
  'purchase-list:update-bulk': byOwnerOnHost(list, changePurchaseListItems),
  'purchase-list:remove': byOwnerOnHost(list, removeFromPurchaseList),
  'purchase-list:remove-bulk': byOwnerOnHost(list, removeFromPurchaseList),
  'purchase-list:receive': byOwnerOnHost(list, receivePurchase),
  'purchase-list:receive-bulk': byOwnerOnHost(list, receivePurchases),
})
