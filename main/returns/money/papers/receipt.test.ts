/*
 * Checks the paper a customer takes home after a return, and the code printed on it. The paper
 * tests sell and take back one shirt in a newly opened till, then render the receipt before and
 * after the return is cancelled. Names with angle brackets go through the whole way to show that
 * they arrive escaped.
 */
import { afterEach, beforeEach, expect, test } from 'vitest'
import type { Shop } from '../../../../tests/shop'
import { openTill, stockProduct } from '../../../sale/sale-fixtures'
import { cancelReturn, knownCustomer, sell, takeBack } from '../money-fixtures'
import { returnMoneyReceipt } from '../receipt'
import { normalizeCode, scanCode } from '../vouchers/code'
import { returnReceiptHtml } from './receipt'

let shop: Shop
beforeEach(async () => {
  shop = await openTill()
})
afterEach(() => shop.close())

test.each([
  ['CR-0000-0000-0000-0000', `97${'0'.repeat(20)}`],
  ['CR-FFFF-FFFF-FFFF-FFFF', '9718446744073709551615'],
  ['CR-0123-4567-89AB-CDEF', '9700081985529216486895'],
])('%s is scanned as a number and typed in any way', (code, number) => {
  const compact = code.replaceAll('-', '')
  expect(scanCode(code)).toBe(number)
  // A blank stands for the first hyphen here, the others stay, and blanks surround the whole.
  for (const typed of [number, ` ${code.toLowerCase().replace('-', ' ')} `, compact])
    expect(normalizeCode(typed)).toBe(compact)
  // One more than sixteen hex digits can hold, so the number has the right length and still names
  // no code.
  expect(normalizeCode('9718446744073709551616')).toBe('')
  expect(() => scanCode(compact.toLowerCase())).toThrow('Código de crédito inválido.')
})

/**
 * Each tag becomes a line break and runs of them shrink to one; entities stay as they are, so
 * tests look for &lt; and not for the sign itself.
 */
const textOf = (html: string) =>
  html
    .replace(/<style>.*?<\/style>/s, '')
    .replace(/<[^>]+>/g, '\n')
    .replace(/\n+/g, '\n')

/**
 * paper is a function because every call reads the return again; a string would still show it as
 * it was before cancelling.
 */
async function paperOf(creditDisposition: 'credit' | 'cash') {
  const items = [{ id: stockProduct({ name: 'Camisa <M>', price: 50 }), quantity: 1 }]
  const { id } = await sell(shop, { items, customerId: knownCustomer('Ana <b>') }, 50)
  const { return_id, code } = await takeBack(shop, id, { creditDisposition, items: [{ productId: 1, quantity: 1 }] })
  return { return_id, code, paper: () => returnReceiptHtml(returnMoneyReceipt(return_id)) }
}

test('a voucher is on paper as long as it can be spent', async () => {
  const { return_id, code, paper } = await paperOf('credit')
  expect(paper()).toContain('aria-label="Código de barras do crédito"')
  expect(textOf(paper())).toMatch(
    /Mercearia da Rita\nCOMPROVANTE DE DEVOLUÇÃO\nDEV-.*Cliente: Ana &lt;b&gt;\n.*1 × Camisa &lt;M&gt; — R\$\s50,00\n/s,
  )
  expect(textOf(paper())).toContain(`${code}\n${scanCode(code!)}\nLeia o código`)
  await cancelReturn(shop, return_id)
  expect(paper()).not.toContain('<svg')
  expect(textOf(paper())).toContain('Crédito sem saldo disponível.')
})

test('money that went back is on paper, and that it came again', async () => {
  const { return_id, paper } = await paperOf('cash')
  expect(textOf(paper())).toMatch(
    /Sem geração de crédito.*REEMBOLSO EM DINHEIRO\nValor: R\$\s50,00\n.*Entrega confirmada/s,
  )
  await cancelReturn(shop, return_id)
  expect(textOf(paper())).toContain('Reembolso recuperado em 31/07/2026, 09:00:00')
  expect(textOf(paper())).toContain('Status: Cancelada')
  expect(() => returnReceiptHtml(null)).toThrow('Comprovante da devolução não encontrado.')
})
