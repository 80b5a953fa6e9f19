/*
 * Checks the receipts of money booked in the ledger, from the stored payment to the text, the page
 * and the message that is sent. Before each test a till is opened, two customers get a debt of 40
 * each, and one payment of 60 is booked over both. The tests then read that payment by its
 * request, by a single ledger payment or for one customer. Some go through the shop's channels,
 * where refusals and permissions show.
 */
import { afterEach, beforeEach, expect, test } from 'vitest'
import { ritaPin, type Shop } from '../../../tests/shop'
import { authorizeAdminPin } from '../../access/authorize'
import { openTill } from '../../sale/sale-fixtures'
import { payLedgerEntries } from '../ledger/pay'
import { financeReceipt458 } from './receipt'

let shop: Shop
const requestId = 'baixa-0000001'
/** One amount paid 40 that Ana owed, and 20 of Bia's 40. */
beforeEach(async () => {
  // The customers must go in first: the loop and the tests count on them having ids 1 and 2, and
  // their debts the same ids in the ledger.
  shop = await openTill({ login: ritaPin })
  shop.db.exec(`INSERT INTO customers (name, whatsapp, created_at, updated_at) VALUES ('Ana', '11987654321', '', ''),
    ('Bia', '', '', '')`)
  for (const customerId of [1, 2])
    await shop.invoke('credit:manual-create', {
      customerId,
      amount: 40,
      installments: 1,
      firstDueDate: `2026-08-0${customerId}`,
      pin: ritaPin,
    })
  const batch = { ids: [1, 2], requestId, amount: 60, paymentMethod: 'Dinheiro', note: 'Bia paga o resto amanhã' }
  payLedgerEntries(batch, authorizeAdminPin(ritaPin, 'finance_settle'))
})
afterEach(() => shop.close())

/**
 * The text is split into lines, and its no-break spaces become plain ones, so that amounts can be
 * compared as typed here. The cast lets a test pass any reference.
 */
const receipt = (customerId?: number, ref: object = { kind: 'finance', id: requestId }) => {
  const { message, ...more } = financeReceipt458(ref as never, customerId)
  return { ...more, lines: message.replaceAll('\u00a0', ' ').split('\n') }
}

test('a receipt over several customers shows each of them what is theirs', async () => {
  const whole = receipt()
  expect(whole.recipients.map(({ name }) => name)).toEqual(['Ana', 'Bia'])
  // 80 was owed and 60 was paid, so 20 is left over both debts.
  expect(whole.lines).toContain('Saldo das contas selecionadas após este pagamento: R$ 20,00')
  // The note speaks of the second customer, so it must not show on a receipt over both.
  expect(whole.lines.join()).not.toContain('Observação')
  const own = receipt(2)
  expect(own.recipients.map(({ name }) => name)).toEqual(['Bia'])
  expect(own.lines.filter(line => line.includes('R$'))).toEqual([
    'Valor registrado: R$ 20,00',
    expect.stringMatching(/^Bia • .+: R\$ 20,00 • falta R\$ 20,00$/),
    'Saldo das contas deste cliente após o pagamento: R$ 20,00',
  ])
  expect(() => receipt(3)).toThrow('Este cliente não faz parte do recebimento.')

  // Without a customer the sending is refused, as the receipt covers two. The second one has no
  // number stored, so the call brings it along.
  const send = (more: object) =>
    shop.invoke('credit:financial-receipt', { ref: { kind: 'finance', id: requestId }, action: 'whatsapp', ...more })
  await expect(send({})).rejects.toThrow('Escolha um cliente')
  await send({ customerId: 1 })
  await send({ customerId: 2, phone: '11912345678' })
  expect(shop.desktop.opened.map(address => new URL(address).pathname)).toEqual(['/5511987654321', '/5511912345678'])
})

test('a payment of the ledger opens the receipt that it was a part of; an old one has its own', () => {
  expect(receipt(0, { kind: 'account', id: 2 }).number).toBe(`FIN-${requestId}`)
  // With the request gone only the ledger's own payment is left, which holds no balance. Its
  // number is then made of the entry and the payment, both 2 here.
  shop.db.exec('DELETE FROM finance_payment_batches')
  const { number, lines, html } = receipt(0, { kind: 'account', id: 2 })
  expect(number).toBe('CONTA-2-REC-2')
  expect(lines).toContain('Saldo após o pagamento não gravado neste lançamento antigo')
  expect(html).toContain('Não informado')
})

test('what the shop paid has a receipt of a payment, with what it still owes', async () => {
  const bill = { type: 'payable', description: 'Energia', person: 'Luz & Força', amount: 30 } as const
  const { id } = await shop.invoke('finance:save', bill)
  const { receiptRef } = await shop.invoke('finance:payment', { id, amount: 10, pin: ritaPin })
  // 30 less 10 leaves 20. The bill belongs to no customer, so nobody is offered as a recipient.
  const { lines, html, recipients } = receipt(0, receiptRef)
  expect(lines[0]).toBe('COMPROVANTE DE PAGAMENTO')
  expect(lines).toContain('Luz & Força • Energia • 1/1: R$ 10,00 • falta R$ 20,00')
  expect(html).toContain('Luz &amp; Força')
  expect(recipients).toEqual([])
})

// The first two have a known kind but no stored row behind them. The last two fail on the kind,
// before anything is looked up.
test.each([
  [{ kind: 'finance', id: 'x' }, 'Comprovante não encontrado.'],
  [{ kind: 'account', id: 9 }, 'Recebimento não encontrado.'],
  [{ kind: 'sale', id: 1 }, 'Identificação do comprovante inválida.'],
  [{}, 'Identificação do comprovante inválida.'],
])('%o has no receipt', async (ref, refusal) => {
  await expect(shop.invoke('credit:financial-receipt', { ref } as never)).rejects.toThrow(refusal)
})

test('a cashier without a right to money sees no receipt', async () => {
  shop.login('5678')
  await expect(shop.invoke('credit:financial-receipt', { ref: { kind: 'account', id: 1 } })).rejects.toThrow(
    'Sem permissão para consultar comprovantes.',
  )
})
