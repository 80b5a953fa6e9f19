import { expect, test } from 'vitest'
import type { Fields } from '../../../common/fields'
import type { ChosenSlip } from '../../../main/finance/slips/choose'
import { entryForm, entryFromSlip, entryRefusals, installmentsOf, newEntry, withSought } from './entry'

const bill: Fields = { ...newEntry('payable', '2026-12-11'), description: 'Toldo', amount: 100 }

test('the calendar shows what will be stored', () => {
  const dates = (entry: Fields) => installmentsOf(entry).map(({ dueDate, amount }) => `${dueDate} ${amount}`)
  expect(dates({ ...bill, installment_count: 3 })).toEqual(['2027-01-10 33.33', '2027-02-09 33.33', '2027-03-11 33.34'])
  expect(dates({ ...bill, due_date: '' })).toEqual([' 100'])
})

test.each<[Fields, string[]]>([
  [{}, []],
  [{ description: ' ', amount: null }, ['description', 'amount']],
  [{ amount: -5, due_date: '' }, ['amount', 'due_date']],
  [{ due_date: '0027-01-10' }, ['due_date']],
])('%o is refused for %o', (typed, fields) =>
  expect(entryRefusals({ ...bill, ...typed }).map(({ field }) => field)).toEqual(fields),
)

const slip = {
  line: '34191',
  amount: 486.4,
  dueDate: '2027-01-09',
  documentNumber: '',
  bankName: 'Itaú',
  supplierName: 'PAPAGAIO LTDA',
  supplierDocument: '12.345.678/0001-95',
  supplierMatched: null,
  attachmentPath: '/anexos/1.pdf',
} as ChosenSlip

test('a slip names its supplier, whom the operator may correct or replace', () => {
  const read = entryFromSlip(slip, '2026-12-11')
  expect(entryForm(read)).toMatchObject({
    description: 'Boleto • PAPAGAIO LTDA',
    amount: 486.4,
    document_number: '34191',
    person: 'PAPAGAIO LTDA',
    create_supplier: '1',
    attachment_path: '/anexos/1.pdf',
  })
  const replaced = entryForm({ ...read, supplier_id: 7 })
  expect(replaced).toMatchObject({ supplier_id: 7, person: '' })
  expect(replaced).not.toHaveProperty('create_supplier')
})

test('what cannot be read is left to be typed', () => {
  const unread = { ...slip, line: '', amount: 0, dueDate: '', supplierName: '' }
  expect(entryFromSlip(unread, '2026-12-11')).toMatchObject({
    description: 'Boleto a pagar',
    amount: null,
    due_date: '2027-01-10',
    create_supplier: 0,
  })
})

test('a bill is that of the supplier who was looked for, chosen from the list or not', () => {
  const names = (entry: Fields) => {
    const { person, supplier_name } = entryForm(entry)
    return [person, supplier_name]
  }
  const sought = ['Atacado', 'Atacado Sol'].reduce(withSought, bill)
  expect(names(sought)).toEqual(['Atacado Sol', 'Atacado Sol'])
  expect(names(withSought({ ...sought, person: 'Ana' }, 'Atacado'))).toEqual(['Ana', 'Atacado'])
  expect(names({ ...withSought(sought, ''), supplier_id: 7 })).toEqual(['', undefined])
  for (const document of ['98765432000198', '12.ABC.345/01DE-35'])
    expect(names(withSought(bill, document))).toEqual(['', ''])
})
