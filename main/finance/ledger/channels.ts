/*
 * Binds each finance channel to its handler; the list and the detail are wrapped so that only the
 * request, or the id within it, is handed on.
 */
import type { LedgerListRequest } from '../../../common/finance/ledger'
import { byItsName } from '../../access/guards'
import { changeLedgerEntries } from './change'
import { linkExisting } from './customers'
import { ledgerDetail } from './detail'
import { ledgerList } from './list'
import { payByPin, payEntry } from './pay-by-pin'

export const ledgerChannels = byItsName({
  'finance:list': (request?: LedgerListRequest) => ledgerList(request),
  'finance:detail': ({ id }: { id: number }) => ledgerDetail(id),
  'finance:link-customers': linkExisting,
  'finance:bulk-update': changeLedgerEntries,
  'finance:batch-payment': payByPin,
  'finance:payment': payEntry,
})
