/*
 * Maps the stock channels to their handlers and sets who may call each one. The whole table goes
 * through byOperator, and the entries that change deliveries, lots or stock levels add a stricter
 * guard of their own. Each of those guards gets a Portuguese name for the action.
 */
import { byOperator, byOwnerOnHost, byOwnerWhereItIs } from '../access/guards'
import { catalogEdit } from '../catalog/guard'
import { productBatches } from '../database/schema/stock'
import { answerBeside, type Known } from '../reports/reading/beside'
import { listAlerts, markAlertSeen, replenish } from './alerts/alerts'
import { whatIsAway } from './away/what-is-away'
import type { BalanceRequest } from './balance/balance'
import { addStockEntry } from './entry/add'
import { previewStockEntry } from './entry/preview'
import { expirySummary } from './lots/expiry'
import { deleteLot, productLots, receiveLot, updateLot } from './lots/lots'

/**
 * The guard opens its refusal with this name, so the preview and the entry are refused in the same
 * words.
 */
const deliveries = 'A entrada manual de estoque'

export const stockChannels = byOperator({
  'stock:bulk-preview': catalogEdit(deliveries, previewStockEntry, 'stock_entry'),
  'stock:bulk-add': catalogEdit(deliveries, addStockEntry, 'stock_entry'),
  'stock:away': whatIsAway,
  'product:batches:list': productLots,
  'product:batches:receive': byOwnerOnHost('A entrada de lotes', receiveLot),
  'product:batches:update': byOwnerWhereItIs('A edição de lotes', productBatches, updateLot),
  'product:batches:delete': byOwnerWhereItIs('A exclusão de lotes', productBatches, deleteLot),
  'expiry:summary': expirySummary,
  // A page that shows it asks every few seconds.
  'reports:inventory-balance': (request: BalanceRequest & Known = {}) => answerBeside('inventoryBalance', request),
  'stock-alerts:list': listAlerts,
  'stock-alerts:seen': markAlertSeen,
  'stock-alerts:replenish': catalogEdit('A reposição manual do estoque', replenish, 'adjust_stock'),
})
