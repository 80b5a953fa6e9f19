import type { Fields } from '../fields'

/** An amount in reais, 12.5 for 12,5 %, a quantity, a day or an instant, how a register was checked. */
export type ReportValueType = 'money' | 'percent' | 'number' | 'date' | 'cash_status'

/** What a column of registers says: how far the checking of each is. */
export const cashStatusNames: Partial<Record<string, string>> = {
  open: 'Em andamento',
  pending_review: 'Aguardando conferência',
  reviewed: 'Conferido',
  divergent: 'Conferido com divergência',
}

export type ReportSummaryItem = {
  label: string
  /** A text for a name or an hour. */
  value: number | string | null
  type?: 'money' | 'percent' | 'number'
  hint?: string
}

export type ReportColumn = {
  /** The field of a row. */
  key: string
  label: string
  /** Without one the value is text. */
  type?: ReportValueType
}

export type ReportSection = {
  title: string
  description?: string
  columns: ReportColumn[]
  rows: Fields[]
}

/** What a result was cut to, in words: "Funcionários", "Rita". */
export type ReportFilterItem = { label: string; value: string }

/** A point of a chart over time. */
export type ReportChartPoint = Fields & { label?: string; revenue?: number; profit?: number }

/** What every report answers. Screen, paper and sheet show the same record. */
export type ReportResult = {
  /** The headline figures; the first is the report's own answer. */
  summary: ReportSummaryItem[]
  columns: ReportColumn[]
  /** Beside its columns a row may say which record it is: `id`, `product_id`, `hour`. */
  rows: Fields[]
  /** Where `rows` are only some of all: those of all that brought most. */
  greatest?: Fields[]
  sections?: ReportSection[]
  /** Also says that the result was cut: how many of how many, and whether its sums cover all. */
  selectedFilters?: ReportFilterItem[]
  generatedAt?: string
  dataScopeLabel?: string
  printable?: boolean
  chartSeries?: ReportChartPoint[]
  /** Where the main process pages: products sold and the balance of the stock. */
  total?: number
  page?: number
  pages?: number
  pageSize?: number
  totals?: Fields
  groupBy?: string
}

export type ReportInsight = { title: string; text: string }

/**
 * The rows themselves or, where there are many, their JSON gzipped and in base64: the main process only hands it on, and
 * it is read where the file is made.
 */
export type ReportRows = readonly Fields[] | string

/** A report as it goes to paper, to a PDF, to a sheet and to a conversation: the same record for all of them. */
export type ReportExportPayload = {
  type?: string
  title: string
  /** In place of the dates: "Situação atual dos cadastros". */
  periodLabel?: string
  dateFrom?: string
  dateTo?: string
  generatedAt?: string
  dataScopeLabel?: string
  summary?: ReportSummaryItem[]
  selectedFilters?: ReportFilterItem[]
  columns?: ReportColumn[]
  rows?: ReportRows
  sections?: (Omit<ReportSection, 'rows'> & { rows: ReportRows })[]
  /** The titles of the sections to print; all of them where none is named. */
  selectedSections?: string[]
  insights?: ReportInsight[]
  /** How its figures are to be read. */
  notes?: string[]
  /** "executive" has pages of its own kind. */
  reportKind?: string
}
