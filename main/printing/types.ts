/* The records that pass between the parts of printing: layout, capture, conversion, transports, queue. */

export type PrintTransport = 'windows' | 'network' | 'serial'
export type PaperMode = '58' | '80' | 'a4' | 'letter'

/** Which profile fits the configured printer, and how wide its printed column is. */
export type PrinterPreset = {
  profile: string
  label: string
  paperMode: PaperMode
  /** In mm, like every width here. */
  paperWidth: number
  contentWidth: number
  /** An office printer's sheet, no roll. */
  isSheet: boolean
  leftOffsetMm: number
  alignment: 'left' | 'center' | 'right'
}

/** The layout that every printed page takes. */
export type ThermalLayout = PrinterPreset & {
  marginMm: number
  /** Left edge of the column, from the printable area. */
  horizontalOffsetMm: number
  /** As a CSS margin of the page's body. */
  bodyMargin: string
}

/** One installed printer, as the system lists it. */
export type WindowsPrinterEntry = {
  name: string
  displayName: string
  description: string
  status: number
  isDefault: boolean
  enumeratedBy: string
}

/** What a printer's names say about its driver. */
export type DriverInfo = {
  kind: string
  warning: string
  engworksPmf: boolean
  genericText: boolean
  epson: boolean
  epsonTmT81: boolean
  leopardo: boolean
  kapbom: boolean
  wkdv: boolean
  taTp610l: boolean
  pixelRasterCompat: boolean
  bematechMp4200: boolean
  bematechI9: boolean
  escPosThermal: boolean
  rawEscPos: boolean
  preferWindowsGraphics: boolean
}

/** Where a job goes. */
export type PrintTarget = Partial<DriverInfo> & {
  name: string
  item?: WindowsPrinterEntry
  directConfiguredTarget: boolean
  kind: string
  genericText: boolean
  escPosThermal: boolean
  warning: string
}

export type PrintOptions = {
  /** Without the system's dialog. */
  silent?: boolean
  /** At most 3 are sent. */
  copies?: number
  printerName?: string
  /** 58 or 80; anything else is no override. */
  paperWidthMm?: number | null
  /** False sends the page to the driver as it is. */
  rasterize?: boolean
  fastThermal?: boolean
  conferencePrint?: boolean
  /** A refused job goes to no other printer. */
  onlyThere?: boolean
  /** A job that names an installed printer, such as a kitchen's, never takes the receipt printer's network or cable. */
  transport?: PrintTransport
}

/** A printed document. A failure is an exception with a sentence for the operator. */
export type PrintResult = {
  [detail: string]: unknown
  ok: true
  copies: number
  printerName: string
  spoolJobId?: number | null
  /** The destination has taken the job. False for a document that was written as a file. */
  acceptedByWindows: boolean
  rawEscPos?: true
  rasterized?: boolean
  /** The PDF file that took the place of paper on a computer without a printer. */
  filePath?: string
  paperMode: PaperMode
  transport?: PrintTransport
  warning?: string
}

/** One line of a receipt as text: a text, a pair of label and value, or a rule. */
export type EscPosRow = {
  text?: string
  left?: string
  right?: string
  align?: 'left' | 'center' | 'right'
  bold?: boolean
  double?: boolean
  heading?: boolean
  divider?: boolean
  softDivider?: boolean
}

/** How the receipt of a sale is getting on behind the till. */
export type SaleReceiptPrintJob = {
  jobId: string
  saleId: number
  saleNumber: string
  printerName: string
  queuedAt: string
  queuePosition: number
  status: 'queued' | 'printing' | 'printed' | 'error'
  ok: boolean
  queued?: boolean
  background?: boolean
  finishedAt?: string
  result?: PrintResult
  error?: string
  deduplicated?: boolean
}
