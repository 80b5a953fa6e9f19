/*
 * Puts the credit handlers of the subfolders and of this folder into one table and hands it to
 * `byOperator`. The handlers that take money here also go through `byItsName`. Both bulk names
 * lead to the same handler, so a change to it shows under either. A name in two spreads would be
 * answered by the later one.
 */
import { byItsName, byOperator } from '../access/guards'
import { bookletChannels } from './booklet/channels'
import { customerDebtChannels } from './customer-debt/channels'
import { debtChannels } from './debts/channels'
import { creditDefaults } from './defaults'
import { creditDocumentChannels } from './documents/channels'
import { lateInterestChannels } from './late-interest/channels'
import { creditBulkReceive } from './receive/bulk'
import { payCreditInstallment, receiveCreditPayment } from './receive/receive'
import { slipChannels } from './slips/channels'
import { creditSummaryData } from './summary/summary'
import { trackingChannels } from './tracking/channels'

export const creditChannels = byOperator({
  'credit:defaults': creditDefaults,
  'credit:summary': creditSummaryData,
  'credit:receive': byItsName(receiveCreditPayment),
  'credit:pay': byItsName(payCreditInstallment),
  'credit:bulk-receive': byItsName(creditBulkReceive),
  'credit:bulk-pay': byItsName(creditBulkReceive),
  ...customerDebtChannels,
  ...lateInterestChannels,
  ...debtChannels,
  ...bookletChannels,
  ...trackingChannels,
  ...slipChannels,
  ...creditDocumentChannels,
})
