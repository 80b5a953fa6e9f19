import { type Fields, numberOf, textOf } from '../../../../common/fields'
import { digitsOf } from '../../../../common/text'
import type { PricedProduct } from '../../../../main/stock/suppliers/price-catalog'
import type { LookupRecord } from '../../../shell/kit/fields/RecordLookupField'

/** The fiscal codes of a product, by their most digits. */
const widths = { ncm: 8, cest: 7, cfop: 4, csosn: 3, cst: 2, origin: 1 }
export type Code = keyof typeof widths

export type FiscalData = Record<Code, string> & { taxRate: number }

export const codeDigits = (code: Code, typed: string): string => digitsOf(typed).slice(0, widths[code])

const fiscalDataOf = (product: Fields): FiscalData => ({
  ncm: textOf(product.ncm),
  cest: textOf(product.cest),
  cfop: textOf(product.cfop),
  csosn: textOf(product.csosn),
  cst: textOf(product.cst),
  origin: textOf(product.origin) || '0',
  taxRate: numberOf(product.tax_rate),
})

/** One price on its way to the supplier's catalog. */
export type PriceDraft = {
  product: LookupRecord | null
  supplierCode: string
  unitCost: number
  minOrderQuantity: number
  note: string
  fiscal: FiscalData
  /** As the product came: only what was changed is sent. */
  loaded: FiscalData
}

const none = fiscalDataOf({})
export const emptyDraft: PriceDraft = {
  product: null,
  supplierCode: '',
  unitCost: 0,
  minOrderQuantity: 1,
  note: '',
  fiscal: none,
  loaded: none,
}

export function withProduct(draft: PriceDraft, product: LookupRecord | null): PriceDraft {
  const fiscal = fiscalDataOf((product ?? {}) as Fields)
  return { ...draft, product, fiscal, loaded: fiscal }
}

/** A price that is there already, to be changed. */
export function draftOf(row: PricedProduct): PriceDraft {
  const { product_id: id, product_name: name, current_cost: cost, stock, unit } = row
  return {
    ...withProduct(emptyDraft, { ...(row as Fields), id, name, cost, stock, unit }),
    supplierCode: textOf(row.supplier_code),
    unitCost: row.unit_cost,
    minOrderQuantity: row.min_order_quantity,
    note: textOf(row.note),
  }
}

export function requestOf({ product, fiscal, loaded, ...price }: PriceDraft, supplierId: number) {
  const changed = Object.entries(fiscal).filter(([code, value]) => value !== loaded[code as keyof FiscalData])
  return {
    ...price,
    supplierId,
    productId: product?.id ?? 0,
    updateFiscalData: true,
    ...Object.fromEntries(changed),
  }
}
