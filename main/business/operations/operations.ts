/*
 * Stores the operations of a shop with their areas and reads them back. Reading passes through
 * withAreas, which shows active rows alone, and the first listing of an empty table seeds it by
 * the shop's segment. Operations and their areas are written in one immediate transaction, so
 * neither is stored without the other. Deleting marks an operation as inactive, while replacing by
 * a preset really removes the rows.
 */
import { type Fields, listOf, textOf } from '../../../common/fields'
import { foldSearchText } from '../../../common/text'
import { businessOperations, operationAreas } from '../../database/schema/shop'
import type { RowOf } from '../../database/schema/table'
import { statement } from '../../database/statements'
import { insertRow } from '../../database/write-row'
import { now } from '../../frame/clock'
import { getSetting } from '../../frame/settings'
import { state } from '../../frame/state'
import { operationPreset, operationPresets, presetOfSegment } from './presets'

type Operation = RowOf<typeof businessOperations>
type Area = RowOf<typeof operationAreas>

/**
 * Follows WHERE directly in both queries of withAreas, so both tables need these three columns.
 */
const order = 'active = 1 ORDER BY sort_order, name'

/** The parts that a shop is run in, each with the areas that a till may be opened for. */
export function listOperations() {
  const { db } = state
  // Looks at inactive rows too: a shop whose operations were all deleted stays empty and is not
  // seeded a second time.
  if (!statement(db, 'SELECT 1 FROM business_operations LIMIT 1').get())
    storePreset(presetOfSegment(getSetting('business_segment')), false)
  return withAreas()
}

function withAreas() {
  const { db } = state
  // Read once for all operations and then shared out; filter keeps the sorted order within each
  // operation.
  const areas = statement<Area>(db, `SELECT * FROM operation_areas WHERE ${order}`).all()
  return statement<Operation>(db, `SELECT * FROM business_operations WHERE ${order}`)
    .all()
    .map(operation => ({ ...operation, areas: areas.filter(area => area.operation_id === operation.id) }))
}

type OpenArea = Area & { operation_name: string; operation_template: string; operation_description: string }

/**
 * An area is found while both it and its operation are active; otherwise the answer is null.
 */
export function operationArea({ id }: { id?: number | string } = {}): OpenArea | null {
  const area = statement<OpenArea>(
    state.db,
    `SELECT a.*, o.name AS operation_name, o.template AS operation_template, o.description AS operation_description
     FROM operation_areas a JOIN business_operations o ON o.id = a.operation_id
     WHERE a.id = ? AND a.active = 1 AND o.active = 1`,
  ).get(Number(id) || 0)
  return area ?? null
}

export const listOperationPresets = () => operationPresets

/** Codes are unique among the deleted too, so each ends with the moment at which it was made. */
function uniqueCode(base: string): string {
  let at = Date.now()
  const code = () => `${base}-${at.toString(36)}`
  // code() reads the moment anew, so a taken code is followed by the one a millisecond later.
  while (statement(state.db, 'SELECT 1 FROM business_operations WHERE code = ?').get(code())) at++
  return code()
}

/** Adds a prepared operation, or puts it in the place of all that there are. */
export function saveOperationPreset(template: string, replace: boolean) {
  const id = storePreset(template, replace)
  // The new row has to count as active from the start, or withAreas would leave it out and find
  // would come back with nothing.
  return withAreas().find(operation => operation.id === id)!
}

function storePreset(template: string, replace: boolean): number {
  const { db } = state
  const { areas, ...preset } = operationPreset(template)
  const { color, icon } = preset
  const stamps = { created_at: now(), updated_at: now() }
  // Inside a running transaction, as in a profile switch, better-sqlite3 makes this one a
  // savepoint, so a later failure outside undoes it as well.
  return db
    .transaction(() => {
      // Takes the inactive rows along, and the areas before the operations that they point to.
      if (replace) {
        statement(db, 'DELETE FROM operation_areas').run()
        statement(db, 'DELETE FROM business_operations').run()
      }
      const id = insertRow(db, businessOperations, { ...preset, code: uniqueCode(template), template, ...stamps })
      for (const [at, [name, category_filter]] of areas.entries())
        insertRow(db, operationAreas, {
          operation_id: id,
          name,
          category_filter,
          color,
          icon,
          sort_order: at,
          ...stamps,
        })
      return id
    })
    .immediate()
}

export function applyOperationPreset({
  template = 'custom',
  replace = false,
}: {
  template?: string
  replace?: boolean
}) {
  // The row is stored before the list is read, so the list already holds it.
  return { row: saveOperationPreset(template, replace), operations: listOperations() }
}

export type SaveOperation = Fields & { id?: number; name: string; areas?: readonly Fields[] }

/** Creates or changes an operation. Areas that are sent take the place of those there were. */
export function saveOperation(request: SaveOperation) {
  const name = textOf(request.name)
  if (!name) throw new Error('Informe o nome da operação.')
  const { db } = state
  const stamp = now()
  // Written as a whole on a change too: a request without a colour or an icon sets the default,
  // not the former value.
  const values = {
    name,
    description: textOf(request.description),
    color: textOf(request.color) || '#1463ff',
    icon: textOf(request.icon) || 'store',
    updated_at: stamp,
  }

  const known = Number(request.id) || 0

  db.transaction(() => {
    const id = known || insertRow(db, businessOperations, { ...values, code: newCode(request), created_at: stamp })
    if (known) {
      // No changed row means an unknown id. Throwing here ends the transaction before any area is
      // touched.
      const { changes } = statement(
        db,
        `UPDATE business_operations SET name = @name, description = @description, color = @color, icon = @icon,
           active = @active, updated_at = @updated_at WHERE id = @id`,
      ).run({ ...values, active: request.active === false ? 0 : 1, id })
      if (!changes) throw new Error('Operação não encontrada.')
    }
    // A missing list keeps the areas as they are, whereas an empty one goes on and removes them
    // all.
    if (!Array.isArray(request.areas)) return

    statement(db, 'DELETE FROM operation_areas WHERE operation_id = ?').run(id)
    // Nameless areas go before the numbering, so sort_order has no gaps.
    const areas = listOf(request.areas).filter(area => textOf(area.name))
    for (const [at, area] of areas.entries())
      insertRow(db, operationAreas, {
        operation_id: id,
        name: textOf(area.name),
        category_filter: textOf(area.categoryFilter),
        mode: textOf(area.mode) || 'products',
        color: textOf(area.color) || values.color,
        icon: textOf(area.icon) || 'layers',
        sort_order: at,
        created_at: stamp,
        updated_at: stamp,
      })
  }).immediate()
  return listOperations()
}

function newCode({ code, name }: SaveOperation): string {
  // A code that was sent goes before the name. "Açaí & Cia" folds to plain letters, and the run of
  // signs between the words becomes one hyphen: "acai-cia".
  const base = foldSearchText(code || name)
    .replace(/[^a-z0-9]+/g, '-')
    .replace(/^-+|-+$/g, '')
  // A name made up of signs leaves an empty base, hence the stand-by with the time.
  return uniqueCode(base || `op-${Date.now()}`)
}

export function deleteOperation({ id }: { id: number }) {
  // The areas keep their own mark, yet operationArea no longer finds them, as it asks for an
  // active operation too. An unknown id changes nothing and is no error.
  statement(state.db, 'UPDATE business_operations SET active = 0, updated_at = ? WHERE id = ?').run(
    now(),
    Number(id) || 0,
  )
  return listOperations()
}
