/*
 * Sends account.upsert commands to an opened shop, as the phone would, and reads the accounts and
 * payments tables to see what they left. The first test creates bills, split or single; the second
 * follows one debt through an edit, a payment and repeated commands. Each test opens a shop of its
 * own, so ids start at 1.
 */
import { afterEach, beforeEach, expect, test } from 'vitest'
import { obey } from '../../tests/commands'
import { openShop, type Shop } from '../../tests/shop'

let shop: Shop
beforeEach(async () => {
  // Half past eleven at night in the shop is already 11 March in UTC, so a due day taken from UTC
  // would show as wrong.
  shop = await openShop({ cloud: true, at: '2026-03-10T23:30:00.000-03:00' })
})
afterEach(() => shop.close())

const rows = (table: string) => shop.db.prepare<[], Record<string, unknown>>(`SELECT * FROM ${table} ORDER BY id`).all()

test('a bill in installments is split to the cent', async () => {
  const bill = { kind: 'receivable', name: 'Festa', amount: 100, dueDate: '2026-01-31', installmentCount: 3 }
  expect(await obey(shop, 'account.upsert', bill)).toMatchObject({ accountIds: [1, 2, 3], installmentsCreated: 3 })
  // The odd cent goes to the first part: 33.34 + 33.33 + 33.33 = 100. The days are thirty apart,
  // not a month: 31 January, 2 March, 1 April.
  expect(rows('accounts')).toMatchObject([
    { description: 'Festa • parcela 1/3', amount: 33.34, due_date: '2026-01-31', type: 'receivable' },
    { description: 'Festa • parcela 2/3', amount: 33.33, due_date: '2026-03-02' },
    { description: 'Festa • parcela 3/3', amount: 33.33, due_date: '2026-04-01', installment: '3/3' },
  ])
  const groups = new Set(rows('accounts').map(row => row.recurrence_group))
  expect([...groups]).toEqual([expect.stringMatching(/^android-/)])
  await obey(shop, 'account.upsert', { description: 'Gás', amountCents: 1999 })
  // It is still the tenth in the shop.
  expect(rows('accounts')[3]).toMatchObject({ amount: 19.99, due_date: '2026-03-10', type: 'payable', status: 'open' })
})

test('a note from the phone changes nothing else of a debt, and a payment is one of the ledger', async () => {
  await obey(shop, 'account.upsert', { type: 'receivable', description: 'Ana', amount: 50, dueDate: '2026-03-20' })
  // A null amount or status counts as not said, so the debt keeps its 50 and stays open.
  await obey(shop, 'account.upsert', { id: 1, description: 'Ana', note: 'Liga amanhã', amount: null, status: null })
  const entry = { type: 'receivable', amount: 50, due_date: '2026-03-20', note: 'Liga amanhã' }
  expect(rows('accounts')).toMatchObject([{ ...entry, status: 'open', paid_at: null }])

  await obey(shop, 'account.upsert', { id: 1, description: 'Ana', status: 'paid' })
  const paid = { ...entry, status: 'paid', paid_at: '2026-03-10T12:00:00', paid_amount: 50 }
  expect(rows('accounts')).toMatchObject([paid])
  // "Paid" comes again a day later: the old paid_at and the single payment show that nothing is
  // paid twice.
  shop.clock.advance(86_400_000)
  await obey(shop, 'account.upsert', { id: 1, description: 'Ana', status: 'paid' })
  expect(rows('accounts')).toMatchObject([paid])
  expect(rows('account_payments')).toMatchObject([{ amount: 50, authorized_by_name: 'Aplicativo Android' }])
  // A phone that still shows it as open changes the note.
  await obey(shop, 'account.upsert', { id: 1, description: 'Ana', status: 'open', note: 'Pagou' })
  expect(rows('accounts')).toMatchObject([{ ...paid, note: 'Pagou' }])
  expect(rows('account_payments')).toHaveLength(1)
  // Zero, unlike null, is an amount that was said, and is refused; obey hands back the refusal as
  // text.
  expect(await obey(shop, 'account.upsert', { id: 1, description: 'Ana', amount: 0 })).toMatch('O total deve ser')
})
