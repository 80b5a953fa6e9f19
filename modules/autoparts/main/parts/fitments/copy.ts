/*
 * Copies the fitments of one part to several others in a single transaction, then notes the
 * change. With `replace`, targets first lose vehicles that the source lacks; after that, one
 * statement inserts missing pairs and overwrites those already there.
 */
import { idOf } from '../../../../../common/fields'
import { statement } from '../../../../../main/database/statements'
import { now } from '../../../../../main/frame/clock'
import { state } from '../../../../../main/frame/state'
import { noteChange } from '../../audit'
import { chosenIds } from '../chosen-ids'
import { detailColumns } from './details'
import { isListed } from './save'

type CopyRequest = { sourceProductId: number; targetProductIds: readonly number[]; replace?: boolean }

/** Gives other parts the vehicles of one, with all that is said of each. */
export function copyFitments({ sourceProductId, targetProductIds, replace = false }: CopyRequest) {
  const source = idOf(sourceProductId)
  // A source chosen among its own targets is dropped, so it is neither rewritten nor counted.
  const targets = chosenIds(targetProductIds).filter(id => id !== source)
  if (!source || !targets.length) throw new Error('Selecione uma peça de origem e ao menos uma peça de destino.')
  const { db } = state
  const values = { source, targets: JSON.stringify(targets), stamp: now() }
  const applications = db
    .transaction(() => {
      // Shared vehicles are spared here because the upsert below updates them in place, which
      // keeps their `created_at`. Rows outside `isListed` stay too.
      if (replace)
        statement(
          db,
          `DELETE FROM autoparts_product_fitments WHERE product_id IN (SELECT value FROM json_each(@targets))
             AND vehicle_id NOT IN (SELECT vehicle_id FROM autoparts_product_fitments WHERE product_id = @source)
             AND ${isListed}`,
        ).run(values)
      // Every target is paired with every fitment of the source. The WHERE is also needed for
      // parsing: without one, SQLite could take `ON CONFLICT` for the condition of the join.
      statement(
        db,
        `INSERT INTO autoparts_product_fitments
           (product_id, vehicle_id, ${detailColumns.join(', ')}, created_at, updated_at)
         SELECT target.value, f.vehicle_id, ${detailColumns.map(column => `f.${column}`).join(', ')}, @stamp, @stamp
         FROM json_each(@targets) AS target CROSS JOIN autoparts_product_fitments f WHERE f.product_id = @source
         ON CONFLICT (product_id, vehicle_id) DO UPDATE SET
           ${[...detailColumns, 'updated_at'].map(column => `${column} = excluded.${column}`).join(', ')}`,
      ).run(values)
      return statement<number>(db, 'SELECT count(*) FROM autoparts_product_fitments WHERE product_id = ?')
        .pluck()
        .get(source) as number
    })
    .immediate()
  // Inserted and overwritten rows count alike: 12 applications for 3 targets make 36 links.
  const links = applications * targets.length
  // Reached only once the transaction has committed; a failed copy throws before it.
  noteChange('autoparts.fitments.copied', { sourceProductId: source, targetProductIds: targets, replace, links })
  return { ok: true as const, products: targets.length, applications, links }
}
