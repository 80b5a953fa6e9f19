/*
 * Exercises credit from its reservation to its spending, for vouchers and for the balance on a
 * customer's record. Each test opens a fresh till with Ana and a bread that costs 10, so
 * quantities follow from amounts. Credit is first authorized, which answers a token and an amount;
 * the sale then pays with that pair. The clock, the operator who is logged in and the customer
 * change in between, to show when a reservation holds and when it ends.
 */
import { afterEach, beforeEach, describe, expect, test } from 'vitest'
import { julianaPin, ritaPin, type Shop } from '../../../tests/shop'
import { setSetting } from '../../frame/settings'
import { cash, openTill, stockProduct } from '../../sale/sale-fixtures'
import { cancel } from '../../sales-history/cancel/cancel-fixtures'
import { books, knownCustomer, pix, sell, takeBack, withCredit } from './money-fixtures'
import { saleReturnDetail } from './sale-detail'
import type { CreditRequest } from './types'

let shop: Shop
let ana: number
let bread: number
beforeEach(async () => {
  shop = await openTill()
  ana = knownCustomer('Ana')
  bread = stockProduct({ name: 'Pão', price: 10 })
})
afterEach(() => shop.close())

/** Bread for so many reais, brought back for a voucher. */
async function voucherOf(reais: number) {
  // The bread costs 10, so 30 reais are three loaves. Amounts should be multiples of 10 to stay
  // whole pieces.
  const sale = await sell(shop, { items: [{ id: bread, quantity: reais / 10 }], customerId: ana }, reais)
  const [line] = saleReturnDetail(sale.id).items
  return takeBack(shop, sale.id, { items: [{ saleItemId: line!.id!, quantity: line!.quantity }] })
}

/**
 * Values in asked win over the defaults, so a test can also take maxAmount away by passing
 * undefined.
 */
const authorize = (asked: object) =>
  shop.invoke('customer-credit:authorize', { customerId: null, maxAmount: 100, ...asked } as CreditRequest)
/**
 * Buys exactly as much bread as the payments cover: credit of 30 with a rest of 10 makes four
 * loaves. The total of 0 at the end goes unused, because payments are given here.
 */
const pay = (credit: { token: string; amount: number }, customerId: number | null = null, rest = 0) =>
  sell(
    shop,
    {
      items: [{ id: bread, quantity: (credit.amount + rest) / 10 }],
      payments: [withCredit(credit), ...(rest ? [cash(rest)] : [])],
      ...(customerId && { customerId }),
    },
    0,
  )

describe('a voucher', () => {
  test('is spent whole, by one sale at a time, and only by who reserved it', async () => {
    const { code } = await voucherOf(30)
    // A voucher of 30 does not fit under a limit of 25, and asking for 20 of it is refused too: it
    // is never split.
    await expect(authorize({ code, maxAmount: 25 })).rejects.toThrow(/O crédito de R\$\s30,00 deve ser usado inteiro/)
    await expect(authorize({ code, amount: 20 })).rejects.toThrow(/Use o crédito total de R\$\s30,00/)
    // Nothing typed, a code without its first three characters and a huge text all get the same
    // answer, which does not tell what was wrong.
    for (const wrong of ['', code!.slice(3), 'x'.repeat(1_000_000)])
      await expect(authorize({ code: wrong })).rejects.toThrow('Código inválido ou crédito indisponível.')

    // Just over five minutes, the same step after which the test about guessing gets in again, so
    // the failed tries above do not weigh on what follows.
    shop.clock.advance(300_001)
    const first = await authorize({ code })
    expect(first.voucher).toMatchObject({ balance: 30, reserved: 30, available: 0, codeSuffix: code!.slice(-4) })
    // The answer names the voucher by the last four characters only; the full code must not travel
    // back.
    expect(JSON.stringify(first)).not.toContain(code)
    await expect(authorize({ code })).rejects.toThrow('Este código está reservado em outra venda.')
    // A replacement that fails must leave the old reservation alone: the next line still validates
    // the first token.
    await expect(authorize({ code, maxAmount: 1, replaceToken: first.token })).rejects.toThrow('usado inteiro')
    await shop.invoke('customer-credit:validate', first)
    // A replacement that succeeds ends the first token at once, so only one token can stand for
    // the voucher.
    const second = await authorize({ code, replaceToken: first.token })
    await expect(shop.invoke('customer-credit:validate', first)).rejects.toThrow('Autorize novamente o crédito')
    // Token and amount belong together; a single cent less than the reserved 30 is refused.
    await expect(shop.invoke('customer-credit:validate', { ...second, amount: 29.99 })).rejects.toThrow('novamente')

    // Rita neither frees nor uses what Juliana reserved. Her release raises no error but changes
    // nothing, which the payment after Juliana's login proves.
    shop.login(ritaPin)
    await shop.invoke('customer-credit:release', second)
    await expect(shop.invoke('customer-credit:validate', second)).rejects.toThrow('Autorize novamente o crédito')
    shop.login(julianaPin)
    await pay(second, null, 10)
    // The voucher is spent now, so neither the old token nor the code works again.
    await expect(pay(second)).rejects.toThrow()
    await expect(authorize({ code })).rejects.toThrow('Código inválido')
  })

  test('needs a PIN and its own customer where nobody has the code', async () => {
    const { voucher_id: voucherId } = await voucherOf(30)
    const bia = knownCustomer('Bia')
    // Named by its id instead of its code, the voucher takes an administrator's PIN and the
    // customer it belongs to; each of the two is refused by itself below.
    const asked = { voucherId, adminPin: ritaPin }
    await expect(authorize({ ...asked, customerId: bia })).rejects.toThrow('Código inválido')
    await expect(authorize({ ...asked, customerId: ana, adminPin: julianaPin })).rejects.toThrow('administrativa')
    const credit = await authorize({ ...asked, customerId: ana })
    // The authorization was given for Ana, so a sale to Bia cannot use it, and the failed sale
    // leaves it usable for Ana.
    await expect(pay(credit, bia)).rejects.toThrow('Autorize novamente o crédito do cliente antes de concluir a venda.')
    await pay(credit, ana)
    expect(books(shop).favour).toBe(0)
  })

  test('of another register is seen and not touched', async () => {
    const { code } = await voucherOf(30)
    const spent = await pay(await authorize({ code }))
    // The voucher is handed to another register only after it was spent here, because cancelling
    // the sale would have to give the amount back to it.
    shop.db.exec("UPDATE customer_credit_vouchers447 SET origin_device = 'other', origin_register = 'CX-9'")
    await expect(cancel(shop, spent.id)).rejects.toThrow('Este crédito pertence ao caixa CX-9.')
    // Filled up and active again, it must show in the list with its register, while reserving it
    // stays refused.
    shop.db.exec("UPDATE customer_credit_vouchers447 SET balance_cents = 3000, status = 'active'")
    expect(await shop.invoke('customer-credit:list', { customerId: ana })).toMatchObject([{ register: 'CX-9' }])
    await expect(authorize({ code })).rejects.toThrow('Este crédito pertence ao caixa CX-9.')
  })

  test('is free again once its charge is given up, and only then', async () => {
    const { code } = await voucherOf(30)
    const credit = await authorize({ code })
    const items = [{ id: bread, quantity: 5 }]
    // Agreeing on a sale of 50, with 30 from the voucher and 20 by PIX, ties the reservation to a
    // charge the customer may still pay.
    await shop.invoke('sales:agree', { requestId: 'r1', items, payments: [withCredit(credit), pix(20)] } as never)
    const keep = (tokens: string[], operatorId = 2) => shop.invoke('customer-credit:keep', { operatorId, tokens })
    shop.clock.advance(3 * 86_400_000)
    // None of the next three calls may free it: a plain release does not count while the charge
    // waits, the second names the token as still in use, and the third speaks for operator 1.
    await shop.invoke('customer-credit:release', credit)
    await keep([credit.token])
    await keep([], 1)
    await expect(authorize({ code })).rejects.toThrow('reservado em outra venda')
    // The operator of the charge now names no token at all, and that gives the voucher back.
    await keep([])
    const next = await authorize({ code })
    // This reservation has no charge behind it, so an empty list leaves it valid. Only a call with
    // begins set clears it as well, which is why the last authorize needs no replaceToken.
    await keep([])
    await shop.invoke('customer-credit:validate', next)
    // After a power cut nobody is paying.
    await shop.invoke('customer-credit:keep', { operatorId: 2, tokens: [], begins: true })
    await authorize({ code })
  })

  test('that a charge held is free a week later, though its operator never came back', async () => {
    const { code } = await voucherOf(30)
    const credit = await authorize({ code })
    const items = [{ id: bread, quantity: 5 }]
    await shop.invoke('sales:agree', { requestId: 'r1', items, payments: [withCredit(credit), pix(20)] } as never)
    // One second short of seven days the charge still holds the voucher, also against another
    // operator. Two seconds later it is free without any call to keep.
    shop.clock.advance(7 * 86_400_000 - 1000)
    shop.login(ritaPin)
    await expect(authorize({ code })).rejects.toThrow('reservado em outra venda')
    shop.clock.advance(2000)
    await authorize({ code })
  })

  test('is not found by trying', async () => {
    const { code } = await voucherOf(30)
    // Ten wrong codes lock out the right one too, until five minutes have passed.
    for (let guess = 0; guess < 10; guess++) await expect(authorize({ code: 'CR-1' })).rejects.toThrow('inválido')
    await expect(authorize({ code })).rejects.toThrow('Muitas tentativas de crédito.')
    shop.clock.advance(300_001)
    await authorize({ code })
  })
})

describe('a balance', () => {
  // The id -530 stands for the balance on the customer's record, as the list shows it, and not for
  // a voucher. Unless told otherwise, 15 are asked for with Rita's PIN.
  const balance = (asked: object = {}) =>
    authorize({ customerId: ana, voucherId: -530, adminPin: ritaPin, amount: 15, ...asked })

  beforeEach(async () => {
    await voucherOf(30)
    // The record now says 50, of which the voucher covers 30. The 20 left over are the balance
    // these tests spend.
    shop.db.exec('UPDATE customers SET store_credit_balance = store_credit_balance + 20')
  })

  test('is what no voucher stands for, and pays any part of a sale', async () => {
    const own = async () => (await shop.invoke('customer-credit:list', { customerId: ana }))[0]
    expect(await own()).toMatchObject({ id: -530, type: 'balance', balance: 20, available: 20, canUse: true })
    // One cent above the 20, more than the sale can take, and no limit given at all: each is
    // refused with the same sentence.
    await expect(balance({ amount: 20.01 })).rejects.toThrow('Informe um valor disponível no saldo')
    await expect(balance({ maxAmount: 14 })).rejects.toThrow('Informe um valor disponível no saldo')
    await expect(balance({ maxAmount: undefined })).rejects.toThrow('Informe um valor disponível no saldo')
    const first = await balance()
    expect(first.token).toMatch(/^SC530-[0-9a-f]{64}$/)
    expect(await own()).toMatchObject({ balance: 20, reserved: 15, available: 5 })
    // With 15 reserved only 5 are left, so 5.01 is too much.
    await expect(balance({ amount: 5.01 })).rejects.toThrow('Informe um valor disponível no saldo')
    // The 15 of the token being replaced do not count against the new request, so the whole 20 can
    // be had.
    const credit = await balance({ amount: 20, replaceToken: first.token })
    await expect(pay(credit, knownCustomer('Bia'))).rejects.toThrow('Autorize novamente o saldo do cliente')

    // Three loaves for 20 of balance and 10 in cash. The record falls from 50 to 30, and the
    // voucher keeps its 30.
    const sale = await pay(credit, ana, 10)
    expect(books(shop)).toMatchObject({ favour: 30, vouchers: 30 })
    expect(shop.db.prepare('SELECT method_name FROM sale_payments WHERE sale_id = ?').pluck().all(sale.id)).toEqual([
      'Saldo do cliente',
      'Dinheiro',
    ])
    await cancel(shop, sale.id)
    expect(books(shop)).toMatchObject({ favour: 50, vouchers: 30 })
  })

  test('that fell since it was reserved pays nothing', async () => {
    const credit = await balance()
    // The record falls to 44, and with 30 standing for the voucher 14 are left, one less than the
    // 15 reserved. The sale must look again and not rely on the reservation.
    shop.db.exec('UPDATE customers SET store_credit_balance = store_credit_balance - 6')
    await expect(pay(credit, ana, 5)).rejects.toThrow('O saldo do cliente mudou.')
  })

  test('is spent on the Host alone', async () => {
    const sale = await pay(await balance({ amount: 20 }), ana)
    // Puts back the 20 just spent, so that the refusals below come from the role of the device and
    // not from an empty balance.
    shop.db.exec('UPDATE customers SET store_credit_balance = 50')
    setSetting('device_role', 'terminal')
    expect((await shop.invoke('customer-credit:list', { customerId: ana }))[0]).toMatchObject({ canUse: false })
    await expect(balance()).rejects.toThrow('Use o saldo do cadastro no computador Host')
    // Cancelling would write to the balance as well, so a terminal may not do that either.
    await expect(cancel(shop, sale.id)).rejects.toThrow('Use o saldo do cadastro no computador Host')
  })
})
