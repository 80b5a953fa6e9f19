import { storedRecord } from '../../../../common/json'
import { sha256 } from '../../../frame/sha256'
import { cleanText, foldKey, inferAttributes } from './attributes'
import type { PlannedRow, PlannedSheet } from './planned-sheet'

/** A row that may be one of a model's variants. Explicit: its own columns say so, not only its name. */
type Candidate = { row: PlannedRow; explicit: boolean; base: string; size: string; color: string }

export const variantLabel = (name: string, size: string, color: string): string =>
  name || [size, color].filter(Boolean).join(' / ')

/** Makes one product of the rows that are sizes and colours of one model. */
export function* groupModels(sheet: PlannedSheet, groupVariants: boolean): Generator<void> {
  // A sheet with codes for its variants, as the export writes it, knows itself what belongs together.
  const ownVariants = (['variant_sku', 'variant_barcode', 'variant_attributes'] as const).some(field =>
    sheet.has(field),
  )
  const models = new Map<string, Candidate[]>()
  for (const row of sheet.rows) {
    yield
    const name = sheet.text(row, 'variant_name')
    const size = sheet.text(row, 'variant_size')
    const color = sheet.text(row, 'variant_color')
    const explicit = Boolean(name || size || color)
    if (ownVariants) {
      if (explicit)
        row.preview = { name: sheet.text(row, 'name'), variant: variantLabel(name, size, color), mode: 'explicit' }
      continue
    }
    if (!groupVariants) continue
    const found = explicit ? { base: row.originalName, size, color } : inferAttributes(row.originalName)
    if (!explicit && !(found.size && found.base)) continue
    const identity = modelIdentity(sheet, row, found.base)
    const candidate = { row, explicit, ...found }
    const model = models.get(identity)
    if (model) model.push(candidate)
    else models.set(identity, [candidate])
  }
  for (const [identity, model] of models) {
    yield
    if (isModel(sheet, model)) makeProduct(sheet, identity, model)
  }
}

function modelIdentity(sheet: PlannedSheet, row: PlannedRow, base: string): string {
  const texts = (['model_reference', 'category', 'brand', 'unit'] as const).map(field => sheet.text(row, field))
  return [...[base, ...texts].map(foldKey), sheet.text(row, 'ncm')].join('\0')
}

/** What is only read out of names needs two rows that differ in it. */
function isModel(sheet: PlannedSheet, model: readonly Candidate[]): boolean {
  const kinds = model.map(({ row, size, color }) =>
    [size, color, sheet.text(row, 'variant_name')].map(foldKey).join('\0'),
  )
  return model.some(({ explicit }) => explicit) || new Set(kinds).size > 1
}

function makeProduct(sheet: PlannedSheet, identity: string, model: readonly Candidate[]): void {
  sheet.summary.groupCount++
  sheet.summary.groupedRows += model.length
  const labels = model.map(({ row, size, color }) => variantLabel(sheet.text(row, 'variant_name'), size, color))
  const keys = labels.map(foldKey)
  const counts = new Map<string, number>()
  for (const key of keys) counts.set(key, (counts.get(key) ?? 0) + 1)
  // Rows of one model may spell it differently; the product has one name.
  const { row: first, base } = model[0]!
  const reference = sheet.text(first, 'model_reference')
  const parent = {
    name: cleanText(base) + (reference ? ` [ref. ${reference}]` : ''),
    sku: `GRADE-${sha256(identity).slice(0, 16).toUpperCase()}`,
  }
  for (const [at, candidate] of model.entries()) {
    const { row } = candidate
    const code = sheet.text(row, 'sku') || sheet.text(row, 'barcode') || row.spreadsheetRow
    makeVariant(sheet, candidate, parent, counts.get(keys[at]!)! > 1 ? `${labels[at]} [cód. ${code}]` : labels[at]!)
  }
}

/** Writes a row anew: its product is the model, and what it said of itself it says of a variant. */
function makeVariant(
  sheet: PlannedSheet,
  { row, explicit, size, color }: Candidate,
  parent: { name: string; sku: string },
  label: string,
): void {
  const [sku, barcode] = [sheet.text(row, 'sku'), sheet.text(row, 'barcode')]
  const attributes = {
    ...storedRecord(sheet.text(row, 'variant_attributes')),
    source_name: row.originalName,
    reference: sheet.text(row, 'model_reference'),
    size,
    color,
  }
  sheet.write(row, 'name', parent.name)
  sheet.write(row, 'sku', parent.sku)
  sheet.write(row, 'barcode', '')
  sheet.write(row, 'variant_name', label)
  sheet.write(row, 'variant_size', size)
  sheet.write(row, 'variant_color', color)
  sheet.write(row, 'variant_sku', sku)
  sheet.write(row, 'variant_barcode', barcode)
  for (const field of ['cost', 'price', 'stock', 'min_stock', 'active'] as const) {
    const value = sheet.text(row, field)
    // What the row says of the variant itself counts before what it says of the product.
    if (value && !sheet.text(row, `variant_${field}`)) sheet.write(row, `variant_${field}`, value)
  }
  sheet.write(row, 'variant_attributes', JSON.stringify(attributes))
  if (!explicit) row.separateName = row.originalName
  row.preview = { name: parent.name, variant: label, mode: 'grouped', size, color, sku, barcode }
}
