import { byOperator } from '../access/guards'
import { entityDeleteImpact } from './delete-impact'
import { listRecords } from './list'
import { pageRecords } from './page'
import { changeRecords, insertRecord, removeRecord, updateRecord } from './write'

export const recordChannels = byOperator({
  'db:list': listRecords,
  'entities:delete-impact': entityDeleteImpact,
  'db:insert': insertRecord,
  'db:update': updateRecord,
  'db:remove': removeRecord,
  'db:page': pageRecords,
  'db:bulk': changeRecords,
})
