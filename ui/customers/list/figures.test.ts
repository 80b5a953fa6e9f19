/*
 * Pins down the Portuguese texts that the list shows for payments, debts, containers and days,
 * mostly from rows holding just the fields a case needs.
 */
import { expect, test } from 'vitest'
import type { CustomerListRow, CustomerNextPayment } from '../../../main/customers/list/types'
import { agoText, badgesOf, collectionStatus, containersText, dayText, nextPayment, paymentDetails } from './figures'

/**
 * The cast lets a case leave out fields; the functions then meet undefined, which has to count as
 * none.
 */
const row = (fields: Partial<CustomerListRow>) => fields as CustomerListRow
/**
 * Due in the current year, whichever that is, so that the short date carries no year.
 */
const payment: CustomerNextPayment = {
  id: 1,
  kind: 'credit',
  number: 1,
  count: 1,
  amount: 100,
  paidAmount: 0,
  remaining: 100,
  dueDate: `${new Date().getFullYear()}-03-04`,
}

test('the next payment says which one it is, and since when it is late', () => {
  const note = (debt: number, change: Partial<CustomerNextPayment>) =>
    nextPayment(row({ debt_overdue: debt, debt_next_payment: { ...payment, ...change } }))
  expect(note(0, {})).toEqual({ amount: '100,00', note: 'vence em 04/03', late: false })
  // With a place among several, a payment not yet late drops the word "vence" and keeps the bare
  // date.
  expect(note(0, { number: 2, count: 5 })?.note).toBe('2 de 5 • 04/03')
  // Lateness comes from the overdue debt of the row, not from comparing the due date with today.
  expect(note(100, { number: 2, count: 5 })).toMatchObject({ note: '2 de 5 • venceu em 04/03', late: true })
  // A loose account without a date can be overdue to nobody.
  expect(note(50, { dueDate: '', count: 0 })).toMatchObject({ note: '', late: false })
  expect(nextPayment(row({ debt_next_payment: null }))).toBeUndefined()
})

test('in full it also says what was paid of it', () => {
  const next = { ...payment, dueDate: '2026-03-18', number: 2, count: 3, paidAmount: 40, remaining: 60 }
  // Unlike the short note, this one writes the year out in any case.
  expect(paymentDetails(row({ debt_next_payment: next }))).toEqual([
    'Parcela 2 de 3',
    'Vencimento: 18/03/2026',
    'Valor original 100,00 · Recebido 40,00',
  ])
  expect(paymentDetails(row({ debt_next_payment: { ...payment, count: 0, dueDate: '' } }))).toEqual([
    'Próximo recebimento',
  ])
})

test('badges and the line below them name the most urgent thing', () => {
  // One of three open booklet payments is due soon, and that outranks the plain open count.
  const late = row({ booklet_open_count: 3, booklet_due_soon_count: 1, fiado_open_count: 1, fiado_overdue_count: 1 })
  expect(badgesOf(late).map(({ text }) => text)).toEqual(['CARNÊ • ATÉ 7 DIAS', 'FIADO • ATRASADO'])
  // Booklets are asked before fiado, so a booklet due soon wins here even over an overdue fiado.
  expect(collectionStatus(late)).toBe('1 parcela(s) de carnê vence(m) em até 7 dias')
  expect(collectionStatus(row({ imported_debt_count: 1, debt_open: 9 }))).toBe('Dívida importada')
  expect(collectionStatus(row({ debt_open: 9 }))).toBe('Fiado do PDV')
  expect(collectionStatus(row({}))).toBe('Sem cobrança')
  const containers = row({ returnable_open_count: 1, returnable_overdue_count: 1, returnable_open_quantity: 2.5 })
  expect(badgesOf(containers)).toEqual([{ text: 'VASILHAME • ATRASADO', late: true }])
  expect(containersText(containers)).toBe('2,5 vasilhame(s)')
  // A quantity without an open count gives no text, as the count decides.
  expect(containersText(row({ returnable_open_quantity: 2 }))).toBe('')
})

test('days and their words', () => {
  expect([null, 0, 1, 12].map(agoText)).toEqual(['—', 'hoje', 'ontem', 'há 12 dias'])
  // Months count from 0 here, so this is 2 January 2026.
  const today = new Date(2026, 0, 2)
  expect([dayText('2026-01-31', today), dayText('2025-12-30T12:00:00Z', today)]).toEqual(['31/01', '30/12/2025'])
})
