import { basename } from 'node:path'
import { setImmediate as nextTurn } from 'node:timers/promises'
import { audit } from '../../../frame/audit'
import { now } from '../../../frame/clock'
import { failureCode, messageOf } from '../../../frame/failure'
import { state } from '../../../frame/state'
import { assertTenantRequestContext, tenantContextChanged, tenantRequestContext } from '../../../frame/tenant-context'
import { retirePendingStockMovements } from '../../../stock/absolute-stock'
import { afterCatalogChange } from '../../after-change'
import { codeIdentity } from '../../codes/identity'
import { fillImportedProductPhotos, type PhotoEnrichmentResult } from '../../lookup/import-photos'
import { fiscalDefaults, type ProductSource, readProductSheet } from '../inspect'
import { type ImportMapping, importCell, importMappingIndex } from '../mapping'
import { type PlannedRow, prepareProductImport } from '../plan/plan'
import { inTurns } from '../reading/turns'
import { normalizeImportedFiscalDigits, normalizeImportedOrigin } from '../values'
import { importedImagePath } from './photos'
import { ProductIndex } from './product-index'
import { type ImportCounts, type RowRules, RowWriter } from './row-writer'
import { SheetLine } from './sheet-row'
import { rollUp } from './variant'
import { WriteAheadLog } from './write-ahead-log'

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
/** A sale that comes in meanwhile waits for this long at most, and for the row that is being written. */
const turnMs = 12
/** Every part of the program that hears of changed products looks at each of them. */
const toldAtOnce = 2000

/**
 * Writes the chosen rows of a sheet into the catalog. Every row stands or falls for itself, and the shop goes on working
 * between two turns. `cancelled` is asked there: what is written until then stays.
 */
export async function commitProductImport(
  request: ProductImportRequest,
  progress: (progress: ProductImportProgress) => void = () => {},
  cancelled: () => boolean = () => false,
) {
  const { db } = state
  const context = tenantRequestContext()
  const isCurrent = () => state.databaseOpen && state.db === db && !tenantContextChanged(context)
  const userId = state.currentOperator?.id ?? null
  const options = request.options ?? {}

  const sheet = await readProductSheet(request)
  const mapping = request.mapping ?? sheet.mapping
  const plan = await inTurns(prepareProductImport(sheet.rows, mapping, options))
  const rows = selectedRows(request, plan.rows)
  if (!(['name', 'sku', 'barcode'] as const).some(field => importMappingIndex(mapping, field) >= 0))
    throw new Error('Mapeie Nome, Código interno ou Código de barras para identificar os produtos.')
  assertTenantRequestContext(context)

  const stamp = now()
  const rules = rulesOf(options, stamp)
  const index = await inTurns(ProductIndex.of(db))
  const codes = await inTurns(codesOf(rows, plan.mapping))
  assertTenantRequestContext(context)
  const photos = new Map<string, string>()
  const writer = new RowWriter(db, index, rules, photos, codes)
  const errors: string[] = []
  const total = rows.length
  let processed = 0
  const tell = (phase: ProductImportProgress['phase']) => {
    const percent = total ? Math.round((processed * 100) / total) : 100
    progress({ phase, processed, total, percent, ...writer.counts })
  }

  const writeRow = db.transaction((line: SheetLine) => writer.write(line))
  const tryRow = (line: SheetLine) => {
    const before = { ...writer.counts }
    const warnings = writer.warnings.length
    try {
      writeRow(line)
    } catch (error) {
      // A full disk or a damaged file is no matter of this row.
      if (/^SQLITE_(?!CONSTRAINT)/.test(failureCode(error))) throw error
      writer.undo(before, warnings)
      errors.push(`Linha ${line.line}: ${messageOf(error)}`)
    }
  }
  /** Writes lines from `next` on, as many as one turn allows. */
  const writeSome = db.transaction((lines: SheetLine[], next: number) => {
    const end = performance.now() + turnMs
    let at = next
    do tryRow(lines[at++]!)
    while (at < lines.length && performance.now() < end)
    for (const [id, stockChanged] of writer.variantsChanged) rollUp(id, stockChanged, stamp)
    if (writer.stockCounted.size) retirePendingStockMovements([...writer.stockCounted], stamp)
    writer.variantsChanged.clear()
    writer.stockCounted.clear()
    return at
  })

  const tellOthers = async () => {
    const changed = [...writer.changed]
    for (let at = 0; at < changed.length && isCurrent(); at += toldAtOnce) {
      const ids = changed.slice(at, at + toldAtOnce)
      afterCatalogChange({ ids, reason: 'da importação de produtos', source: 'products-import', images: true })
      await nextTurn()
    }
  }
  tell('preparing')
  const batchSize = Math.min(250, Math.max(50, Math.trunc(Number(request.batchSize)) || 150))
  const log = total > batchSize ? new WriteAheadLog(db) : null
  try {
    for (let start = 0; processed < total && !cancelled(); start += batchSize) {
      const lines = rows.slice(start, start + batchSize).map(row => new SheetLine(row, plan.mapping))
      await readPhotos(lines, sheet.filePath, photos)
      assertTenantRequestContext(context)
      for (let next = 0; next < lines.length && !cancelled(); ) {
        next = writeSome.immediate(lines, next)
        processed = start + next
        tell('importing')
        await nextTurn()
        assertTenantRequestContext(context)
      }
      await log?.move()
      assertTenantRequestContext(context)
    }
  } finally {
    // Whatever ended the import, the rows before it are in the catalog.
    await tellOthers()
    await log?.end()
  }
  assertTenantRequestContext(context)
  const stopped = processed < total

  tell('finishing')
  const { counts } = writer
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
    images = await fillPhotos(ids, photos => {
      progress({ phase: 'photos', processed: total, total, percent: 100, ...counts, photos })
      if (cancelled()) throw new Error('a busca foi interrompida.')
    })
    const { checked, updated, total: candidates } = images
    if (isCurrent()) audit(userId, 'products.import_photos', { checked, updated, total: candidates })
  }
  tell('done')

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
  tell: (photos: PhotoEnrichmentResult) => void,
): Promise<PhotoEnrichmentResult> {
  let images = noPhotos
  try {
    return await fillImportedProductPhotos(ids, found => {
      images = found
      tell(found)
    })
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

/** The sheet's codes that could be a product's number. */
function* codesOf(rows: readonly PlannedRow[], mapping: ImportMapping): Generator<void, Set<string>> {
  const codes = new Set<string>()
  for (const { sourceRow } of rows) {
    for (const field of ['sku', 'barcode', 'variant_sku', 'variant_barcode'] as const) {
      const code = codeIdentity(importCell(sourceRow, mapping, field))
      if (/^\d{1,9}$/.test(code)) codes.add(code)
    }
    yield
  }
  return codes
}

/** Copies the pictures that these rows name into the company's folder, each once. */
async function readPhotos(lines: readonly SheetLine[], sheetPath: string, photos: Map<string, string>): Promise<void> {
  for (const line of lines)
    for (const field of ['image_path', 'variant_image_path'] as const) {
      const text = line.text(field)
      if (text && !photos.has(text)) photos.set(text, await importedImagePath(text, sheetPath))
    }
}
