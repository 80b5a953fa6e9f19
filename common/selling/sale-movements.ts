import { cleanCatalogKey } from '../catalog/identity'
import { type Fields, idOf, isSet, listOf, numberOf, textOf } from '../fields'
import { storedRecord } from '../json'

/*
 * What a sale took from the stock, told to the company's other computers: one movement for each product, size or part of
 * a combo, each with a key by which it counts once however often it arrives.
 *
 * A line of a product that the shared catalog will never hold has no catalog key here. It moves no stock elsewhere.
 */

export type SaleStockMovement = {
  movementKey: string
  itemKey: string
  catalogKey: string
  variantKey: string
  /** In the product's stock unit, or in what its packages hold. */
  measure: 'stock' | 'available_base'
  delta: number
  baseUnit?: string
  kind: 'sale_item' | 'fraction_variant' | 'recipe_component' | 'recipe_manual_combo'
}

const least = 0.0000005

const pick = (row: Fields, ...names: string[]): unknown =>
  names.map(name => row[name]).find(value => value !== undefined && value !== null)

const wordOf = (row: Fields, ...names: string[]): string => textOf(pick(row, ...names)).toLowerCase()

const saleOf = (line: Fields): string => textOf(pick(line, 'saleId', 'sale_id'))
const lineOf = (line: Fields): string => textOf(pick(line, 'id', 'saleItemId', 'sale_item_id'))
const keyOf = (line: Fields): string => cleanCatalogKey(pick(line, 'catalogKey', 'cloud_sync_key'))
const partKeyOf = (part: Fields): string => cleanCatalogKey(pick(part, 'componentCatalogKey', 'component_catalog_key'))
const lineOfPart = (part: Fields): string => textOf(pick(part, 'saleItemId', 'sale_item_id'))

/** Receives money for an earlier sale; its goods left with that one. */
export const isFinancialReceipt = (sale: Fields): boolean =>
  [wordOf(sale, 'saleType', 'sale_type'), wordOf(sale, 'saleOrigin', 'sale_origin')].some(type =>
    ['credit_receipt', 'debt_payment'].includes(type),
  ) || wordOf(sale, 'saleChannel', 'sale_channel', 'channel') === 'receivable'

const isService = (line: Fields): boolean =>
  [
    wordOf(line, 'productType', 'product_type_snapshot', 'product_type'),
    wordOf(line, 'fiscalItemType', 'fiscal_item_type_snapshot', 'fiscal_item_type'),
  ].some(type => ['service', 'servico', 'serviço'].includes(type))

/** Whether a line takes goods from the shelf. */
export const isGoodsLine = (line: Fields): boolean => !isService(line) && !isFinancialReceipt(line)

/**
 * By which the company knows a sold line. The sale's own mark makes it the only one: a disk that is put back as it was last
 * week gives the numbers of lines out again. Lines from before that was so keep the name of their register in its place.
 */
export const itemKeyOf = (line: Fields, deviceKey: string): string =>
  textOf(line.itemKey) || `sale-item:${textOf(line.keyedBySale) || deviceKey}:${lineOf(line)}`

/** How a size is named to other computers: by the first mark that it has. */
export function variantKey(line: Fields): string {
  for (const [mark, ...names] of [
    ['barcode', 'variantBarcode', 'variant_barcode'],
    ['sku', 'variantSku', 'variant_sku'],
    ['name', 'variantName', 'variant_name'],
  ] as const) {
    const value = wordOf(line, ...names)
    if (value) return `${mark}:${value}`
  }
  const key = cleanCatalogKey(
    pick(line, 'variantCloudSyncKey', 'variant_cloud_sync_key', 'variantCatalogKey', 'variant_catalog_key'),
  )
  return key && `id:${key}`
}

function partsByLine(parts: readonly Fields[]): Map<string, Fields[]> {
  const byLine = new Map<string, Fields[]>()
  for (const part of parts) {
    const line = lineOfPart(part)
    if (line) byLine.set(line, [...(byLine.get(line) ?? []), part])
  }
  return byLine
}

/** Sales that cannot be sent yet. `refused`: the cloud turned a product of theirs down, so nobody knows how long. */
type WaitingSales = { coming: ReadonlySet<string>; refused: ReadonlySet<string> }

/**
 * Sales with goods on their way into the shared catalog, a combo's parts among them: only the catalog's next exchange
 * gives their movements a place. `refused` marks the goods that the cloud turned down.
 */
export function salesWaitingForCatalog(lines: readonly Fields[], parts: readonly Fields[] = []): WaitingSales {
  const coming = new Set<string>()
  const refused = new Set<string>()
  const byLine = partsByLine(parts)
  for (const line of lines) {
    const sale = saleOf(line)
    if (!sale || !isGoodsLine(line)) continue
    const goods = [
      { key: keyOf(line), revision: pick(line, 'cloudRevision', 'cloud_revision'), isRefused: line.refused === true },
      ...(byLine.get(lineOf(line)) ?? []).map(part => ({
        key: partKeyOf(part),
        revision: pick(part, 'componentCloudRevision', 'component_cloud_revision'),
        isRefused: part.refused === true,
      })),
    ]
    for (const { key, revision, isRefused } of goods)
      if (key && numberOf(revision) <= 0) (isRefused ? refused : coming).add(sale)
  }
  return { coming, refused }
}

const takenBack = new Set('cancelled canceled voided refunded estornada estornado cancelada cancelado'.split(' '))
export const isTakenBackStatus = (status: unknown): boolean => takenBack.has(textOf(status).toLowerCase())

type Waiting = { id: number; status?: string | null }

/** Whether later sales wait with this one. A refused product's wait alone, and a cancelled one holds up nobody. */
export const holdsUpOthers = ({ id, status }: Waiting, { coming, refused }: WaitingSales): boolean =>
  coming.has(String(id)) && !refused.has(String(id)) && !isTakenBackStatus(status)

/** The sales that may go now, of those in the order in which they were made: none overtakes an older one that waits. */
export function salesReadyInOrder<Sale extends Waiting>(sales: readonly Sale[], waiting: WaitingSales): Sale[] {
  const first = sales.findIndex(sale => holdsUpOthers(sale, waiting))
  return (first < 0 ? sales : sales.slice(0, first)).filter(
    ({ id, status }) => isTakenBackStatus(status) || !waiting.refused.has(String(id)),
  )
}

/**
 * The movements of each sale, by its id. One that cannot be told makes the whole list empty: the cloud then works the
 * sale out from its lines, which it does for whole sales only.
 */
export function buildSaleStockMovementsBySale(
  lines: readonly Fields[],
  parts: readonly Fields[],
  { deviceKey = 'device' }: { deviceKey?: string } = {},
): Record<string, SaleStockMovement[]> {
  const byLine = partsByLine(parts)
  const bySale: Record<string, SaleStockMovement[]> = {}
  const incomplete = new Set<string>()
  for (const line of lines) {
    const sale = saleOf(line)
    if (!sale || !lineOf(line) || !isGoodsLine(line)) continue
    bySale[sale] ??= []
    const movements = movementsOf(line, byLine.get(lineOf(line)) ?? [], itemKeyOf(line, deviceKey))
    if (movements) bySale[sale].push(...movements)
    else incomplete.add(sale)
  }
  for (const sale of incomplete) bySale[sale] = []
  return bySale
}

/** Null where they cannot all be told. */
function movementsOf(line: Fields, parts: readonly Fields[], itemKey: string): SaleStockMovement[] | null {
  const taken = summaryOf(line)
  const catalogKey = keyOf(line)
  const quantity = Math.abs(numberOf(line.quantity))
  if (parts.length) return movementsOfParts({ line, parts, taken, itemKey, quantity })
  if (textOf(taken.type).toLowerCase() === 'recipe' || Array.isArray(taken.components)) return null
  if (!catalogKey) return []

  const inStock = numberOf(pick(line, 'stockQuantity', 'stock_quantity'))
  const delta = Math.abs(inStock) || quantity
  if (delta < least) return null
  const ofParent =
    taken.type === 'fraction_variant' || taken.sharedParentStock === true || isSet(taken.shared_parent_stock)
  return [
    {
      movementKey: `${itemKey}:stock`,
      itemKey,
      catalogKey,
      variantKey: ofParent ? '' : variantKey(line),
      measure: 'stock',
      delta: -delta,
      kind: ofParent ? 'fraction_variant' : 'sale_item',
    },
  ]
}

type Combo = { line: Fields; parts: readonly Fields[]; taken: Fields; itemKey: string; quantity: number }

function movementsOfParts({ line, parts, taken, itemKey, quantity }: Combo): SaleStockMovement[] | null {
  // A kit takes whole units of its parts.
  const inStockUnits = taken.stockUnitMovements === true || taken.type === 'autoparts_kit'
  const movements: SaleStockMovement[] = []
  for (const part of parts) {
    const catalogKey = partKeyOf(part)
    if (!catalogKey) continue
    const capacity = numberOf(pick(part, 'packageQuantityBase', 'package_quantity_base'))
    const base = Math.abs(numberOf(pick(part, 'quantityBase', 'quantity_base')))
    const delta = inStockUnits ? base / capacity : base
    if (!Number.isFinite(delta) || capacity < 0 || delta < least) return null
    movements.push({
      movementKey: `${itemKey}:recipe:${idOf(part.id) || catalogKey}`,
      itemKey,
      catalogKey,
      variantKey: '',
      measure: inStockUnits ? 'stock' : 'available_base',
      delta: -delta,
      baseUnit: (textOf(pick(part, 'baseUnit', 'base_unit')) || 'UN').toUpperCase(),
      kind: 'recipe_component',
    })
  }
  const ownStock =
    textOf(pick(taken, 'stockMode', 'stock_mode')).toLowerCase() === 'manual' || isSet(taken.comboStockAdjusted)
  const comboKey = keyOf(line)
  if (!ownStock || !comboKey) return movements
  if (quantity < least) return null
  movements.push({
    movementKey: `${itemKey}:combo-manual`,
    itemKey,
    catalogKey: comboKey,
    variantKey: '',
    measure: 'stock',
    delta: -quantity,
    kind: 'recipe_manual_combo',
  })
  return movements
}

/** How the line took its goods, as it was noted then. A list of batches says nothing here. */
function summaryOf(line: Fields): Fields {
  const stored = pick(line, 'lotSummary', 'lot_summary')
  return typeof stored === 'string' ? storedRecord(stored) : (listOf([stored])[0] ?? {})
}
