import { type Fields, idOf, listOf, numberOf, textOf, writtenNumber } from '../../common/fields'
import { isServiceType } from '../../common/pricing/catalog-price'
import { decimals } from '../../common/pricing/rounding'
import type { FormItem } from './form-item'

/** One thing that the catalog offers: a product, or one of its sizes or colours. */
export type Offer = {
  key: string
  productId: number
  variantId: number | null
  name: string
  variantName: string
  service: boolean
  /** May be cut, weighed or done in part. */
  divisible: boolean
  unit: string
  code: string
  stock: number
  price: number
  cost: number
}

/** Ticked, with its quantity as somebody typed it. */
export type Pick = Offer & { quantity: string }

const byThePiece = ['UN', 'UND', 'PC', 'PÇ']

export function offersOf(product: Fields): Offer[] {
  const type = textOf(product.product_type).toLowerCase()
  const service = isServiceType(type)
  const unit = { weight: 'KG', meter: 'M' }[type] ?? (textOf(product.unit) || 'UN')
  const productId = idOf(product.id)
  const offer = (variant?: Fields): Offer => ({
    key: `${productId}:${idOf(variant?.id)}`,
    productId,
    variantId: variant ? idOf(variant.id) : null,
    name: textOf(product.name),
    variantName: textOf(variant?.name),
    service,
    divisible: service || !byThePiece.includes(unit.toUpperCase()),
    unit,
    code: textOf(variant?.sku ?? product.sku) || textOf(variant?.barcode ?? product.barcode) || String(productId),
    stock: numberOf(variant ? variant.stock : product.stock),
    price: numberOf(variant?.price ?? product.effective_price ?? product.price),
    cost: numberOf(variant?.cost ?? product.cost),
  })
  const variants = listOf(product.variants).filter(({ active }) => Number(active ?? 1) === 1)
  return variants.length ? variants.map(offer) : [offer()]
}

/** The items with what was ticked: more of one that is there already, the others behind them. */
export function withPicks(items: readonly FormItem[], picks: readonly Pick[]): FormItem[] {
  const all = [...items]
  for (const pick of picks) {
    const quantity = writtenNumber(pick.quantity.trim() || '0')
    if (!(quantity > 0 && Number.isFinite(quantity)) || !(pick.divisible || Number.isInteger(quantity)))
      throw new Error('Confira as quantidades. Unidade inteira para peças; decimal para peso, metro ou serviço.')
    const at = all.findIndex(
      item => idOf(item.productId) === pick.productId && idOf(item.variantId) === idOf(pick.variantId),
    )
    const known = all[at]
    if (known) all[at] = { ...known, quantity: decimals(known.quantity + quantity, 3), stock: pick.stock }
    else all.push(itemOf(pick, quantity))
  }
  return all
}

const itemOf = (pick: Pick, quantity: number): FormItem => ({
  key: pick.key,
  productId: pick.productId,
  variantId: pick.variantId,
  variantName: pick.variantName,
  itemType: pick.service ? 'service' : 'part',
  description: [pick.name, pick.variantName].filter(Boolean).join(' • '),
  quantity,
  unit: pick.unit,
  unitCost: pick.cost,
  unitPrice: pick.price,
  stock: pick.stock,
  notes: '',
})

/** Work or a part that the catalog doesn't have. */
export const freeItem = (itemType: 'service' | 'part'): FormItem => ({
  key: crypto.randomUUID(),
  productId: '',
  variantId: null,
  variantName: '',
  itemType,
  description: itemType === 'service' ? 'Mão de obra' : 'Peça / material',
  quantity: 1,
  unit: 'UN',
  unitCost: 0,
  unitPrice: 0,
  stock: null,
  notes: '',
})
