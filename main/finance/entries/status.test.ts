/*
 * Takes a bill through its statuses and checks what each step leaves in the payments and in the
 * sums of July and August. The bill is stored in July with 40 of 100 paid, and the clock then
 * moves to August, so old and new money fall into different months. A later step must never change
 * July's sum, which is why the two sums are compared as a pair.
 */
import { afterEach, beforeEach, expect, test } from 'vitest'
import type { EntryStatusRequest } from '../../../common/finance/entry-form'
import { julianaPin, ritaPin, type Shop } from '../../../tests/shop'
import { openDebts } from '../../credit/customer-debt/debt-fixtures'
import { setSettings } from '../../frame/settings'
import { reader } from '../../sales-history/cancel/cancel-fixtures'
import { financeMovements, sumOf } from '../dashboard/movements'

let shop: Shop
/**
 * The bill's id, which `set` and `payments` use unless a test passes another.
 */
let id: number

/** Four installments and a note of Ana's; then, in July, a bill of 100 of which 40 were paid already. */
beforeEach(async () => {
  shop = await openDebts()
  const bill = { type: 'payable', description: 'Energia', amount: 100, paid_amount: 40, payment_method: 'Pix' } as const
  ;({ id } = await shop.invoke('finance:save', bill))
  shop.clock.set('2026-08-05T15:00:00Z')
})
afterEach(() => shop.close())

/**
 * The cast lets a test send a status the type forbids; `more` comes last and so can replace the
 * id, the status or the PIN.
 */
const set = (status: string, more: Partial<EntryStatusRequest> = {}) =>
  shop.invoke('finance:set-status', { id, status: status as 'paid', pin: ritaPin, ...more })
const payments = () =>
  reader(shop).all(`SELECT amount, payment_date AS day, payment_method AS how FROM account_payments
    WHERE account_id = ${id} ORDER BY id`)
const spent = () => [
  sumOf(financeMovements('2026-07-01', '2026-07-31')),
  sumOf(financeMovements('2026-08-01', '2026-08-31')),
]

test('payments are only added, and each month keeps what was paid in it', async () => {
  expect(spent()).toEqual([40, 0])
  expect(await set('paid', { paymentMethod: 'Dinheiro' })).toMatchObject({
    status: 'paid',
    paid_amount: 100,
    paid_at: '2026-08-05T12:00:00',
  })
  // Settling pays only the rest, 100 - 40 = 60, and on the day it is done.
  expect(spent()).toEqual([40, 60])
  expect(await set('open')).toMatchObject({ status: 'open', paid_amount: 0, paid_at: null })
  // The whole 100 goes back in August: 60 - 100 = -40, while July keeps its 40.
  expect(spent()).toEqual([40, -40])
  // Nothing is paid any more, so cancelling adds no fourth payment.
  expect(await set('cancelled')).toMatchObject({ status: 'cancelled' })
  expect(payments()).toEqual([
    { amount: 40, day: '2026-07-31', how: 'Pix' },
    { amount: 60, day: '2026-08-05', how: 'Dinheiro' },
    { amount: -100, day: '2026-08-05', how: 'Dinheiro' },
  ])
})

test('what came with the entry stays in its month, although more was paid since', async () => {
  await shop.invoke('finance:payment', { id, amount: 60, pin: ritaPin })
  expect(spent()).toEqual([40, 60])
  await set('cancelled')
  expect(spent()).toEqual([40, -40])
})

test('what was paid in July stays there when the bill turns out to be higher', async () => {
  // This bill is a second one, so July holds its 900 and the 40 of the first.
  const bill = { type: 'payable', description: 'Aluguel', amount: 900, status: 'paid', paid_at: '2026-07-20' } as const
  const { id } = await shop.invoke('finance:save', bill)
  // Raising the amount to 950 must not turn the missing 50 into money paid in July.
  await shop.invoke('finance:save', { id, amount: 950, pin: ritaPin })
  expect(spent()).toEqual([940, 0])
  await shop.invoke('finance:payment', { id, amount: 50, pin: ritaPin })
  expect(spent()).toEqual([940, 50])
})

// Entry 1 is an installment of a debt, and entry 99 does not exist.
test.each<[Partial<EntryStatusRequest>, string]>([
  [{ id: 1 }, 'Use o pagamento integrado'],
  [{ id: 99 }, 'Conta não encontrada ou excluída.'],
  [{ status: 'partial' as never }, 'Status inválido.'],
  [{ pin: '' }, 'PIN inválido.'],
  [{ pin: julianaPin }, '“Consultar financeiro, fiados e carnês”'],
])('%o changes nothing', async (wrong, refusal) => {
  await expect(set('paid', wrong)).rejects.toThrow(refusal)
  // Empty although 40 were paid: that sum stands only in the entry until a first change gives it a
  // payment of its own.
  expect(payments()).toEqual([])
})

test('a terminal settles its own entries, not the Host’s', async () => {
  // Listing the bill's id in the map makes it one that came from the Host. Entry 5, the note of
  // 25, is not listed and can be settled here.
  setSettings({ device_role: 'terminal', host_master_local_id_map: JSON.stringify({ accounts: { 70: id } }) })
  await expect(set('paid')).rejects.toThrow('Os lançamentos recebidos do Host')
  await expect(shop.invoke('finance:save', { id, pin: ritaPin, note: 'x' })).rejects.toThrow('recebidos do Host')
  expect(await set('paid', { id: 5 })).toMatchObject({ status: 'paid', paid_amount: 25 })
})
