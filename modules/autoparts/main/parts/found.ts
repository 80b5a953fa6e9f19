import { statement } from '../../../../main/database/statements'
import { state } from '../../../../main/frame/state'
import type { FoundPart } from '../records'

const components = `autoparts_product_relations kit WHERE kit.product_id = p.id AND kit.relation_type = 'kit_component'
  AND kit.active = 1`

/** What every search shows of a part besides its record. 0.6 l are enough for three kits of 0.2 l: hence the rounding. */
const foundColumns = `
  (SELECT count(*) FROM autoparts_product_fitments fitted WHERE fitted.product_id = p.id) AS application_count,
  (SELECT count(*) FROM ${components}) AS kit_component_count,
  CASE WHEN EXISTS (SELECT 1 FROM ${components}) THEN COALESCE((
    SELECT min(CAST(ROUND(part.stock / max(0.001, kit.quantity), 6) AS INTEGER))
    FROM products part JOIN ${components} AND part.id = kit.related_product_id), 0)
  ELSE p.stock END AS autoparts_available_stock`

/** These products as searches show them, in the order in which they are named. */
export const foundParts = (ids: readonly number[]): FoundPart[] =>
  statement<FoundPart>(
    state.db,
    `SELECT p.*, ${foundColumns} FROM json_each(?) AS named CROSS JOIN products p ON p.id = named.value ORDER BY named.key`,
  ).all(JSON.stringify(ids))
