/*
 * Runs the shop's own messages from end to end against a simulated cloud: sales, payments and due
 * dates go in, and the tests look at what the cloud received and what still waits in the queue.
 * Each test opens a new shop with the clock at 15:00 UTC on 2026-03-10 and moves the time itself.
 * Most call connect first, since automatic sending depends on the state of the number, and then
 * leave to empty the queue before they look. Cutting the network in between shows what happens to
 * messages that had to wait.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { ritaPin, type Shop } from '../../tests/shop'
import { setSetting } from '../frame/settings'
import { openTill } from '../sale/sale-fixtures'
import { cancel, reader, sellOnCredit } from '../sales-history/cancel/cancel-fixtures'
import { scheduleCreditSaleMessage } from './credit-sale'
import { keepNumberKnown } from './number'
import { flushCompanyWhatsappPending } from './outbox/drain'
import { remind } from './reminders/scan'

/**
 * Replaced before each test, which is why the helpers below are functions that read it when
 * called.
 */
let shop: Shop
beforeEach(async () => {
  shop = await openTill({ cloud: true, login: ritaPin, at: '2026-03-10T15:00:00Z' })
})
afterEach(() => shop.close())

const company = () => shop.cloud.state.companies[0]!
const heard = () => (company().store?.messages ?? []).map(({ event, phone }) => `${event} ${phone}`)
const waiting = () => reader(shop).value("SELECT COUNT(*) FROM company_whatsapp_pending WHERE status = 'pending'")
const connect = async () => {
  shop.cloud.setNumber(company(), 'open')
  await keepNumberKnown()
}
/** What the program sends by itself may be on its way already, without what was queued since. */
const leave = async () => {
  await flushCompanyWhatsappPending()
  await flushCompanyWhatsappPending()
}
const sell = async () => {
  const sale = await sellOnCredit(shop, { customerPhone: '(11) 98765-4321' })
  // The installment with the highest id, so right after a sale it belongs to that sale.
  return { ...sale, debt: reader(shop).value(`SELECT id FROM credit_installments ORDER BY id DESC`) as number }
}

test('without a number of its own the shop writes by hand, and nothing old goes out once it has one', async () => {
  // Before the cloud has said anything, a message waits.
  expect(await sell()).toMatchObject({ whatsappAutomationScheduled: true })
  // Here the program learns that the shop has no number, so the next sale reports false.
  await leave()
  expect(await sell()).toMatchObject({ whatsappAutomationScheduled: false })
  await connect()
  expect(await sell()).toMatchObject({ whatsappAutomationScheduled: true })
  await leave()
  // Three sales, one message: the first was dropped instead of going out late, the second was
  // never queued, and only the third was sent.
  expect([heard(), waiting()]).toEqual([['credit_created 11987654321'], 0])
})

test('without a network each customer hears once, later, and nothing of what was cancelled meanwhile', async () => {
  await connect()
  // Every request fails until back() is called.
  const back = shop.cloud.when('*', { as: 'cut' })
  const [first, second] = [await sell(), await sell()]
  // Paying 1 leaves the installment partly open, so the message for it is payment_partial.
  for (const { debt } of [first, second])
    await shop.invoke('credit:receive', { installmentId: debt, amount: 1, pin: ritaPin })
  // Of the four queued messages, the two of this sale no longer hold when the network returns.
  await cancel(shop, second.id!)
  await leave()
  expect(heard()).toEqual([])
  back()
  // Whether the number is open is heard; the answer to the first message is lost, and the repeat is the same message.
  shop.cloud.when('/api/whatsapp.php', { once: true })
  shop.cloud.when('/api/whatsapp.php', { as: 'lost', once: true })
  // An hour per round lets the wait between attempts run out, and three rounds leave room for the
  // failed request, the lost answer and the repeat.
  for (let round = 0; round < 3; round++) {
    shop.clock.advance(3_600_000)
    await leave()
  }
  expect([heard().sort(), waiting()]).toEqual([['credit_created 11987654321', 'payment_partial 11987654321'], 0])
})

test('a message that the cloud refuses or nobody can read holds up no other', async () => {
  await connect()
  const queue = shop.db.prepare(
    "INSERT INTO company_whatsapp_pending (key, payload, created_at) VALUES (?, ?, '2026-03-10')",
  )
  // The first row isn't JSON at all; the second is well formed but names an event that doesn't
  // exist. Both are dated before the sale, so they are the older entries.
  queue.run('a', 'no record')
  queue.run('b', JSON.stringify({ event: 'unknown', phone: '11900000000', entityId: '1' }))
  await sell()
  await leave()
  expect(heard()).toEqual(['credit_created 11987654321'])
  expect(reader(shop).value("SELECT last_error FROM company_whatsapp_pending WHERE key = 'b'")).toContain(
    'desconhecido',
  )
})

test('who wants no messages is written to by hand from then on', async () => {
  await connect()
  company().store!.unwilling = ['11987654321']
  const { id } = await sell()
  await leave()
  // The refused row stays in the table, so queuing the same sale again hits its key and inserts
  // nothing. As its status is neither pending nor accepted, the answer is false and somebody has
  // to write.
  expect([scheduleCreditSaleMessage(id!), heard()]).toEqual([false, []])
})

test('a cloud that knows no numbers is asked once, not by each message', async () => {
  shop.cloud.when('/api/whatsapp.php', { status: 404 })
  for (let sales = 0; sales < 3; sales++) await sell()
  await flushCompanyWhatsappPending()
  // The sum runs over the rows of all three sales, so 1 means that only one of them was tried.
  expect(reader(shop).value('SELECT SUM(attempts) FROM company_whatsapp_pending')).toBe(1)
})

test('yesterday’s reminders hold up nobody who buys today', async () => {
  await connect()
  const queue = shop.db.prepare(
    "INSERT INTO company_whatsapp_pending (key, payload, created_at) VALUES (?, ?, '2026-03-09 12:00:00')",
  )
  // The reminderDate is the day before the shop's clock, so isStillTrue turns these down at its
  // first check.
  const payload = JSON.stringify({ event: 'debt_reminder', phone: '11900000000', reminderDate: '2026-03-09' })
  for (let row = 0; row < 35; row++) queue.run(`${row}`, payload)
  await sell()
  // There is no call to leave here: the message has to go out through the sending that the sale
  // itself sets off.
  await vi.waitFor(() => expect(heard()).toEqual(['credit_created 11987654321']), { timeout: 5000 })
})

test('one payment for several installments is one thank-you, unless a part of it went back', async () => {
  await connect()
  const { debt } = await sell()
  const ids = reader(shop)
    .all('SELECT id FROM accounts')
    .map(({ id }) => Number(id))
  const pay = (amount: number, requestId: string) =>
    shop.invoke('finance:batch-payment', { ids, amount, requestId, pin: ritaPin })
  // This one leaves whole and accounts for the only payment_partial expected at the end.
  await pay(10, 'first-payment')
  await leave()
  const back = shop.cloud.when('*', { as: 'cut' })
  await pay(50, 'second-payment')
  // Reopening one installment takes back a part of the second payment while its receipt still
  // waits. The receipt covers several debts, and one part taken back is enough for wentBack to
  // drop all of it.
  await shop.invoke('credit:set-status', {
    ...{ creditSaleId: 1, installmentId: debt, status: 'open', reason: 'Cheque sem fundo', pin: ritaPin },
  })
  back()
  shop.clock.advance(3_600_000)
  await leave()
  expect([heard(), waiting()]).toEqual([['credit_created 11987654321', 'payment_partial 11987654321'], 0])
})

test('what falls due is told three days before, on the day and after it, once a day', async () => {
  await connect()
  await sell()
  shop.db.exec("UPDATE credit_installments SET due_date = iif(installment_number = 1, '2026-03-14', '2026-06-01')")
  // On the 10th the first installment is four days away, one more than the three days of notice.
  expect(await remind()).toBe(0)
  shop.clock.set('2026-03-11T15:00:00Z')
  // On the 11th it is three days away and is queued; the second run meets the same key and adds
  // nothing.
  expect([await remind(), await remind()]).toEqual([1, 0])
  // Who pays before the message leaves isn't reminded.
  shop.db.exec("UPDATE credit_installments SET paid_amount = amount, status = 'paid'")
  await leave()
  expect(heard()).toEqual(['credit_created 11987654321'])
})

test('what waited leaves as things stand by then', async () => {
  await connect()
  const told = (event: string) => (company().store?.messages ?? []).find(message => message.event === event)?.context
  const back = shop.cloud.when('*', { as: 'cut' })
  const { id } = await sell()
  const items = [{ productId: reader(shop).value('SELECT product_id FROM sale_items'), quantity: 1, unitPrice: 50 }]
  await shop.invoke('sales:update-items', { saleId: id!, items, pin: ritaPin, reason: 'Levou só um' })
  shop.db.exec("UPDATE credit_installments SET due_date = '2026-03-10'")
  // Both installments now fall due today, so each gets its own reminder.
  expect(await remind()).toBe(2)
  // What is left of the first installment goes on the second one.
  await shop.invoke('credit:receive', { installmentId: 1, amount: 5, pin: ritaPin })
  back()
  shop.clock.advance(3_600_000)
  await leave()
  expect(told('credit_created')).toMatchObject({ amount: 3000, items_summary: [{ quantity: 1 }] })
  // Of the 30 owed, 5 were paid, and the remaining 25 stand on the second installment. The
  // reminder was queued before that payment, so its number and amount must come from a fresh
  // reading.
  expect(told('debt_reminder')).toMatchObject({ installment_number: 2, amount: 2500 })
})

test('a reminder brings only a code that asks for what is owed', async () => {
  await connect()
  await sell()
  // The codes ask for 4000 and 3900 cents. Only the first matches what is owed, so the other
  // reminder goes out with an empty code.
  shop.db.exec(`UPDATE credit_sales SET booklet_enabled = 1;
    UPDATE credit_installments SET due_date = '2026-03-10', booklet_payment_id = 'MANUAL-1', booklet_payment_status = 'manual',
      booklet_pix_payload = 'code ' || installment_number, booklet_pix_qr_data_url = 'data:image/png;base64,x',
      booklet_charge_amount_cents = iif(installment_number = 1, 4000, 3900)`)
  await remind()
  await leave()
  const codes = (company().store?.messages ?? [])
    .filter(({ event }) => event === 'booklet_due')
    .map(({ context }) => (context as { pix_copy_paste: string }).pix_copy_paste)
  expect(codes.sort()).toEqual(['', 'code 1'])
})

test('the owner hears of bills on her own phone, if she wants to', async () => {
  await connect()
  shop.db.exec(`INSERT INTO accounts (type, description, amount, due_date, created_at, updated_at)
    VALUES ('payable', 'Aluguel', 900, '2026-03-10', '', '')`)
  // The bill is due today, but reminders for accounts are still switched off.
  expect(await remind()).toBe(0)
  const saved = await shop.invoke('storefront:reminders:save', {
    ...{ daysBefore: 45, accountsEnabled: true, ownerPhone: '+55 (11) 98765-0000' },
  })
  expect(saved).toEqual({ daysBefore: 30, accountsEnabled: true, ownerPhone: '5511987650000', pending: 0 })
  expect(await remind()).toBe(1)
  await shop.invoke('storefront:reminders:save', { ...saved, ownerPhone: '11987650001' })
  // The new number makes a new identity, so the same bill is queued a second time on the same day.
  expect(await remind()).toBe(1)
  shop.db.exec('UPDATE accounts SET paid_amount = 400')
  await leave()
  // The message to the earlier number is dropped, because isStillTrue compares its phone with the
  // one now set.
  expect(heard()).toEqual(['account_payable 11987650001'])
  // Part of the bill was paid after queuing: 900 less 400 leaves 500, told as 50000 cents.
  expect(company().store!.messages![0]).toMatchObject({ context: { amount: 50_000, status: 'Vence hoje' } })
})

test('nobody is reminded at night, and everybody in the morning, also by a clock that was a day ahead', async () => {
  const { scheduleCompanyWhatsappDueReminders } = await import('./reminders/scan')
  // This run leaves the time of the last look a day ahead once the clock is set back. That future
  // time must not count as recent, or the morning scan would be skipped.
  shop.clock.set('2026-03-12T12:00:00Z')
  scheduleCompanyWhatsappDueReminders()
  shop.clock.set('2026-03-11T03:00:00Z')
  await connect()
  await sell()
  shop.db.exec("UPDATE credit_installments SET due_date = '2026-03-10'")
  shop.clock.set('2026-03-11T04:00:00Z')
  scheduleCompanyWhatsappDueReminders()
  // The two calls fall on either side of opensAt: three hours behind UTC, 04:00 is 01:00 at night
  // and 11:01 is 08:01.
  shop.clock.set('2026-03-11T11:01:00Z')
  scheduleCompanyWhatsappDueReminders()
  // Two installments, each told once.
  await vi.waitFor(
    async () => {
      await leave()
      // One message for the sale and one for each of its two installments.
      expect(heard()).toHaveLength(3)
    },
    { timeout: 5000 },
  )
})

test('the company’s own words are saved one by one', async () => {
  setSetting('company_name', 'Mercearia da Rita')
  const { templates, enabled } = await shop.invoke('whatsapp:templates:get')
  expect(templates.credit_created).toContain('{cliente}')
  // One character over the limit is enough for the whole save to be rejected.
  await expect(
    shop.invoke('whatsapp:templates:save', { templates: { credit_created: 'x'.repeat(2801) }, enabled }),
  ).rejects.toThrow('“credit_created” ultrapassa o limite de 2.800')
  // The empty enabled record leaves the kind switched on, and the spaces around the text are
  // trimmed before it is sent.
  const saved = await shop.invoke('whatsapp:templates:save', { templates: { credit_created: ' Oi! ' }, enabled: {} })
  expect(saved.templates.credit_created).toBe('Oi!')
})
