/*
 * Runs the ledger's list and detail channels against a shop whose eight entries are made anew
 * before each test. Entries 1 and 2 come from a sale on credit, 3 to 8 are written straight into
 * the accounts table, and the expected ids follow from that order of insertion. The clock stands
 * at 31 July 2026, which decides what is overdue. The tests go from the order, sums and groups of
 * the whole list to filters, paging and the detail of one entry.
 */
import { afterEach, beforeEach, expect, test } from 'vitest'
import type { LedgerFilter, LedgerListRequest } from '../../../common/finance/ledger'
import { openShop, ritaPin, type Shop } from '../../../tests/shop'

let shop: Shop

/** Ana owes two installments, the first overdue, and a loose debt; the dairy is owed and owes; the power bill has nobody. */
beforeEach(async () => {
  shop = await openShop({ login: ritaPin, at: '2026-07-31T15:00:00Z' })
  shop.db.exec(`INSERT INTO customers (name, created_at, updated_at) VALUES ('Ana João', '', '');
    INSERT INTO suppliers (name, created_at, updated_at) VALUES ('Laticínios Vale', '', '')`)
  // 80 in two installments makes entries 1 and 2 of 40 each, so the first row inserted by hand
  // below is entry 3.
  const debt = { customerId: 1, amount: 80, installments: 2, firstDueDate: '2026-07-31' }
  await shop.invoke('credit:manual-create', { ...debt, pin: ritaPin })
  // Only the installment's own due date is moved to yesterday; the list still shows entry 1 as
  // overdue, because the ledger takes the date from the installment.
  shop.db.exec(`UPDATE credit_installments SET due_date = '2026-07-30' WHERE id = 1;
    INSERT INTO accounts (type, description, customer_id, supplier_id, amount, paid_amount, due_date, status, created_at, updated_at) VALUES
      ('receivable', 'Emprestado', 1, NULL, 100, 40, '2026-07-31', 'open', '', ''),
      ('payable', 'Leite', NULL, 1, 30, 30, '2026-07-01', 'paid', '', ''),
      ('receivable', 'Vasilhames 100%', NULL, 1, 12, 0, '2026-08-01', 'open', '', ''),
      ('payable', 'Luz', NULL, NULL, 90, 0, '2026-08-02', 'cancelled', '', ''),
      ('payable', 'Água', NULL, NULL, 0.1, 0, '2026-08-02', 'open', '', ''),
      ('payable', 'Água', NULL, NULL, 0.2, 0, '2026-08-02', 'open', '', '')`)
})
afterEach(() => shop.close())

const list = (request: LedgerListRequest = {}) => shop.invoke('finance:list', request)

test('the open ones come first, the sums are those of all, and each party is one group', async () => {
  // A page size of 5 is raised to the least allowed, 10, so all eight entries fit on one page.
  const { rows, totals, groups, pages, pageSize } = await list({ pageSize: 5 })
  // Within the open ones the due date decides, then the id: 7 and 8 share 2 August. Entry 4 was
  // due on 1 July, before all others, and still comes after the open ones because it is paid.
  expect(rows.map(({ id, status, remaining }) => [id, status, remaining])).toEqual([
    [1, 'overdue', 40],
    [3, 'open', 60],
    [5, 'open', 12],
    [7, 'open', 0.1],
    [8, 'open', 0.2],
    [2, 'open', 40],
    [4, 'paid', 0],
    [6, 'cancelled', 0],
  ])
  expect({ pages, pageSize }).toEqual({ pages: 1, pageSize: 10 })
  // The cancelled 90 is counted as an entry but adds no money: 40 + 40 + 100 + 30 + 12 + 0.1 + 0.2
  // = 222.3. Paid is 40 + 30, which leaves 152.3.
  expect(totals).toEqual({ count: 8, total: 222.3, paid: 70, remaining: 152.3, overdue: 40, unlinked: 0 })
  // What a party owes and what it is owed are two groups with the same key, so s:1 appears twice.
  // Entries without a party are not thrown together: each is a group of its own, keyed by its id.
  // Groups with equal remaining amounts follow the party's name.
  expect(
    groups.map(group => [group.party_key, group.party_name, group.count, group.remaining, group.next_due]),
  ).toEqual([
    ['c:1', 'Ana João', 3, 140, '2026-07-30'],
    ['s:1', 'Laticínios Vale', 1, 12, '2026-08-01'],
    ['a:8', 'Sem pessoa vinculada', 1, 0.2, '2026-08-02'],
    ['a:7', 'Sem pessoa vinculada', 1, 0.1, '2026-08-02'],
    ['s:1', 'Laticínios Vale', 1, 0, null],
    ['a:6', 'Sem pessoa vinculada', 1, 0, null],
  ])
})

// Expected ids are in list order, open ones first, hence 5 before 4 for the supplier. The search
// ignores outer spaces, case and accents, so ' JOAO ' finds João, while signs such as % and * get
// no special meaning. Both ends of a date range belong to it.
test.each<[LedgerFilter, number[]]>([
  [{ type: 'receivable', status: 'open' }, [1, 3, 5, 2]],
  [{ status: 'partial' }, [3]],
  [{ status: 'overdue' }, [1]],
  [{ status: 'cancelled' }, [6]],
  [{ customerId: 1, standalone: true }, [3]],
  [{ supplierId: 1, status: 'all' }, [5, 4]],
  [{ unlinked: true }, []],
  [{ search: ' JOAO ' }, [1, 3, 2]],
  [{ search: '100%' }, [5]],
  [{ search: '[*?' }, []],
  [{ dateFrom: '2026-07-31', dateTo: '2026-08-01' }, [3, 5]],
])('%j', async (filter, ids) => {
  const { rows, totals, total } = await list(filter)
  expect(rows.map(({ id }) => id)).toEqual(ids)
  // Rows and sums come from separate queries over the same condition, so their counts must agree.
  expect([totals.count, total]).toEqual([ids.length, ids.length])
})

test('a page beyond the last is the last one; a selection is everything at once', async () => {
  // The joined tables only serve to yield enough rows: 2 × 2 × 8 = 32, cut to 15. With the eight
  // from the setup that makes 23.
  shop.db.exec(`INSERT INTO accounts (type, description, amount, due_date, created_at, updated_at)
    SELECT 'payable', 'Aluguel', 1, '2026-09-01', '', '' FROM credit_installments, credit_installments i, accounts LIMIT 15`)
  // 21 of the 23 are open, so pages 1 and 2 are read among the open ones alone, while page 3 holds
  // the last open one and the two closed ones.
  const pages = await Promise.all([1, 2, 99].map(page => list({ page, pageSize: 10 })))
  expect(pages.map(({ page, pages, rows }) => [page, pages, rows.length])).toEqual([
    [1, 3, 10],
    [2, 3, 10],
    [3, 3, 3],
  ])
  // Fifteen entries share one due date; without the id as the last key of the order, an entry
  // could show up on two pages and another on none.
  expect(new Set(pages.flatMap(({ rows }) => rows.map(({ id }) => id))).size).toBe(23)
  const all = await list({ selection: true, page: 2 })
  expect(all).toMatchObject({ page: 1, pages: 1, pageSize: 23, groups: [] })
  expect(all.rows).toHaveLength(23)
})

test('an entry with its payments, its like and its party', async () => {
  await shop.invoke('credit:receive', { installmentId: 1, amount: 40, pin: ritaPin, paymentMethod: 'Pix' })
  const { account, payments, related, customer, party, ledgerRecorded } = await shop.invoke('finance:detail', { id: 1 })
  expect(account).toMatchObject({ id: 1, customer_id: 1, customer_name: 'Ana João', status: 'paid', paid_amount: 40 })
  expect(payments).toMatchObject([{ amount: 40, payment_method: 'Pix' }])
  expect(related.map(({ id }) => id)).toEqual([1, 2])
  // Ana still owes 100: the second installment of 40 and the 60 left of the loan.
  expect([customer?.name, party?.remaining, ledgerRecorded]).toEqual(['Ana João', 100, 40])
  // Paid before payments were written down.
  expect(await shop.invoke('finance:detail', { id: 4 })).toMatchObject({
    payments: [],
    ledgerRecorded: 0,
    customer: null,
  })
  await expect(shop.invoke('finance:detail', { id: 99 })).rejects.toThrow('Conta não encontrada.')
})
