import { type Fields, idOf } from '../../../common/fields'
import { offersOf } from '../../sales/actions/goods/lines'

/** A piece that may leave in the place of another. */
export type OfferedPiece = {
  key: string
  productId: number
  variantId: number | null
  name: string
  stock: number
  price: number
}

/** The sizes of a product that was found; of a code that was read, the one that it names. */
export function piecesOf(product: Fields): OfferedPiece[] {
  const read = idOf((product.selected_variant as Fields | undefined)?.id)
  return offersOf(product)
    .filter(({ variantId }) => !read || variantId === read)
    .map(({ key, productId, variantId = null, name, stock, unitPrice }) => ({
      ...{ key, productId, variantId, name, stock },
      price: unitPrice,
    }))
}
