import type { ProductMatchType } from '../../../common/purchasing/review'
import { codeIdentity, ownersOf } from '../../catalog/codes/identity'
import { type ProductRow, productById, type VariantRow } from '../../catalog/product-rows'
import { statement } from '../../database/statements'
import { state } from '../../frame/state'
import { lineName, type NamedLine, nothingStored } from './line-name'

type IncomingGtinMatch = {
  product: ProductRow
  variant: VariantRow | null
  matchType: Extract<ProductMatchType, 'variant_identity' | 'catalog_identity'>
  identityMatched: true
  /** The code names one way of selling the product, such as its closed box, and not the product itself. */
  presentationOnly: boolean
}

/** Whose barcode it is. A manufacturer's code means one thing everywhere, so it may have only one owner. */
export function resolveIncomingGtin(gtin: string, line: NamedLine): IncomingGtinMatch | null {
  const code = codeIdentity(gtin)
  const owners = ownersOf(code)
  if (owners.length > 1) {
    const names = owners.map(
      ({ name, kind, owner_id }) => `${name} (${kind === 'variant' ? 'variação' : 'produto'} ${owner_id})`,
    )
    throw new Error(
      `${lineName(line)}: o GTIN ${gtin} pertence a mais de um cadastro: ${names.join(', ')}. Revise os códigos em Produtos antes de importar. ${nothingStored}`,
    )
  }
  const owner = owners[0]
  const product = owner && productById(owner.product_id)
  if (!product) return null

  if (owner.kind === 'variant') {
    const variant = statement<VariantRow>(state.db, 'SELECT * FROM product_variants WHERE id = ?').get(owner.owner_id)!
    if (variant.active !== 1)
      throw new Error(
        `${lineName(line)}: o GTIN ${gtin} já pertence à variação inativa “${variant.name}” de “${product.name}”. Reative ou corrija essa variação em Produtos antes de importar. ${nothingStored}`,
      )
    return { product, variant, matchType: 'variant_identity', identityMatched: true, presentationOnly: false }
  }
  const itsOwn = [product.sku, product.barcode, product.scale_code].some(value => codeIdentity(value) === code)
  const presentationOnly = !itsOwn && product.fraction_sale_enabled === 1
  return { product, variant: null, matchType: 'catalog_identity', identityMatched: true, presentationOnly }
}
