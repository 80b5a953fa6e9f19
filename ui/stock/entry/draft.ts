import { type Fields, idOf, isSet, listOf, numberOf, positive, textOf } from '../../../common/fields'
import { roundCurrency } from '../../../common/money'
import { isServiceType } from '../../../common/pricing/catalog-price'
import { baseUnitOf, packageFactor, salePackageUnit, sellsByPackage } from '../../../common/pricing/package'
import { decimals } from '../../../common/pricing/rounding'
import type { StockEntryPreview } from '../../../main/stock/entry/types'
import type { Offer } from '../../sales/actions/goods/lines'
import { todayLocal } from '../../shell/words/dates'

/** From whom and when goods came, and in which lot: the same for many of them. */
export type Delivery = {
  supplier: { id: number; name: string } | null
  /** Typed: who has that name, or somebody new. */
  newSupplier: string
  purchaseDate: string
  expirationDate: string
  lotCode: string
}

/** Something that arrived, as it is being written down. */
export type ArrivedLine = Delivery & {
  key: string
  productId: number
  variantId?: number
  name: string
  /** Or colour; empty where there is only one. */
  size: string
  code: string
  unit: string
  /** Received in closed boxes and loose: what a box is called, and what it holds. */
  box?: { unit: string; holds: number }
  stock: number
  boxes: number
  loose: number
  unitCost: number
  notes: string
}

export const newDelivery = (): Delivery => ({
  supplier: null,
  newSupplier: '',
  purchaseDate: todayLocal(),
  expirationDate: '',
  lotCode: '',
})

/** Combos and services lie on no shelf: their parts are received. */
export const takesGoods = ({ product }: Offer): boolean =>
  !isSet(product.recipe_enabled) && !isServiceType(product.product_type)

export const sizeOf = ({ product, variantId }: Offer): Fields | undefined =>
  variantId ? listOf(product.variants).find(({ id }) => idOf(id) === variantId) : undefined

/** The shop's suppliers by id: a product only knows the number of its own. */
export type SupplierNames = ReadonlyMap<number, string>

export function arrivedLine(offer: Offer, delivery: Delivery, suppliers: SupplierNames): ArrivedLine {
  const { product, variantId, key, productId, stock } = offer
  const size = sizeOf(offer)
  const box = sellsByPackage(product)
    ? { unit: salePackageUnit(product), holds: Math.max(1, packageFactor(product)) }
    : undefined
  const id = idOf(product.supplier_id)
  const usual = suppliers.get(id)
  return {
    ...delivery,
    supplier: delivery.newSupplier || delivery.supplier || !usual ? delivery.supplier : { id, name: usual },
    key,
    productId,
    ...(variantId && { variantId }),
    name: textOf(product.name),
    size: textOf(size?.name),
    code: offer.codes[0] ?? 'sem código',
    unit: box ? baseUnitOf(product) : offer.unit,
    ...(box && { box }),
    stock,
    boxes: box ? 1 : 0,
    loose: box ? 0 : 1,
    unitCost: positive(size?.cost) || positive(product.cost),
    notes: '',
  }
}

export const quantityOf = ({ box, boxes, loose }: ArrivedLine): number =>
  decimals((box ? Math.trunc(boxes) * box.holds : 0) + loose, 6)

/** The same thing read once more is one more of it, or one more box. */
export const oneMore = (line: ArrivedLine): ArrivedLine =>
  line.box ? { ...line, boxes: line.boxes + 1 } : { ...line, loose: decimals(line.loose + 1, 6) }

export const costOf = (line: ArrivedLine): number => roundCurrency(quantityOf(line) * line.unitCost)

export const totalCost = (lines: readonly ArrivedLine[]): number =>
  roundCurrency(lines.reduce((sum, line) => sum + quantityOf(line) * line.unitCost, 0))

export const isComplete = (line: ArrivedLine): boolean => quantityOf(line) > 0 && line.unitCost >= 0

export const supplierOf = ({ newSupplier, supplier }: Delivery): string =>
  newSupplier.trim() || supplier?.name || 'Sem fornecedor'

/** What was filled in for all, written into a line. What was left empty changes nothing there. */
export function withDelivery(line: ArrivedLine, all: Delivery): ArrivedLine {
  const supplier = all.newSupplier.trim() || all.supplier ? all : line
  return {
    ...line,
    supplier: supplier.supplier,
    newSupplier: supplier.newSupplier,
    purchaseDate: all.purchaseDate || line.purchaseDate,
    expirationDate: all.expirationDate || line.expirationDate,
    lotCode: all.lotCode.trim() || line.lotCode,
  }
}

export const asEntries = (lines: readonly ArrivedLine[]) =>
  lines.map(line => ({
    productId: line.productId,
    ...(line.variantId && { variantId: line.variantId }),
    quantity: quantityOf(line),
    unitCost: line.unitCost,
    supplierId: line.newSupplier.trim() ? null : (line.supplier?.id ?? null),
    supplierName: line.newSupplier.trim(),
    lotCode: line.lotCode,
    purchaseDate: line.purchaseDate,
    expirationDate: line.expirationDate,
    notes: line.notes,
  }))

/** A refusal doesn't say which of many lines it means, a size that was taken out of the catalog, say. Halving finds it. */
export async function refusedLine(
  lines: readonly ArrivedLine[],
  refuses: (some: readonly ArrivedLine[]) => Promise<boolean>,
): Promise<ArrivedLine | undefined> {
  let among = lines
  while (among.length > 1) {
    const half = among.slice(0, among.length / 2)
    among = (await refuses(half)) ? half : among.slice(half.length)
  }
  return (await refuses(among)) ? among[0] : undefined
}

/** The lines with the stock that was found when they were checked. */
export function withStockOf({ rows }: StockEntryPreview, lines: readonly ArrivedLine[]): ArrivedLine[] {
  const keyOf = (goods: { productId: number; variantId?: number }) => `${goods.productId}:${goods.variantId ?? ''}`
  const stocks = new Map(rows.map(row => [keyOf(row), row.currentStock]))
  return lines.map(line => ({ ...line, stock: numberOf(stocks.get(keyOf(line)) ?? line.stock) }))
}
