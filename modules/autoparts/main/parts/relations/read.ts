import { idOf, textOf } from '../../../../../common/fields'
import { statement } from '../../../../../main/database/statements'
import { state } from '../../../../../main/frame/state'
import type { RelationType } from '../../../common/relation'
import type { ProductRow } from '../../records'
import { chosenIds } from '../chosen-ids'
import type { PartRelation } from '../details'

const onSale = "p.active = 1 AND COALESCE(p.deleted_at, '') = ''"

export type ListedRelation = PartRelation & {
  related_manufacturer_code: string
  related_cost: number
  related_location: string
  related_image_path: string
}

const shownOfPart = [
  ...['name', 'brand', 'part_number', 'oem_code', 'manufacturer_code'],
  ...['price', 'cost', 'stock', 'location', 'image_path'],
].map(column => `p.${column} AS related_${column}`)

/** What goes with a part or takes its place, of one kind or of all. */
export function listRelations(request: { productId: number; relationType?: string }): ListedRelation[] {
  const kind = textOf(request.relationType).slice(0, 30)
  return statement<ListedRelation>(
    state.db,
    `SELECT r.*, ${shownOfPart.join(', ')} FROM autoparts_product_relations r JOIN products p ON p.id = r.related_product_id
     WHERE r.product_id = @id AND r.active = 1 AND (@kind = '' OR r.relation_type = @kind) AND ${onSale}
     ORDER BY r.relation_type, p.natural_sort_key`,
  ).all({ id: idOf(request.productId), kind })
}

/** A part that goes with one in the cart. */
export type Recommendation = ProductRow & {
  source_product_id: number
  relation_type: RelationType
  quantity: number
  notes: string
}

const mostOffered = 120

/** What the till offers with these parts: what is sold together with them first, and what is in stock before the rest. */
export function recommendations(request: { productIds: readonly number[] }): Recommendation[] {
  return statement<Recommendation>(
    state.db,
    `SELECT p.*, r.product_id AS source_product_id, r.relation_type, r.quantity, r.notes
     FROM autoparts_product_relations r JOIN products p ON p.id = r.related_product_id
     WHERE r.product_id IN (SELECT value FROM json_each(?)) AND r.active = 1 AND ${onSale}
     ORDER BY CASE r.relation_type WHEN 'complement' THEN 0 WHEN 'equivalent' THEN 1 WHEN 'similar' THEN 2 ELSE 3 END,
       p.stock <= 0, p.natural_sort_key LIMIT ${mostOffered}`,
  ).all(JSON.stringify(chosenIds(request.productIds)))
}
