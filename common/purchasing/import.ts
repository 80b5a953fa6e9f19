import type { IncomingInvoice, InvoiceInstallment } from './invoice'

export type PackageDecision = 'convert' | 'keep' | 'not_applicable' | ''
export type PackageSaleMode = 'combo' | 'fraction' | ''
export type FinancialMode = 'paid' | 'payable' | 'receivable' | 'none'
export type SupplierMode = 'auto' | 'create' | 'existing' | 'none'

/** What was decided about one line. What is missing, null or empty stays as the invoice has it: it is never 0. */
export type InvoiceLineOverride = {
  /** The line's `sourceIndex`. */
  index?: number
  enabled?: boolean
  productId?: number | null
  /** Something else than what the supplier's code, or the last entry, says. A barcode keeps its owner. */
  newProduct?: boolean
  variantId?: number | null
  newFashionVariant?: boolean
  description?: string
  ean?: string
  productCode?: string
  /** In `unit`. A quantity or a cost that was typed for another unit than the one that enters is left aside. */
  quantity?: number | null
  unit?: string
  saleUnit?: string
  unitChanged?: boolean
  matchedProductUnit?: string
  unitCost?: number | null
  originalUnitCost?: number | null
  costAdjustmentPercent?: number | null
  salePrice?: number | null
  preserveUnitPrice?: boolean
  salePackagePrice?: number | null
  preservePackagePrice?: boolean
  packageReviewEnabled?: boolean
  packageDecision?: PackageDecision
  packageSaleMode?: PackageSaleMode
  conversionFactor?: number | null
  salePackageUnit?: string
  comboName?: string
  comboProductId?: number | null
  creditPrice?: number | null
  updateStock?: boolean
  category?: string
  updateCategory?: boolean
  updateName?: boolean
  updateFiscalData?: boolean
  fashionSize?: string
  fashionColor?: string
  fashionCollection?: string
  fashionGender?: string
  createFashionVariant?: boolean
}

export type InvoiceImportRequest = {
  /** Without one, the file dialog opens. */
  filePath?: string
  replaceExisting?: boolean
  allowPartialImport?: boolean
  itemOverrides?: InvoiceLineOverride[]
  supplierMode?: SupplierMode
  supplierId?: number | null
  createProducts?: boolean
  updateStock?: boolean
  updateSupplier?: boolean
  updateFiscalData?: boolean
  financialMode?: FinancialMode
  createPayables?: boolean
  financialInstallments?: InvoiceInstallment[]
  paymentDate?: string
  paymentMethod?: string
  paymentTerms?: string
  entryDate?: string
}

/** How the invoice is paid. */
export type Negotiation = {
  financialMode: FinancialMode
  financialInstallments: InvoiceInstallment[]
  paymentDate: string
  paymentMethod: string
  paymentTerms: string
}

export type AdjustedInternalCode = { supplierCode: string; sku: string; name: string }

export type InvoiceImportSummary = {
  adjustedInternalCodes: AdjustedInternalCode[]
  supplierId: number
  supplierName: string
  supplierCreated: boolean
  items: number
  sourceItemCount: number
  excludedItems: number
  unlinkedItems: number
  inactiveLinkedItems: number
  createdProducts: number
  createdVariants: number
  updatedProducts: number
  linkedProducts: number
  receivedUnits: number
  stockAppliedItems: number
  stockAppliedUnits: number
  adjustedCostItems: number
  convertedPackageItems: number
  keptPackageItems: number
  internalInventoryCost: number
  stockUpdated: boolean
  payablesCreated: boolean
  receivablesCreated: boolean
  financialEntriesCreated: number
  financialMode: FinancialMode
  fiscalDataUpdated: boolean
  importCode: string
  importedAt: string
}

export type AlreadyImported = {
  ok: true
  alreadyImported: true
  canUpdate: true
  invoice: IncomingInvoice
  localId: number
  purchaseId: number | null
  message: string
}

export type ImportedInvoice = {
  ok: true
  alreadyImported?: undefined
  invoice: IncomingInvoice
  filePath: string
  fileName: string
  localId: number
  purchaseId: number
  importCode: string
  importedAt: string
  applied: InvoiceImportSummary
  adjustedInternalCodes?: AdjustedInternalCode[]
  replacement?: InvoiceRemovalResult
  updatedExisting?: true
}

export type InvoiceImportResult = { canceled: true } | AlreadyImported | ImportedInvoice

type NamedStock = { id: number; name: string; stock: number }

/** What taking an invoice back has changed. */
export type InvoiceRemovalResult = {
  invoiceId: number
  purchaseId: number
  reversedItems: number
  reversedUnits: number
  removedPayables: number
  removedProductLinks: number
  createdProductIds: number[]
  archivedCreatedProducts: { id: number; name: string; previousStock: number }[]
  preservedCreatedProducts: { id: number; name: string; reason: string }[]
  affectedProducts: NamedStock[]
  negativeProducts: NamedStock[]
  staleInvoice: boolean
  duplicateRecordsRemoved: number
  archivedSuppliers: number[]
  createdSupplierIds: number[]
  removedSupplierLinks: number
  archivedPaidAccounts: number
  photoAttachments: StoredPhotoPage[]
}

/** One page of a paper invoice, as the purchase remembers it. */
export type StoredPhotoPage = { file: string; name: string; hash: string; page: number }
