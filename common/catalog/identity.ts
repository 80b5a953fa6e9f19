import { type Fields, idOf, isSet, textOf } from '../fields'
import { normalizedImportHeader, normalizeSha256 } from '../text'

/*
 * A product or variant that comes from another computer, from a cart or from a restaurant table carries several marks:
 * the shared catalog key, a barcode, a SKU, a name, an id. It is matched to exactly one record here or to none, never to
 * the most similar one.
 */

export const cleanCatalogKey = normalizeSha256

/** A text as names and codes are compared: "Café-Moído  Extra!" is "cafe moido extra". */
export const sharedCatalogText: (value: unknown) => string = normalizedImportHeader

export const cleanText = (value: unknown): string =>
  textOf(value)
    .normalize('NFD')
    .replace(/[\u0300-\u036f]/g, '')
    .trim()
    .toLowerCase()

export type Identity<Row> = { row: Row | null; ambiguous: boolean; matchedBy: string }

type Marks = { key: string; barcode: string; sku: string; name: string }
type Stage<Row> = { name: string; rows: readonly Row[]; asked: boolean; fits(row: Row): boolean }

/** The first stage that finds anything decides: one record is the match, several are none. */
function firstDecisive<Row extends Fields>(stages: Stage<Row>[]): Identity<Row> {
  for (const { name, rows, asked, fits } of stages) {
    if (!asked) continue
    const found = unique(rows).filter(fits)
    if (found.length)
      return { row: found.length === 1 ? found[0]! : null, ambiguous: found.length > 1, matchedBy: name }
  }
  return { row: null, ambiguous: false, matchedBy: '' }
}

function unique<Row extends Fields>(rows: readonly Row[]): Row[] {
  const seen = new Set<unknown>()
  return rows.filter(row => {
    const mark = row && (idOf(row.id) || JSON.stringify(row))
    return mark && !seen.has(mark) && seen.add(mark)
  })
}

const keyOf = (row: Fields) => cleanCatalogKey(row.cloud_sync_key || row.catalogKey || row.catalog_key)

/** A local id may be somebody else's: it counts only where no other mark contradicts it. */
const compatible = (marks: Marks) => (row: Fields) => {
  const differ = (one: string, other: string) => one !== '' && other !== '' && one !== other
  return !(
    differ(marks.key, keyOf(row)) ||
    differ(marks.barcode, textOf(row.barcode)) ||
    differ(marks.sku, cleanText(row.sku)) ||
    differ(marks.name, cleanText(row.name))
  )
}

export type ProductCandidates<Row> = {
  byCatalogKey: Row[]
  byBarcode: Row[]
  bySku: Row[]
  byName: Row[]
  byLocalId: Row[]
}

export const productMarks = (hints: Fields): Marks => ({
  key: cleanCatalogKey(hints.catalogKey || hints.catalog_key || hints.cloud_sync_key),
  barcode: textOf(hints.barcode),
  sku: cleanText(hints.sku),
  name: cleanText(hints.name || hints.productName || hints.product_name),
})

export function resolveProductIdentity<Row extends Fields>(
  candidates: ProductCandidates<Row>,
  hints: Fields,
  /** The id in the hints is one of this computer. */
  { allowUnverifiedLocalId = true } = {},
): Identity<Row> {
  const marks = productMarks(hints)
  const [category, unit] = [cleanText(hints.category), cleanText(hints.unit)]
  return firstDecisive<Row>([
    { name: 'catalogKey', rows: candidates.byCatalogKey, asked: !!marks.key, fits: row => keyOf(row) === marks.key },
    {
      name: 'barcode',
      rows: candidates.byBarcode,
      asked: !!marks.barcode,
      fits: row => textOf(row.barcode) === marks.barcode,
    },
    { name: 'sku', rows: candidates.bySku, asked: !!marks.sku, fits: row => cleanText(row.sku) === marks.sku },
    {
      name: 'name',
      rows: candidates.byName,
      asked: !!marks.name,
      fits: row =>
        cleanText(row.name) === marks.name &&
        (!category || cleanText(row.category) === category) &&
        (!unit || cleanText(row.unit || 'UN') === unit),
    },
    { name: 'localId', rows: candidates.byLocalId, asked: allowUnverifiedLocalId, fits: compatible(marks) },
  ])
}

/** The marks of a variant, by the names that a sold line or a list of variants gives them. */
type VariantMarks = { id: number; key: string; barcode: string; sku: string; name: string }

/** Only the variant's own marks: a line also carries the barcode and the name of its product. */
const lineVariant = (hints: Fields): VariantMarks => ({
  id: idOf(hints.variantId) || idOf(hints.variant_id),
  key: textOf(
    hints.variantCatalogKey || hints.variant_catalog_key || hints.variantCloudSyncKey || hints.variant_cloud_sync_key,
  ),
  barcode: textOf(hints.variantBarcode || hints.variant_barcode),
  sku: textOf(hints.variantSku || hints.variant_sku),
  name: textOf(hints.variantName || hints.variant_name),
})

/** Whether a line names a variant at all. An id of 0 stands for the product itself. */
const hasRequestedVariant = (hints: Fields): boolean => Object.values(lineVariant(hints)).some(Boolean)

/** The variant that an entry of a list means; there its marks may have their plain names. */
export function resolveVariantIdentity<Row extends Fields>(
  variants: readonly Row[],
  hints: Fields,
  { activeOnly = true, allowUnverifiedLocalId = true } = {},
): Identity<Row> {
  const own = lineVariant(hints)
  return variantOf(
    activeOnly ? variants.filter(isActive) : variants,
    {
      id: own.id || idOf(hints.id),
      key: own.key || textOf(hints.cloud_sync_key),
      barcode: own.barcode || textOf(hints.barcode),
      sku: own.sku || textOf(hints.sku),
      name: own.name || textOf(hints.name),
    },
    allowUnverifiedLocalId,
  )
}

const isActive = (row: Fields) => isSet(row.active ?? 1)

const marksOf = ({ key, barcode, sku, name }: VariantMarks): Marks => ({
  key: cleanCatalogKey(key),
  barcode,
  sku: cleanText(sku),
  name: cleanText(name),
})

function variantOf<Row extends Fields>(rows: readonly Row[], named: VariantMarks, byId: boolean): Identity<Row> {
  const marks = marksOf(named)
  return firstDecisive<Row>([
    { name: 'catalogKey', rows, asked: !!marks.key, fits: row => keyOf(row) === marks.key },
    { name: 'barcode', rows, asked: !!marks.barcode, fits: row => textOf(row.barcode) === marks.barcode },
    { name: 'sku', rows, asked: !!marks.sku, fits: row => cleanText(row.sku) === marks.sku },
    { name: 'name', rows, asked: !!marks.name, fits: row => cleanText(row.name) === marks.name },
    {
      name: 'localId',
      rows,
      asked: byId && named.id > 0,
      fits: row => idOf(row.id) === named.id && compatible(marks)(row),
    },
  ])
}

export type VariantDecision<Row> = Identity<Row> & { simple: boolean; requiresSelection: boolean }

/** Which of a product's variants is sold. `allowBase`: the product itself may be sold beside its variants. */
export function resolveCheckoutVariantIdentity<Row extends Fields>(
  variants: readonly Row[],
  hints: Fields,
  { allowBase = false, preferLocalId = true } = {},
): VariantDecision<Row> {
  const rows = variants.filter(isActive)
  const decided = (matchedBy: string, row: Row | null = null) => ({
    row,
    ambiguous: false,
    matchedBy,
    simple: false,
    requiresSelection: false,
  })
  if (!rows.length) return { ...decided('simpleProduct'), simple: true }
  if (!hasRequestedVariant(hints)) {
    if (allowBase) return decided('baseProduct')
    if (rows.length === 1) return decided('onlyActiveVariant', rows[0])
    return { ...decided('chooseVariant'), ambiguous: true, requiresSelection: true }
  }

  const named = lineVariant(hints)
  const fits = compatible(marksOf(named))
  const local = preferLocalId && named.id > 0 && rows.find(row => idOf(row.id) === named.id && fits(row))
  if (local) return decided('verifiedLocalId', local)
  return { ...variantOf(rows, named, false), simple: false, requiresSelection: false }
}
