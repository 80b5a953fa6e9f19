/*
 * Opens the lot dialog from a product or from an expiry row, which may also name the lot to
 * correct. The lots are read before `shown` is set, so the dialog mounts with its rows. Its
 * `onChanged` reloads the product list in the background.
 */
import { useState } from 'react'
import type { ExpiryRow } from '../../../../main/stock/lots/expiry'
import type { ListedLot } from '../../../../main/stock/lots/lots'
import { rendererApi } from '../../../shell/client'
import { errorMessage } from '../../../shell/error-message'
import { notify } from '../../../shell/kit/notices/notify'
import type { ListedProduct, ProductList } from '../use-product-list'
import { ProductBatchesDialog } from './ProductBatchesDialog'

type Shown = { product: ListedProduct; batches: ListedLot[]; lot?: number }

/** The lots of a product, from its own button or from a warning that one of them expires. */
export function useBatches(list: ProductList, edit: (id: number) => void) {
  const [shown, setShown] = useState<Shown>()

  // If the read fails, `shown` stays as it was and only a notice appears.
  async function open(product: ListedProduct, lot?: number) {
    try {
      setShown({ product, batches: await rendererApi.invoke('product:batches:list', { productId: product.id }), lot })
    } catch (failure) {
      notify(errorMessage(failure, 'Não foi possível abrir a validade do lote.'), 'error')
    }
  }

  async function openExpiry(row: ExpiryRow) {
    // These rows lead to the product's editor instead of a lot.
    if (row.source === 'legacy') return edit(row.product_id)
    try {
      // The listed page may not hold this product; then it is fetched.
      const known = list.rows?.find(({ id }) => id === row.product_id)
      const product = known ?? ((await rendererApi.invoke('products:get', { id: row.product_id })) as ListedProduct)
      // Converted because the lot is later found with `===`; without a match the dialog opens with
      // no editor.
      await open(product, Number(row.id))
    } catch (failure) {
      notify(errorMessage(failure, 'Produto do alerta não encontrado.'), 'error')
    }
  }

  return {
    open,
    openExpiry,
    dialog: shown && (
      <ProductBatchesDialog
        product={shown.product}
        batches={shown.batches}
        editing={shown.batches.find(({ id }) => id === shown.lot)}
        onClose={() => setShown(undefined)}
        onChanged={() => list.load({ background: true })}
      />
    ),
  }
}
