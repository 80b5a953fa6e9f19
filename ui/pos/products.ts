import { type Fields, idOf, numberOf, textOf } from '../../common/fields'
import { currency, toCents } from '../../common/money'
import { promotionActive } from '../../common/pricing/catalog-price'
import { sellsByPackage } from '../../common/pricing/package'
import { rememberSchedule, shopDateOf } from '../../common/pricing/schedule'
import { notify } from '../shell/kit/notices/notify'
import { refreshCartLines } from './cart/price-line'
import { withReturnableLines } from './cart/returnable-lines'
import { checkoutFigures } from './figures'
import { pricesRest } from './payments/paying'
import { pos, setCart, setPos } from './state'

export type PosProduct = Record<string, unknown>

/** A catalog row at the price that the till charges now. Boxes and loose pieces have no promotion. */
export function posProduct(row: Fields): PosProduct {
  rememberSchedule(row.price_schedule_context533)
  const regular = numberOf(row.regular_price ?? row.price)
  const today = shopDateOf(row)
  // A row stays on the screen longer than a day's promotion.
  const promoted = today && promotionActive({ ...row, price: regular }, today)
  const effective = today
    ? numberOf(promoted ? row.promotion_price : regular)
    : numberOf(row.effective_price ?? row.price)
  return {
    ...row,
    ...(today && { promotion_active: promoted, effective_price: effective }),
    regular_price: regular,
    price: sellsByPackage(row) ? regular : effective,
  }
}

/** How much of it there is to sell: of a kit, as many as its parts are enough for. */
export const stockToSell = (product: Fields): number => numberOf(product.kit_stock ?? product.stock)

const shownFields = [
  'id',
  'updated_at',
  'name',
  'sku',
  'barcode',
  'category',
  'location',
  'image_path',
  'cloud_image_hash',
  'cloud_image_signature',
  'price',
  'regular_price',
  'stock',
  'kit_stock',
  'recipe_error',
  'min_stock',
  'favorite',
  'promotion_active',
  'variant_count',
  'pos_surcharge_enabled',
  'pos_surcharge_percent',
  'variants',
]

/** What a list of products shows and prices with; two lists with the same one are not drawn twice. */
export const productsFingerprint = (products: readonly Fields[]): string =>
  JSON.stringify(products.map(product => shownFields.map(field => product[field] ?? null)))

let known = ''

/** The products that the till holds. A changed list brings its prices into the cart. */
export function setPosProducts(products: PosProduct[]): void {
  const fingerprint = productsFingerprint(products)
  if (fingerprint === known) return
  known = fingerprint
  setPos({ products })
  refreshCart()
}

let missed = false

/** After a payment that was given up: the cart takes the prices that changed meanwhile. */
export function catchUpCart(): void {
  if (missed && !pricesRest()) refreshCart()
}

/** Brings every line of the open sale up to the products that the till holds now, unless it may be being paid. */
export function refreshCart(): void {
  missed = pricesRest()
  if (missed) return
  const { products, draft, checkoutOpen } = pos()
  const total = checkoutFigures(pos()).checkoutTotal
  const byId = new Map(products.map(product => [idOf(product.id), product]))
  const next = draft.cart.map(line => refreshed(line, byId.get(idOf(line.id))))
  const changed = next.some((line, index) => line !== draft.cart[index])
  if (changed) setCart(withReturnableLines(next))
  const due = checkoutFigures(pos()).checkoutTotal
  if (checkoutOpen && toCents(due) !== toCents(total))
    notify(`Os preços mudaram: a venda agora soma ${currency(due)}. Confira o valor com o cliente.`, 'warning')
}

/** A price that cannot be worked out this minute must not cost the line. */
function refreshed(...[line, product]: Parameters<typeof refreshCartLines>) {
  try {
    return refreshCartLines(line, product)
  } catch {
    return line
  }
}

/** Replaces one product wherever the till holds it. */
export function replaceProduct(row: Fields): PosProduct {
  const product = posProduct(row)
  const id = idOf(product.id)
  const { products } = pos()
  const next = products.map(entry => (idOf(entry.id) === id ? product : entry))
  setPosProducts(next.some((entry, index) => entry !== products[index]) ? next : [...products, product])
  return product
}

/** By what a product is found among those that the till holds. */
export const searchTextOf = (product: Fields): string =>
  [product.name, product.barcode, product.sku, product.scale_code, product.category, product.brand]
    .map(textOf)
    .join(' ')
    .toLocaleLowerCase('pt-BR')
