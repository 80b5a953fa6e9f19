import { cleanCatalogKey, resolveProductIdentity, resolveVariantIdentity } from '../../../common/catalog/identity'
import { type Fields, textOf } from '../../../common/fields'
import { appendRuntimeLog } from '../../frame/runtime-log'
import { localProductIdentityCandidates } from '../../sale/pricing/identity'
import { type ProductRow, type VariantRow, variantsOf } from '../product-rows'

/*
 * What another computer means by a product or variant. Its ids mean nothing here; what fits several records is refused,
 * never guessed. Which variant a sold line means is `resolveCheckoutVariantReference` of the sale.
 */

type ProductOptions = {
  activeOnly?: boolean
  /** The sender shows records of this computer: where no mark decides, an id counts that none contradicts. */
  ownIds?: boolean
  /** What was sold stays that product, whoever deleted it since. */
  isSold?: boolean
}

export function resolveRemoteProductReference(
  reference: Fields,
  { activeOnly = false, ownIds = false, isSold = false }: ProductOptions = {},
): ProductRow | null {
  const id = textOf(reference.productId) || textOf(reference.localId)
  const catalogKey = cleanCatalogKey(
    textOf(reference.catalogKey) || cleanCatalogKey(id) || reference.catalog_key || reference.cloud_sync_key,
  )
  const hints = { ...reference, catalogKey, catalog_key: '', cloud_sync_key: '' }
  const candidates = localProductIdentityCandidates(hints, {
    ...{ activeOnly, localId: ownIds ? id : '', includeDeletedByCatalogKey: isSold },
  })
  const { row, ambiguous, matchedBy } = resolveProductIdentity(candidates, hints, { allowUnverifiedLocalId: ownIds })
  if (ambiguous) {
    const name = textOf(reference.name) || textOf(reference.productName) || catalogKey || id
    appendRuntimeLog(`Comando remoto ignorado por identidade ambígua (${matchedBy}) em “${name}”.`)
  }
  return row
}

type VariantOptions = { activeOnly?: boolean; allowUnverifiedLocalId?: boolean }

export function resolveLocalVariantReference(
  productId: number,
  reference: Fields,
  { activeOnly = true, allowUnverifiedLocalId = true }: VariantOptions = {},
): VariantRow | null {
  const variants = variantsOf(productId)
  const options = { activeOnly, allowUnverifiedLocalId }
  const { row, ambiguous } = resolveVariantIdentity(variants, reference, options)
  if (ambiguous) {
    const name = textOf(reference.variantName || reference.variant_name || reference.name) || productId
    appendRuntimeLog(`Variação ambígua em “${name}”; o ID de outro caixa não foi usado como aproximação.`)
  }
  return row
}
