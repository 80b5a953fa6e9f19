import { expect, test } from 'vitest'
import { withCategories } from './goods'
import { shapeInventoryBalance, shapeProductsSold } from './shape'

const labels = (result: { columns: { label: string }[] }) => result.columns.map(({ label }) => label)

test('what was sold by day and by hour can be told apart', () => {
  const sold = (groupBy: string, group_key: string) => {
    const result = shapeProductsSold({ groupBy, rows: [{ group_key, product_name: 'Produtos vendidos' }] })
    return [labels(result)[0], result.rows[0]!.product_name]
  }
  expect(sold('date', '2026-12-30')).toEqual(['Movimento do dia', 'quarta, 30/12/26'])
  expect(sold('hour', '14:00')).toEqual(['Faixa de horário', '14:00 às 14:59'])
})

test('goods without a subcategory are told apart by their category', () => {
  expect(labels(shapeProductsSold({ groupBy: 'subcategory', rows: [] })).slice(0, 2)).toEqual([
    'Subcategoria',
    'Categoria',
  ])
})

test('boxes are counted as boxes, units are never added up, and a group has no code', () => {
  const box = { stock: 14, unit: 'UN', fraction_sale_enabled: 1, package_quantity: 6, sale_package_unit: 'CX' }
  const units = [
    { unit: 'KG', stock: 2.5 },
    { unit: 'UN', stock: 14 },
  ]
  const balance = shapeInventoryBalance({ groupBy: 'product', totals: { units }, rows: [box] })
  expect(balance.rows[0]!.stock_display).toBe('2 CX + 2 UN')
  expect(balance.summary[1]!.value).toBe('2,5 KG • 14 UN')
  expect(labels(shapeInventoryBalance({ groupBy: 'size', rows: [] })).slice(0, 3)).toEqual([
    'Tamanho',
    'Produtos',
    'Quantidade em estoque',
  ])
})

test('a subcategory goes with its category', () => {
  const all = [
    { name: 'Bebidas', parent_id: null },
    { name: 'Sucos', parent_id: 1, parent_name: 'Bebidas' },
    { name: 'Pães', parent_id: 2, parent_name: 'Padaria' },
  ]
  expect(withCategories(all, ['Padaria'], ['Sucos', 'Pães']).subcategories).toEqual(['Pães'])
  expect(withCategories(all, [], ['Sucos', 'Pães']).subcategories).toEqual(['Sucos', 'Pães'])
})
