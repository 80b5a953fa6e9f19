import { setImmediate as nextTurn } from 'node:timers/promises'
import { validBarcode } from '../../../../common/catalog/gtin'
import type { Db } from '../../../database/connection'
import { WriteAheadLog } from '../../../database/write-ahead-log'
import { failureCode, messageOf } from '../../../frame/failure'
import { state } from '../../../frame/state'
import {
  assertTenantRequestContext,
  type TenantRequestContext,
  tenantContextChanged,
} from '../../../frame/tenant-context'
import { inTurns } from '../../../frame/turns'
import { besideBills } from '../../../stock/away/bill-changes'
import { afterCatalogChange } from '../../after-change'
import { codeIdentity } from '../../codes/identity'
import { type ImportMapping, importCell } from '../mapping'
import type { PlannedRow } from '../plan/planned-sheet'
import { importedImagePath } from './photos'
import { likeness, ProductIndex, withoutBlanks } from './product-index'
import { renamedProducts } from './renamed'
import { type ImportCounts, type RowRules, RowWriter } from './row-writer'
import { SheetLine, type SheetTraits, writesCommas } from './sheet-row'

/** A sale that comes in meanwhile waits for this long, and nearly as long again until the rows are committed. */
const turnMs = 6
/** Every part of the program that hears of changed products looks at each of them. */
const toldAtOnce = 2000

type Work = {
  rows: readonly PlannedRow[]
  /** The whole sheet's, whichever of them were chosen. */
  allRows: readonly PlannedRow[]
  mapping: ImportMapping
  sheet: SheetTraits
  sheetPath: string
  rules: RowRules
  /** Rows whose pictures are read before the first of them is written. */
  batchSize: number
  context: TenantRequestContext
  tell(phase: 'preparing' | 'importing', processed: number, counts: ImportCounts): void
  cancelled(): boolean
}

/** Writes the rows a turn at a time. Between two turns the shop goes on working, and may end the import. */
export async function writeRows(work: Work) {
  const { rows, mapping, sheetPath, rules, batchSize, context, tell, cancelled } = work
  const { db } = state
  const index = await inTurns(ProductIndex.of(db))
  const { codes, groups } = await inTurns(namedBy(rows, mapping))
  const hasCommas = await inTurns(writesCommas(rows, mapping))
  const sheet = { ...work.sheet, hasCommas, hasOurCodes: await inTurns(hasOurCodes(work.allRows, mapping, index)) }
  assertTenantRequestContext(context)
  const lineOf = (row: PlannedRow) => new SheetLine(row, mapping, sheet)
  const mayBeRenamed = sheet.isExport && rules.matchByName
  const renamed = mayBeRenamed ? await inTurns(renamedProducts(rows, lineOf, index)) : undefined
  assertTenantRequestContext(context)
  const photos = new Map<string, string>()
  const writer = new RowWriter(db, index, rules, photos, codes, groups, renamed)
  const errors: string[] = []
  const writeSome = turnOf(db, writer, errors)
  let processed = 0

  tell('preparing', processed, writer.counts)
  const log = rows.length > batchSize ? new WriteAheadLog(db) : null
  try {
    for (let start = 0; processed < rows.length && !cancelled(); start += batchSize) {
      const lines = rows.slice(start, start + batchSize).map(lineOf)
      await readPhotos(lines, sheetPath, photos)
      assertTenantRequestContext(context)
      for (let next = 0; next < lines.length && !cancelled(); ) {
        const from = next
        next = besideBills(() => writeSome.immediate(lines, from))
        processed = start + next
        tell('importing', processed, writer.counts)
        await nextTurn()
        assertTenantRequestContext(context)
      }
      await log?.move()
      assertTenantRequestContext(context)
    }
  } finally {
    // Whatever ended the import, the rows before it are in the catalog.
    await tellOthers([...writer.changed], () => state.databaseOpen && state.db === db && !tenantContextChanged(context))
    await log?.end()
  }
  assertTenantRequestContext(context)
  return { writer, errors, processed }
}

/** Writes lines from `next` on, as many as one turn allows, and says where it stopped. Each stands or falls for itself. */
function turnOf(db: Db, writer: RowWriter, errors: string[]) {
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
  return db.transaction((lines: readonly SheetLine[], next: number) => {
    const end = performance.now() + turnMs
    let at = next
    do tryRow(lines[at++]!)
    while (at < lines.length && performance.now() < end)
    return at
  })
}

async function tellOthers(changed: readonly number[], isCurrent: () => boolean): Promise<void> {
  for (let at = 0; at < changed.length && isCurrent(); at += toldAtOnce) {
    const ids = changed.slice(at, at + toldAtOnce)
    afterCatalogChange({ ids, reason: 'da importação de produtos', source: 'products-import', images: true })
    await nextTurn()
  }
}

/** Whether the goods that the sheet's codes mean here are mostly called as in the sheet. */
function* hasOurCodes(rows: readonly PlannedRow[], mapping: ImportMapping, index: ProductIndex) {
  let [known, alike] = [0, 0]
  for (const { sourceRow } of rows) {
    yield
    const name = importCell(sourceRow, mapping, 'name')
    const barcode = withoutBlanks(importCell(sourceRow, mapping, 'barcode'))
    const product = index.withCode(validBarcode(barcode) ? '' : barcode, importCell(sourceRow, mapping, 'sku'))
    if (!name || !product) continue
    known++
    alike += likeness(product.name, name)
  }
  return alike > known * 0.66
}

/** The sheet's codes that could be a product's number, and its categories. */
function* namedBy(rows: readonly PlannedRow[], mapping: ImportMapping) {
  const codes = new Set<string>()
  const groups = new Set<string>()
  for (const { sourceRow } of rows) {
    for (const field of ['sku', 'barcode', 'variant_sku', 'variant_barcode'] as const) {
      const code = codeIdentity(importCell(sourceRow, mapping, field))
      if (/^\d{1,9}$/.test(code)) codes.add(code)
    }
    groups.add(importCell(sourceRow, mapping, 'category'))
    yield
  }
  return { codes, groups }
}

/** Copies the pictures that these rows name into the company's folder, each once. */
async function readPhotos(lines: readonly SheetLine[], sheetPath: string, photos: Map<string, string>): Promise<void> {
  for (const line of lines)
    for (const field of ['image_path', 'variant_image_path'] as const) {
      const text = line.text(field)
      if (text && !photos.has(text)) photos.set(text, await importedImagePath(text, sheetPath))
    }
}
