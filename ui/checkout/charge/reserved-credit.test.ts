import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { checkoutFigures } from '../../pos/figures'
import { pos, setPos } from '../../pos/state'
import { saveSaleTabs } from '../../pos/tabs'
import type { PaymentRow } from '../../pos/types'
import { confirmCheckout } from '../sale/confirm'
import { startReceiving } from '../sale/receiving'
import { confirmManualCharge } from './confirm'
import { cancelCurrentPix, changeCurrentPixMethod } from './give-up'
import { changeParkedPixMethod } from './parked/give-up'
import { parkCurrentPix } from './parked/park'
import { keepChargesStored } from './parked/storage'
import { keepCreditReserved } from './reserved-credit'
import { closeTill, follow, method, openPage, openTill, pay, payments, till, until } from './test-till'

vi.mock('../../shell/kit/notices/notify', () => ({ notify: vi.fn() }))

const code = 'CR-0000-0000-0000-0001'
let stop = () => {}

keepChargesStored()
beforeEach(async () => {
  await openTill()
  stop = keepCreditReserved()
  const device = till.shop.db.prepare("SELECT value FROM settings WHERE key = 'device_fingerprint'").pluck().get()
  till.shop.db.exec(
    `INSERT INTO customers (id, name, created_at, updated_at) VALUES (1, 'Ana', '', '');
     INSERT INTO product_returns (id, local_uuid, sync_uuid, return_number, created_at, updated_at) VALUES (1, 'a', 'a', 'a', '', '');
     INSERT INTO customer_credit_vouchers447 (code, return_id, customer_id, issued_cents, balance_cents, origin_device, origin_register, created_at)
     VALUES ('${code}', 1, 1, 3000, 3000, '${device}', 'CX', '')`,
  )
})
afterEach(async () => {
  stop()
  await closeTill()
})

const authorize = () => till.shop.invoke('customer-credit:authorize', { customerId: null, code })

/** 30 of the 50 with the voucher, the rest by PIX. */
async function payRestByPix() {
  await startReceiving(method('pix_mp').id)
  const { token, amount } = await authorize()
  const [rest] = pos().paymentRows
  const credit: PaymentRow = {
    ...rest!,
    ...{ methodId: method('customer_credit').id, methodCode: 'customer_credit', methodKind: 'custom' },
    ...{ amount, receivedAmount: amount, provider: 'customer_credit', status: 'approved' },
    ...{ creditAuthorizationToken: token, externalPaymentId: `credit-authorized-${token.slice(-8)}` },
  }
  setPos({ paymentRows: [credit, { ...rest!, amount: 20, receivedAmount: 20 }] })
  expect(checkoutFigures(pos()).paymentReady).toBe(true)
  await confirmCheckout()
}

test.each([
  ['in the background', parkCurrentPix],
  ['in front', () => {}],
])('credit waits with the PIX %s that pays the rest, also while the program is closed', async (_, leave) => {
  await payRestByPix()
  leave()
  till.shop.clock.advance(40 * 60_000)
  saveSaleTabs()
  openPage()
  await until(() => expect(pos().parkedCharges).toHaveLength(1))
  await new Promise(resolve => setTimeout(resolve, 50))
  await expect(authorize()).rejects.toThrow('reservado em outra venda')
  follow()
  pay()
  await until(() => expect(payments()).toMatchObject([{ amount: 30 }, { amount: 20 }]))
})

test.each([
  ['in front', changeCurrentPixMethod],
  [
    'in the background',
    async () => {
      parkCurrentPix()
      await changeParkedPixMethod(pos().parkedCharges[0]!)
    },
  ],
])('credit pays its part when the PIX beside it gives way to cash %s', async (_, change) => {
  await payRestByPix()
  await change()
  expect(pos().paymentRows).toMatchObject([{ amount: 30 }, { methodCode: 'cash', amount: 20 }])
  await confirmCheckout()
  await confirmManualCharge()
  expect(payments()).toMatchObject([{ method_code: 'customer_credit', amount: 30 }, { amount: 20 }])
})

test.each([
  ['in front', () => cancelCurrentPix({ pin: '1234', reason: 'Desistiu' })],
  [
    'in the background',
    async () => {
      parkCurrentPix()
      await changeParkedPixMethod(pos().parkedCharges[0]!)
    },
  ],
])('credit is free again once its PIX is given up %s', async (_, giveUp) => {
  await payRestByPix()
  await giveUp()
  // Whoever leaves the payment leaves the credit.
  setPos({ paymentRows: [] })
  await until(() => expect(authorize()).resolves.toMatchObject({ amount: 30 }))
})
