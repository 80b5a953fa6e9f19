/*
 * Checks that debts read from outside agree with the company's own finance list. The test fills
 * centro with accounts and one store-credit sale, notes the totals its ledger gives, then enters
 * matriz and reads the same books through the link. The filters are tried last, on the same
 * entries.
 */
import { afterEach, beforeEach, expect, test } from 'vitest'
import type { EntryType } from '../../../../common/finance/ledger'
import { saveCustomer } from '../../../../main/customers/save'
import { accountPayments, accounts } from '../../../../main/database/schema/finance'
import { insertRow } from '../../../../main/database/write-row'
import { state } from '../../../../main/frame/state'
import { cash, stockProduct } from '../../../../main/sale/sale-fixtures'
import { ritaPin } from '../../../../tests/shop'
import { centro, matriz, openTwoCompanies, type TwoCompanies } from '../branch-fixtures'
import type { OpenDebts } from './debts'

let both: TwoCompanies
beforeEach(async () => {
  both = await openTwoCompanies()
  await both.link()
})
afterEach(() => both.shop.close())

type Entry = {
  type: EntryType
  amount: number
  due?: string
  paid?: number
  payments?: number[]
  status?: string
  deleted?: string
}

/**
 * Writes the rows directly, so the paid amount and the single payments can disagree, as they do
 * after an import.
 */
function enterAccount({
  type,
  amount,
  due = '2026-12-01',
  paid = 0,
  payments = [],
  status = 'open',
  deleted = '',
}: Entry) {
  const stamp = '2026-11-01T12:00:00.000Z'
  const id = insertRow(state.db, accounts, {
    type,
    description: `Conta de ${amount}`,
    person: 'Padaria São João',
    amount,
    paid_amount: paid,
    due_date: due,
    status,
    deleted_at: deleted,
    created_at: stamp,
    updated_at: stamp,
  })
  for (const part of payments)
    insertRow(state.db, accountPayments, { account_id: id, amount: part, payment_date: due, created_at: stamp })
}

test('what the branch owes is to the cent what its own ledger says', async () => {
  const { shop, enter, ask } = both
  enter(centro)
  const entries: Entry[] = [
    { type: 'payable', amount: 100, paid: 33.33, payments: [33.33] },
    // Came with an import, which knows no single payments.
    { type: 'payable', amount: 80.1, paid: 30 },
    { type: 'payable', amount: 50, deleted: '2026-11-02' },
    { type: 'payable', amount: 40, status: 'paid', paid: 40 },
    { type: 'receivable', amount: 10.01, due: '2099-01-01' },
  ]
  entries.forEach(enterAccount)
  await shop.invoke('cash:open', { openingAmount: 10 })
  const customerId = saveCustomer({ name: 'Ana', phone: '11987654321' })
  const product = stockProduct({ name: 'Café', price: 30 })
  // The sale of 30 is split into 20 on credit and 10 in cash, so the two installments together are
  // worth 20.
  const payments = [{ methodCode: 'credit_store', amount: 20 }, cash(10)]
  const creditTerms = { adminPin: ritaPin, installments: 2, dueDays: 30, interestPercent: 0 }
  const items = [{ id: product, quantity: 1 }]
  await shop.invoke('sales:create', { customerId, items, payments, creditTerms } as never)
  const owed = async (type: EntryType) => (await shop.invoke('finance:list', { type, status: 'open' })).totals.remaining
  const own = { payable: await owed('payable'), receivable: await owed('receivable') }
  // Payable is 66.67 + 50.10, as the deleted and the paid account add nothing. Receivable is 10.01
  // + 20 of credit.
  expect(own).toEqual({ payable: 116.77, receivable: 30.01 })

  enter(matriz)
  const debts = (filter = {}) => ask<OpenDebts>('finance', { tenantId: centro, ...filter })
  // The five debts are two payables, one receivable and two installments. The credit of 20 is
  // already part of the 30.01 receivable.
  expect((await debts()).summary).toEqual({ count: 5, credit: 20, ...own })
  // One word is found in the person and the other in the description, with accents and case
  // ignored. The receivable matches both words too, but its due date in 2099 keeps it out.
  expect(await debts({ overdue: true, search: 'sao conta' })).toMatchObject({ total: 2, rows: [{ overdue: true }, {}] })
  // Page 0 is raised to 1, and both installments are found despite the differently written date.
  expect(await debts({ kind: 'credit', from: '01/02/2025', page: 0 })).toMatchObject({ total: 2, page: 1 })
})
