import { isSet, textOf } from '../../../../common/fields'
import type { EditedProduct } from '../product'
import { cameFrom, turn } from '../put-aside'
import { ownStock } from '../stock/source'

const unitOfKind: Record<string, string> = { weight: 'KG', meter: 'M', service: 'SERV' }
const isMeasured = (kind: string) => kind === 'weight' || kind === 'meter'

/** How an item is sold decides its unit and what else it can have. */
export function changeKind(product: EditedProduct, kind: string): EditedProduct {
  const before = textOf(product.product_type) || 'product'
  if (kind === before) return product
  // Whoever only looked at a combo goes on from what the product was.
  if (kind !== 'kit' && isSet(product.recipe_enabled) && cameFrom(product, 'own'))
    return changeKind(ownStock(product), kind)
  const unit = textOf(product.unit).toUpperCase() || 'UN'
  const counted = ['KG', 'G', 'M', 'SERV'].includes(unit) ? 'UN' : unit
  return turn(product, before, kind, {
    product_type: kind,
    fiscal_item_type: kind === 'service' ? 'service' : 'goods',
    unit: unitOfKind[kind] ?? counted,
    ...((before === 'weight' || (kind !== 'weight' && textOf(product.scale_code))) && {
      scale_code: '',
      scale_label_value_type: 'auto',
      scale_label_profile: '',
    }),
    ...(isMeasured(before) && { package_unit: 'UN' }),
    ...(isMeasured(kind) && {
      recipe_enabled: 0,
      recipe_items_json: '[]',
      package_quantity: 1,
      package_unit: unitOfKind[kind],
      stock_in_use: 0,
      variants: [],
    }),
    ...(kind === 'kit' && { recipe_enabled: 1 }),
  })
}

/** What the tax office calls a service is sold as one, and goods never are. */
export function changeFiscalType(product: EditedProduct, type: string): EditedProduct {
  const kind = textOf(product.product_type)
  const sold = type === 'service' ? 'service' : kind === 'service' ? 'product' : kind
  return { ...changeKind(product, sold || 'product'), fiscal_item_type: type }
}

/** In which unit it is counted. What is sold by the metre has no other, so with another one it is counted goods. */
export const changeUnit = (product: EditedProduct, unit: string): EditedProduct => ({
  ...product,
  unit,
  package_unit: unit,
  package_quantity: 1,
  ...(product.product_type === 'meter' && unit !== 'M' && { product_type: 'product' }),
})
