/*
 * Ties the names of the card terminal's channels to the functions that answer them. The whole
 * table passes through byOperator; saving the configuration goes through byOwner as well, so a
 * handler added here as a plain entry gets just the operator's guard.
 */
import { byOperator, byOwner } from '../../access/guards'
import { tefManager, tefReprint } from './manager'
import { tefPayment } from './pay'
import { tefCancel, tefReversePending } from './reverse'
import { tefConfirm } from './settle'
import { chooseBridge, detectTef, saveTefConfig, tefStatusPayload, testTef } from './setup'
import { pendingTransactions, recentTransactions } from './transactions'

export const tefChannels = byOperator({
  'tef:status': tefStatusPayload,
  'tef:detect': detectTef,
  'tef:bridge-choose': chooseBridge,
  'tef:config-save': byOwner('configurar o TEF deste caixa', saveTefConfig),
  'tef:test': testTef,
  'tef:pay': tefPayment,
  'tef:confirm': tefConfirm,
  'tef:undo': tefReversePending,
  'tef:cancel': tefCancel,
  'tef:reprint': tefReprint,
  'tef:pending': pendingTransactions,
  'tef:manager': tefManager,
  'tef:list': recentTransactions,
})
