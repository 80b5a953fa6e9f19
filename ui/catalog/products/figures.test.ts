import { expect, test } from 'vitest'
import type { Fields } from '../../../common/fields'
import { productFigures } from './figures'

test.each<[string, Fields, object]>([
  [
    'by the crate and by the bottle',
    {
      fraction_sale_enabled: 1,
      package_quantity: 12,
      package_unit: 'UN',
      sale_package_unit: 'CX',
      cost: 2.5,
      sale_unit_price: 4,
      stock: 41,
    },
    {
      price: { value: '4,00 por UN', note: '48,00 por CX' },
      cost: { value: '2,50 por UN', note: '30,00 por CX' },
      margin: { value: '60% / 60%', note: 'Lucro 1,50 / 18,00' },
      stock: { value: '3 CX + 5 UN', note: '41 UN no total' },
    },
  ],
  [
    'a combo earns on what its parts cost',
    { recipe_enabled: 1, recipe_cost: 8, cost: 99, price: 12, stock: 3 },
    { margin: { value: '50%' }, stock: { value: '3 combo(s)', note: 'Automático • custo 8,00' } },
  ],
  [
    'on offer, oversold and past its date',
    {
      price: 10,
      regular_price: 10,
      effective_price: 8,
      promotion_active: true,
      cost: 0,
      stock: -2,
      unit: 'KG',
      next_expiration_date: '2026-03-01',
      next_lot_code: 'L1',
      expiry_days: -3,
    },
    {
      price: { value: '8,00', before: '10,00' },
      margin: { value: '0%' },
      stock: { value: '-2 KG', bad: true },
      status: { value: '01/03/2026', note: 'Lote L1 • Vencido', bad: true },
    },
  ],
  [
    'a shirt on offer, whose sizes are sold at their own prices',
    { price: 50, regular_price: 50, effective_price: 40, promotion_active: true, has_variants: 1 },
    { price: { value: '50,00', note: '' } },
  ],
])('%s', (_, product, figures) => {
  expect(productFigures(product)).toMatchObject(figures)
})
