/*
 * Checks the pure helpers that name garment variants, carry a margin over to a new cost and set
 * the sale unit. Most checks use toMatchObject, so fields that are not listed may differ without
 * failing.
 */
import { expect, test } from 'vitest'
import { parseProductAttributes } from '../../../../common/pricing/fractions'
import { applyFashionSaleUnit, editAttributes, newFashionVariant, withVariantCost, withVariantMargin } from './variants'

const piece = { price: 80, cost: 40, min_stock: 2, margin_percent: 30 }

test('size and colour name a variant until somebody does', () => {
  const small = editAttributes(newFashionVariant(piece, 'P'), { color: 'Preto' })
  expect(small).toMatchObject({ name: 'Preto / P', price: 80, stock: 0, active: 1 })
  expect(editAttributes({ ...small, name: 'Promo' }, { color: 'Azul' }).name).toBe('Promo')

  const stored = { ...small, id: 3, sku: 'A', stock: 9, image_path: '/p.png' }
  const copy = newFashionVariant(piece, '', stored)
  expect(copy).toMatchObject({ name: 'Preto / P (cópia)', sku: '', stock: 0, image_path: '/p.png' })
  expect(copy).not.toHaveProperty('id')
  expect(parseProductAttributes(copy)).toMatchObject({ size: '', color: '' })
})

// The first case earns 50%, so a cost of 20 gives 30. With no former cost there is nothing to
// measure, and the product's margin of 30% turns 10 into 13.
test('a new cost keeps what the variant earned', () => {
  expect(withVariantCost({ cost: 10, price: 15 }, 20, piece)).toMatchObject({ cost: 20, price: 30 })
  expect(withVariantCost({ cost: 0, price: 15 }, 10, piece).price).toBe(13)
  // As somebody types "0,80".
  const onTheWay = withVariantCost({ cost: 10, price: 20 }, 0, piece)
  // The 100% earned at cost 10 was kept in _earned while the cost was 0, so 0.8 doubles to 1.6.
  expect(withVariantCost(onTheWay, 0.8, piece)).toMatchObject({ cost: 0.8, price: 1.6 })
  expect(withVariantMargin({ cost: 0, price: 15 }, 80).price).toBe(0)
})

test('a garment sold by weight keeps its scale code, one sold by the metre has none', () => {
  const weighed = applyFashionSaleUnit({ scale_code: '103' }, 'KG')
  expect(weighed).toMatchObject({ product_type: 'weight', scale_code: '103' })
  expect(applyFashionSaleUnit(weighed, 'M')).toMatchObject({ product_type: 'meter', scale_code: '' })
  expect(() => applyFashionSaleUnit(piece, 'DZ')).toThrow('unidade de venda válida')
})
