import { scheduleOperationalSync } from '../../changes/schedule'
import { countedAway } from '../../database/schema/stock'
import { statement } from '../../database/statements'
import { insertRow } from '../../database/write-row'
import { now } from '../../frame/clock'
import { quietly } from '../../frame/quietly'
import { state } from '../../frame/state'
import type { SalePart } from '../../sale/parts'
import { clearProductPages } from '../../sale/pos/page-cache'
import { moveGoods } from '../movement'
import { billChanges } from './bill-changes'
import { awayFor, type GoodsAway, goodsAway, keyOf, ownGoodsAway } from './documents'
import { takenFromShelf } from './taken-from-shelf'

/*
 * Whoever counts a shelf counts what stands there: not what guests have on their table, nor what is mounted in a repaired
 * phone. The sale will take it from the stock all the same, a second time. So a count notes what had left, and as soon as a
 * document holds less than was noted, charged, called off or with a line taken off, the difference is put back.
 *
 * That is found by looking, not by being told: there are many roads on which a bill changes, at other computers, too.
 */

/** Follows a count, in its transaction. */
export const noteAway = (productId: number, variantId: number | null, stamp: string): void =>
  note(productId, variantId ?? 0, stamp, () => awayOf(productId))

/** The same for a count at another computer. It is told more than once. */
export function noteAwayElsewhere(productId: number, variantId: number, countedAt: string): void {
  const known = statement<string>(
    state.db,
    'SELECT counted_at FROM shelf_counts WHERE product_id = ? AND variant_id = ?',
  )
    .pluck()
    .get(productId, variantId)
  if (known && known >= countedAt) return
  const isAway = awayNow().some(goods => goods.product_id === productId)
  note(productId, variantId, countedAt, () => (isAway ? ownGoodsAway(countedAt) : []))
}

/** What an earlier count has noted of the same shelf is settled by this one. */
function note(productId: number, variantId: number, countedAt: string, away: () => readonly GoodsAway[]): void {
  const { db } = state
  const shelf = { productId, variantId }
  const isCounted = (goods: GoodsAway) =>
    goods.product_id === productId && (!variantId || [0, variantId].includes(goods.variant_id))
  statement(
    db,
    `DELETE FROM stock_counted_away WHERE product_id = @productId AND (@variantId = 0 OR variant_id IN (0, @variantId))`,
  ).run(shelf)
  for (const { document, product_id, variant_id, quantity } of away().filter(isCounted))
    insertRow(db, countedAway, { document, product_id, variant_id, quantity })
  statement(
    db,
    `INSERT INTO shelf_counts (product_id, variant_id, counted_at) VALUES (@productId, @variantId, @countedAt)
     ON CONFLICT (product_id, variant_id) DO UPDATE SET counted_at = excluded.counted_at`,
  ).run({ ...shelf, countedAt })
}

/** Read anew where there is some: the sheet that counts a product may have changed what it is counted in. */
function awayOf(productId: number): readonly GoodsAway[] {
  const documents = awayNow().flatMap(goods => (goods.product_id === productId ? goods.document : []))
  return documents.length ? awayFor([...new Set(documents)]) : []
}

let known: readonly GoodsAway[] | null = null

/** Thousands of shelves may be counted at once, while no bill can change. */
function awayNow(): readonly GoodsAway[] {
  if (!known) queueMicrotask(forgetAway)
  known ??= unchangedAway()
  return known
}

let lastRead: { db: unknown; changes: number; goods: readonly GoodsAway[] } | null = null

/** A sheet that is read in counts them in many turns. Between two of them a till may sell. */
function unchangedAway(): readonly GoodsAway[] {
  const { db } = state
  const changes = billChanges()
  if (lastRead?.db !== db || lastRead.changes !== changes) lastRead = { db, changes, goods: goodsAway() }
  return lastRead.goods
}

const forgetAway = () => {
  known = null
}

/** Puts back what counts had noted of these documents and is out no more. Answers whose stock it was. */
function putBack(documents: readonly string[], stamp: string): number[] {
  forgetAway()
  const noted = statement<GoodsAway>(
    state.db,
    'SELECT * FROM stock_counted_away WHERE document IN (SELECT value FROM json_each(?))',
  ).all(JSON.stringify(documents))
  const out = new Map(awayFor(documents).map(goods => [keyOf(goods), goods.quantity]))
  return noted.flatMap(goods => {
    const still = Math.min(goods.quantity, out.get(keyOf(goods)) ?? 0)
    const back = Number((goods.quantity - still).toFixed(9))
    if (back <= 0) return []
    const { product_id, variant_id } = goods
    statement(
      state.db,
      still
        ? 'UPDATE stock_counted_away SET quantity = @still WHERE document = @document AND product_id = @product_id AND variant_id = @variant_id'
        : 'DELETE FROM stock_counted_away WHERE document = @document AND product_id = @product_id AND variant_id = @variant_id',
    ).run(still ? { ...goods, still } : goods)
    moveGoods(product_id, back, {
      reason: 'Contagem com a mercadoria já entregue',
      stamp,
      variantId: variant_id || null,
    })
    return product_id
  })
}

const notedDocuments = (): string[] =>
  statement<string>(state.db, 'SELECT DISTINCT document FROM stock_counted_away').pluck().all()

/** Those with goods of these products. */
const notedWith = (productIds: readonly number[]): string[] =>
  statement<string>(
    state.db,
    'SELECT DISTINCT document FROM stock_counted_away WHERE product_id IN (SELECT value FROM json_each(?))',
  )
    .pluck()
    .all(JSON.stringify(productIds))

/** To read a bill takes a moment, and hundreds may be out: no request waits until all were read. */
const atOnce = 5

let looked: { db: unknown; changes: number; waiting: readonly string[] } | null = null

/** Runs around every request: while nothing was written, nothing came back. */
export function followCountedShelves(): void {
  if (!state.databaseOpen) return
  const { db } = state
  if (!statement(db, 'SELECT 1 FROM stock_counted_away LIMIT 1').get()) return
  const left = looked?.db === db ? looked.waiting : []
  const isSame = looked?.db === db && looked.changes === billChanges()
  const waiting = isSame ? left : [...new Set([...left, ...notedDocuments()])]
  if (!waiting.length) return
  const back = db.transaction(() => putBack(waiting.slice(0, atOnce), now()))()
  looked = { db, changes: billChanges(), waiting: waiting.slice(atOnce) }
  if (!back.length) return
  clearProductPages()
  scheduleOperationalSync('da contagem de mercadoria já entregue')
}

/**
 * The sale itself puts it right, so that the till sees the stock as it stands. Whoever pays is never refused for it: what
 * failed is tried again after the next request.
 */
export const countedShelfSalePart: SalePart = {
  name: 'Contagem do estoque',
  stored: ({ stamp, checkout }) =>
    void quietly(
      'Contagem do estoque',
      state.db.transaction(() => {
        const taken = checkout.lines.flatMap(takenFromShelf)
        putBack(notedWith(taken.map(goods => goods.product_id)), stamp)
      }),
    ),
}
