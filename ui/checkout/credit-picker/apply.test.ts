/*
 * Runs applyCredit, withdrawCredit and releaseLeftCredit against a test till with a real database,
 * so that reserving and releasing a voucher are seen from both sides. Each test starts receiving a
 * sale of 50, applies a voucher of 30, changes something, and reads the payment rows as short
 * texts. Whether the voucher is free is then asked of the shop itself, by authorizing the same
 * code again.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { pos, setPos, updateDraft } from '../../pos/state'
import { closeTill, method, openTill, payments, till, until } from '../charge/test-till'
import { confirmCheckout } from '../sale/confirm'
import { keepRowsTrue } from '../sale/payment/rows'
import { closeCheckout, startReceiving } from '../sale/receiving'
import { applyCredit, releaseLeftCredit, withdrawCredit } from './apply'

vi.mock('../../shell/kit/notices/notify', () => ({ notify: vi.fn() }))

const code = 'CR-0000-0000-0000-0001'
let stop = () => {}

keepRowsTrue()
beforeEach(async () => {
  await openTill()
  // Subscribed anew for each test, since the list of known tokens lives inside the subscription
  // and has to start empty.
  stop = releaseLeftCredit()
  const device = till.shop.db.prepare("SELECT value FROM settings WHERE key = 'device_fingerprint'").pluck().get()
  // Amounts are in cents here: 3000 is the 30 that the rows show later.
  till.shop.db.exec(
    `INSERT INTO customers (id, name, created_at, updated_at) VALUES (1, 'Ana', '', '');
     INSERT INTO product_returns (id, local_uuid, sync_uuid, return_number, created_at, updated_at) VALUES (1, 'a', 'a', 'a', '', '');
     INSERT INTO customer_credit_vouchers447 (code, return_id, customer_id, issued_cents, balance_cents, origin_device, origin_register, created_at)
     VALUES ('${code}', 1, 1, 3000, 3000, '${device}', 'CX', '')`,
  )
})
afterEach(async () => {
  // Ends the subscription first, so that state changes during closing release nothing.
  stop()
  await closeTill()
})

const rows = () => pos().paymentRows.map(({ methodCode, amount }) => `${methodCode} ${amount}`)
/** Whether another sale gets it. */
const isFree = () =>
  until(() => expect(till.shop.invoke('customer-credit:authorize', { customerId: null, code })).resolves.toBeTruthy())

test('credit and cash pay a sale together, though the money is confirmed on another screen', async () => {
  await startReceiving(method('cash').id)
  await applyCredit({ code })
  expect(rows()).toEqual(['customer_credit 30', 'cash 20'])
  await confirmCheckout()
  expect(pos().paying).toMatchObject({ at: 'waiting', charge: { type: 'manual-cash' } })
  // The cash still waits, yet the voucher must not be had by a second sale: its token is still
  // named by a payment.
  await expect(till.shop.invoke('customer-credit:authorize', { customerId: null, code })).rejects.toThrow('reservado')
})

test('the rest follows the total, and the discount of a way of paying comes back with it', async () => {
  const pix = method('pix_mp')
  setPos({
    paymentMethods: pos().paymentMethods.map(known => (known === pix ? { ...pix, discount_percent: 10 } : known)),
  })
  await startReceiving(pix.id)
  // 50 less the 10 percent of this way of paying.
  expect(rows()).toEqual(['pix_mp 45'])
  await applyCredit({ code })
  // Beside credit the discount falls away, so the rest is 50 - 30 = 20 and not 45 - 30 = 15.
  expect(rows()).toEqual(['customer_credit 30', 'pix_mp 20'])
  updateDraft({ surchargeMode: 'fixed', surchargeValue: 5 })
  expect(rows()).toEqual(['customer_credit 30', 'pix_mp 25'])
  updateDraft({ surchargeValue: 0 })
  await withdrawCredit()
  // The row first takes the 30 back, 20 + 30 = 50, and as the only way of paying it gets its
  // discount again.
  expect(rows()).toEqual(['pix_mp 45'])
  await isFree()
})

test.each([
  ['the payment is left', closeCheckout],
  ['the sale came to another sum meanwhile', () => updateDraft({ cart: [{ ...till.line, quantity: 1 }] })],
])('credit is free again when %s', async (_, change) => {
  await startReceiving(method('cash').id)
  if (change === closeCheckout) {
    await applyCredit({ code })
    change()
  } else {
    // Not awaited, so the cart changes while the authorization is still on its way; applyCredit
    // then finds 25 owed where it had asked for 50, and gives the token back itself.
    const applied = applyCredit({ code })
    change()
    await expect(applied).rejects.toThrow('O pagamento mudou')
    expect(rows()).toEqual(['cash 25'])
  }
  await isFree()
  expect(payments()).toEqual([])
})
