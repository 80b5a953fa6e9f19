/*
 * Checks the wording of returns, the due dates of containers, the breakdown of money and the next
 * step offered for a chosen line. The cases build partial records and run them through the real
 * functions, so a change of text or of fallback order shows up here.
 */
import { expect, test } from 'vitest'
import { nextStepOf } from '../chosen/chosen'
import { dueText, goodsText, moneyFacts, partyText, type StoredReturn, setApart } from './returns'

/**
 * Fills in an active return without items or money; `fields` comes last and overrides. The cast
 * allows records with only what a case needs.
 */
const entry = (fields: object) =>
  ({ status: 'active', items: [], financial: null, ...fields }) as unknown as StoredReturn

test('what a return is called', () => {
  // There are no product names here, so the names of the financial items are joined instead.
  const service = { items: [{ name: 'Troca de tela' }, { name: 'Limpeza' }] }
  expect(
    [entry({ product_names: 'Arroz' }), entry({ financial: service }), entry({ product_names: null })].map(goodsText),
  ).toEqual(['Arroz', 'Troca de tela, Limpeza', 'Produtos devolvidos'])
  expect(
    [entry({ customer_name: 'Ana' }), entry({ return_type: 'internal' }), entry({ return_type: 'customer' })].map(
      partyText,
    ),
  ).toEqual(['Ana', 'Ocorrência interna', 'Cliente não informado'])
})

test.each([
  ['2026-12-31', 0, 'Até 31/12/2026'],
  ['2026-12-31', 1, 'Atrasado • 31/12/2026'],
  ['', 0, 'Sem prazo'],
])('containers due "%s", late %s: %s', (due_date, overdue, text) => {
  expect(dueText({ due_date, overdue: overdue as 0 | 1 })).toBe(text)
})

// In the first case 300 off the debt and 700 in cash make up the 1000. In the second the credit is
// used up, and its balance of 0 must still be listed.
test.each([
  [
    { refund: { method: 'cash', amount_cents: 700 }, debt_cents: 300 },
    ['Abatido no fiado 300', 'Reembolso em dinheiro 700'],
  ],
  [{ voucher_id: 1, issued_cents: 1000, balance_cents: 0, debt_cents: 0 }, ['Crédito 1000', 'Saldo 0']],
])('where the money went', (receipt, expected) => {
  const facts = moneyFacts({ amount_cents: 1000, ...receipt } as never).map(({ name, cents }) => `${name} ${cents}`)
  expect(facts).toEqual(['Valor devolvido 1000', ...expected])
})

test('the corner offers nothing that would be refused', () => {
  // Only the first item is pending, so two returns with these items give two entries and `more`
  // stays empty.
  const items = [
    { id: 1, quarantine_status: 'pending' },
    { id: 2, quarantine_status: 'lost' },
  ]
  const [item, ofCancelled, ...more] = setApart([entry({ items }), entry({ items, status: 'cancelled' })])
  expect(more).toEqual([])
  // A pending item leads to quarantine only with the flag set and its return active. A return with
  // a financial part offers printing even without the flag.
  expect([
    nextStepOf({ kind: 'apart', item: item! }, true),
    nextStepOf({ kind: 'apart', item: item! }, false),
    nextStepOf({ kind: 'apart', item: ofCancelled! }, true),
    nextStepOf({ kind: 'return', entry: entry({}) }, true),
    nextStepOf({ kind: 'return', entry: entry({ financial: {} }) }, false),
  ]).toEqual(['quarantine', 'sale', 'sale', 'sale', 'print'])
})
