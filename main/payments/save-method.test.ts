/*
 * Tests saving, switching and listing of payment methods through the shop's own calls, against a
 * shop opened anew for each test with one login. The cases cover how a form is turned into stored
 * values, which changes are refused, how past payments fix a method's kind, and who may change
 * methods on which device. Some tests write rows or settings directly to set up a state before
 * they call.
 */
import { afterEach, beforeEach, expect, test } from 'vitest'
import { calculatePaymentMethodFee } from '../../common/pricing/method-fees'
import { julianaPin, openShop, ritaPin, type Shop } from '../../tests/shop'
import { setSetting } from '../frame/settings'

let shop: Shop
beforeEach(async () => {
  shop = await openShop({ login: ritaPin })
})
afterEach(() => shop.close())

/**
 * Looks a method up by its code in the current list; the codes asked for here must exist in a
 * newly opened shop.
 */
const methodOf = async (code: string) => (await shop.invoke('payment-methods:list')).find(one => one.code === code)!

// The form holds values that must not survive: "tef" is no known provider and becomes "manual",
// the fixed fee of 9 is dropped because the mode is percent, and affectsCash is ignored for a
// card.
test('a card keeps its own fee for each number of installments', async () => {
  const saved = await shop.invoke('payment-methods:save', {
    name: ' Cartão Elo ',
    kind: 'credit_card',
    provider: 'tef',
    feeMode: 'percent',
    feePercent: 3.19,
    feeFixed: 9,
    affectsCash: true,
    installmentFeeEnabled: true,
    installmentFeeSchedule: {
      2: 4.49,
      3: { type: 'fixed', value: 2 },
      4: { type: 'percent', value: 0 },
      5: { type: 'none' },
    },
  })
  expect(saved).toMatchObject({
    code: 'cartao_elo',
    name: 'Cartão Elo',
    provider: 'manual',
    fee_fixed: 0,
    affects_cash: 0,
  })
  const fee = (count: number) => calculatePaymentMethodFee(saved, 100, count)
  // On a sale of 100, two installments cost 4.49 percent and leave 95.51, while three cost the
  // fixed 2 and leave 98. A percentage of 0 for four falls back to the default 3.19, but "none"
  // for five really means no fee.
  expect([1, 2, 3, 4, 5].map(count => [fee(count).feeAmount, fee(count).netAmount, fee(count).source])).toEqual([
    [3.19, 96.81, 'default'],
    [4.49, 95.51, '2x'],
    [2, 98, '3x'],
    [3.19, 96.81, 'default'],
    [0, 100, '5x'],
  ])
  // As another kind of method it has one fee again, and what goes into the drawer follows from the kind alone.
  expect(await shop.invoke('payment-methods:save', { ...saved, kind: 'cash' })).toMatchObject({
    id: saved.id,
    code: 'cartao_elo',
    affects_cash: 1,
    installmentFeeEnabled: false,
    installmentFeeSchedule: {},
    fee_percent: 3.19,
  })
})

test('what cannot be stored is refused and changes nothing', async () => {
  const credit = await methodOf('customer_credit')
  const pix = await methodOf('pix_manual')
  const debit = await methodOf('debit_manual')
  const before = await shop.invoke('payment-methods:list')
  const elsewhere = /escolhido em Recebimentos conectados/
  // Each row pairs a form with the message it must meet, so it also pins which check speaks first.
  // "CASH" clashes with the existing code once it is normalized, and 1.5 is refused as an id
  // before a missing row is reported.
  const refused: [object, RegExp][] = [
    [{ name: ' x ' }, /^Informe o nome/],
    [{ name: 'x'.repeat(5000) }, /no máximo 100/],
    [{ name: 'Dinheiro', code: 'CASH' }, /^Já existe/],
    [{ name: 'Vale', id: 1.5 }, /^Forma de pagamento inválida/],
    [{ name: 'Vale', id: 999 }, /não foi encontrada/],
    [{ ...credit, feePercent: 5 }, /controlado pelo checkout/],
    [{ name: 'Outro PIX', kind: 'pix' }, elsewhere],
    [{ ...debit, kind: 'pix' }, elsewhere],
    [{ ...pix, active: false }, elsewhere],
    [{ ...pix, kind: 'custom' }, elsewhere],
  ]
  for (const [form, message] of refused)
    await expect(shop.invoke('payment-methods:save', form as never), JSON.stringify(form).slice(0, 80)).rejects.toThrow(
      message,
    )
  await expect(shop.invoke('payment-methods:toggle', { id: pix.id, active: false })).rejects.toThrow(elsewhere)
  // Compares the whole list with the one taken at the start, so a refusal that had already written
  // something would show.
  expect(await shop.invoke('payment-methods:list')).toEqual(before)
  // Its fee is the shop's own affair.
  expect(await shop.invoke('payment-methods:save', { ...pix, feeMode: 'percent', feePercent: 0.99 })).toMatchObject({
    fee_percent: 0.99,
  })
})

// Payments are found in the shop's own sales as well as in those copied from another register. The
// copied row has no method id, only the code, so a search by id alone would miss it.
test.each(['here', 'at another register'])('a method that was paid with %s stays what it is', async where => {
  const debit = await methodOf('debit_manual')
  if (where === 'here') insertSale()
  else
    shop.db.exec(
      "INSERT INTO host_sale_payments544 (id, sale_id, method_code, amount) VALUES (1, 1, 'debit_manual', 10)",
    )
  await expect(shop.invoke('payment-methods:save', { ...debit, kind: 'cash' })).rejects.toThrow(
    /^Esta forma já recebeu/,
  )
  // Renaming still works, since only a change of kind is barred.
  expect(await shop.invoke('payment-methods:save', { ...debit, name: 'Débito' })).toMatchObject({ kind: 'debit_card' })

  function insertSale() {
    shop.db.exec(`
      INSERT INTO sales (id, number, subtotal, total, payment_method, created_at) VALUES (1, '1', 10, 10, 'debit_manual', '2026-03-01');
      INSERT INTO sale_payments (sale_id, payment_method_id, method_code, method_name, amount, created_at)
        VALUES (1, ${debit.id}, 'debit_manual', 'Débito', 10, '2026-03-01')`)
  }
})

test('only the owner changes a method, and only where the company’s data belong', async () => {
  const { id } = await methodOf('debit_manual')
  await shop.invoke('payment-methods:toggle', { id, active: false })
  expect((await shop.invoke('payment-methods:list', { activeOnly: true })).map(one => one.id)).not.toContain(id)
  setSetting('device_role', 'terminal')
  await expect(shop.invoke('payment-methods:toggle', { id, active: true })).rejects.toThrow(
    /^As formas de pagamento são/,
  )
  // The device is still a terminal at this point, and yet the refusal is about the person: on a
  // save the owner's rule is reported first.
  shop.login(julianaPin)
  await expect(shop.invoke('payment-methods:save', { id, name: 'Débito' })).rejects.toThrow(/^Somente o proprietário/)
})
