import type { Fields } from '../fields'

/** How the digits of a scale's label are laid out, as a sample label taught it. Kept with the product as JSON. */
export type ScaleLabelProfile = {
  symbology?: 'EAN13' | 'FIXED' | 'GS1-128'
  /** Digits of the whole label. */
  length?: number
  prefix?: string
  prefixLength?: number
  productDigits?: number
  valueDigits?: number
  valueDecimals?: number
  valueType?: ScaleLabelMode
  checkDigit?: boolean
  /** The digits of the label that taught it. */
  sample?: string
  gtin?: string
  /** From 2 on somebody has compared the label with what it was read as. */
  learnedVersion?: number
  /** Its PLU was known before the label was read: only then the sample says where the PLU ends on other labels. */
  pluKnown?: boolean
}

/** What the label's figures are: the package's price or its weight. */
export type ScaleLabelMode = 'price' | 'weight'

/** A package from a label scale, as its label says. */
export type ScaleLabelMatch = {
  matched: true
  /** As the screens show it. */
  product: Fields
  /** Kilograms. */
  quantity: number
  embeddedTotal: number
  embeddedWeight: number
  /** The PLU as it was printed. */
  productCode: string
  suggestedScaleCode: string
  rawValue: number
  mode: ScaleLabelMode
  profile: ScaleLabelProfile | null
  barcode: string
  /** The digits that were understood, and whether a lost beginning was put back. */
  normalizedBarcode: string
  reconstructedPrefix: boolean
  /** Two packages with the same label are two lines. */
  lineId: string
}

/** No label; with `registeredProduct` the code belongs to a product itself. */
export type NoScaleLabel = { matched: false; registeredProduct?: true }

/** A sample label as the product's editor shows it before it is saved. */
export type ScaleLabelFormat = Omit<ScaleLabelMatch, 'product'>
export type ScaleLabelPreview =
  | { matched: false; message: string }
  | (ScaleLabelFormat & {
      /** One for each way in which the figures can be meant. */
      alternatives: ScaleLabelFormat[]
      confirmed: boolean
      requiresConfirmation: boolean
    })

export type ScaleLabelSample = {
  barcode: string
  /** What is printed on the label, as it was typed; empty when it was not. */
  printedTotal?: string
  printedWeight?: string
  preferredType?: string
  product: { name?: string; price?: number; barcode?: string; scale_code?: string; scale_label_value_type?: string }
}
