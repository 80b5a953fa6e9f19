/*
 * Binds the channel names for records to their functions; the writing ones pass through byOperator
 * first with a refusal message of their own, then again together with the reading ones.
 */
import { byOperator } from '../access/guards'
import { entityDeleteImpact } from './delete-impact'
import { listRecords } from './list'
import { pageRecords } from './page'
import { changeRecords, insertRecord, removeRecord, updateRecord } from './write'

const writing = byOperator(
  {
    'db:insert': insertRecord,
    'db:update': updateRecord,
    'db:remove': removeRecord,
    'db:bulk': changeRecords,
  },
  'Entre com o seu PIN. Somente o proprietário ou um administrador altera todos os cadastros.',
)

export const recordChannels = byOperator({
  ...writing,
  'db:list': listRecords,
  'entities:delete-impact': entityDeleteImpact,
  'db:page': pageRecords,
})
