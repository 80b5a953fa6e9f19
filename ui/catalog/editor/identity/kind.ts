import { isSet, textOf } from '../../../../common/fields'
import type { EditedProduct } from '../product'
import { putAside, takeBack } from '../put-aside'

const unitOfKind: Record<string, string> = { weight: 'KG', meter: 'M', service: 'SERV' }
const noScale = { scale_code: '', scale_label_value_type: 'auto', scale_label_profile: '' }

/**
 * How an item is sold decides its unit and what else it can have. What a choice clears comes back when it is taken back
 * before the product is saved.
 */
export function changeKind(product: EditedProduct, kind: string): EditedProduct {
  const before = textOf(product.product_type) || 'product'
  if (kind === before) return product
  const measured = kind === 'weight' || kind === 'meter'
  const wasMeasured = before === 'weight' || before === 'meter'
  const returned = wasMeasured && !measured ? takeBack(product, 'kind') : product
  const start = measured && !wasMeasured ? putAside(returned, 'kind', measuredClears) : returned

  const unit = textOf(start.unit).toUpperCase() || 'UN'
  const counted = ['KG', 'G', 'M', 'SERV'].includes(unit) ? 'UN' : unit
  return {
    ...start,
    product_type: kind,
    fiscal_item_type: kind === 'service' ? 'service' : 'goods',
    unit: unitOfKind[kind] ?? counted,
    ...(kind === 'weight' ? {} : noScale),
    ...(measured && {
      recipe_enabled: 0,
      recipe_items_json: '[]',
      package_quantity: 1,
      package_unit: unitOfKind[kind],
      stock_in_use: 0,
      variants: [],
    }),
    ...(!measured && wasMeasured && start === product && { package_unit: 'UN' }),
    ...(kind === 'kit' && { recipe_enabled: 1 }),
    ...(kind !== 'kit' && !measured && { recipe_enabled: isSet(start.recipe_enabled) ? 1 : 0 }),
  }
}

const measuredClears = [
  'recipe_enabled',
  'recipe_items_json',
  'package_quantity',
  'package_unit',
  'stock_in_use',
  'variants',
  'unit',
]
