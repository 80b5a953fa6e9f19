/*
 * Exercises the administrator's actions on a credit installment, and the booklet settings, through
 * the same channels that the page calls. Each test starts from a fresh shop with one credit sale,
 * and checks the installment together with what must move with it: the ledger account and the
 * customer's balance.
 */
import { afterEach, beforeEach, expect, test } from 'vitest'
import { julianaPin, ritaPin, type Shop } from '../../../tests/shop'
import { setSetting } from '../../frame/settings'
import { openTill } from '../../sale/sale-fixtures'
import { sellOnCredit } from '../../sales-history/cancel/cancel-fixtures'
import { page } from './booklet-fixtures'
import type { BookletAdminRequest } from './types'

let shop: Shop
/** Ana owes 80 in two installments; the first one holds 3 of interest. */
beforeEach(async () => {
  shop = await openTill({ login: ritaPin })
  await sellOnCredit(shop)
  // The sale leaves 40 per installment; splitting the first into 37 and 3 keeps that total and
  // gives the discount some interest to consume.
  shop.db.exec('UPDATE credit_installments SET principal_amount = 37, interest_amount = 3 WHERE id = 1')
})
afterEach(() => shop.close())

/**
 * Defaults make a request that lacks only its discount, so each test names just what it changes.
 */
const ask = (request: Partial<BookletAdminRequest>) =>
  shop.invoke('credit:booklet:admin', {
    installmentId: 1,
    action: 'discount',
    pin: ritaPin,
    reason: 'Cliente fiel',
    ...request,
  })
const ledger = () =>
  shop.db
    .prepare(
      'SELECT amount, status, note FROM accounts WHERE id = (SELECT account_id FROM credit_installments WHERE id = 1)',
    )
    .get()

test('a discount takes the interest first, and ledger and customer follow', async () => {
  expect(await ask({ discount: '5,00' })).toMatchObject({ ok: true, discount: 5 })
  // Of the 5, the first 3 clear the interest and the other 2 lower the principal from 37 to 35.
  expect(page(shop)).toMatchObject({
    amount: 35,
    principal_amount: 35,
    interest_amount: 0,
    discount_amount: 5,
    status: 'open',
  })
  expect(ledger()).toEqual({ amount: 35, status: 'open', note: '[DESCONTO 5.00] Cliente fiel' })
  // The customer owed 80 over both installments, so 75 remain.
  expect(shop.db.prepare('SELECT credit_balance FROM customers').pluck().get()).toBe(75)

  // Discounting all of the remaining 35 settles the installment, which then counts as paid though
  // no money came in.
  await ask({ discount: 35 })
  expect(page(shop)).toMatchObject({ amount: 0, status: 'paid', paid_at: '2026-07-31T12:00:00.000Z' })
})

// The limit is the 40 still owed, so 40.01 is the smallest excess in cents. Juliana's PIN is a
// valid one without the permission.
test.each<[string, Partial<BookletAdminRequest>, RegExp]>([
  ['more than is owed', { discount: 40.01 }, /não pode ultrapassar R\$\s40,00\./],
  ['nothing', { discount: 0 }, /maior que zero/],
  ['a negative amount', { discount: '-5' }, /maior que zero/],
  ['letters', { discount: 'cinco' }, /maior que zero/],
  ['a tenth of a cent', { discount: 5.005 }, /duas casas decimais/],
  ['the PIN of the till', { discount: 5, pin: julianaPin }, /não possui a permissão/],
  ['an action that there is none of', { action: 'forgive' as 'discount' }, /Ação administrativa do carnê inválida/],
  ['an installment of nobody', { installmentId: 9 }, /Parcela do carnê não encontrada/],
])('%s is refused and changes nothing', async (_, request, refusal) => {
  // Taken before the request, so that a refusal coming after a partial write would show.
  const before = page(shop)
  await expect(ask(request)).rejects.toThrow(refusal)
  expect(page(shop)).toEqual(before)
})

test('an installment is marked as paid with the money in the drawer', async () => {
  expect(await ask({ action: 'mark_paid' })).toMatchObject({ ok: true, amount: 40, paymentMethod: 'Dinheiro' })
  expect(page(shop).status).toBe('paid')
})

test('the settings of the booklets are read back as they were made sound', async () => {
  const save = (request: object) => shop.invoke('credit:booklet:settings-save', { pin: ritaPin, ...request })
  // Each value is out of bounds on purpose: an unknown provider becomes "auto", 900 days are cut
  // to 365, and 2,700 characters of instructions to 1,500. Fields left out, such as sendWhatsapp,
  // come back filled.
  const { settings } = await save({
    provider: 'banco',
    intervalDays: 900,
    coverEnabled: false,
    instructions: ' x '.repeat(900),
  })
  expect(settings).toMatchObject({ provider: 'auto', intervalDays: 365, coverEnabled: false, sendWhatsapp: true })
  expect(settings.instructions).toHaveLength(1500)
  expect(settings.supportPhone).toBe('11987654321')
  expect((await shop.invoke('credit:defaults')).booklet).toEqual(settings)
  // These settings count as the Host's data, so the same save is refused once this computer is a
  // terminal, even with Rita's PIN.
  setSetting('device_role', 'terminal')
  await expect(save({})).rejects.toThrow(/gerenciados pelo computador Host/)
})
