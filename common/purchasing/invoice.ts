/** A supplier's electronic invoice as its file tells it. */
export type IncomingInvoice = {
  fileName: string
  /** 44 signs, or nothing. */
  accessKey: string
  model: string
  number: string
  series: string
  issueDate: string
  /** Without marks. */
  issuerDocument: string
  issuerName: string
  issuer: InvoiceIssuer
  subtotal: number
  discount: number
  freight: number
  insurance: number
  other: number
  /** What is paid on top of the goods: not part of any cost. */
  taxes: number
  estimatedTaxes: number
  taxComponents: InvoiceTaxes
  total: number
  /** What the lines come to. */
  calculatedTotal: number
  calculationDifference: number
  sourceItemCount: number
  parsedItemCount: number
  integrityOk: boolean
  costMethod: 'valor_produto_liquido_sem_impostos'
  items: IncomingInvoiceItem[]
  installments: InvoiceInstallment[]
}

export type InvoiceIssuer = {
  document: string
  name: string
  tradeName: string
  stateRegistration: string
  phone: string
  email: string
  zipCode: string
  address: string
  number: string
  complement: string
  neighborhood: string
  city: string
  state: string
}

export type InvoiceTaxes = {
  ipi: number
  icmsSt: number
  fcpSt: number
  icmsMonoRetained: number
  importTax: number
  returnedIpi: number
  pisStIncluded: number
  cofinsStIncluded: number
  estimatedTaxes: number
  icmsRelief: number
  ibs: number
  cbs: number
  selectiveTax: number
}

export type InvoiceInstallment = { number: string; dueDate: string; amount: number }

/** What is added to a line's goods, or taken off. */
export type LineCharges = {
  discount: number
  freight: number
  insurance: number
  other: number
  ipi: number
  icmsSt: number
  fcpSt: number
  icmsMonoRetained: number
  importTax: number
  returnedIpi: number
  pisStIncluded: number
  cofinsStIncluded: number
  icmsRelief: number
  /** These three are written down in every invoice since 2026, and charged on top of it since 2027. */
  ibs: number
  cbs: number
  selectiveTax: number
}

/** The codes that name a line's goods, to people and to the tax office. */
export type LineCodes = {
  itemNumber: number
  /** The supplier's own. */
  productCode: string
  eanCommercial: string
  eanTaxable: string
  /** The same two, where their check digit is right. */
  commercialGtin: string
  taxableGtin: string
  ncm: string
  cest: string
  cfop: string
  origin: string
  cst: string
  csosn: string
  taxRate: number
  taxRatePresent: boolean
}

export type IncomingInvoiceItem = LineCodes &
  LineCharges & {
    /** Its place in the file, from 0: what the decisions of the review refer to. */
    sourceIndex: number
    /** The valid barcode, or nothing. */
    ean: string
    description: string
    /** As written: "CX12", "Und." */
    unit: string
    taxableUnit: string
    quantity: number
    quantityCommercial: number
    quantityTaxable: number
    quantityMissing: boolean
    commercialUnitValue: number
    baseTotalCents: number
    directLineCents: number
    fiscalData: LineFiscalData
    /** Its share of what the invoice's total has more or less than its lines. */
    allocatedResidual: number
    /** Its share of the invoice's total. */
    officialLineTotal: number
    /** Goods less discount. This alone is what the goods cost. */
    productCostLineTotal: number
    realUnitCost: number
    unitValue: number
    totalValue: number
    packageConversion: DetectedPackage | null
    costBreakdown: LineCharges & {
      product: number
      reconciliation: number
      inventoryCost: number
      officialTotal: number
    }
  }

/** Kept with the stored line. */
export type LineFiscalData = LineCodes &
  LineCharges & {
    benefitCode: string
    exTipi: string
    scaleIndicator: string
    manufacturerDocument: string
    commercialUnit: string
    commercialQuantity: number
    commercialUnitValue: number
    taxableUnit: string
    taxableQuantity: number
    taxableUnitValue: number
    icmsBase: number
    icmsAmount: number
    pisCst: string
    pisRate: number
    pisAmount: number
    cofinsCst: string
    cofinsRate: number
    cofinsAmount: number
  }

/** What a unit like "CX12" says about itself. */
export type PackageUnit = {
  detected: boolean
  manuallyConfigured?: true
  requiresConfirmation: true
  sourceUnit: string
  /** The word that was recognised: "CAIXA". */
  packageCode: string
  packageLabel: string
  /** Its unit code: "CX". */
  keepUnit: string
  suggestedSaleUnit: string
  unitsPerPackage: number
  confidence: 'explicit_unit_suffix' | 'manual'
}

export type DetectedPackage = PackageUnit & {
  sourceQuantity: number
  sourceUnitCost: number
  productCostLineTotal: number
  officialLineTotal: number
  suggestedQuantity: number
  suggestedUnitCost: number
}
