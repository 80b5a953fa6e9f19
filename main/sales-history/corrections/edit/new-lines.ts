/*
 * Turns the loosely typed goods of an edit request into priced sale lines and writes nothing
 * itself. Each requested item is read and rounded, matched to its catalogue product, checked for
 * being plain goods and then priced. Input that cannot be sold ends in a thrown sentence for the
 * user.
 */
import { type Fields, idOf, numberOf, positive } from '../../../../common/fields'
import { soundAmount } from '../../../../common/money'
import { promotionActive } from '../../../../common/pricing/catalog-price'
import { cents, decimals } from '../../../../common/pricing/rounding'
import { kitsAmong } from '../../../catalog/kits'
import { type ProductRow, productsByIds } from '../../../catalog/product-rows'
import { businessDate } from '../../../frame/clock'
import { state } from '../../../frame/state'
import { lineAtPrice } from '../../../sale/pricing/price-lines'
import type { SaleLine } from '../../../sale/sale-line'
import { assertPlainGoods } from './editable'

/**
 * The goods that a sale is to have, at the given prices, before its surcharge. What it `had` stays that product, also where
 * nobody sells it any more.
 */
export function newLines(items: unknown, had: ReadonlySet<number | null>): SaleLine[] {
  const asked = (Array.isArray(items) ? (items as Fields[]) : [])
    .map(askedLine)
    .filter(line => line.id && line.quantity)
  if (!asked.length) throw new Error('A venda precisa ter ao menos um produto.')
  const products = productsByIds(asked.map(({ id }) => id))
  // Holds one entry per asked line in the same order, even where a product is asked twice, because
  // the pricing below pairs both lists by index.
  const found = asked.map(({ id }) => {
    const product = products.get(id)
    const isForSale = product?.active === 1 && !product.deleted_at
    if (!product || !(isForSale || had.has(id))) throw new Error(`Produto ${id} não encontrado ou inativo.`)
    return product
  })
  assertPlainGoods(found, kitsAmong(state.db, [...products.keys()]))
  return asked.map(({ quantity, price }, index) => {
    const product = found[index]!
    // Sugar at 5 with a running promotion of 4, asked at 0, is sold at 4 while its regular price
    // stays 5.
    const asks = price || priceToday(product)
    return lineAtPrice({ quantity }, { product, kit: [] }, null, { price: asks, regularPrice: product.price || asks })
  })
}

function askedLine(item: Fields) {
  const quantity = numberOf(item.quantity ?? item.qty)
  const price = numberOf(item.unitPrice ?? item.unit_price ?? item.price)
  // A negative number fails the whole edit, whereas a quantity of 0 just drops its line.
  if (quantity < 0 || price < 0) throw new Error('Quantidades e preços não podem ser negativos.')
  return {
    id: idOf(item.productId ?? item.product_id),
    quantity: decimals(soundAmount(quantity), 3),
    price: cents(soundAmount(price)),
  }
}

const priceToday = (product: ProductRow): number =>
  positive(promotionActive(product, businessDate()) ? product.promotion_price : product.price)
