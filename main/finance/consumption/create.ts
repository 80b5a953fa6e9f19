/*
 * Records an internal consumption: the header row, one item row per merged line, the stock
 * movements and the audit entry go into one transaction and are stored together or not at all. The
 * PIN, the person, the time and the goods are settled before it opens, so a refusal there leaves
 * no record behind. Stock is lowered by stock.ts, and its notes are kept on each item row. After
 * the commit the catalogue and the sync are told, and the stored record is read back through
 * list.ts.
 */
import { calendarDay } from '../../../common/dates'
import { idOf, textOf } from '../../../common/fields'
import type { Consumption, ConsumptionRequest } from '../../../common/finance/consumption'
import { roundCurrency } from '../../../common/money'
import { decimals } from '../../../common/pricing/rounding'
import { afterCatalogChange } from '../../catalog/after-change'
import { productById } from '../../catalog/product-rows'
import type { SyncReason } from '../../changes/reasons'
import { syncLocalDataInBackground } from '../../changes/schedule'
import { internalConsumptionItems, internalConsumptions } from '../../database/schema/stock'
import { statement } from '../../database/statements'
import { insertRow, lastId } from '../../database/write-row'
import { audit } from '../../frame/audit'
import { businessDate, businessTime, now } from '../../frame/clock'
import { state } from '../../frame/state'
import { authorizeInternalConsumptionPin } from './authority'
import { type UsedGoods, usedGoods } from './goods'
import { consumptionById } from './list'
import { type Booking, takeGoods } from './stock'

/** Books goods that leave the shop without a sale: who had them, what they cost, and the stock that went down. */
export function createInternalConsumption(request: ConsumptionRequest): Consumption {
  // Comes before any lookup of people or products. The user it returns is the one named on the
  // record, the stock movements and the audit entry.
  const approver = authorizeInternalConsumptionPin(request.adminPin, 'lançar um consumo interno')
  const subject = subjectOf(request)
  const consumption_at = consumedAt(request.consumptionAt)
  const goods = usedGoods(request.items)
  // Rounded once, after adding: three lines of 0.333 make 0.999 and so 1.00, where rounding each
  // line first would give 0.99.
  const total_cost = roundCurrency(goods.reduce((sum, { unitCost, quantity }) => sum + unitCost * quantity, 0))
  // Adds up whatever the units are, so 2 UN and 0.6 L count as 2.6.
  const total_quantity = decimals(
    goods.reduce((sum, { quantity }) => sum + quantity, 0),
    9,
  )
  const { db } = state
  // An immediate transaction takes SQLite's write lock before its first read, so no other
  // connection can change the last id or the stock between reading and writing. A throw anywhere
  // inside rolls everything back.
  const { id, productIds } = db
    .transaction(() => {
      const stamp = now()
      const reference = nextReference()
      const id = insertRow(db, internalConsumptions, {
        ...subject,
        reference,
        notes: textOf(request.notes),
        consumption_at,
        created_by_user_id: approver.id,
        created_by_name: approver.name,
        total_cost,
        total_quantity,
        created_at: stamp,
        updated_at: stamp,
      })
      const booking = { reference, userId: approver.id, stamp }
      // Lines are stored in turn, so a later line meets the stock that an earlier one left.
      const productIds = goods.flatMap(line => storeLine(id, line, booking))
      audit(approver.id, 'consumption.created', {
        consumptionId: id,
        reference,
        subjectType: subject.subject_type,
        subjectId: subject.subject_id,
        subjectName: subject.subject_name,
        totalQuantity: total_quantity,
        totalCost: total_cost,
      })
      return { id, productIds }
    })
    .immediate()
  // Runs only after the commit, so nobody hears of goods whose record was rolled back.
  afterConsumption(productIds, 'do consumo interno')
  return consumptionById(id)!
}

/** What hears of goods that were used up or put back. That is stored, whatever fails here. */
export function afterConsumption(productIds: readonly number[], reason: SyncReason): void {
  // Several lines or recipes can draw on one product; the set names it once.
  afterCatalogChange({ ids: [...new Set(productIds)], reason, source: 'internal-consumption' })
  syncLocalDataInBackground()
}

type Subject = Pick<Consumption, 'subject_type' | 'subject_id' | 'subject_name'>

/**
 * An employee must be active and not deleted, a customer need only exist, and any other type falls
 * through to a typed name of at least two characters. The name is copied into the record, so a
 * later rename leaves it as it was.
 */
function subjectOf({ subjectType, subjectId, subjectName }: ConsumptionRequest): Subject {
  const id = idOf(subjectId)
  const named = (sql: string) => statement<{ name: string }>(state.db, sql).get(id)?.name
  if (subjectType === 'employee') {
    const name = named("SELECT name FROM users WHERE id = ? AND active = 1 AND COALESCE(deleted_at, '') = ''")
    if (name === undefined) throw new Error('Funcionário não encontrado ou inativo.')
    return { subject_type: 'employee', subject_id: id, subject_name: name }
  }
  if (subjectType === 'customer') {
    const name = named('SELECT name FROM customers WHERE id = ?')
    if (name === undefined) throw new Error('Cliente não encontrado.')
    return { subject_type: 'customer', subject_id: id, subject_name: name }
  }
  const name = textOf(subjectName)
  if (name.length < 2) throw new Error('Informe quem realizou o consumo.')
  return { subject_type: 'other', subject_id: id || null, subject_name: name }
}

/** By the shop's clock, to the minute: lists and totals count it on the day that it begins with. */
function consumedAt(typed: unknown): string {
  const text = textOf(typed) || `${businessDate()}T${businessTime()}`
  // The hour and minute must lie between 00:00 and 23:59, so 24:00 is refused; the ten characters
  // before the T are left to calendarDay.
  if (!calendarDay(text) || !/^.{10}T([01]\d|2[0-3]):[0-5]\d/.test(text))
    throw new Error('Informe uma data e um horário válidos para o consumo.')
  // Seconds and whatever follows are cut, so 14:07:59 is kept as 14:07. The fixed width lets
  // list.ts compare and sort these values as text.
  return text.slice(0, 16)
}

/**
 * Call it inside the transaction: the number is the last id plus one and holds only while nobody
 * else can insert. A last id of 41 gives an ending of 000042. The date in it is today's, not that
 * of the consumption.
 */
function nextReference(): string {
  const last = lastId(state.db, internalConsumptions)
  return `CON-${businessDate().replaceAll('-', '')}-${String(last + 1).padStart(6, '0')}`
}

/** Answers whose stock went down. */
function storeLine(consumptionId: number, line: UsedGoods, booking: Booking): number[] {
  const { product, variant, quantity, unitCost } = line
  // Read afresh at each call, because takeGoods changes the row between the figure before and the
  // figure after.
  const stock = () => productById(product.id)?.stock ?? 0
  const before = stock()
  const taken = takeGoods(line, booking)
  insertRow(state.db, internalConsumptionItems, {
    consumption_id: consumptionId,
    product_id: product.id,
    product_name: product.name,
    quantity,
    unit: textOf(product.unit) || 'UN',
    unit_cost: unitCost,
    stock_before: before,
    stock_after: stock(),
    stock_detail_json: JSON.stringify(taken),
    variant_id: variant?.id ?? null,
    variant_name: variant?.name ?? '',
    variant_sku: variant?.sku ?? '',
    variant_barcode: variant?.barcode ?? '',
    created_at: booking.stamp,
  })
  // The product itself is named even where only its recipe's components were taken.
  return [product.id, ...taken.map(({ productId }) => productId)]
}
