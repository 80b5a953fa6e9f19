/*
 * Tables of examples for how a line of the sale is worded and how a typed quantity is read, as
 * pieces and as kilograms.
 */
import { expect, test } from 'vitest'
import { lineText, parseGramsInput, parsePieces } from './measures'

/**
 * Spread over a measured line, these fields make it a counted one: "2 RL" instead of metres, "1 ×"
 * instead of a weight.
 */
const soldAs = (fraction_mode: string) => ({ fraction_sale_enabled: 1, fraction_mode })

test.each([
  ['12 × Leite', { name: 'Leite', quantity: 12, unit: 'UN' }],
  ['1,14 kg Banana', { name: 'Banana', quantity: 1.14, unit: 'KG', product_type: 'weight' }],
  ['350 g Queijo', { name: 'Queijo', quantity: 0.35, unit: 'KG', product_type: 'weight' }],
  ['1 CX Cerveja', { name: 'Cerveja', quantity: 1, unit: 'CX' }],
  ['2 RL Cabo', { name: 'Cabo', quantity: 2, unit: 'RL', product_type: 'meter', ...soldAs('package') }],
  [
    '1 × Ração • Pacote 5 kg',
    // As bills hold it that were opened when a packet was still weighed.
    {
      ...{ name: 'Ração', fraction_preset_label: 'Pacote 5 kg', quantity: 1, unit: 'KG', product_type: 'weight' },
      ...soldAs('preset'),
    },
  ],
  ['2 × Camiseta • Azul M', { name: 'Camiseta', variant_name: 'Azul M', quantity: 2 }],
])('a line of the sale says what leaves the shop: %s', (text, line) => expect(lineText(line)).toBe(text))

// One text, two readings: "1.250" is 1250 pieces but 1.25 kg, and "850,5" is taken as grams and
// rounded to 0.851 kg. A written unit makes the pieces NaN.
test.each([
  ['1.250', 1250, 1.25],
  ['1,5', 1.5, 1.5],
  ['0,85', 0.85, 0.85],
  ['12.5', 12.5, 12.5],
  ['850,5', 850.5, 0.851],
  ['62.500', 62500, 62.5],
  ['62,500', 62.5, 62.5],
  ['85', 85, 0.085],
  ['500g', Number.NaN, 0.5],
  ['12,5 g', Number.NaN, 0.013],
  ['0,5 kg', Number.NaN, 0.5],
])('"%s" is typed: %d pieces, or %d kg', (text, pieces, kilograms) =>
  expect([parsePieces(text), parseGramsInput(text)]).toEqual([pieces, kilograms]),
)
