import type { Fields } from '../fields'
import type { IncomingInvoice, IncomingInvoiceItem } from './invoice'

export type ProductMatchType =
  | 'variant_identity'
  | 'catalog_identity'
  | 'supplier_code'
  | 'sku_same_supplier'
  | 'normalized_name_without_supplier_code'
  | ''

/** What the catalog knows about a line, for the person who decides. */
type LineMatch = {
  matchedProductId: number | null
  matchedProductName: string
  matchedProductActive: boolean
  matchedProductCategory: string
  matchedProductStock: number
  matchedProductUnit: string
  matchedVariantId: number | null
  matchedVariantName: string
  matchedVariantStock: number | null
  matchType: ProductMatchType
  /** For a line without a match: the product whose name is nearest. */
  suggestedProductId: number | null
  suggestedProductName: string
  suggestedProductCategory: string
  suggestionConfidence: number
  suggestionReason: 'exact' | 'similar_product' | 'same_ncm' | ''
  /** How the matched product is counted and sold: what `packages.ts` asks for before the whole product is loaded. */
  matchedProductPackaging: ProductPackaging | null
}

/** Columns of a product; a whole product will do as well. */
export type ProductPackaging = Fields & {
  unit: string | null
  price: number
  package_unit: string
  package_quantity: number
  fraction_sale_enabled: number
  fraction_options_json: string
  sale_package_unit: string
  sale_unit_price: number
  sale_package_price: number
  sale_package_barcode: string | null
}

export type ReviewedInvoiceItem = IncomingInvoiceItem & LineMatch

/** An earlier entry of the same access key. */
export type EarlierEntry = {
  id: number
  purchaseId: number | null
  status: string
  updatedAt: string
  /** `id` is the invoice's; without one it is the purchase's. */
  hasInvoice: boolean
}

type InvoiceSupplier = Fields & { id: number; name: string; document: string | null }

export type InvoiceReviewPayload = {
  ok: true
  canceled: false
  filePath: string
  fileName: string
  invoice: Omit<IncomingInvoice, 'items'> & { items: ReviewedInvoiceItem[] }
  matchedSupplier: InvoiceSupplier | null
  duplicate: EarlierEntry | null
  fetchedByKey?: true
  source?: string
  sha256?: string
}

/** Somebody closed the file dialog. */
export type Canceled = { canceled: true }
