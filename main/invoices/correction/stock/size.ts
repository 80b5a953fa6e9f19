import { invoiceBarcode } from '../../../../common/catalog/gtin'
import { idOf } from '../../../../common/fields'
import type { InvoiceStockEdit } from '../../../../common/purchasing/stock'
import { updateSize } from '../../../catalog/price-and-stock/sizes'
import { type VariantRow, variantsOf } from '../../../catalog/product-rows'
import type { Destination } from './destination'
import type { Item, TypedLine } from './typed'

type Asked = { item: Item; edit: InvoiceStockEdit | undefined; line: TypedLine; stamp: string }

/** The size or colour that a line belongs to: the chosen one, or the only one that it can be. */
export function sizeOf({ product, action }: Destination, { item, edit, line, stamp }: Asked): VariantRow | null {
  const sizes = variantsOf(product.id)
  const chosen = idOf(edit?.variantId) || (product.id === item.product_id && item.variant_id) || 0
  // The portions in which a product is sold share its one stock.
  if (product.fraction_sale_enabled === 1) {
    if (chosen && chosen !== item.variant_id) throw new Error('Faça a entrada do produto fracionado na unidade-base.')
    return null
  }
  if (chosen) {
    const size = sizes.find(({ id }) => id === chosen)
    if (!size) throw new Error(`${product.name}: a variação escolhida não pertence ao produto. Confira o vínculo.`)
    if (size.active === 1) return size
    if (action !== 'restored') throw new Error(`${product.name}: a variação está inativa. Escolha a variação correta.`)
    updateSize(size, { active: 1 }, stamp)
    return { ...size, active: 1 }
  }
  const offered = sizes.filter(({ active }) => active === 1)
  const barcode = invoiceBarcode(item.barcode)
  const found = (barcode && offered.find(size => size.barcode === barcode)) || (offered.length === 1 && offered[0])
  if (!found && offered.length && line.inStock > 0) throw new Error(`${product.name}: escolha a variação correta.`)
  return found || null
}
