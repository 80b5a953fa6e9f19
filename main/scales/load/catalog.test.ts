/*
 * Runs the catalog generator to its end and checks the text it returns, the rows behind it, and
 * what it refuses or warns of. The product and batch helpers supply valid defaults, so each case
 * changes only the field it is about.
 */
import { expect, test } from 'vitest'
import { catalog, type LoadProduct, type LoadTerms } from './catalog'

const product = (fields: Partial<LoadProduct> = {}): LoadProduct => ({
  id: 1,
  name: 'Pão Francês',
  unit: 'KG',
  price: 14.9,
  scale_code: '0042',
  product_type: 'product',
  ...fields,
})

/**
 * The result is the generator's return value, which comes only with the step that is done; a
 * for-of loop would lose it.
 */
function batch(products: LoadProduct[], terms: LoadTerms = { department: 3, validityDays: '15' }) {
  const work = catalog(products, terms)
  for (;;) {
    const step = work.next()
    if (step.done) return step.value
  }
}

test('each product is a record of 150 characters, by PLU', () => {
  const { content, rows } = batch([
    product({ name: 'Café ç 100% integral', unit: 'un', price: 9999.99, scale_code: '900000' }),
    product({ id: 2 }),
  ])
  const zeros = (count: number) => '0'.repeat(count)
  const blanks = (count: number) => ' '.repeat(count)
  // Department 03, 0 for KG (1 for UN below), PLU 000042, price 001490 in cents and validity 015
  // make 18 characters; the name fills the next 50.
  const bread = `030000042001490015Pao Frances${blanks(39)}${zeros(16)}110000${blanks(12)}${zeros(48)}`
  const coffee = `031900000999999015Cafe c 100% integral${blanks(30)}${zeros(16)}110000${blanks(12)}${zeros(48)}`
  expect(content).toBe(`${bread}\r\n${coffee}\r\n`)
  expect(rows.map(({ id, code, price }) => [id, code, price])).toEqual([
    [2, '000042', 14.9],
    [1, '900000', 9999.99],
  ])
})

test('what the scale cannot hold is told and left out; it takes its PLU all the same', () => {
  // Number would read '1e3' as 1000, so the PLU has to be checked as text. A price of 10,000 would
  // need a seventh digit in cents.
  const refused: [Partial<LoadProduct>, string][] = [
    [{ scale_code: '1234567' }, 'PLU deve ter'],
    [{ scale_code: '000' }, 'PLU deve ter'],
    [{ scale_code: '1e3' }, 'PLU deve ter'],
    [{ unit: 'LT' }, 'somente produtos em KG ou UN'],
    [{ product_type: 'service' }, 'somente produtos em KG ou UN'],
    [{ name: ' 日本 ' }, 'Informe a descrição'],
    [{ price: 0 }, 'Preço deve ficar'],
    [{ price: 10_000 }, 'Preço deve ficar'],
  ]
  for (const [fields, message] of refused) {
    const { issues, count, content } = batch([product(fields)])
    expect([issues.length, issues[0]!.message, count, content]).toEqual([1, expect.stringContaining(message), 0, ''])
  }
  // The first product is refused for its price yet keeps its PLU, and '0042' and '42' count as the
  // same one.
  const { issues } = batch([
    product({ name: 'Sem preço', price: 0 }),
    product({ id: 2, name: 'Broa', scale_code: '42' }),
  ])
  expect(issues[1]).toEqual({
    id: 2,
    name: 'Broa',
    code: '42',
    message: 'PLU repetido com Sem preço. Corrija antes de gerar.',
  })
})

test('a long name is cut with a word about it, and the scale has room for 10,000 products', () => {
  const long = batch([product({ name: 'a'.repeat(60) })])
  expect([long.rows[0]!.name.length, long.warnings.length, long.issues]).toEqual([50, 1, []])
  // One product over the limit gives a single issue that names no product; without the first,
  // exactly 10,000 pass.
  const many = Array.from({ length: 10_001 }, (_, at) => product({ id: at + 1, scale_code: String(at + 1) }))
  expect(batch(many).issues).toEqual([{ message: expect.stringContaining('10.000 produtos') }])
  expect(batch(many.slice(1)).issues).toEqual([])
})

test('department and validity are decided, not guessed', () => {
  for (const department of ['', 0, 100, 1.5, '1e1'])
    expect(() => batch([], { department, validityDays: 0 }), String(department)).toThrow('departamento de 1 a 99')
  // Number turns blanks and null into 0, which is a valid validity, so they must be refused before
  // they are converted.
  for (const validityDays of ['', ' ', null, undefined, -1, 991, '1e2'])
    expect(() => batch([], { department: 1, validityDays }), String(validityDays)).toThrow('validade de 0 a 990')
  // The slice runs from the validity to the character at index 84, which is 1 in the records for
  // 15 days and must be 0 here.
  expect(batch([product()], { department: '1', validityDays: 0 }).content.slice(15, 85)).toMatch(/^000.*0$/)
})
