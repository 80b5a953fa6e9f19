import { activeRecipeComponentIds } from '../../catalog/recipes'
import { messageOf } from '../../frame/failure'
import { appendRuntimeLog } from '../../frame/runtime-log'
import type { Db } from '../connection'

/** Only a combo takes parts of a package. What stands as opened of a product that no combo uses any more is nothing. */
export function forgetOpenedPackages(db: Db): void {
  try {
    const opened = db
      .prepare<[], number>('SELECT id FROM products WHERE stock_in_use > 0 AND recipe_enabled = 0')
      .pluck()
    const used = activeRecipeComponentIds()
    const forgotten = opened.all().filter(id => !used.has(id))
    if (!forgotten.length) return
    db.prepare(
      `UPDATE products SET stock_in_use = 0, updated_at = strftime('%Y-%m-%dT%H:%M:%fZ')
       WHERE id IN (SELECT value FROM json_each(?))`,
    ).run(JSON.stringify(forgotten))
  } catch (error) {
    appendRuntimeLog(`Reparo do estoque fracionado pendente: ${messageOf(error)}`)
  }
}
