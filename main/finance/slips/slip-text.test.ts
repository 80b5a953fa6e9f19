/*
 * Pins what is read out of a slip's text: first the line of digits with its amount and due date,
 * then the supplier, his document and the document's number. The samples go through readSlipText,
 * save for the day count, which asks dueDateFromFactor directly. The printed, typed and barcode
 * samples carry the same due date and amount, so one expectation serves every case of the line.
 */
import { expect, test } from 'vitest'
import { dueDateFromFactor } from './slip-line'
import { readSlipText } from './slip-text'

/**
 * Bare, these are 47 digits. From index 33 stand 1544 and 0000123450: 544 days after 2025-02-22 is
 * 2026-08-20, and 123450 / 100 is 1234.5.
 */
const printed = '00190.50095 54014.481607 69068.093504 1 15440000123450'
const typed = printed.replace(/\D/g, '')
const barcode = '34191154400001234501090000000000000000000000'

test('days are counted from 1997, and anew from 2025', () => {
  const days = {
    '': '',
    '0000': '',
    '1': '1997-10-08',
    '999': '2000-07-02',
    '1000': '2025-02-22',
    '9999': '2049-10-13',
  }
  for (const [factor, date] of Object.entries(days)) expect([factor, dueDateFromFactor(factor)]).toEqual([factor, date])
})

// The typed line scores 28: known bank 8, three proven parts 15, date 3, amount 2. The barcode has
// no parts to prove and stops at 13. Misread, the line loses one proof and still wins with 23, for
// want of a rival.
test.each([
  ['as printed', `Banco\n${printed}\nValor 9,99`, typed],
  ['over two lines', printed.replace(' 6', '\n6'), typed],
  ['with a digit of the bank’s code before it', `8${typed}`, typed],
  ['beside its barcode', `${barcode}\n${printed}`, typed],
  ['as a barcode', barcode, barcode],
  ['misread, and no other', typed.replace(/^0019/, '0018'), typed.replace(/^0019/, '0018')],
])('the line: %s', (_, text, line) => {
  expect(readSlipText(text)).toMatchObject({ line, amount: 1234.5, dueDate: '2026-08-20' })
})

// The third digit picks the proof: 6 takes checkDigitOfSlips, 8 takes checkDigit.
test.each([
  ['power', '83660000001-9 23450024020-0 02405000243-5 84221010811-9'],
  ['taxes', '85890000001-8 23450328201-1 70708200000-1 01230067896-0'],
])('a bill for %s names neither bank nor amount: the labels do', (_, line) => {
  expect(readSlipText(`${line}\nVencimento 10/09/2026\nValor cobrado R$ 123,45`)).toMatchObject({
    lineKind: 'collection',
    line: line.replace(/\D/g, ''),
    bankName: '',
    amount: 123.45,
    dueDate: '2026-09-10',
  })
})

test('without a line the labels tell, and the operator is told what to check', () => {
  const text = 'Cedente: Água Boa  CNPJ 1\nVencimento 31/02/2027, 9.3.2026\nValor do Documento: R$ 2.345,67'
  expect(readSlipText(text)).toMatchObject({
    line: '',
    amount: 2345.67,
    // February has no 31st, though it stands there.
    dueDate: '2026-03-09',
    dates: ['2026-03-09', '2027-02-31'],
    supplierName: 'Água Boa',
    confidence: 0.75,
    warnings: ['A linha digitável não foi reconhecida. Confira o documento e informe os dados manualmente.'],
  })
  expect(readSlipText('')).toMatchObject({ line: '', bankName: '', confidence: 0, warnings: { length: 4 } })
})

// A bank's own name is passed over, and so is the shop's, whatever its case or outer blanks.
test.each([
  ['Beneficiário\nZumbá Bebidas   CNPJ 11.444.777/0001-61', 'Zumbá Bebidas'],
  ['Beneficiário\n4821-7\nBANCO XIS S.A.\nCorrespondente Bancário XYZ Comércio Ltda', 'XYZ Comércio Ltda'],
  ['Pagador: Mercearia da Rita LTDA\nÁGUAS\nDO SUL SA - Matriz', 'ÁGUAS DO SUL S/A'],
])('the supplier in %j', (text, supplierName) => {
  expect(readSlipText(text, { name: ' mercearia da rita' }).supplierName).toBe(supplierName)
})

// The shop's own number is still given when no other is found, as in the second case. Twelve
// digits are neither CPF nor CNPJ.
test.each([
  ['CNPJ: 2I.987.654/0001-O5', '21987654000105'],
  ['CNPJ 11.222.333/0001-81', '11222333000181'],
  ['CNPJ: 12.ABC.345/01DE-35  Agência 1234', '12ABC34501DE35'],
  ['Cedente 12.ABC.345/01DE-35', '12ABC34501DE35'],
  ['Pagador CNPJ 11.222.333/0001-81\nCPF do Beneficiário 111.444.777-35', '11144477735'],
  ['CNPJ 123.456.789.012', ''],
])('the supplier’s document in %j', (text, supplierDocument) => {
  expect(readSlipText(text, { document: '11.222.333/0001-81' }).supplierDocument).toBe(supplierDocument)
})

// The order of the patterns decides, not that of the text: "Nosso Número" stands first here and
// loses.
test.each([
  ['Nosso Número: 109/00048\nNº do Documento  4821-7   DM', '4821-7'],
  ['Número do Documento\nNF 77', 'NF 77'],
  ['Agência 1234 00012345-6', '00012345-6'],
])('the document’s number in %j', (text, documentNumber) => {
  expect(readSlipText(text).documentNumber).toBe(documentNumber)
})
