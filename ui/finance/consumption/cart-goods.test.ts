import { expect, test } from 'vitest'
import { applyFractionVariant, applyPackageSaleMode, fractionalStockQuantity } from '../../../common/pricing/fractions'
import type { CartLine } from '../../../common/selling/sale'
import { storedLine } from '../../pos/stored-line'
import { cartGoods } from './cart-goods'

test('a box and a portion are counted in what they take from the shelf, a glass by its record', () => {
  const glass = { id: 7, name: 'Copo 300 ml' }
  const product = {
    id: 1,
    fraction_sale_enabled: 1,
    package_quantity: 12,
    package_unit: 'L',
    sale_package_unit: 'CX',
    fraction_options_json: JSON.stringify([{ id: 'dose', quantity: 50, unit: 'ML', price: 5 }]),
  }
  const preset = { fraction_preset_id: 'dose', fraction_preset_quantity_base: 0.05 }
  const lines = [
    applyPackageSaleMode(product, 'package'),
    applyPackageSaleMode({ ...product, ...preset }, 'preset'),
    applyPackageSaleMode(product, 'unit'),
  ].map(line => ({ ...line, quantity: 3 }) as unknown as CartLine)
  // As a page keeps them that was closed meanwhile: without their product.
  const kept = lines.map(storedLine)
  expect(cartGoods(kept)).toEqual(
    lines.map(line => ({ productId: 1, variantId: null, quantity: fractionalStockQuantity(product, line, 3) })),
  )
  const glasses = { ...applyFractionVariant(product, glass), variant_id: 7, quantity: 2 } as unknown as CartLine
  expect(cartGoods([glasses])).toEqual([{ productId: 1, variantId: 7, quantity: 2 }])
})
