import { type Fields, idOf, textOf } from '../../../common/fields'
import { roundCurrency, soundAmount, toCents } from '../../../common/money'
import { lineTotal } from '../../../common/pricing/totals'
import { isInKitchen } from '../../../common/selling/kitchen'
import { restaurantTableItems, restaurantTables } from '../../database/schema/service'
import { statement } from '../../database/statements'
import { insertRow, updateRow } from '../../database/write-row'
import { formatBusinessDateTime, now } from '../../frame/clock'
import { state } from '../../frame/state'
import { priceLines } from '../../sale/pricing/price-lines'
import { validateSaleStockPolicy } from '../../sale/stock/stock-policy'
import { tabLines } from '../account'
import { tablesAway } from '../away'
import { readTable } from '../board/list'
import { tablesChanged } from '../changed'
import { saveTableVariant521 } from '../item-variant'
import { noteTakenOff } from '../money/unpaid'
import { openBalance, openItems, serviceFor } from '../open-bill'
import { noteBeside } from '../rows'
import type { RestaurantTable, SavedTab, TabKnown, TableItem } from '../types'
import { kitchenColumns, kitchenSlots, lackingDishes } from './kitchen-book'
import { claimedPrice, type ReadLine, readLines, type TableSaveLine } from './lines'
import { sendMissingToKitchen } from './missing'
import { reconcileTableItemReferences } from './references'
import { assertNotCharged, assertOwnLines, assertPaidStays, assertStillOpen } from './refusals'

export type TabToSave = TabKnown & {
  tableId: number
  tableName?: string
  customerName?: string
  operatorName?: string
  /** The whole tab, in the order of the cart. */
  items: readonly Fields[]
  /** False where the till is only about to charge: what the kitchen lacks goes with a later save. */
  printNewItems?: boolean
  /** Somebody took the last line off. */
  allowEmpty?: boolean
}

/** Makes a table's open bill what the till shows, and brings the kitchen what is new. Nothing here waits. */
export function saveTab(asked: TabToSave): SavedTab {
  const table = tableOf(asked)
  const { id: tableId, content_revision: previousRevision } = table
  const revision = revisionOf(asked.expectedRevision)
  const merges = revision !== null && revision !== previousRevision
  const known = revision !== null && Array.isArray(asked.knownTableItemIds) ? idsOf(asked.knownTableItemIds) : null
  const items = Array.isArray(asked.items) ? asked.items : []
  assertStillOpen(table, known, merges)
  assertOwnLines(tableId, items, known)

  const stamp = now()
  const stored = openItems(tableId)
  const read = readLines(items, stamp, stored)
  const lines = read.map(({ line }) => line)
  if (!lines.length && !(asked.allowEmpty === true && known && !items.length))
    throw new Error('Adicione itens antes de enviar para preparação ou reabra a mesa para salvar a remoção dos itens.')
  reconcileTableItemReferences(lines, stored, { matchByIdentity: !known })
  if (merges) assertNotCharged(tableId, lines)
  const rows = new Map(stored.map(row => [row.id, row]))
  price(read, rows)
  const named = new Set(lines.map(({ tableItemId }) => tableItemId))
  const kept = known ? stored.filter(({ id }) => !known.has(id) && !named.has(id)) : []
  const replaced = stored.filter(row => !kept.includes(row))
  assertInStock(tableId, read, replaced)
  assertPaidStays(tableId, lines, stored, kept)

  const operator = textOf(asked.operatorName) || 'Operador'
  const lineKeyMap = state.db.transaction(() => {
    const written = write(lines, { tableId, rows, operator, stamp })
    const stays = new Set([...written.ids, ...kept.map(({ id }) => id)])
    const remove = statement(state.db, 'DELETE FROM restaurant_table_items WHERE id = ?')
    for (const { id } of stored) if (!stays.has(id)) remove.run(id)
    noteTakenOff(table, replaced, lines)
    touchTable(table, asked, operator, stamp)
    return Object.fromEntries(written.keys)
  })()

  const open = openItems(tableId)
  const lacking = lackingDishes(open)
  const prints = asked.printNewItems !== false && lacking > 0
  if (prints) sendMissingToKitchen(tableId, { ...asked, operatorName: operator }, open)
  tablesChanged('delivery-table-preparation', `dos lançamentos da ${textOf(asked.tableName) || table.name || 'mesa'}`)
  return {
    ok: true,
    table: readTable({ id: tableId })!,
    items: tabLines(tableId),
    lineKeyMap,
    printed: prints
      ? { ok: true, queued: true, skipped: false, reason: 'Impressão enviada para a fila da cozinha.' }
      : { ok: true, skipped: true, reason: 'Nenhum item novo para reimprimir.' },
    newItemsPrinted: 0,
    newItemsQueued: lacking,
    mergedConcurrentChanges: merges,
    previousRevision,
    contentRevision: previousRevision + 1,
    kitchenSent: open.every(isInKitchen),
  }
}

function tableOf(asked: TabToSave): RestaurantTable {
  if (!idOf(asked?.tableId)) throw new Error('Mesa inválida.')
  const table = readTable({ id: asked.tableId })
  if (!table) throw new Error('Mesa não encontrada.')
  return table
}

/** The revision that the till last saw; null where it names none. */
function revisionOf(value: unknown): number | null {
  const revision = textOf(value) === '' ? Number.NaN : Number(value)
  return Number.isSafeInteger(revision) && revision >= 0 ? revision : null
}

const idsOf = (ids: readonly unknown[]) => new Set(ids.map(Number).filter(id => Number.isSafeInteger(id) && id > 0))

/**
 * What was ordered keeps its price. What is new, became something else or shall cost something else is priced like a sale:
 * whoever serves is not free to name a price.
 */
function price(read: readonly ReadLine[], rows: ReadonlyMap<number, TableItem>): void {
  const open = read.filter(entry => {
    const { line, given } = entry
    if (line.returnableCharge) return false
    const row = rows.get(line.tableItemId ?? 0)
    if (!row || !isSameGoods(line, row)) return true
    const claim = claimedPrice(given)
    if (claim !== undefined && claim !== null && toCents(line.price) !== toCents(row.unit_price)) return true
    line.price = row.unit_price
    line.fractionPresetId ||= textOf(row.fraction_preset_id)
    return false
  })
  const hints = open.map(({ line, given, variant }) => ({
    ...given,
    ...{ name: line.name, quantity: line.quantity, price: claimedPrice(given) },
    ...{ variant_id: line.variant_id, variant_cloud_sync_key: line.variant_cloud_sync_key },
    ...{ selected_variant: variant, fraction_preset_id: line.fractionPresetId, fraction_mode: line.fractionMode },
  }))
  for (const [index, { id, price }] of priceLines({ onCredit: false, hints }).entries()) {
    const { line } = open[index]!
    line.productId ??= id
    line.price = price
  }
}

function isSameGoods(line: TableSaveLine, row: TableItem): boolean {
  const portion = line.fractionPresetId || textOf(row.fraction_preset_id)
  return (
    line.productId === row.product_id &&
    line.variant_id === row.variant_id &&
    line.fractionMode === textOf(row.fraction_mode) &&
    portion === textOf(row.fraction_preset_id)
  )
}

/** For the kitchen. Rows of older versions may not name their only size. */
const isSameDish = ({ productId, variant_id }: TableSaveLine, row: TableItem): boolean =>
  productId === row.product_id && (row.variant_id === null || row.variant_id === variant_id)

/** What was served is on the table whatever the stock says by now: only what is more than before can be refused. */
function assertInStock(tableId: number, read: readonly ReadLine[], before: readonly TableItem[]): void {
  validateSaleStockPolicy(
    read.map(({ line, product }) => ({
      ...{ id: line.productId, name: line.name, quantity: line.quantity, variant_id: line.variant_id },
      ...{ fraction_mode: line.fractionMode, fraction_preset_id: line.fractionPresetId },
      ...{ returnable_charge: line.returnableCharge, product_type: product?.product_type },
    })),
    { before: before.map(row => ({ ...row, id: row.product_id })), documents: [`${tablesAway.kind}:${tableId}`] },
  )
}

/** The rows of this save, and by which row each line of the till is known from now on. */
type Written = { ids: Set<number>; keys: Map<string, number> }
type Tab = { tableId: number; rows: ReadonlyMap<number, TableItem>; operator: string; stamp: string }

function write(lines: readonly TableSaveLine[], { tableId, rows, operator, stamp }: Tab): Written {
  const { db } = state
  const printers = kitchenSlots()
  const ids = new Set<number>()
  const keys: Written['keys'] = new Map()
  for (const line of lines) {
    // A row is continued once: a second line that names it is a dish of its own.
    const row = ids.has(line.tableItemId ?? 0) ? undefined : rows.get(line.tableItemId ?? 0)
    const source = keys.get(line.returnableSourceLineKey) ?? line.returnableSourceTableItemId
    const columns = {
      product_id: line.productId,
      item_name: line.name,
      product_cloud_sync_key: line.productCloudSyncKey,
      product_barcode: line.productBarcode,
      product_sku: line.productSku,
      quantity: line.quantity,
      unit: line.unit,
      fraction_mode: line.fractionMode,
      fraction_preset_id: line.fractionPresetId,
      unit_price: line.price,
      total: soundAmount(roundCurrency(lineTotal(line.price, line.quantity))),
      notes: line.notes,
      created_at: line.addedAt,
      updated_at: stamp,
      waiter_name: operator,
      returnable_charge: line.returnableCharge,
      returnable_source_product_id: line.returnableSourceProductId,
      returnable_source_table_item_id: source,
      ...kitchenColumns(
        line.quantity,
        row && isSameDish(line, row) ? row : null,
        line.returnableCharge ? [] : printers,
      ),
    }
    let id = row?.id ?? 0
    if (row) updateRow(db, restaurantTableItems, id, columns)
    else id = insertRow(db, restaurantTableItems, { ...columns, table_id: tableId, sent_to_kitchen_at: stamp })
    saveTableVariant521(id, line)
    ids.add(id)
    if (line.lineKey) keys.set(line.lineKey, id)
  }
  return { ids, keys }
}

function touchTable(table: RestaurantTable, { customerName }: TabToSave, operator: string, stamp: string): void {
  const { consumed, paid } = openBalance(table.id)
  updateRow(state.db, restaurantTables, table.id, {
    status: 'occupied',
    customer_name: textOf(customerName) || table.customer_name,
    total: Math.max(0, soundAmount(roundCurrency(consumed - paid))),
    service_charge_amount: serviceFor(table, consumed),
    opened_at: textOf(table.opened_at) || stamp,
    notes: noteBeside(table, `Último envio por ${operator} em ${formatBusinessDateTime(stamp)}`),
    updated_at: stamp,
    waiter_name: operator,
    content_revision: table.content_revision + 1,
  })
}
