/*
 * Creates, changes, deletes and orders the categories, and carries the results over to the
 * products, which hold category and subcategory as plain names instead of ids. Each change from
 * the category screens checks its input first, writes the category, the product names and the
 * audit entry in one transaction, and reports the change through categoriesChanged only after the
 * commit. There are two levels: a main category has no parent_id, and a subcategory points at a
 * main one. Deleted rows stay in the table with deleted_at filled, so their names can clash with a
 * new one and they can be brought back. The ensure functions further down serve product saves.
 */
import { textOf } from '../../common/fields'
import { foldSearchText } from '../../common/text'
import { emitSyncedDataUpdated } from '../changes/data-updated'
import type { SyncReason } from '../changes/reasons'
import { scheduleOperationalSync } from '../changes/schedule'
import type { Db } from '../database/connection'
import { categories } from '../database/schema/catalog'
import type { RowOf } from '../database/schema/table'
import { statement } from '../database/statements'
import { insertRow, updateRow } from '../database/write-row'
import { audit } from '../frame/audit'
import { now } from '../frame/clock'
import { setSetting } from '../frame/settings'
import { state } from '../frame/state'
import { clearProductPages } from '../sale/pos/page-cache'
import { publishSoon } from '../storefront/catalog/product-queue'
import { flagOf } from './product/rules'

export type CategoryRow = RowOf<typeof categories>

/**
 * A row is live when deleted_at is null or empty, so a restore may write '' instead of NULL.
 */
const live = "COALESCE(deleted_at, '') = ''"
/**
 * The column goes into the SQL text as it is, so it must be a name fixed in the code. Each use
 * adds one placeholder, and the bound values must follow that order.
 */
const same = (column: string) => `lower(trim(${column})) = lower(trim(?))`
const oneLine = (text: unknown) => textOf(text).replace(/\s+/g, ' ')

/**
 * An id that is no number turns into 0, so a missing parent or replacement ends as undefined and
 * not as an error.
 */
const liveCategory = (id: unknown): CategoryRow | undefined =>
  statement<CategoryRow>(state.db, `SELECT * FROM categories WHERE id = ? AND ${live}`).get(Number(id) || 0)

/** Keeps the stored order alphabetical, accents ignored, with room between two categories. */
export function normalizeCategoryOrder(): void {
  const { db } = state
  const rows = statement<Pick<CategoryRow, 'id' | 'sort_order'>>(
    db,
    `SELECT id, sort_order FROM categories WHERE ${live} ORDER BY pdv_fold(name), name COLLATE NOCASE, id`,
  ).all()
  // Places run 10, 20, 30 and so on. With Bebidas at 10 and Mercearia at 20, a new Doces gets 20
  // and Mercearia moves to 30. Bebidas keeps its place, so it is not written and its updated_at
  // stays.
  const moved = rows.map((row, at) => ({ ...row, place: (at + 1) * 10 })).filter(row => row.sort_order !== row.place)
  if (!moved.length) return
  const stamp = now()
  db.transaction(() => {
    for (const { id, place } of moved)
      statement(db, 'UPDATE categories SET sort_order = ?, updated_at = ? WHERE id = ?').run(place, stamp, id)
  })()
}

/**
 * An aggregate without GROUP BY gives one row even on an empty table, so the result is there to
 * read: 10 when no category is live, 50 when the highest place is 40.
 */
const nextPlace = (db: Db): number =>
  statement<{ place: number }>(
    db,
    `SELECT COALESCE(max(sort_order), 0) + 10 AS place FROM categories WHERE ${live}`,
  ).get()!.place

/**
 * Only the long form passes: '#2563eb' does, '#fff' and 'blue' do not.
 */
const isColor = (color: unknown): color is string => /^#[0-9a-f]{6}$/i.test(textOf(color))

/** What is left out of a stored category stays as it is. */
export type CategorySave = { id?: number; data: Partial<Record<keyof CategoryRow, unknown>> }

/** Creates or changes a category. Products name their category, so a new name is carried over to them. */
export function saveCategory({ id = 0, data: sent }: CategorySave) {
  const { db } = state
  const stored = id ? liveCategory(id) : undefined
  // A key that is sent wins even when its value is null or undefined. Only an absent key keeps
  // what is stored.
  const data: CategorySave['data'] = { ...stored, ...sent }
  const name = oneLine(data.name)
  if (name.length < 2) throw new Error('Informe um nome de categoria com pelo menos 2 caracteres.')
  if (name.length > 100) throw new Error('O nome da categoria deve ter no máximo 100 caracteres.')
  // Looks among the deleted too. For a new category id is 0, which excludes no stored row.
  const namesakes = statement<CategoryRow>(db, `SELECT * FROM categories WHERE ${same('name')} AND id <> ?`).all(
    name,
    id,
  )
  if (namesakes.some(({ deleted_at }) => !deleted_at)) throw new Error('Já existe uma categoria com este nome.')
  // Has to stop here: with an id but no stored row, the code below would take the path for new
  // categories and create one.
  if (id && !stored) throw new Error('Categoria não encontrada.')
  const parent = parentFor(Number(data.parent_id) || 0, stored)

  // A colour that fails isColor becomes the default blue, and the three flags count as on when
  // they are null or absent. sort_order is not among the values, because the ordering after the
  // commit sets it.
  const values = {
    name,
    parent_id: parent?.id ?? null,
    description: textOf(data.description).slice(0, 500),
    color: isColor(data.color) ? textOf(data.color) : '#2563eb',
    icon: textOf(data.icon).slice(0, 32) || 'folder',
    storefront_visible: flagOf(data.storefront_visible ?? 1),
    kitchen_route: flagOf(data.kitchen_route ?? 1),
    active: flagOf(data.active ?? 1),
    updated_at: now(),
  }
  let categoryId = id
  let renamedProducts = 0
  db.transaction(() => {
    if (stored) {
      // Live namesakes were refused above, so only deleted ones are left here. They must give up
      // the name before the update takes it, or the two rows would collide.
      releaseName(db, namesakes)
      updateRow(db, categories, id, values)
      // Works from the name read before the update, since the products still carry that one.
      renamedProducts = renameInProducts(stored, name, parent?.name)
    } else if (namesakes[0]) {
      // The deleted category comes back under the name that its old products may still carry.
      categoryId = namesakes[0].id
      // Keeps the old id and the old spelling, while parent, colour and flags come from this save.
      updateRow(db, categories, categoryId, { ...values, name: namesakes[0].name, deleted_at: '' })
    } else categoryId = insertRow(db, categories, { ...values, created_at: values.updated_at })
    // Stands inside the transaction, so an error while auditing also undoes the category and the
    // product names.
    audit(state.currentOperator?.id, stored ? 'categories.update' : 'categories.create', {
      id: categoryId,
      name,
      parentId: parent?.id ?? null,
      parentName: parent?.name ?? '',
      renamedProducts,
    })
  }).immediate()

  // Gives a new category its place too.
  normalizeCategoryOrder()
  categoriesChanged('das categorias')
  publishSoon(600)
  // Read only after the ordering, so the returned row has its final sort_order.
  const row = statement<CategoryRow & { parent_name: string | null }>(
    db,
    `SELECT c.*, p.name AS parent_name FROM categories c LEFT JOIN categories p ON p.id = c.parent_id WHERE c.id = ?`,
  ).get(categoryId)!
  return { ok: true as const, id: categoryId, renamedProducts, row }
}

/**
 * Checks the parent a save asks for and returns it, or null for a main category. It runs before
 * the transaction, so a refusal leaves nothing to undo.
 */
function parentFor(parentId: number, stored: CategoryRow | undefined): CategoryRow | null {
  if (parentId && parentId === stored?.id) throw new Error('Uma categoria não pode ser subcategoria dela mesma.')
  const parent = parentId ? liveCategory(parentId) : null
  // A parent that has a parent itself would open a third level, which the two name columns of a
  // product cannot hold.
  if (parentId && (!parent || parent.parent_id))
    throw new Error('Escolha uma categoria principal ativa para esta subcategoria.')
  // No parent counts as 0 on both sides. A category stored under 3 is refused with parent 5 as
  // well as with 0, so an existing subcategory cannot change to another main category either.
  if (stored && (stored.parent_id ?? 0) !== parentId)
    throw new Error(
      'Para preservar os produtos e relatórios, uma categoria existente não pode trocar entre principal e subcategoria. Crie a nova organização e mova os produtos em massa.',
    )
  return parent ?? null
}

/** Names are unique among the deleted too. A deleted category gives its name up to a live one that takes it. */
function releaseName(db: Db, deleted: readonly CategoryRow[]): void {
  // The id in the suffix keeps the freed names apart: Doces with id 7 becomes "Doces (excluída
  // 7)".
  for (const { id, name } of deleted)
    statement(db, 'UPDATE categories SET name = ? WHERE id = ?').run(`${name} (excluída ${id})`, id)
}

/** How many products go by another name now. A new spelling reaches them too: lists find a category letter by letter. */
function renameInProducts(stored: CategoryRow, name: string, parentName = ''): number {
  // Compares exactly, so a change of capitals alone goes on to the products.
  if (stored.name === name) return 0
  const moved = moveProducts(stored, name, parentName)
  // From "doces" to "Doces" the products are updated but the result is 0, because the name is
  // still the same one. From "Doces" to "Sobremesas" it is the number of products changed.
  return stored.name.trim().toLowerCase() === name.toLowerCase() ? 0 : moved
}

/**
 * Writes the new name wherever the old one stands and returns how many products changed. It has to
 * run in the caller's transaction, or category and products could end up with different names.
 */
function moveProducts(stored: CategoryRow, name: string, parentName: string): number {
  const { db } = state
  const stamp = now()
  // A subcategory is matched together with its main category, so a product with the same
  // subcategory text under another main category is left alone.
  if (stored.parent_id)
    return statement(
      db,
      `UPDATE products SET subcategory = ?, updated_at = ? WHERE ${same('category')} AND ${same('subcategory')}`,
    ).run(name, stamp, parentName, stored.name).changes
  // Operation areas filter by the main category's name, so only this branch has to carry the name
  // over to them.
  renameInAreas(stored.name, name)
  return statement(db, `UPDATE products SET category = ?, updated_at = ? WHERE ${same('category')}`).run(
    name,
    stamp,
    stored.name,
  ).changes
}

const renameInAreas = (from: string, to: string) =>
  statement(state.db, `UPDATE operation_areas SET category_filter = ? WHERE ${same('category_filter')}`).run(to, from)

/**
 * Call it after the commit, since it tells others to read the data again. Products are in the
 * scopes because their category names may have changed along with the categories.
 */
function categoriesChanged(reason: SyncReason): void {
  setSetting('storefront_pending_sync', '1')
  scheduleOperationalSync(reason)
  clearProductPages()
  emitSyncedDataUpdated({ source: 'category-save', applied: 1, scopes: ['categories', 'products'] })
}

const chosenIds = (ids: unknown): number[] => {
  // Takes one id or a list, and drops duplicates and whatever is no number: [3, '3', 'x'] becomes
  // [3].
  const chosen = [...new Set((Array.isArray(ids) ? ids : [ids]).map(Number).filter(Boolean))]
  if (!chosen.length) throw new Error('Selecione ao menos uma categoria.')
  return chosen
}

/**
 * The values arrive unchecked. bulkUpdateCategories picks out the usable ones, and a field that is
 * absent leaves its column alone.
 */
export type CategoryChanges = {
  color?: unknown
  icon?: unknown
  active?: unknown
  storefront_visible?: unknown
  kitchen_route?: unknown
  description_append?: unknown
}

export function bulkUpdateCategories({ ids, changes = {} }: { ids: unknown; changes?: CategoryChanges }) {
  const chosen = chosenIds(ids)
  const values: Partial<CategoryRow> = {}
  // A colour that is not valid is skipped here, where saveCategory would put the default in its
  // place. If nothing else is left to change, the call is refused below.
  if (isColor(changes.color)) values.color = textOf(changes.color)
  if (textOf(changes.icon)) values.icon = textOf(changes.icon).slice(0, 32)
  // A blank flag means no change. Without this test flagOf would turn it into a value and
  // overwrite the column in every chosen category.
  for (const flag of ['active', 'storefront_visible', 'kitchen_route'] as const)
    if (textOf(changes[flag])) values[flag] = flagOf(changes[flag])
  if (changes.description_append !== undefined) values.description = textOf(changes.description_append).slice(0, 500)
  // These names come from the keys set above and not from the caller's keys, which is why they may
  // be joined into the SQL text. The values themselves are bound by name.
  const columns = Object.keys(values)
  if (!columns.length) throw new Error('Escolha pelo menos uma alteração para aplicar.')

  const { db } = state
  const count = db
    .transaction(() => {
      // The ids travel as one JSON parameter, so the statement does not change with their number.
      // The count is the rows found, so an id without a row adds nothing.
      const { changes: count } = statement(
        db,
        `UPDATE categories SET ${columns.map(column => `${column} = @${column}`).join(', ')}, updated_at = @stamp
         WHERE id IN (SELECT value FROM json_each(@ids))`,
      ).run({ ...values, stamp: now(), ids: JSON.stringify(chosen) })
      audit(state.currentOperator?.id, 'categories.bulk_update', { ids: chosen, fields: Object.keys(changes) })
      return count
    })
    .immediate()
  categoriesChanged('da edição em massa de categorias')
  return { ok: true as const, count }
}

/** Takes categories away. Their products move to the chosen one or stay without; none is deleted. */
export function deleteCategories({ ids, replacementId = 0 }: { ids: unknown; replacementId?: number | null }) {
  const chosen = chosenIds(ids)
  // With 0, null or an id that is not live there is no replacement, and the products lose the
  // category that goes.
  const replacement = liveCategory(replacementId)
  if (replacement && chosen.includes(replacement.id))
    throw new Error('A categoria de destino não pode estar entre as categorias excluídas.')
  const { db } = state
  const idList = JSON.stringify(chosen)
  // Subcategories first: their products follow them, whatever then becomes of the main category.
  const removed = statement<CategoryRow>(
    db,
    `SELECT * FROM categories WHERE id IN (SELECT value FROM json_each(?)) AND ${live} ORDER BY parent_id IS NULL, id`,
  ).all(idList)
  if (!removed.length) throw new Error('Nenhuma categoria encontrada.')

  const stamp = now()
  const above = replacement?.parent_id ? liveCategory(replacement.parent_id) : undefined
  // Translates the replacement into the two product columns. Sucos under Bebidas gives Bebidas and
  // Sucos, and the main category Bebidas gives Bebidas and ''. Without a replacement, category
  // stays undefined, which the update below relies on.
  const target = { category: above?.name ?? replacement?.name, subcategory: above ? replacement!.name : '' }
  let movedProducts = 0
  db.transaction(() => {
    for (const category of removed) {
      // The main category is still found when it is being deleted too, because the rows are marked
      // only after this loop.
      const main = category.parent_id ? liveCategory(category.parent_id) : undefined
      // May throw when subcategories would be left without a main category. The transaction then
      // takes back all that the loop has done so far.
      if (!category.parent_id) moveSubcategories(category, chosen, replacement, stamp)
      // Condition and names must match in number and order: two placeholders for a subcategory,
      // one for a main category.
      const condition = category.parent_id ? `${same('category')} AND ${same('subcategory')}` : same('category')
      const names = category.parent_id ? [main?.name ?? '', category.name] : [category.name]
      // Without a replacement, products of a deleted subcategory stay in its main category with an
      // empty subcategory, and those of a deleted main category end with both columns empty.
      movedProducts += statement(
        db,
        `UPDATE products SET category = ?, subcategory = ?, updated_at = ? WHERE ${condition}`,
      ).run(target.category ?? main?.name ?? '', target.subcategory, stamp, ...names).changes
      if (!category.parent_id) renameInAreas(category.name, target.category ?? '')
    }
    // The rows stay and keep their names, so a later save under the same name can bring them back.
    // The live condition leaves the date of an earlier deletion untouched.
    statement(
      db,
      `UPDATE categories SET active = 0, storefront_visible = 0, deleted_at = @stamp, updated_at = @stamp
       WHERE id IN (SELECT value FROM json_each(@idList)) AND ${live}`,
    ).run({ stamp, idList })
    audit(state.currentOperator?.id, 'categories.delete', {
      ids: chosen,
      replacementId: replacement?.id ?? null,
      replacementName: replacement?.name ?? '',
      movedProducts,
    })
  }).immediate()
  categoriesChanged('da exclusão de categorias')
  // Here removed counts the live categories found, which can be fewer than the ids asked for.
  return {
    ok: true as const,
    removed: removed.length,
    movedProducts,
    replacement: replacement?.name ?? '',
    tombstoned: true as const,
  }
}

/** Subcategories that stay need a main category to stand under. */
function moveSubcategories(
  main: CategoryRow,
  leaving: readonly number[],
  replacement: CategoryRow | undefined,
  stamp: string,
): void {
  const { db } = state
  // Children that are deleted in the same call do not count, so a main category can go together
  // with all its subcategories and needs no replacement.
  const staying = statement<CategoryRow>(db, `SELECT * FROM categories WHERE parent_id = ? AND ${live}`)
    .all(main.id)
    .filter(({ id }) => !leaving.includes(id))
  if (!staying.length) return
  // The replacement must be a main category itself, or the moved ones would stand on a third
  // level.
  if (!replacement || replacement.parent_id)
    throw new Error(
      `A categoria “${main.name}” possui ${staying.length} subcategoria(s). Escolha outra categoria principal como destino antes de excluir.`,
    )
  for (const { id } of staying)
    statement(db, 'UPDATE categories SET parent_id = ?, updated_at = ? WHERE id = ?').run(replacement.id, stamp, id)
}

/** A product may stand in a category without a subcategory, never the other way round. */
export function assertProductCategory(category: string, subcategory: string): void {
  if (!subcategory) return
  if (!category) throw new Error('Escolha a categoria principal antes da subcategoria.')
  // Both the subcategory and its main category must be live to count as a pair.
  const pairs = statement<{ main: string; sub: string }>(
    state.db,
    `SELECT p.name AS main, c.name AS sub FROM categories c JOIN categories p ON p.id = c.parent_id
     WHERE COALESCE(c.deleted_at, '') = '' AND COALESCE(p.deleted_at, '') = ''`,
  ).all()
  // toLowerCase also covers accented capitals, but an accent still counts: "AÇAÍ" equals "açaí",
  // "Acai" does not.
  const equal = (one: string, other: string) => one.trim().toLowerCase() === other.trim().toLowerCase()
  if (!pairs.some(({ main, sub }) => equal(main, category) && equal(sub, subcategory)))
    throw new Error(
      `A subcategoria “${subcategory}” não pertence à categoria “${category}”. Atualize a seleção do produto.`,
    )
}

/** All that go by a name, in any spelling, the deleted ones too. */
const alikeIn = (db: Db, name: string): CategoryRow[] => {
  // The folding happens in code on both sides, so every row is read and compared here instead of
  // in the SQL.
  const key = foldSearchText(name)
  return statement<CategoryRow>(db, 'SELECT * FROM categories')
    .all()
    .filter(row => foldSearchText(oneLine(row.name)) === key)
}

/** Whether a name means subcategories alone, so that no main category can have it. */
export function isSubcategoryName(db: Db, name: unknown): boolean {
  const known = alikeIn(db, oneLine(name)).filter(row => !row.deleted_at)
  // The length test is needed because every() is true for an empty list, and an unknown name would
  // then pass for a subcategory.
  return known.length > 0 && known.every(row => row.parent_id)
}

/**
 * The stored name of the main category that a text means, created when there is none. Runs inside the transaction of
 * the product that needs it: one that is not stored leaves no category behind.
 */
export function ensureProductCategory(db: Db, category: unknown, stamp = now(), userId: number | null = null): string {
  const name = oneLine(category)
  if (!name) return ''
  if (name.length < 2 || name.length > 100) throw new Error('A categoria deve ter entre 2 e 100 caracteres.')
  // From here a live main category wins, then a live subcategory refuses the name, then a deleted
  // main category is restored, and only then is a new row made.
  const alike = alikeIn(db, name)
  const known = alike.filter(row => !row.deleted_at)
  const main = known.find(row => !row.parent_id)
  if (main) return main.name
  if (known.length) throw new Error('Este nome já é uma subcategoria. Escolha a categoria principal ou use outro nome.')

  const deleted = alike.find(row => !row.parent_id)
  const sort_order = nextPlace(db)
  // All rows in alike are deleted by now. With no main category among them to restore, a deleted
  // subcategory with exactly this name has to free it before the insert.
  if (!deleted)
    releaseName(
      db,
      alike.filter(row => row.name === name),
    )
  if (deleted) updateRow(db, categories, deleted.id, { deleted_at: '', active: 1, sort_order, updated_at: stamp })
  const id = deleted?.id ?? insertRow(db, categories, { name, sort_order, created_at: stamp, updated_at: stamp })
  // Written through the db that was passed in, so the entry belongs to the same transaction as the
  // product.
  statement(db, 'INSERT INTO audit_logs (user_id, action, details, created_at) VALUES (?, ?, ?, ?)').run(
    userId,
    'categories.create',
    JSON.stringify({ id, name: deleted?.name ?? name, source: 'product-save', restored: !!deleted }),
    stamp,
  )
  // A restored category keeps its old spelling. The product must store this result and not the
  // text that was typed, or the two names could differ.
  return deleted?.name ?? name
}

/** A subcategory of this name under its category, made where it is missing; '' where the name means something else. */
export function ensureProductSubcategory(category: string, subcategory: unknown, stamp: string): string {
  const { db } = state
  const name = oneLine(subcategory)
  // An empty category skips the query and ends in the '' below.
  const main = category && statement<CategoryRow>(db, `SELECT * FROM categories WHERE ${same('name')}`).get(category)
  // A name of unfit length gives '' here, where ensureProductCategory throws, so the subcategory
  // text does not stop the caller.
  if (!main || main.parent_id || name.length < 2 || name.length > 100) return ''
  const known = statement<CategoryRow>(db, `SELECT * FROM categories WHERE ${same('name')}`).get(name)
  // A name belongs to one category in the whole table. If Sucos stands under Bebidas, asking for
  // it under Mercearia gives '' and creates nothing.
  if (known) return known.parent_id === main.id && !known.deleted_at ? known.name : ''
  insertRow(db, categories, {
    name,
    parent_id: main.id,
    sort_order: nextPlace(db),
    created_at: stamp,
    updated_at: stamp,
  })
  return name
}
