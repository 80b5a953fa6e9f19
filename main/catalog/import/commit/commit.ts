import { basename } from 'node:path'
import { whileUploadWaits } from '../../../changes/hold-upload'
import { audit } from '../../../frame/audit'
import { now } from '../../../frame/clock'
import { messageOf } from '../../../frame/failure'
import { state } from '../../../frame/state'
import { assertTenantRequestContext, tenantContextChanged, tenantRequestContext } from '../../../frame/tenant-context'
import { inTurns } from '../../../frame/turns'
import { fillImportedProductPhotos, type PhotoEnrichmentResult } from '../../lookup/import-photos'
import { fiscalDefaults, type ProductSource, readProductSheet } from '../inspect'
import { type ImportMapping, importMappingIndex, unitOfList } from '../mapping'
import { prepareProductImport } from '../plan/plan'
import type { PlannedRow } from '../plan/planned-sheet'
import { normalizeImportedFiscalDigits, normalizeImportedOrigin } from '../values'
import type { ImportCounts, RowRules } from './row-writer'
import { writeRows } from './write-rows'

export type ProductImportOptions = {
  createCategories?: boolean
  groupVariants?: boolean
  matchByName?: boolean
  duplicates?: 'update' | 'skip'
  lookupMissingImages?: boolean
  allowFiscalFallback?: boolean
  defaultNcm?: string
  defaultOrigin?: string
}

export type ProductImportRequest = ProductSource & {
  jobId?: string
  mapping?: ImportMapping | null
  options?: ProductImportOptions
  selection?: { mode: 'all'; excludedRows?: number[] } | { mode: 'rows'; rows?: number[] }
  selectedRows?: number[]
  batchSize?: number
}

export type ProductImportProgress = Partial<ImportCounts> & {
  phase: 'reading' | 'preparing' | 'importing' | 'finishing' | 'photos' | 'done'
  processed: number
  total: number
  percent: number
  photos?: PhotoEnrichmentResult
}

const noPhotos: PhotoEnrichmentResult = {
  checked: 0,
  updated: 0,
  notFound: 0,
  skipped: 0,
  total: 0,
  examples: [],
  warning: '',
}
const shownWarnings = 60

/**
 * Writes the chosen rows of a sheet into the catalog. Every row stands or falls for itself, and the shop goes on working
 * between two turns. An aborted `stop` ends the import there, and its search for photos at once: what is in stays in.
 */
export async function commitProductImport(
  request: ProductImportRequest,
  progress: (progress: ProductImportProgress) => void = () => {},
  stop: AbortSignal = new AbortController().signal,
) {
  const context = tenantRequestContext()
  const userId = state.currentOperator?.id ?? null
  const options = request.options ?? {}

  const sheet = await readProductSheet(request)
  const mapping = request.mapping ?? sheet.mapping
  const plan = await inTurns(prepareProductImport(sheet.rows, mapping, options))
  const rows = selectedRows(request, plan.rows)
  if (!(['name', 'sku', 'barcode'] as const).some(field => importMappingIndex(mapping, field) >= 0))
    throw new Error('Mapeie Nome, Código interno ou Código de barras para identificar os produtos.')
  assertTenantRequestContext(context)

  const rules = rulesOf(options, now())
  const total = rows.length
  const tell = (phase: ProductImportProgress['phase'], processed: number, counts: ImportCounts) => {
    const percent = total ? Math.round((processed * 100) / total) : 100
    progress({ phase, processed, total, percent, ...counts })
  }
  const noted = await sheet.noted()
  const { writer, errors, processed } = await whileUploadWaits(() =>
    writeRows({
      rows,
      allRows: plan.rows,
      mapping: plan.mapping,
      sheet: { noted, isExport: sheet.isExport, unit: unitOfList(sheet.headers, mapping) },
      sheetPath: sheet.filePath,
      rules,
      batchSize: Math.min(250, Math.max(50, Math.trunc(Number(request.batchSize)) || 150)),
      context,
      tell,
      cancelled: () => stop.aborted,
    }),
  )
  const stopped = processed < total

  const { counts } = writer
  tell('finishing', processed, counts)
  audit(userId, 'products.import', {
    fileName: basename(sheet.filePath),
    rows: total,
    sourceRows: sheet.rows.length,
    manualSelection: Boolean(request.selection ?? request.selectedRows),
    selectionMode: request.selection?.mode === 'all' ? 'all' : 'rows',
    excludedRows: request.selection?.mode === 'all' ? (request.selection.excludedRows?.length ?? 0) : 0,
    ...counts,
    warnings: writer.warnings.length,
    fiscalFallback: rules.lenient,
    blankCellsPreserved: true,
    ...(stopped && { processed, cancelled: true }),
  })

  const ids = [...writer.products]
  let images = noPhotos
  if (options.lookupMissingImages !== false && ids.length && !stopped) {
    images = await fillPhotos(ids, stop, photos =>
      progress({ phase: 'photos', processed: total, total, percent: 100, ...counts, photos }),
    )
    const { checked, updated, total: candidates } = images
    if (state.databaseOpen && !tenantContextChanged(context))
      audit(userId, 'products.import_photos', { checked, updated, total: candidates })
  }
  tell('done', processed, counts)

  return {
    ok: true as const,
    cancelled: stopped,
    processed,
    images,
    variantPlan: plan.summary,
    total,
    ...counts,
    errors,
    warnings: writer.warnings.slice(0, shownWarnings),
    warningCount: writer.warnings.length,
    priceless: writer.priceless.slice(0, shownWarnings),
    pricelessCount: writer.priceless.length,
    merged: writer.merged.slice(0, shownWarnings),
    mergedCount: writer.merged.length,
    fiscalFallback: rules.lenient,
    blankCellsPreserved: true as const,
  }
}

export type ProductImportResult = Awaited<ReturnType<typeof commitProductImport>>

function rulesOf(options: ProductImportOptions, stamp: string): RowRules {
  const defaults = fiscalDefaults()
  return {
    createCategories: options.createCategories !== false,
    matchByName: options.matchByName !== false,
    keepExisting: options.duplicates === 'skip',
    lenient: options.allowFiscalFallback !== false,
    defaultNcm: normalizeImportedFiscalDigits(options.defaultNcm || defaults.ncm, 8),
    defaultOrigin: normalizeImportedOrigin(options.defaultOrigin ?? defaults.origin),
    stamp,
  }
}

/** Looks for the photos that the sheet did not bring. The products are there with or without them. */
async function fillPhotos(
  ids: number[],
  stop: AbortSignal,
  tell: (photos: PhotoEnrichmentResult) => void,
): Promise<PhotoEnrichmentResult> {
  let images = noPhotos
  try {
    const told = (found: PhotoEnrichmentResult) => {
      images = found
      tell(found)
    }
    return await fillImportedProductPhotos(ids, told, stop)
  } catch (error) {
    const warning = `Produtos importados. Não foi possível completar as fotos: ${messageOf(error)}`
    return { ...images, warning }
  }
}

function selectedRows({ selection, selectedRows }: ProductImportRequest, rows: PlannedRow[]): PlannedRow[] {
  const numbers = (list: unknown) => new Set((Array.isArray(list) ? list : []).map(Number).filter(Number.isInteger))
  let chosen = rows
  if (selection?.mode === 'all') {
    const excluded = numbers(selection.excludedRows)
    chosen = rows.filter(({ spreadsheetRow }) => !excluded.has(spreadsheetRow))
  } else if (selection ?? selectedRows) {
    const wanted = numbers(selection ? selection.rows : selectedRows)
    if (!wanted.size) throw new Error('Marque pelo menos um produto na conferência antes de importar.')
    chosen = rows.filter(({ spreadsheetRow }) => wanted.has(spreadsheetRow))
  }
  if (!chosen.length)
    throw new Error('Nenhuma linha marcada foi encontrada nesta planilha. Reabra a importação e confira a seleção.')
  return chosen
}
