/*
 * Compares the full instruction for handing money back or collecting it, with the cash first, then
 * what came in outside the drawer.
 */
import { expect, test } from 'vitest'
import { giveBackText, type ToGiveBack } from './money-back'

const none = { amount: 0, inDrawer: true }
const debit = (amount: number) => ({ name: 'Débito', amount })

// Amounts below 0 are still to be received; the two for Débito merge into 89.70 under one name.
test.each<[string, Partial<ToGiveBack>]>([
  ['', {}],
  ['Entregue R$ 20,00 do caixa aberto.', { cash: { amount: 20, inDrawer: true } }],
  ['Devolva R$ 20,00 e registre a sangria.', { cash: { amount: 20, inDrawer: false } }],
  [
    'O caixa não conta R$ 20,00 desta venda. Se saírem em dinheiro, registre a sangria.',
    { cash: { amount: 20, inDrawer: false, uncounted: true } },
  ],
  [
    'Receba R$ 5,00 no caixa aberto. Cobre mais R$ 89,70 por Débito e R$ 1,00 por PIX.',
    { cash: { amount: -5, inDrawer: true }, received: [debit(-80), debit(-9.7), { name: 'PIX', amount: -1 }] },
  ],
  ['Devolva R$ 60,00 por Débito: o programa não devolve.', { received: [debit(60)] }],
])('%s', (text, money) => {
  // The formatted amounts hold no-break spaces, which would not equal the plain ones typed above.
  expect(giveBackText({ received: [], cash: none, ...money }).replaceAll('\u00a0', ' ')).toBe(text)
})
