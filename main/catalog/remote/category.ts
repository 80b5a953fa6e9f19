/*
 * Turns a category command into a stored category and tells whether one was created or updated.
 * The category is looked up first, a deleted one is revived, and the checked fields then go to
 * saveCategory. Fields that were not sent are left out on the way, so an update keeps their stored
 * values.
 */
import type { Fields } from '../../../common/fields'
import { said, sent, sentId, sentLine, sentText } from '../../../common/said'
import { categories } from '../../database/schema/catalog'
import { statement } from '../../database/statements'
import { updateRow } from '../../database/write-row'
import { state } from '../../frame/state'
import type { CommandResult } from '../../sync/commands/command'
import { type CategoryRow, saveCategory } from '../categories'

export function upsertCategory(payload: Fields): CommandResult {
  const name = sentLine(payload, 100, 'name')
  if (name.length < 2) throw new Error('Informe o nome da categoria.')
  const stored = known(sentId(payload, 'id', 'sourceMasterId'), name)
  // Whoever edits a deleted category wants it back.
  if (stored?.deleted_at) updateRow(state.db, categories, stored.id, { deleted_at: '' })

  const color = sentText(payload, 7, 'color')
  // A flag that was not sent stays undefined instead of turning into false, which would overwrite
  // the stored one.
  const shown = (...names: string[]) => {
    const flag = sent(payload, ...names)
    return flag === undefined ? undefined : flag !== false
  }
  const data = said({
    name,
    description: sentText(payload, 500, 'description'),
    color: /^#[0-9a-f]{6}$/i.test(color ?? '') ? color : undefined,
    icon: sentText(payload, 32, 'icon') || undefined,
    storefront_visible: shown('storefront_visible', 'storefrontVisible'),
    kitchen_route: shown('kitchen_route', 'kitchenRoute'),
    active: 1,
  })
  const { id } = saveCategory(stored ? { id: stored.id, data } : { data })
  return { categoryId: id, ...(stored ? { updated: true } : { created: true }) }
}

/**
 * The id wins, and finds deleted categories too; by name only undeleted ones match, the lowest id
 * first.
 */
function known(id: number, name: string): CategoryRow | undefined {
  const { db } = state
  return (
    statement<CategoryRow>(db, 'SELECT * FROM categories WHERE id = ?').get(id) ??
    statement<CategoryRow>(
      db,
      "SELECT * FROM categories WHERE lower(trim(name)) = lower(?) AND COALESCE(deleted_at, '') = '' ORDER BY id",
    ).get(name)
  )
}
