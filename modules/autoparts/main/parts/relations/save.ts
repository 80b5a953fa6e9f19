/*
 * Stores which parts go with another, replace it or make it up as a kit, and withdraws such links.
 * A request is first cut down to distinct related parts, and those of a kit must pass the kit
 * checks before anything is written. One transaction then switches off what was dropped and writes
 * what was named; the change is noted, and a kit announced to the catalog, only after that. Rows
 * are not deleted: active = 0 hides a link, and saving it again brings it back.
 */
import { type Fields, idOf, listOf, numberOf, textOf } from '../../../../../common/fields'
import { soundAmount } from '../../../../../common/money'
import { afterCatalogChange } from '../../../../../main/catalog/after-change'
import { isKit } from '../../../../../main/catalog/kits'
import { assertSizesAreClear } from '../../../../../main/catalog/price-and-stock/sizes'
import { productById } from '../../../../../main/catalog/product-rows'
import { statement } from '../../../../../main/database/statements'
import { now } from '../../../../../main/frame/clock'
import { state } from '../../../../../main/frame/state'
import { relationType } from '../../../common/relation'
import { noteChange } from '../../audit'
import type { RelationRow } from '../../records'
import { chosenIds } from '../chosen-ids'

export type RelationRequest = {
  productId: number
  relationType?: string
  relatedProductIds?: readonly number[] | number
  quantity?: number
  notes?: string
  /** In place of the three above: each with a quantity and a note of its own. */
  relations?: readonly { relatedProductId: number; quantity?: number; notes?: string }[]
  /** "replace": whatever else the part had of this kind is gone. */
  mode?: 'append' | 'replace'
}

type Related = { id: number; quantity: number; notes: string }

/**
 * The stock count of a kit divides by the quantity and applies the same floor.
 */
const leastQuantity = 0.001

function related({ quantity, notes, relatedProductId }: Fields): Related {
  // Zero means "not given" and becomes 1, while 0.0004 is raised to 0.001. A negative amount is
  // refused before the floor could hide it.
  const many = numberOf(quantity)
  if (many < 0) throw new Error('Informe uma quantidade maior que zero.')
  return {
    id: idOf(relatedProductId),
    quantity: soundAmount(Math.max(leastQuantity, many || 1)),
    notes: textOf(notes).slice(0, 1000),
  }
}

/** Each part once, and never the part itself. */
function asked(request: RelationRequest, productId: number): Related[] {
  const { quantity, notes, relatedProductIds = [] } = request
  const all = request.relations
    ? listOf(request.relations).map(related)
    : chosenIds(relatedProductIds).map(relatedProductId => related({ relatedProductId, quantity, notes }))
  // The first mention wins: if part 5 comes with quantity 1 and again with 3, the 1 stays. An id
  // of 0 drops out, too.
  return all.filter(({ id }, at) => id && id !== productId && all.findIndex(other => other.id === id) === at)
}

/** Says what goes with a part, takes its place, or makes it a kit. */
export function saveRelations(request: RelationRequest) {
  const productId = idOf(request.productId)
  const kind = relationType(request.relationType)
  const mode = request.mode === 'replace' ? 'replace' : 'append'
  if (!productId) throw new Error('Selecione a peça principal.')
  const relations = asked(request, productId)
  const ids = relations.map(({ id }) => id)
  // An empty list makes sense only with "replace", where it clears this kind.
  if (!relations.length && mode !== 'replace') throw new Error('Selecione ao menos uma peça relacionada.')
  if (kind === 'kit_component') assertCanBeMadeOf(productId, ids)
  const { db } = state
  const stamp = now()
  // If one of the inserts fails, the links switched off before it are active again.
  db.transaction(() => {
    // With no ids, NOT IN holds for every row, so all active links of this kind go; other kinds
    // stay.
    if (mode === 'replace')
      statement(
        db,
        `UPDATE autoparts_product_relations SET active = 0, updated_at = @stamp WHERE product_id = @productId
           AND relation_type = @kind AND active = 1 AND related_product_id NOT IN (SELECT value FROM json_each(@ids))`,
      ).run({ productId, kind, stamp, ids: JSON.stringify(ids) })
    for (const relation of relations)
      statement(
        db,
        `INSERT INTO autoparts_product_relations
           (product_id, related_product_id, relation_type, quantity, notes, active, created_at, updated_at)
         VALUES (@productId, @id, @kind, @quantity, @notes, 1, @stamp, @stamp)
         ON CONFLICT (product_id, related_product_id, relation_type) DO UPDATE
           SET quantity = excluded.quantity, notes = excluded.notes, active = 1, updated_at = excluded.updated_at`,
      ).run({ productId, kind, stamp, ...relation })
  }).immediate()
  noteChange('autoparts.product_relations.saved', { productId, relationType: kind, relatedProductIds: ids, mode })
  if (kind === 'kit_component') tellKit(productId)
  // The count covers this request, while the list holds the part's active links of every kind.
  return {
    ok: true as const,
    count: relations.length,
    relations: statement<RelationRow>(
      db,
      'SELECT * FROM autoparts_product_relations WHERE product_id = ? AND active = 1',
    ).all(productId),
  }
}

/** What the till would refuse to sell is refused here, where it can be put right. */
function assertCanBeMadeOf(kit: number, parts: readonly number[]): void {
  assertSizesAreClear(parts, `O kit ${productById(kit)?.name ?? ''}`)
  // Walks down from the named parts through their components. UNION drops ids already seen, so the
  // walk ends even if stored links form a loop. For kit 9 made of 4, where 4 is made of 9, it
  // collects 4 and 9, and finding 9 means a circle.
  const circle = statement(
    state.db,
    `WITH RECURSIVE inside (id) AS (
       SELECT value FROM json_each(?) UNION
       SELECT r.related_product_id FROM inside JOIN autoparts_product_relations r
         ON r.product_id = inside.id AND r.relation_type = 'kit_component' AND r.active = 1)
     SELECT 1 FROM inside WHERE id = ?`,
  ).get(JSON.stringify(parts), kit)
  if (circle) throw new Error('Um kit não pode fazer parte de si mesmo.')
  // A kit within a kit would be taken from a shelf that holds none, and its parts would stay on theirs.
  const composed = statement<{ part: string; kit: string }>(
    state.db,
    `SELECT part.name AS part, kit.name AS kit
     FROM products part JOIN products kit ON kit.id = @kit
     WHERE part.id IN (SELECT value FROM json_each(@parts)) AND (part.recipe_enabled = 1 OR ${isKit('part.id')})
     UNION ALL
     SELECT part.name, kit.name
     FROM autoparts_product_relations r JOIN products part ON part.id = r.related_product_id
       JOIN products kit ON kit.id = r.product_id
     WHERE @parts <> '[]' AND r.related_product_id = @kit AND r.relation_type = 'kit_component' AND r.active = 1
       AND kit.active = 1 AND COALESCE(kit.deleted_at, '') = ''`,
  ).get({ kit, parts: JSON.stringify(parts) })
  // Either a named part is itself a kit or has a recipe, or this product is already a component of
  // another kit on sale. An empty list matches neither, so emptying a kit is not stopped here.
  if (composed)
    throw new Error(`“${composed.part}” não pode ser um kit dentro do kit “${composed.kit}”. Use peças simples.`)
}

/** Its cost follows its parts, here and on the other computers. */
const tellKit = (id: number) =>
  afterCatalogChange({ ids: [id], reason: 'da edição do produto', source: 'autoparts-kit' })

/**
 * The update hands back the row it switched off, which tells whether a kit lost a component. An
 * unknown id yields no row, and then no kit is told.
 */
export function deleteRelation(request: { id: number }): { ok: true } {
  const relationId = idOf(request.id)
  const relation = statement<RelationRow>(
    state.db,
    'UPDATE autoparts_product_relations SET active = 0, updated_at = ? WHERE id = ? RETURNING *',
  ).get(now(), relationId)
  noteChange('autoparts.product_relation.deleted', { relationId })
  if (relation?.relation_type === 'kit_component') tellKit(relation.product_id)
  return { ok: true }
}
