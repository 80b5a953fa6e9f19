/*
 * Checks how interest for delay grows as the clock moves on, and that no day or month is charged
 * twice. Most cases set the clock, save a rule through its channel, then let the refresh charge
 * and read the interest of both installments in order of id. What was charged and counted stays in
 * the shop's database, so the steps within a test build on each other.
 */
import { afterEach, beforeEach, expect, test } from 'vitest'
import { julianaPin, ritaPin, type Shop } from '../../../tests/shop'
import { setSetting } from '../../frame/settings'
import { openTill } from '../../sale/sale-fixtures'
import { reader, sellOnCredit } from '../../sales-history/cancel/cancel-fixtures'
import { applyHostMasterSettings } from '../../settings/host-settings'
import { creditStatusRefresh } from '../status-refresh'
import type { LateInterestRequest } from './rule'

let shop: Shop
let read: ReturnType<typeof reader>

/** Ana owes 200 in two installments, due on 30 August and 29 September. */
beforeEach(async () => {
  shop = await openTill({ login: ritaPin })
  read = reader(shop)
  await sellOnCredit(shop)
  // On 100 each, one percent for one day is exactly 1, so the results can be read as days times
  // rate.
  shop.db.exec('UPDATE credit_installments SET amount = 100, principal_amount = 100')
})
afterEach(() => shop.close())

const on = (day: string) => shop.clock.set(`${day}T12:00:00Z`)
/**
 * A field left out of both is sent as missing, which means no days of grace and no delay from
 * before the rule.
 */
const save = (rule: LateInterestRequest) =>
  shop.invoke('credit:late-interest:settings-save', { enabled: true, mode: 'daily', rate: 1, ...rule })
/**
 * Reading comes after a refresh, as when somebody looks; two calls on one day therefore show
 * whether the second charges again.
 */
const charged = () => {
  creditStatusRefresh()
  return read.all('SELECT late_interest_amount AS late FROM credit_installments ORDER BY id').map(({ late }) => late)
}

test('what is overdue grows once a day, however often somebody looks; what falls due next month does not', async () => {
  on('2026-09-04')
  // Five days late less two of grace make 3 units, and saving charges them at once.
  const saved = await save({ graceDays: 2, applyExisting: true })
  expect(saved).toMatchObject({
    applied: 1,
    amount: 3,
    settings: { charged: 3, openCharged: 3, chargedInstallments: 1 },
  })
  expect([charged(), charged()]).toEqual([
    [3, 0],
    [3, 0],
  ])
  on('2026-09-05')
  expect([charged(), charged()]).toEqual([
    [4, 0],
    [4, 0],
  ])
  // Debt, customer and ledger grow with it; interest bears none.
  expect(read.value('SELECT total_due FROM credit_sales')).toBe(204)
  expect(read.value('SELECT credit_balance FROM customers')).toBe(204)
  expect(read.value('SELECT amount FROM accounts WHERE id = 1')).toBe(104)
  expect(read.value("SELECT COUNT(*) FROM audit_logs WHERE action = 'credit.late_interest_auto'")).toBe(2)

  // On its first late day the second installment has no delay from before.
  on('2026-10-02')
  // 33 days less 2 make 31 for the first, 3 less 2 make 1 for the second.
  expect(charged()).toEqual([31, 1])
})

// A month that has begun counts whole: 1 and 30 days of delay cost one month, 31 cost two.
test.each([
  ['2026-08-31', 1],
  ['2026-09-29', 1],
  ['2026-09-30', 2],
])('by the month, on %s', async (day, months) => {
  on(day)
  await save({ mode: 'monthly', rate: 2, applyExisting: true })
  expect(charged()[0]).toBe(2 * months)
})

test('delay from before the rule does not count, unless the shop says so', async () => {
  on('2026-09-10')
  await save({})
  expect(charged()).toEqual([0, 0])
  on('2026-09-12')
  expect(charged()).toEqual([2, 0])

  // Another rule counts from today where something was charged already.
  await save({ rate: 2, applyExisting: true })
  // Counted from the due date, 13 days at 2 percent would have added 26.
  expect(charged()).toEqual([2, 0])
  on('2026-09-13')
  expect(charged()).toEqual([4, 0])

  await save({ enabled: false })
  on('2026-09-20')
  expect(charged()).toEqual([4, 0])
})

test('at a terminal another rule arrives with the Host’s settings: months are not charged again as days', async () => {
  on('2026-09-20')
  await save({ mode: 'monthly', rate: 2, applyExisting: true })
  expect(charged()).toEqual([2, 0])
  // The mode changes without `restartDelays`, so the row still says monthly. Its count is then
  // ignored and delay starts on the day of activation; from the due date, 21 days would cost 42.
  applyHostMasterSettings({ credit_late_interest_mode: 'daily', credit_late_interest_activated_on: '2026-09-20' })
  expect(charged()).toEqual([2, 0])
  on('2026-09-21')
  expect([charged(), charged()]).toEqual([
    [4, 0],
    [4, 0],
  ])
})

test('an installment that somebody moved is late from its new day on', async () => {
  on('2026-09-04')
  await save({ applyExisting: true })
  expect(charged()).toEqual([5, 0])
  // The same empty start and zero units that `moveInstallment` writes for a day still to come.
  shop.db.exec(`UPDATE credit_installments SET due_date = '2026-10-10', status = 'open', late_interest_started_on = '',
    late_interest_units_applied = 0 WHERE id = 1`)
  on('2026-10-09')
  expect(charged()[0]).toBe(5)
  on('2026-10-11')
  expect(charged()[0]).toBe(6)
})

test.each([
  ['daily', 5, 6],
  ['monthly', 1, 1],
])('days that cost interest cost none again on another past day: %s', async (mode, soFar, tomorrow) => {
  // Saved before anything is due, so delay counts from the due date.
  await save({ mode })
  on('2026-09-04')
  expect(charged()[0]).toBe(soFar)
  // First by mistake to next month, then to the days before and after the first one.
  for (const dueDate of ['2026-10-10', '2026-09-02', '2026-08-20']) {
    await shop.invoke('credit:bulk-update', { installmentIds: [1], changes: { dueDate }, pin: ritaPin })
    expect(charged()[0]).toBe(soFar)
  }
  // After the last move 15 days count as charged. The next day is the 16th: one more unit by the
  // day, still the first month by the month.
  on('2026-09-05')
  expect(charged()[0]).toBe(tomorrow)
})

test('who may say so, where, and by how much', async () => {
  await expect(save({ rate: 0 })).rejects.toThrow('Informe uma taxa maior que zero para ativar os juros automáticos.')
  shop.login(julianaPin)
  await expect(save({})).rejects.toThrow('Somente proprietário, administrador ou funcionário com acesso ao financeiro')
  shop.login(ritaPin)
  // Rita may save and the request is valid, so only the device's role can refuse it here.
  setSetting('device_role', 'terminal')
  await expect(save({})).rejects.toThrow('Os juros por atraso são gerenciados pelo computador Host')
})
