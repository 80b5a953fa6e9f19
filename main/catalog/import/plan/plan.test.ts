import { expect, test } from 'vitest'
import type { ImportMapping } from '../mapping'
import { inferAttributes } from './attributes'
import { type PlanOptions, prepareProductImport } from './plan'

const mapping = { name: 0, sku: 1, barcode: 2, category: 3, price: 4 }

function plan(cells: string[][], given: ImportMapping = mapping, options?: PlanOptions) {
  const work = prepareProductImport(
    cells.map((row, at) => ({ row: at + 2, cells: row })),
    given,
    options,
  )
  for (;;) {
    const step = work.next()
    if (step.done) return step.value
  }
}

test.each([
  ['Camiseta Básica Preta P', 'CAMISETA BASICA', 'P', 'PRETA'],
  ['Camisa M/M Azul', 'CAMISA M/M', '', 'AZUL'],
  ['Calça Jeans 38', 'CALCA JEANS', '38', ''],
  ['Bermuda Tam. 10 - Azul Marinho', 'BERMUDA', '10', 'AZUL MARINHO'],
  ['Meia 38-40 V2', 'MEIA', '38-40', 'V2'],
  ['Suco 25GR', 'SUCO 25GR', '', ''],
  ['Shampoo 250', 'SHAMPOO 250', '', ''],
])('finds size and colour in %s', (name, base, size, color) =>
  expect(inferAttributes(name)).toEqual({ base, size, color }),
)

test('sizes and colours of one model become variants of one product', () => {
  const shirts = [
    ['Camiseta Básica Preta P', '1', '', 'Roupas', '30'],
    ['Camiseta Básica Preta M', '2', '', 'Roupas', '32'],
    ['Camiseta Básica Preta G', '3', '', 'Outra', '34'],
  ]
  const { rows, mapping: extended, summary } = plan(shirts)
  expect(summary).toEqual({ groupCount: 1, groupedRows: 2, separateRows: 0, normalizedBarcodes: 0 })
  const read = (row: number, field: keyof typeof extended) => rows[row]!.sourceRow[Number(extended[field])]
  expect(read(0, 'sku')).toMatch(/^GRADE-[0-9A-F]{16}$/)
  expect(read(1, 'sku')).toBe(read(0, 'sku'))
  expect([read(1, 'name'), read(1, 'variant_name'), read(1, 'variant_sku'), read(1, 'variant_price')]).toEqual([
    'CAMISETA BASICA',
    'M / PRETA',
    '2',
    '32',
  ])
  expect(rows[2]!.preview).toBeUndefined()
  expect(plan(shirts, mapping, { groupVariants: false }).summary.groupCount).toBe(0)
  expect(plan(shirts, { ...mapping, variant_sku: 5 }).summary.groupCount).toBe(0)
})

test('products that only share a name are told apart by their codes', () => {
  const { rows } = plan([
    ['Camiseta P', '1'],
    ['Camiseta P', '2'],
    ['', '3'],
    ['', '4'],
  ])
  expect(rows.map(({ sourceRow }) => sourceRow[0])).toEqual(['Camiseta P [cód. 1]', 'Camiseta P [cód. 2]', '', ''])
})

test.each([
  ['the only valid barcode', '7891000100103; ABC-1', 'X', '7891000100103'],
  ['the one that is not the internal code', 'A1, B2', 'A1', 'B2'],
  ['none that is clear', 'A1, B2', 'C3', null],
])('of several codes in a cell takes %s', (_, codes, sku, main) => {
  const { rows, mapping: extended } = plan([['Pão', sku, codes]])
  const [row] = rows
  if (main === null) expect(row!.importError).toMatch('Há vários códigos de barras nesta célula.')
  else
    expect([row!.sourceRow[2], row!.sourceRow[Number(extended.notes)]]).toEqual([
      main,
      `Códigos da origem: ${codes.split(/[;,] /).join(', ')}`,
    ])
})

test.each(['7,89100E+12', '7.891e+12'])('a code that was saved as %s is no code, and says what to do', code => {
  const { rows } = plan([['Pão', '', code]])
  expect(rows[0]!.importError).toMatch(`veio cortado: “${code}”`)
})
