import type { InvoicePhotoItem } from '../../../common/purchasing/form'
import type { PurchaseLineRequest } from '../../../main/stock/purchases/types'
import type { GoodsOption } from '../goods/options'

/** One line of an invoice that is typed or was read from photos. */
export type PurchaseRow = {
  key: number
  /** 0 for what the catalog doesn't have. */
  productId: number
  variantId: number
  /** The goods' own name, and the unit in which they are counted. */
  goods: string
  stockUnit: string
  description: string
  /** As it stands on the paper; empty until somebody says otherwise. */
  unit: string
  quantity: number
  unitCost: number
  updateStock: boolean
  /** The photo that it was read from. */
  read?: InvoicePhotoItem
}

let last = 0

export const newRow = (row: Partial<PurchaseRow> = {}): PurchaseRow => ({
  key: ++last,
  productId: 0,
  variantId: 0,
  goods: '',
  stockUnit: '',
  description: '',
  unit: '',
  quantity: 1,
  unitCost: 0,
  updateStock: true,
  ...row,
})

export const rowsRead = (items: readonly InvoicePhotoItem[]): PurchaseRow[] =>
  items.length
    ? items.map(read => {
        const { description, unit, quantity, unitCost, updateStock, productId, productSearch, matchedProductUnit } =
          read
        const goods = { productId: productId ?? 0, goods: productSearch, stockUnit: matchedProductUnit }
        return newRow({ ...goods, description, unit, quantity, unitCost, updateStock, read })
      })
    : [newRow({ unit: 'UN', updateStock: false })]

export const withGoods = (row: PurchaseRow, { productId, variantId, name, unit }: GoodsOption): PurchaseRow => ({
  ...row,
  productId,
  variantId,
  goods: name,
  stockUnit: unit,
  description: name,
})

export const withoutGoods = (row: PurchaseRow): PurchaseRow => ({
  ...row,
  productId: 0,
  variantId: 0,
  goods: '',
  stockUnit: '',
})

/** What stands on the paper counts there; what is typed is counted as the goods are. */
export const unitOf = ({ unit, stockUnit }: PurchaseRow, fromPhotos: boolean): string =>
  (fromPhotos ? unit || stockUnit : stockUnit || unit) || 'UN'

const isNamed = ({ description, productId }: PurchaseRow): boolean => description.trim() !== '' || productId > 0

/** The row in which somebody has begun nothing is no line of the invoice. */
export const filledRows = (rows: readonly PurchaseRow[]): PurchaseRow[] =>
  rows.filter(row => isNamed(row) || row.unitCost > 0)

/** Why the invoice cannot be sent yet, and the field where that is put right. */
export type Refusal = { message: string; field: string }

export function refusedRow(rows: readonly PurchaseRow[]): Refusal | undefined {
  for (const row of filledRows(rows)) {
    const refuse = (name: string, message: string) => ({
      message,
      field: `[data-variant="${row.key}"] [name="${name}"]`,
    })
    if (!isNamed(row)) return refuse('description', 'Escolha o produto ou descreva o item que tem custo.')
    if (!(row.quantity > 0)) return refuse('quantity', `Informe a quantidade de ${row.description || row.goods}.`)
  }
  return undefined
}

export const sentLines = (rows: readonly PurchaseRow[], fromPhotos: boolean): PurchaseLineRequest[] =>
  filledRows(rows).map(row => {
    const { productId, variantId, goods, quantity, unitCost, read } = row
    return {
      ...(read && { barcode: read.barcode, ncm: read.ncm, cfop: read.cfop }),
      productId: productId || null,
      variantId: variantId || null,
      description: row.description.trim() || goods,
      unit: unitOf(row, fromPhotos),
      quantity,
      unitCost,
      updateStock: productId > 0 && row.updateStock,
    }
  })

let kept: readonly PurchaseRow[] = []

/** The lines of a form that was closed without being registered: the next one begins with them. */
export const keptRows = (): readonly PurchaseRow[] => (kept.length ? kept : [newRow()])

export function keepRows(rows: readonly PurchaseRow[]): void {
  kept = filledRows(rows)
}
