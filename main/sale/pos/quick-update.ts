/*
 * Changes a product from the till and keeps the list of products chosen for it. An edit is checked
 * in full before anything is written: each field comes from the form or, if left out, from the
 * stored product. Then the cleared barcode, the product and the audit entry are written in one
 * transaction. The follow-up work on the catalog starts after that, and the answer is read from
 * the database again.
 */
import { idOf, textOf } from '../../../common/fields'
import { roundCurrency, soundAmount } from '../../../common/money'
import { decimals } from '../../../common/pricing/rounding'
import { afterCatalogChange } from '../../catalog/after-change'
import {
  findProductBarcodeConflict,
  findProductNameConflict,
  productBarcodeConflictMessage,
} from '../../catalog/conflicts'
import { decorateProductRow } from '../../catalog/decorate'
import { updateProduct } from '../../catalog/price-and-stock/product'
import { soldInSizes } from '../../catalog/price-and-stock/sizes'
import { stockFollowsParts } from '../../catalog/price-and-stock/stock'
import { rememberClearedBarcode } from '../../catalog/product/save'
import { type ProductRow, productById } from '../../catalog/product-rows'
import { statement } from '../../database/statements'
import { audit } from '../../frame/audit'
import { now } from '../../frame/clock'
import { bumpDataRevision } from '../../frame/data-revision'
import { state } from '../../frame/state'
import { clearProductPages } from './page-cache'

type Edit = { name?: unknown; barcode?: unknown; price?: unknown; cost?: unknown; stock?: unknown }

/**
 * Number() makes 0 of null and of an empty text, so a field that was emptied would set the stock
 * or the cost to zero. As NaN it fails the checks instead.
 */
const numeric = (value: unknown): number => (value === null || value === '' ? Number.NaN : soundAmount(Number(value)))

function productForSale(id: unknown): ProductRow {
  const product = productById(idOf(id))
  // A product that does not exist fails the first comparison too, since undefined is not 1.
  if (product?.active !== 1 || textOf(product.deleted_at))
    throw new Error('Produto não encontrado ou inativo. Atualize o catálogo e tente novamente.')
  return product
}

/** Changes a product without leaving the till. What the form leaves out stays as it is. */
export function quickUpdateProduct({ productId, id, data = {} }: { productId?: unknown; id?: unknown; data?: Edit }) {
  const stored = productForSale(productId ?? id)
  const name = data.name === undefined ? stored.name : textOf(data.name)
  if (!name) throw new Error('Informe o nome do produto.')
  // Rounded before it is checked, so a price that rounds to zero is refused as well. A stored
  // price goes through the same check even when the form sends none.
  const price = data.price === undefined ? stored.price : roundCurrency(numeric(data.price))
  // Written as a negation because NaN fails every comparison: "price <= 0" would let it through.
  if (!(price > 0) || !Number.isFinite(price)) throw new Error('Informe um preço de venda maior que zero.')
  const cost = data.cost === undefined ? stored.cost : numeric(data.cost)
  if (!(cost >= 0) || !Number.isFinite(cost)) throw new Error('Informe um custo válido.')
  const combo = stockFollowsParts(stored)
  // The stock of a combo is worked out from its parts, so the typed value is compared with the
  // figure that was shown, not with the stored one.
  const shownStock = combo ? decorateProductRow(stored).stock : stored.stock
  const typedStock = data.stock === undefined ? shownStock : numeric(data.stock)
  if (!Number.isFinite(typedStock)) throw new Error('Informe um saldo de estoque válido.')

  const barcode = data.barcode === undefined ? stored.barcode : textOf(data.barcode) || null
  // Asked only when the barcode changes, so a conflict that already exists does not block a new
  // price. The name below follows the same rule.
  const taken = barcode !== stored.barcode ? findProductBarcodeConflict(barcode, stored.id) : null
  if (taken) throw new Error(productBarcodeConflictMessage(taken))
  const namesake = name !== stored.name ? findProductNameConflict(name, stored.id) : null
  if (namesake) throw new Error(`O nome “${name}” já identifica o produto “${namesake.name}”.`)

  const stock = decimals(typedStock, 3)
  // Rounding to three places moves a value by up to 0.0005, and the limit lies just above that. A
  // stock of 2.3456 that comes back as 2.346 differs by 0.0004 and was not typed; 2.347 was.
  const absolute = Math.abs(stock - shownStock) > 0.000501
  if (absolute && soldInSizes(stored.id))
    throw new Error(
      'Este produto possui variações. Altere o saldo de cada variação no cadastro completo para preservar a soma do estoque.',
    )
  if (absolute && combo) throw new Error('O estoque do combo vem dos componentes. Altere o saldo de cada componente.')

  const stamp = now()
  // The form shows the cost and the stock rounded: what it sends back so was not typed.
  const edit = {
    name,
    barcode,
    price,
    cost: Math.abs(cost - stored.cost) > 0.000501 ? decimals(cost, 3) : stored.cost,
    stock: absolute ? stock : stored.stock,
  }
  // All three writes happen or none does. Starting as immediate takes the write lock at once, not
  // at the first write.
  const retiredPendingStockMovements = state.db
    .transaction(() => {
      rememberClearedBarcode(stored, barcode)
      // With its payload hash and sync time emptied, the product no longer carries the marks of
      // its last sync.
      const retired = updateProduct(stored, { ...edit, cloud_payload_hash: '', cloud_synced_at: '' }, stamp)
      audit(state.currentOperator?.id, 'product.quick_update_from_pos', {
        productId: stored.id,
        before: {
          name: stored.name,
          barcode: stored.barcode,
          price: stored.price,
          cost: stored.cost,
          stock: stored.stock,
        },
        after: edit,
      })
      return retired
    })
    .immediate()

  const source = 'product-quick-update'
  // Runs once the transaction is through, so whatever follows from the change finds the new values
  // in place.
  afterCatalogChange({ ids: [stored.id], reason: 'da edição rápida do produto', source, images: false })
  return {
    ok: true as const,
    product: decorateProductRow(productById(stored.id)!),
    stockMode: absolute ? ('absolute' as const) : ('preserve' as const),
    retiredPendingStockMovements,
  }
}

/** Puts a product on the till's own page of chosen products, or takes it off. */
export function toggleCustomProduct({ productId, selected }: { productId: unknown; selected: boolean }) {
  const product = productForSale(productId)
  statement(state.db, 'UPDATE products SET favorite = ?, updated_at = ? WHERE id = ?').run(
    selected ? 1 : 0,
    now(),
    product.id,
  )
  // The favourite is not part of the catalog's revision, so the cached pages have to be emptied by
  // hand.
  clearProductPages()
  bumpDataRevision('pos-custom-products')
  return { ok: true as const, productId: product.id, selected: Boolean(selected) }
}
