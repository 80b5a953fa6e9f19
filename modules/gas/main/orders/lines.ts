/*
 * Turns the items of a request into order lines and replaces the stored lines of an order with
 * them. Each line copies names, codes and price from the catalog, so later catalog edits leave it
 * as it was. orderLines only reads and throws at the first bad item, so it belongs before
 * writeLines, which starts by deleting.
 */
import { type Fields, idOf, textOf } from '../../../../common/fields'
import { recordOf } from '../../../../common/json'
import { variantsOf } from '../../../../main/catalog/product-rows'
import { deliveryItems } from '../../../../main/database/schema/deliveries'
import { statement } from '../../../../main/database/statements'
import { insertRow } from '../../../../main/database/write-row'
import { state } from '../../../../main/frame/state'
import type { DeliveryItem, DeliveryOrderDetail } from '../records'
import { centsIn, identifier } from '../values'
import { priceOf, productByThePiece } from './products'

export type OrderLine = Omit<DeliveryItem, 'id' | 'order_id'>

const mostPieces = 10_000

/** Whole pieces at catalog prices. What the order holds already keeps the price that was agreed on. */
export function orderLines(items: unknown, existing?: DeliveryOrderDetail): OrderLine[] {
  if (!Array.isArray(items) || items.length < 1 || items.length > 100)
    throw new Error('Adicione de 1 a 100 itens ao pedido.')
  const seen = new Set<string>()
  return items.map(item => {
    const line = lineOf(recordOf(item), existing)
    // Two sizes of one product are different lines; without a size the second part is 0, as in
    // 7:0.
    const key = `${line.product_id}:${line.variant_id}`
    if (seen.has(key)) throw new Error('Produto repetido: ajuste a quantidade na mesma linha.')
    seen.add(key)
    return line
  })
}

function lineOf({ productId, variantId, quantity }: Fields, existing?: DeliveryOrderDetail): OrderLine {
  const product = productByThePiece(identifier(productId))
  if (!product) throw new Error('Use produtos cadastrados por unidade neste módulo (gás, água e acessórios).')
  const sizes = variantsOf(product.id).filter(({ active }) => active === 1)
  const size = sizes.find(({ id }) => id === idOf(variantId))
  // An unknown or inactive size is refused even if the product has no sizes at all.
  if (idOf(variantId) && !size) throw new Error('Apresentação do produto indisponível.')
  if (sizes.length && !size) throw new Error('Selecione a apresentação do produto.')
  const pieces = Number(quantity)
  // An empty quantity becomes 0 and a missing one NaN; both are refused here.
  if (!Number.isInteger(pieces) || pieces < 1 || pieces > mostPieces)
    throw new Error('Informe uma quantidade inteira válida.')

  const agreed = existing?.items.find(
    ({ product_id, variant_id }) => product_id === product.id && variant_id === (size?.id ?? 0),
  )
  // With 11000 agreed, going from 2 to 3 pieces gives 33000, even if the catalog now says 12000. A
  // size that was not in the order gets the catalog price.
  const cents = agreed?.price_cents ?? centsIn(priceOf(product, size))
  if (!cents) throw new Error(`Cadastre o preço de ${product.name} antes de adicionar.`)
  return {
    product_id: product.id,
    variant_id: size?.id ?? 0,
    name: product.name,
    variant_name: textOf(size?.name),
    sku: textOf(product.sku),
    barcode: textOf(product.barcode),
    catalog_key: textOf(product.cloud_sync_key),
    variant_key: textOf(size?.cloud_sync_key),
    variant_sku: textOf(size?.sku),
    variant_barcode: textOf(size?.barcode),
    unit: textOf(product.unit),
    quantity: pieces,
    price_cents: cents,
    total_cents: cents * pieces,
  }
}

/** Puts lines in the place of those that an order had. */
export function writeLines(orderId: number, lines: readonly OrderLine[]): void {
  // No transaction is opened here; the caller's must span both steps if the old lines are to
  // survive a failed insert.
  statement(state.db, 'DELETE FROM gas_order_items522 WHERE order_id = ?').run(orderId)
  for (const line of lines) insertRow(state.db, deliveryItems, { order_id: orderId, ...line })
}
