import { type Fields, idOf, isSet, numberOf, positive, textOf } from '../../../common/fields'
import { decimals } from '../../../common/pricing/rounding'
import { containerChargeMark, isReturnableSaleCharge, isTableItem } from '../../../common/selling/line-kinds'
import type { CartLine } from '../../../common/selling/sale'
import { priceCartLine } from './price-line'

type Pricing = (line: CartLine, quantity: number) => CartLine

const idOfProduct = (line: Fields) => idOf(line.id ?? line.product_id ?? line.productId)

const atLeastSome = (value: unknown) => Math.max(0.000001, positive(value) || 1)

const containerOf = (line: Fields) =>
  (line.return_product ?? line.returnProduct ?? line.return_product_snapshot ?? line.returnProductSnapshot) as
    | Fields
    | null
    | undefined

const comesInContainer = (line: Fields) => isSet(line.returnable_enabled ?? line.returnableEnabled)

const containerIdOf = (line: Fields) => idOf(line.return_product_id ?? line.returnProductId)

/** How many containers one of it comes in. */
const containersOf = (line: Fields) => atLeastSome(line.return_quantity ?? line.returnQuantity)

const sourceKeyOf = (line: CartLine, position: number) =>
  textOf(line.line_key) || `${idOfProduct(line)}:${idOf(line.variant_id)}:${position}`

/**
 * Bottles and crates are charged on a line of their own that follows its product: same quantity, right behind it, gone
 * with it. The same cart back means that everything was in its place.
 */
export function syncReturnableLines(
  given: CartLine[],
  price: Pricing = (line, quantity) => ({ ...line, quantity }),
): CartLine[] {
  const cart = given.some(line => !line) ? given.filter(Boolean) : given
  const charges = cart.filter(isReturnableSaleCharge)
  if (!charges.length && !cart.some(comesInContainer)) return cart

  const used = new Set<CartLine>()
  const next: CartLine[] = []
  for (const [position, line] of cart.entries()) {
    if (isReturnableSaleCharge(line) || used.has(line)) continue
    next.push(line)
    if (!comesInContainer(line)) continue

    const sourceKey = sourceKeyOf(line, position)
    const free = charges.filter(charge => !used.has(charge))
    let known =
      free.find(charge => charge.returnable_source_line_key === sourceKey) ??
      free.find(charge => idOf(charge.returnable_source_product_id) === idOfProduct(line))
    const container = containerOf(line) ?? known
    const containerId = container ? idOf(container.id) || idOf(container.product_id) || containerIdOf(line) : 0
    if (!container || !containerId) continue

    const quantity = decimals(atLeastSome(line.quantity) * containersOf(line), 6)
    known ??= storedOnTable(line, cart[position + 1], containerId, quantity)
    if (known) used.add(known)
    next.push(chargeLine(line, known, container, { sourceKey, containerId, quantity }, price))
  }
  const same = next.length === cart.length && next.every((line, index) => line === cart[index])
  return same ? cart : next
}

/** A table keeps the container as a plain item behind its product. */
function storedOnTable(line: CartLine, after: CartLine | undefined, containerId: number, quantity: number) {
  if (!after || !isTableItem(line) || !isTableItem(after) || isReturnableSaleCharge(after)) return undefined
  const matches = idOfProduct(after) === containerId && Math.abs(numberOf(after.quantity) - quantity) < 0.000001
  return matches ? after : undefined
}

function chargeLine(
  main: CartLine,
  known: CartLine | undefined,
  container: Fields,
  { sourceKey, containerId, quantity }: { sourceKey: string; containerId: number; quantity: number },
  price: Pricing,
): CartLine {
  const unitPrice = positive(container.effective_price ?? container.price ?? known?.price)
  const identity = {
    id: containerId,
    product_id: containerId,
    quantity,
    line_key: `${containerChargeMark}${sourceKey}`,
    returnable_charge: 1 as const,
    returnable_enabled: 0 as const,
    returnable_source_line_key: sourceKey,
    returnable_source_product_id: idOfProduct(main),
    returnable_source_product_name: textOf(main.name) || 'Produto principal',
    return_product_id: null,
    return_product_catalog_key: '',
    manual_price_override: false,
    priceOverride: false,
    synthetic: false,
    notes: '',
  }
  const line = {
    ...known,
    ...container,
    name: textOf(container.name) || textOf(known?.name) || textOf(main.return_product_name) || 'Vasilhame retornável',
    price: unitPrice,
    effective_price: unitPrice,
    standard_unit_price: unitPrice,
    regular_price: Math.max(unitPrice, positive(container.regular_price ?? container.price)),
    ...identity,
  } as CartLine
  const priced: CartLine = { ...price(line, quantity), ...identity }
  const before: Fields = known ?? {}
  const unchanged = known && Object.entries(priced).every(([field, value]) => sameValue(before[field], value))
  return unchanged ? known : priced
}

/** Records travel as copies: the same schedule read twice is not the same object. */
const sameValue = (one: unknown, other: unknown): boolean =>
  Object.is(one, other) ||
  (typeof one === 'object' && typeof other === 'object' && JSON.stringify(one) === JSON.stringify(other))

/** The cart as it is stored after every change. */
export const withReturnableLines = (cart: CartLine[]): CartLine[] => syncReturnableLines(cart, priceCartLine)
