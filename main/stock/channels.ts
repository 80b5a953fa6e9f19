import { byOwnerOnHost } from '../access/guards'
import { catalogEdit } from '../catalog/guard'
import { listAlerts, markAlertSeen, replenish } from './alerts/alerts'
import { inventoryBalance } from './balance/balance'
import { addStockEntry } from './entry/add'
import { previewStockEntry } from './entry/preview'
import { expirySummary } from './lots/expiry'
import { deleteLot, productLots, receiveLot, updateLot } from './lots/lots'

const deliveries = 'A entrada manual de estoque'

export const stockChannels = {
  'stock:bulk-preview': catalogEdit(deliveries, previewStockEntry, 'stock_entry'),
  'stock:bulk-add': catalogEdit(deliveries, addStockEntry, 'stock_entry'),
  'product:batches:list': productLots,
  'product:batches:receive': byOwnerOnHost('A entrada de lotes', receiveLot),
  'product:batches:update': byOwnerOnHost('A edição de lotes', updateLot),
  'product:batches:delete': byOwnerOnHost('A exclusão de lotes', deleteLot),
  'expiry:summary': expirySummary,
  'reports:inventory-balance': inventoryBalance,
  'stock-alerts:list': listAlerts,
  'stock-alerts:seen': markAlertSeen,
  'stock-alerts:replenish': catalogEdit('A reposição manual do estoque', replenish, 'adjust_stock'),
}
