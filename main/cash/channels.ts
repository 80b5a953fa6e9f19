/*
 * Maps the channel names for cash sessions, people lookup and the cash drawer to the functions
 * that answer them. The whole table goes through byOperator, and the two report entries go through
 * byOwner as well.
 */
import { byOperator, byOwner } from '../access/guards'
import { closeCash } from './close'
import { openCashDrawer } from './drawer'
import { cashHistory } from './history'
import { moveCash } from './movement'
import { openCash } from './open'
import { searchPeople } from './people'
import { printCashDay, printCashSummary } from './reports/print'
import { reviewCash, reviewManyCash } from './review'
import { cashStatus, cashSummary, quickCurrentCashStatus } from './status'

/**
 * The report chosen in cash:close does not pass byOwner here; closeCash makes its own check before
 * it prints one.
 */
export const cashChannels = byOperator({
  'cash:quick-status': quickCurrentCashStatus,
  'cash:status': cashStatus,
  'cash:summary': cashSummary,
  'cash:open': openCash,
  'cash:movement': moveCash,
  'operations:lookup': searchPeople,
  'cash:close': closeCash,
  'cash:history': cashHistory,
  'cash:review': reviewCash,
  'cash:review-bulk': reviewManyCash,
  'cash:print-summary': byOwner('imprimir o fechamento do caixa', printCashSummary),
  'cash:print-day': byOwner('imprimir o relatório diário de fechamento', printCashDay),
  'hardware:drawer': openCashDrawer,
})
