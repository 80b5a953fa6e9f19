import { type Fields, idOf, numberOf, textOf } from '../../../../common/fields'
import type { Company } from '../hub/books'
import { type Balance, balanceOf, movableProduct, plain, variantOfLine } from '../records/products'
import type { ProductSnapshot } from '../records/snapshot'

export type LineRequest = { productId: number; variantId: number; quantity: number }

/** Goods as the source company had them when somebody asked for them. */
export type SourceLine = LineRequest &
  Balance & {
    name: string
    variantName: string
    unit: string
    barcode: string
    variantBarcode: string
    /** The stock that is left when they have gone. */
    after: number
  }

export type LotPortion = {
  lot_code: string
  expiration_date: string
  purchase_date: string
  cost: number
  quantity: number
}

/** Goods that have left, with all that the other company needs to take them in. */
export type SentLine = SourceLine & {
  sourceBefore: number
  sourceAfter: number
  product: ProductSnapshot
  variant: Fields | null
  batches: LotPortion[]
}

export type ReceivedLine = {
  productId: number
  variantId: number
  sourceProductId: number
  sourceVariantId: number
  quantity: number
  created: boolean
  before: number
  after: number
  parentBefore: number
  parentAfter: number
}

const mostLines = 200
const mostUnits = 1_000_000_000

const isQuantity = (value: number) =>
  Number.isFinite(value) && value > 0 && value <= mostUnits && Math.abs(value - plain(value)) <= 1e-9

/** The goods that somebody has chosen, each once and in an amount that exists. */
export function requestedLines(value: unknown): LineRequest[] {
  if (!Array.isArray(value) || value.length < 1 || value.length > mostLines)
    throw new Error('Escolha de 1 a 200 itens por transferência.')
  const named = new Set<string>()
  return value.map((entry: Fields | null) => {
    const [productId, variantId] = [Number(entry?.productId), Number(entry?.variantId ?? 0)]
    const quantity = Number(entry?.quantity)
    const key = `${productId}:${variantId}`
    const sound = Number.isSafeInteger(productId) && productId >= 1 && Number.isSafeInteger(variantId) && variantId >= 0
    if (!sound || !isQuantity(quantity) || named.has(key))
      throw new Error('Confira as quantidades e os itens repetidos.')
    named.add(key)
    return { productId, variantId, quantity: plain(quantity) }
  })
}

const countedWhole = ['UN', 'PC', 'PÇ', 'CX']

/** The line as the source company has it now. */
export function sourceLine(from: Company, { productId, variantId, quantity }: LineRequest): SourceLine {
  const product = movableProduct(from, productId)
  const variant = variantOfLine(from, product, variantId)
  const unit = textOf(product.unit) || 'UN'
  if (countedWhole.includes(unit.toUpperCase()) && !Number.isInteger(quantity))
    throw new Error(`${textOf(product.name)}: informe uma quantidade inteira.`)
  const balance = balanceOf(from, product, variant)
  return {
    ...{ productId, variantId, quantity, unit },
    name: textOf(product.name),
    variantName: textOf(variant?.name),
    barcode: textOf(product.barcode),
    variantBarcode: textOf(variant?.barcode),
    ...balance,
    after: plain(balance.stock - quantity),
  }
}

export type Figures = { before: number; after: number }

/** Lines that land on the same record add up. */
export function addingUp(): (key: string, stock: unknown, quantity: number) => Figures {
  const reached = new Map<string, number>()
  return (key, stock, quantity) => {
    const before = reached.get(key) ?? plain(numberOf(stock))
    const after = plain(before + quantity)
    reached.set(key, after)
    return { before, after }
  }
}

/** By which lines know that they mean the same goods over there: a record, or one that is still to be made. */
export const landingKey = (line: LineRequest, target: Fields | undefined, variant: Fields | undefined): string =>
  target && (variant || !line.variantId)
    ? `${idOf(target.id)}:${idOf(variant?.id)}`
    : `new:${line.productId}:${line.variantId}`
