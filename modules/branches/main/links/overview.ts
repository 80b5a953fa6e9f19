/*
 * Reads the hub for the company that is open and shapes it for display, without writing anything.
 * `branchOverview` gives its links as seen from its own side, the totals and the latest 100
 * transfers; `transferHistory` gives one page of 40, filtered by standing and search text. Both
 * put their own condition into `listed`, which picks the ids first and then reads those rows, and
 * pass the result through `listTransfers`.
 */
import { type Fields, textOf } from '../../../../common/fields'
import { foldSearchText } from '../../../../common/text'
import { deviceRoleState } from '../../../../main/computer/role'
import { sameTenant } from '../../../../main/database/companies/active-account'
import { statement } from '../../../../main/database/statements'
import { type Actor, storedActor } from '../actor'
import { type CompanyEntry, companyName, ownCompany, savedCompanies } from '../hub/companies'
import { hub } from '../hub/hub'
import { type ListedRow, type ListedTransfer, listTransfers } from '../transfers/standing'
import type { LinkRow } from './links'

export type Link = Omit<LinkRow, 'created_by'> & {
  created_by: Actor
  /** The company on the other side. */
  otherId: string
  otherName: string
  canAccept: boolean
}

export type BranchOverview = {
  tenantId: string
  companyName: string
  localOnly: true
  isHost: boolean
  accounts: CompanyEntry[]
  /**
   * Null where the company has no transfers at all: SUM over no rows is NULL, not 0.
   */
  totals: { pending: number | null; transit: number | null; received: number | null }
  links: Link[]
  transfers: ListedTransfer[]
}

/** Whole rows are read for these alone: the goods of all others are megabytes. */
const listed = (chosen: string) => `
  SELECT id, source, destination, creator, kind, note, status, created_by, created_at, dispatched, received,
    json_array_length(lines) AS line_count
  FROM transfers WHERE id IN (SELECT id FROM transfers ${chosen}) ORDER BY created_at DESC, id`

export function branchOverview(): BranchOverview {
  const tenantId = ownCompany()
  const accounts = savedCompanies()
  const links = statement<LinkRow>(hub(), 'SELECT * FROM links WHERE ? IN (a, b) ORDER BY updated_at DESC').all(
    tenantId,
  )
  // A comparison is 1 or 0 in SQLite, so SUM counts the rows where it holds. One with dispatched =
  // 1 and received = 0 adds 1 to transit and nothing to the others. An aggregate without GROUP BY
  // gives one row even for an empty table, hence the `!`.
  const totals = statement<BranchOverview['totals']>(
    hub(),
    `SELECT SUM(status = 'open' AND dispatched = 0) AS pending, SUM(dispatched = 1 AND received = 0) AS transit,
       SUM(received) AS received FROM transfers WHERE ? IN (source, destination)`,
  ).get(tenantId)!
  const latest = statement<ListedRow>(
    hub(),
    listed('WHERE ? IN (source, destination) ORDER BY created_at DESC, id LIMIT 100'),
  ).all(tenantId)
  return {
    tenantId,
    companyName: companyName(tenantId, accounts),
    localOnly: true,
    isHost: deviceRoleState().isHost,
    accounts,
    totals,
    links: links.map(link => {
      // The row is the same for both companies; this turns it to the reader's side. If this
      // company is `b`, the other one is `a` and a pending link can be accepted here.
      const invited = sameTenant(link.b, tenantId)
      const otherId = invited ? link.a : link.b
      return {
        ...link,
        created_by: storedActor(link.created_by),
        otherId,
        otherName: companyName(otherId, accounts),
        canAccept: invited && link.status === 'pending',
      }
    }),
    transfers: listTransfers(latest),
  }
}

/**
 * Conditions that go into the SQL as they stand. A request and a draft differ by `kind` alone.
 */
const states: Record<string, string> = {
  received: 'received = 1',
  transit: 'dispatched = 1 AND received = 0',
  cancelled: "status = 'cancelled'",
  draft: "kind = 'transfer' AND status = 'open' AND dispatched = 0",
  requested: "kind = 'request' AND status = 'open' AND dispatched = 0",
}

const pageSize = 40

export type TransferHistory = { rows: ListedTransfer[]; total: number; page: number; pageSize: number }

export function transferHistory({ page: asked, status, search }: Fields): TransferHistory {
  const tenantId = ownCompany()
  // Pages count from 1: '3.7' becomes 3, while 'abc', 0 and -2 all become 1, so the offset below
  // is never negative.
  const page = Math.max(1, Math.trunc(Number(asked)) || 1)
  const text = foldSearchText(textOf(search).slice(0, 100))
  // The status is used as a key and its own text never enters the SQL. `hasOwn` keeps inherited
  // names such as 'constructor' from matching; an unknown status filters nothing.
  const standing = Object.hasOwn(states, textOf(status)) ? states[textOf(status)] : 'TRUE'
  // The search is folded like the `searched` column, or the two would not meet. `instr` takes %
  // and _ literally, and an empty search leaves its condition out.
  const from = `WHERE @tenantId IN (source, destination) AND ${standing} ${text && 'AND instr(searched, @text) > 0'}`
  const values = { tenantId, text }
  const total = statement<number>(hub(), `SELECT COUNT(*) FROM transfers ${from}`).pluck().get(values) as number
  // Page 3 skips 80 rows and shows the 81st to the 120th. The id settles the order of equal times,
  // so that no row moves between pages.
  const rows = statement<ListedRow>(
    hub(),
    listed(`${from} ORDER BY created_at DESC, id LIMIT ${pageSize} OFFSET @skipped`),
  ).all({ ...values, skipped: (page - 1) * pageSize })
  return { rows: listTransfers(rows), total, page, pageSize }
}
