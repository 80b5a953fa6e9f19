import { purchaseListItems } from '../../database/schema/stock'
import type { Source } from '../../sync/people/master/travel'
import { listedRows } from './list'
import { takeOverList } from './take-over'

export const purchaseListSource: Source = {
  section: 'purchaseList',
  table: purchaseListItems,
  most: 10_000,
  rowId: 'item.id',
  // A row's own id is that of its product, which may stand there in several sizes.
  read: (condition, ...values) =>
    listedRows(condition, ...values).map(row => ({ ...row, sourceMasterId: String(row.list_id) })),
  inherit: { takeOver: takeOverList },
}
