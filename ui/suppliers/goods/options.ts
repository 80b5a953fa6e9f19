import { type Fields, idOf, isSet, listOf, numberOf, textOf } from '../../../common/fields'

/** Goods that a line of an invoice can bring: a product, or one of its sizes where it has any. */
export type GoodsOption = {
  productId: number
  /** 0 for a product without sizes. */
  variantId: number
  /** "Camiseta • P / Azul" */
  name: string
  code: string
  barcode: string
  stock: number
  unit: string
  cost: number
  /** The whole row, with all of its sizes. */
  product: Fields & { id: number }
}

/** What is filled in where a size has nothing of its own. */
const own = (size: Fields, product: Fields, field: string) => textOf(size[field]) || textOf(product[field])

/** Every size of a product is a place of its own. The portions in which one is sold are not: they share its stock. */
export function goodsOptions(products: readonly Fields[]): GoodsOption[] {
  return products.flatMap(product => {
    const id = idOf(product.id)
    const name = textOf(product.name)
    const sizes = isSet(product.fraction_sale_enabled)
      ? []
      : listOf(product.variants).filter(({ active }) => active === undefined || isSet(active))
    const option = (of: Fields, variantId: number, name: string): GoodsOption => ({
      productId: id,
      variantId,
      name,
      code: own(of, product, 'sku') || String(id),
      barcode: own(of, product, 'barcode'),
      stock: numberOf(of.stock),
      unit: textOf(product.unit) || 'UN',
      cost: numberOf(own(of, product, 'cost')),
      product: { ...product, id },
    })
    return sizes.length
      ? sizes.map(size => option(size, idOf(size.id), `${name} • ${textOf(size.name) || 'Variação'}`))
      : [option(product, 0, name)]
  })
}

/** A size's barcode means that size alone, whatever else was found with it. */
export function meantBy(typed: string, found: readonly GoodsOption[]): readonly GoodsOption[] {
  const read = found.filter(({ barcode }) => barcode && barcode === typed)
  return read.length ? read : found
}
