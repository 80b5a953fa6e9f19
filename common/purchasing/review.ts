import type { Fields } from '../fields'
import type { Negotiation } from './import'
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

/** A line as it stands in the books: what was decided when it entered, and corrected since. */
export type EnteredDecisions = {
  unit: string
  quantity: number
  unitCost: number
  updateStock: boolean
  /** A line that was typed from paper has the names of the shop, not those of the invoice. */
  named?: { description: string; productCode: string; barcode: string }
  packages?: {
    packageDecision: 'convert' | 'keep'
    packageSaleMode: 'combo' | 'fraction' | ''
    conversionFactor: number
    salePackageUnit: string
  }
}

export type ReviewedInvoiceItem = IncomingInvoiceItem &
  LineMatch & {
    /** Null for a line that was left out. Missing where nothing was entered yet, or nobody can tell which line it was. */
    entered?: EnteredDecisions | null
  }

/** What was decided about an invoice as a whole when it was entered. */
export type EnteredInvoice = {
  createProducts: boolean
  updateStock: boolean
  /** It was not to have a supplier. */
  withoutSupplier: boolean
  /** Without installments where it left no bills. */
  negotiation: Partial<Negotiation>
}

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
  entered: EnteredInvoice | null
  fetchedByKey?: true
  source?: string
  sha256?: string
}

/** Somebody closed the file dialog. */
export type Canceled = { canceled: true }
