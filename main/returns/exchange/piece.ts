import { idOf, isSet, textOf } from '../../../common/fields'
import { toCents } from '../../../common/money'
import { variantCreditPrice } from '../../../common/pricing/catalog-price'
import { type ProductRow, productById, type VariantRow } from '../../catalog/product-rows'
import { statement } from '../../database/statements'
import { state } from '../../frame/state'

export type Piece = { product: ProductRow; variant: VariantRow | null }

const withoutPieces = ['service', 'servico', 'serviço', 'kit', 'weight', 'meter']

/** A piece of clothing with a stock of its own. One that leaves must be on sale; one that comes back may have left it. */
export function pieceOf(productId: unknown, variantId: unknown, leaves: boolean): Piece {
  const product = productById(idOf(productId))
  const fits =
    product &&
    !textOf(product.deleted_at) &&
    (!leaves || product.active === 1) &&
    !withoutPieces.includes(textOf(product.product_type)) &&
    !isSet(product.fraction_sale_enabled) &&
    !isSet(product.recipe_enabled)
  if (!fits) throw new Error('Escolha uma peça de roupa ou acessório com estoque próprio.')

  const sizes = statement<VariantRow>(state.db, 'SELECT * FROM product_variants WHERE product_id = ?').all(product.id)
  const size = idOf(variantId)
  if (!size) {
    if (sizes.some(({ active }) => active === 1)) throw new Error('Escolha o tamanho/cor da peça.')
    return { product, variant: null }
  }
  const variant = sizes.find(({ id, active }) => id === size && (!leaves || active === 1))
  if (!variant) throw new Error('O tamanho/cor não pertence à peça ou não está disponível.')
  return { product, variant }
}

/** What a piece costs today, in cents. A size without a price of its own has the product's, as at the till. */
export function priceOf({ product, variant }: Piece, onCredit: boolean): number {
  const cents = toCents((onCredit && variantCreditPrice(variant)) || variant?.price || product.price)
  if (!(cents > 0)) throw new Error('Cadastre o preço da peça substituta antes da troca.')
  return cents
}
