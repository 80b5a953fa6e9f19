import { byOperator, byOwnerOnHost } from '../access/guards'
import { catalogEdit } from '../catalog/guard'
import { answerBeside, type Known } from '../reports/reading/beside'
import { listAlerts, markAlertSeen, replenish } from './alerts/alerts'
import type { BalanceRequest } from './balance/balance'
import { addStockEntry } from './entry/add'
import { previewStockEntry } from './entry/preview'
import { expirySummary } from './lots/expiry'
import { deleteLot, productLots, receiveLot, updateLot } from './lots/lots'

const deliveries = 'A entrada manual de estoque'

export const stockChannels = byOperator({
  'stock:bulk-preview': catalogEdit(deliveries, previewStockEntry, 'stock_entry'),
  'stock:bulk-add': catalogEdit(deliveries, addStockEntry, 'stock_entry'),
  'product:batches:list': productLots,
  'product:batches:receive': byOwnerOnHost('A entrada de lotes', receiveLot),
  'product:batches:update': byOwnerOnHost('A edição de lotes', updateLot),
  'product:batches:delete': byOwnerOnHost('A exclusão de lotes', deleteLot),
  'expiry:summary': expirySummary,
  // A page that shows it asks every few seconds.
  'reports:inventory-balance': (request: BalanceRequest & Known = {}) => answerBeside('inventoryBalance', request),
  'stock-alerts:list': listAlerts,
  'stock-alerts:seen': markAlertSeen,
  'stock-alerts:replenish': catalogEdit('A reposição manual do estoque', replenish, 'adjust_stock'),
})
