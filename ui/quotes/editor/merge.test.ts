import { expect, test } from 'vitest'
import { emptyQuote, type QuoteDraft, type QuoteLine } from '../../shell/words/sale/quotes'
import { isChanged, onTopOf } from './merge'
import { freeLine } from './offers'

const line = (id: string, change: Partial<QuoteLine> = {}): QuoteLine => ({
  ...freeLine(id),
  id,
  unitPrice: 10,
  ...change,
})
const loaded: QuoteDraft = {
  ...emptyQuote(),
  id: 7,
  customerName: 'Ana',
  customerPhone: '11 1111',
  notes: 'Entregar cedo',
  items: [line('a'), line('b'), line('c')],
}

test('what was written here goes on top of what another window stored meanwhile', () => {
  const stored = {
    ...loaded,
    status: 'approved',
    terms: 'À vista',
    items: [line('a', { quantity: 2 }), line('b'), line('d'), line('c')],
  }
  const draft = {
    ...loaded,
    notes: 'Entregar tarde',
    items: [line('new'), line('a'), line('b', { unitPrice: 8 })],
  }
  const { draft: merged, others } = onTopOf(stored, loaded, draft)
  expect(others).toEqual([])
  expect(merged).toMatchObject({ status: 'approved', terms: 'À vista', notes: 'Entregar tarde' })
  expect(merged.items.map(({ id, quantity, unitPrice }) => [id, quantity, unitPrice])).toEqual([
    ['new', 1, 10],
    ['a', 2, 10],
    ['b', 1, 8],
    ['d', 1, 10],
  ])
  expect([isChanged(loaded, draft), isChanged(merged, merged), isChanged(stored, merged)]).toEqual([true, false, true])
})

test('where both wrote, this window keeps its words and says the other ones', () => {
  const stored = {
    ...loaded,
    notes: 'Não entregar',
    customerName: 'Bia',
    items: [line('a', { unitPrice: 7 }), line('b', { notes: 'sem gelo' })],
  }
  const draft = {
    ...loaded,
    notes: 'Entregar tarde',
    customerPhone: '22 2222',
    items: [line('a', { unitPrice: 9 }), line('c', { quantity: 3 })],
  }
  const { draft: merged, others } = onTopOf(stored, loaded, draft)
  expect(merged).toMatchObject({ notes: 'Entregar tarde', customerName: 'Ana', customerPhone: '22 2222' })
  // A line that somebody wrote in is not lost by being taken out in the other window.
  expect(merged.items.map(({ id, unitPrice, quantity }) => [id, unitPrice, quantity])).toEqual([
    ['a', 9, 1],
    ['c', 10, 3],
    ['b', 10, 1],
  ])
  expect(others.map(words => words.replace(/\s/g, ' '))).toEqual([
    'Cliente: Bia • 11 1111',
    'Observações da negociação: Não entregar',
    'Item: a, 1 UN × R$ 7,00',
    'Item retirado: c',
    'Item: b, 1 UN × R$ 10,00 • sem gelo',
  ])
})
