/*
 * Binds the channel names that pages call to the functions that read, change and charge tables.
 * The whole map goes through the operator guard; changes to tables and the taking of partial
 * payments pass a guard for their particular right as well, each with its own refusal text.
 */
import { byOperator, byRight } from '../access/guards'
import { tablePartialSummaryR8 } from './account'
import { createTableBatch } from './board/furnish'
import { tableHistory } from './board/history'
import { listTables, readTable, tablesAtAGlance, tablesInService } from './board/list'
import { nextNumber } from './board/numbers'
import { saveTable } from './board/save'
import { changeStatus } from './board/seat'
import { correctPartial } from './money/correct'
import { cancelTab, clearAccount, settled } from './money/leave'
import { receivePartial } from './money/receive'
import { resolveSourceItems } from './source-items'

const mayChange = 'Seu operador não tem permissão para alterar mesas e comandas.'

/**
 * A channel listed outside byRight has only the operator guard before it here, so one that changes
 * tables belongs in the 'tables' group. The detail and partial-summary channels give the same
 * summary and differ only in the key that carries the table's id: id or tableId.
 */
export const tableChannels = byOperator({
  'delivery:dashboard-fast': tablesAtAGlance,
  'delivery:tables:list': listTables,
  'delivery:tables:open': tablesInService,
  'delivery:tables:next-number': nextNumber,
  'delivery:table:get': readTable,
  'delivery:table:history': tableHistory,
  'delivery:table:detail': ({ id }: { id: number }) => tablePartialSummaryR8(id),
  'delivery:table:partial-summary': ({ tableId }: { tableId: number }) => tablePartialSummaryR8(tableId),
  'delivery:table:settled': settled,
  'pos:resolve-source-items': resolveSourceItems,

  ...byRight(
    'tables',
    {
      'delivery:table:save': saveTable,
      'delivery:tables:create-batch': createTableBatch,
      'delivery:table:status': changeStatus,
      'delivery:table:cancel': cancelTab,
    },
    mayChange,
  ),
  'delivery:table:partial-pay': byRight(
    'table_partial_payment',
    receivePartial,
    'Seu operador não tem permissão para receber pagamentos parciais de mesas.',
  ),

  // The PIN of the owner or an administrator decides.
  'delivery:table:partial-admin': correctPartial,
  'delivery:table:delete': clearAccount,
})
