/*
 * Answers a request for the ledger with rows, sums and groups that all rest on one condition.
 * Names are linked to customers and credit statuses refreshed before anything is read, since both
 * can change what the condition finds. The sums come first because their counts set the number of
 * pages and tell where the open entries end.
 */
import { numberOf } from '../../../common/fields'
import type { LedgerList, LedgerListRequest } from '../../../common/finance/ledger'
import { creditStatusRefresh } from '../../credit/status-refresh'
import { businessDate } from '../../frame/clock'
import { ledgerEntries } from './entry'
import { amongOpen, isOpen, ledgerCondition } from './filter'
import { ledgerSums } from './sums'
import { unifiedFinance } from './unified'

/** A page of the ledger, with the sums and groups of the whole filter. */
export function ledgerList(request: LedgerListRequest = {}): LedgerList {
  unifiedFinance()
  creditStatusRefresh()
  const condition = ledgerCondition(request, businessDate())
  const { where, values } = condition
  const { totals, groups, open } = ledgerSums(condition)
  const total = totals.count
  if (request.selection === true) {
    const rows = ledgerEntries(`${where} ORDER BY ledger_due, id`, values)
    return { rows, total, totals, groups: [], page: 1, pages: 1, pageSize: rows.length }
  }
  // Sizes are held between 10 and 200, so 5 becomes 10.
  const pageSize = Math.min(200, Math.max(10, Math.trunc(numberOf(request.pageSize)) || 50))
  const pages = Math.max(1, Math.ceil(total / pageSize))
  const page = Math.min(pages, Math.max(1, Math.trunc(numberOf(request.page)) || 1))
  const limit = page * pageSize
  // With 21 open entries and pages of 10, page 2 ends at 20 and needs only the open ones; page 3
  // ends at 30 and must look at all.
  const onPage = pageOf(limit <= open ? `${where} AND ${amongOpen}` : where)
  const rows = ledgerEntries(`id IN (${onPage}) ORDER BY ${isOpen} DESC, ledger_due, id`, {
    ...values,
    limit: pageSize,
    offset: limit - pageSize,
  })
  return { rows, total, totals, groups, page, pages, pageSize }
}

/** Whole rows are read for the page alone, not for all that are put in order. */
const pageOf = (where: string) => `
  SELECT id FROM (SELECT id, ${isOpen} AS is_open, ledger_due FROM finance_debt_ledger WHERE ${where} LIMIT -1)
  ORDER BY is_open DESC, ledger_due, id LIMIT @limit OFFSET @offset`
