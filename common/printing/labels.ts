/* Labels for shelves and garments: what the main process and the screen tell each other about them. */

/** Where labels stand on paper, in millimetres. */
export type LabelLayout = {
  /** A roll moves on label by label; of a sheet the first places may be used up. */
  mode: 'roll' | 'sheet'
  widthMm: number
  heightMm: number
  columns: number
  rows: number
  gapX: number
  gapY: number
  marginLeft: number
  marginRight: number
  marginTop: number
  marginBottom: number
  /** What the printer is off by. */
  offsetX: number
  offsetY: number
  /** Around what stands on a label. */
  paddingMm: number
  paperWidth: number
  paperHeight: number
  /** The first free place, counted from 1, row by row. */
  startPosition: number
  copies: number
}

type Measures = Omit<LabelLayout, 'mode'>

/** What the shop chose for its labels. Measures may be as somebody typed them: "38,2", or nothing for the usual. */
export type LabelConfig = Pick<LabelLayout, 'mode'> & { [Name in keyof Measures]: number | string } & {
  template: 'complete' | 'offer' | 'barcode' | 'minimal'
  priceSize: 'large' | 'medium' | 'compact'
  showPrice: boolean
  showPromotion: boolean
  showBarcode: boolean
  showSku: boolean
  showCompany: boolean
  showCategory: boolean
  promotionText: string
  /** Empty: the system asks for the printer. */
  printerName: string
  silent: boolean
}

/** Labels that somebody wants: which lines, by their keys, and how many of each where it isn't `copies`. */
export type LabelRequest = Partial<LabelConfig> & {
  ids?: readonly string[]
  quantities?: Readonly<Record<string, number | string>>
}

/** What labels look like, on whichever sheet they begin. */
export type LabelLook = Omit<LabelConfig, 'startPosition'>

/** From which place on each kind of sheet is free, as `sheetOf` names them. */
export type SheetPlaces = Readonly<Partial<Record<string, number | string>>>

/** Sheets of as many columns and rows are taken for the same one. A roll always begins with a new label. */
export const sheetOf = ({ mode, columns, rows }: Partial<LabelLook>): string =>
  mode === 'sheet' ? `${columns || 1}x${rows || 1}` : 'roll'

export type LabelPreset = Partial<LabelConfig> & { id: string; name: string }

/** A label model that somebody saved. */
export type LabelProfile = { name: string; config: Partial<LabelConfig> }

export type LabelPrinter = { name: string; displayName: string; isDefault: boolean }

/** One thing that gets a label of its own: a product, or one of its sizes. Prices are what the till charges for one. */
export type LabelRow = {
  /** The label's key: "12" for a product, "v:12:34" for a size. */
  id: string
  product_id: number
  variant_id: number | null
  name: string
  category: string
  variant_name: string
  /** "Tam.: M · Cor: Azul" */
  variant_description: string
  sku: string
  barcode: string
  stock: number
  unit: string
  price: number
  effective_price: number
  regular_price: number
  promotion_active: boolean
  promotion_saving: number
  /** Each costs less from this many on. */
  quantity_offer: { minimum: number; price: number } | null
}

export type LabelPreview = {
  /** The document itself, as it is printed, with the first pages of the batch. */
  html: string
  layout: LabelLayout
  previewCount: number
  labelCount: number
  pageCount: number
}

export const labelDefaults: LabelLook = {
  mode: 'roll',
  widthMm: 50,
  heightMm: 30,
  columns: 1,
  rows: 1,
  gapX: 0,
  gapY: 0,
  marginLeft: 0,
  marginRight: 0,
  marginTop: 0,
  marginBottom: 0,
  offsetX: 0,
  offsetY: 0,
  paddingMm: 1.15,
  paperWidth: '',
  paperHeight: '',
  copies: 1,
  template: 'complete',
  priceSize: 'large',
  showPrice: true,
  showPromotion: true,
  showBarcode: true,
  showSku: true,
  showCompany: true,
  showCategory: false,
  promotionText: 'OFERTA',
  printerName: '',
  silent: false,
}

/**
 * Begins with a model. Its printer may hang on another computer: then the chosen one stays. Of the sheet in the printer a
 * model knows nothing.
 */
export function withLabelModel(
  { startPosition: _, ...model }: Partial<LabelConfig>,
  chosenPrinter: string,
  printers: readonly LabelPrinter[],
): LabelLook {
  const { printerName } = model
  const isHere = printerName === '' || printers.some(({ name }) => name === printerName)
  return { ...labelDefaults, ...model, printerName: isHere ? printerName! : chosenPrinter }
}
