/*
 * Lists the stock adjustments of a period, newest first, and sums up what came in and went out.
 * The list stops at a fixed length and the summary is worked out from it, while `found` is counted
 * in the database over the whole period. Both queries share the same condition and binds, so the
 * two numbers differ only where the list was cut.
 */
import { roundCurrency } from '../../../common/money'
import { decimals } from '../../../common/pricing/rounding'
import type { StudioOverview, StudioStockMovement } from '../../../common/reports/studio'
import { statement } from '../../database/statements'
import { businessInstants } from '../../frame/clock'
import { state } from '../../frame/state'
import type { StudioScope } from './period'

/**
 * With 2500 adjustments in the period, `movements` says 2000 and `found` says 2500; units and
 * values cover the 2000.
 */
const mostListed = 2000
const inBulk = 'bulk_stock_entry'

/** Of all filters only the single operator applies. */
const inPeriod = 'm.created_at >= @from AND m.created_at < @until AND (@operatorId = 0 OR m.user_id = @operatorId)'
/**
 * Fills every name that `inPeriod` uses. The end is exclusive, and operator 0 stands for
 * everybody.
 */
const bindsOf = ({ start, end, operatorId }: StudioScope) => ({ ...businessInstants(start, end), operatorId })

/** The first word that a reason has tells what it was. */
const reasons = { xml: 'Nota fiscal / XML', consumo: 'Consumo interno', venda: 'Venda' }
/**
 * The lot's source goes first, then the words in the order of `reasons`, wherever they stand in
 * the text: a reason with both 'venda' and 'xml' is labelled as XML. The words go into the SQL as
 * they are, so they must hold no quotes.
 */
const sourceLabel = `CASE WHEN b.source = '${inBulk}' THEN 'Entrada em massa'
  ${Object.entries(reasons)
    .map(([word, label]) => `WHEN m.reason LIKE '%${word}%' THEN '${label}'`)
    .join(' ')} ELSE 'Ajuste de estoque' END`

/** The latest that came and went, with the lot that was written down at the same moment: of several sizes, its own. */
const latest = `
  WITH moved AS MATERIALIZED (
    SELECT m.*, (
      SELECT b.id FROM product_batches b WHERE b.product_id = m.product_id AND b.created_at = m.created_at
      ORDER BY b.variant_id IS m.variant_id AND instr(m.reason, b.lot_code) DESC, b.id DESC LIMIT 1) AS batch_id
    FROM stock_adjustments m WHERE ${inPeriod} ORDER BY m.created_at DESC, m.id DESC LIMIT ${mostListed})
  SELECT m.id, m.created_at, COALESCE(m.quantity, 0) AS quantity, COALESCE(m.previous_stock, 0) AS previous_stock,
    COALESCE(m.new_stock, 0) AS new_stock, COALESCE(m.reason, '') AS reason,
    COALESCE(NULLIF(p.name, ''), 'Produto removido') AS product_name, COALESCE(p.sku, '') AS sku,
    COALESCE(p.barcode, '') AS barcode, COALESCE(p.category, '') AS category, COALESCE(NULLIF(p.unit, ''), 'UN') AS unit,
    COALESCE(p.cost, 0) AS unit_cost, COALESCE(v.name, '') AS variant_name, COALESCE(u.name, 'Sistema') AS operator,
    COALESCE(NULLIF(b.source, ''), 'manual_adjustment') AS source, COALESCE(b.lot_code, '') AS lot_code,
    COALESCE(suppliers.name, '') AS supplier_name, ROUND(ABS(m.quantity) * COALESCE(p.cost, 0), 2) AS movement_value,
    CASE WHEN m.quantity > 0 THEN 'entry' WHEN m.quantity < 0 THEN 'exit' ELSE 'adjustment' END AS direction,
    ${sourceLabel} AS source_label
  FROM moved m LEFT JOIN products p ON p.id = m.product_id LEFT JOIN product_variants v ON v.id = m.variant_id
    LEFT JOIN users u ON u.id = m.user_id LEFT JOIN product_batches b ON b.id = m.batch_id
    LEFT JOIN suppliers ON suppliers.id = b.supplier_id
  ORDER BY m.created_at DESC, m.id DESC`

/**
 * Rows are limited before anything is joined, and left joins keep movements whose product or user
 * is gone. The value uses the cost the product has now, so changing that cost changes the value of
 * past movements too.
 */
export const stockMovements = (scope: StudioScope): StudioStockMovement[] =>
  statement<StudioStockMovement>(state.db, latest).all(bindsOf(scope))

/**
 * Expects the list that `stockMovements` gave for the same scope; otherwise `found` speaks of
 * other movements.
 */
export function stockMovementSummary(
  scope: StudioScope,
  movements: readonly StudioStockMovement[],
): StudioOverview['stockMovementSummary'] {
  // Exits have negative quantities and are summed without their sign: -3 at a cost of 2.50 gives 3
  // units and 7.50. A quantity of zero is an 'adjustment', which counts among the movements but on
  // neither side.
  const of = (direction: StudioStockMovement['direction']) => {
    const some = movements.filter(movement => movement.direction === direction)
    return {
      units: decimals(
        some.reduce((sum, { quantity }) => sum + Math.abs(quantity), 0),
        6,
      ),
      value: roundCurrency(some.reduce((sum, { movement_value }) => sum + movement_value, 0)),
    }
  }
  const [entries, exits] = [of('entry'), of('exit')]
  // COUNT without GROUP BY gives one row even when nothing matches, so the result of `get` is
  // there.
  return {
    movements: movements.length,
    entries: entries.units,
    exits: exits.units,
    entryValue: entries.value,
    exitValue: exits.value,
    bulkEntries: movements.filter(({ source }) => source === inBulk).length,
    found: statement<{ found: number }>(
      state.db,
      `SELECT COUNT(*) AS found FROM stock_adjustments m WHERE ${inPeriod}`,
    ).get(bindsOf(scope))!.found,
  }
}
