/*
 * Writes what the table editor sends. The code is normalised first, then an id leads to an edit
 * and no id to a creation, which brings back an archived row where one already holds the code.
 * Both paths shape the fields through the same column mapping, announce the change once the row is
 * written, and answer with the row read afresh from the database.
 */
import { type Fields, idOf, numberOf, textOf } from '../../../common/fields'
import { soundAmount } from '../../../common/money'
import { restaurantTables } from '../../database/schema/service'
import { statement } from '../../database/statements'
import { insertRow, updateRow } from '../../database/write-row'
import { audit } from '../../frame/audit'
import { now } from '../../frame/clock'
import { state } from '../../frame/state'
import { tablesChanged } from '../changed'
import { inService, tableSums } from '../rows'
import type { RestaurantTable } from '../types'
import { tableOfCode, untouched } from './furnish'
import { freeNumbers } from './numbers'
import { stillServed, tableGone } from './seat'

export type SavedTable = RestaurantTable & { restored?: true }

const tableById = (id: number): RestaurantTable | undefined =>
  statement<RestaurantTable>(state.db, 'SELECT * FROM restaurant_tables WHERE id = ?').get(id)

/** What the editor says of a table: number, name, seats, who it is reserved for. Its account is nobody's to type. */
export function saveTable(asked: Fields = {}): SavedTable {
  // The name stands in for a missing code. Only A-Z, digits, _ and - survive, so "mesa 5" becomes
  // "MESA5" and "Salão" becomes "SALO".
  const code = (textOf(asked.code) || textOf(asked.name)).toUpperCase().replace(/[^A-Z0-9_-]/g, '')
  const name = textOf(asked.name) || (code && `Mesa ${code}`)
  if (!code || !name) throw new Error('Informe o código e o nome da mesa.')
  const id = idOf(asked.id)
  return id ? edit(id, code, name, asked) : create(code, name, asked)
}

function edit(id: number, code: string, name: string, asked: Fields): RestaurantTable {
  const known = tableById(id)
  if (!known) throw tableGone()
  const other = tableOfCode(code)
  // Archived tables hold their codes too, so a clash with one is refused as well, with another
  // message.
  if (other && other.id !== id)
    throw new Error(
      other.active === 1
        ? `O código ${code} já pertence a ${other.name || 'outra mesa'}. Escolha outro código.`
        : `O código ${code} pertence a uma mesa apagada. Restaure essa mesa pelo botão Nova mesa/comanda ou escolha outro código.`,
    )
  const [sums] = tableSums('id = ?', id)
  // Money paid ahead counts as served even where no dish is open.
  const served = sums !== undefined && (inService(sums) || sums.partial_paid > 0)
  const archives = asked.active === false
  if (archives && served) throw stillServed()
  // Stored values lie under the asked ones, so a field the editor left out keeps its value instead
  // of falling back to a default. Status and total are held apart because a served table must keep
  // its own.
  const { status, total, ...described } = columnsOf({ ...known, ...asked })
  const free = archives || status === 'available'
  updateRow(state.db, restaurantTables, id, {
    ...{ ...described, code, name, active: archives ? 0 : 1, updated_at: now() },
    ...(described.notes !== textOf(known.notes) && { written_notes: described.notes }),
    // The editor may have been open since before these guests came.
    ...(!served && (free ? { status: 'available', total: 0 } : { status, total })),
  })
  tablesChanged('delivery-table-save', 'de uma mesa/comanda atualizada')
  return tableById(id)!
}

function create(given: string, givenName: string, asked: Fields): SavedTable {
  const { db } = state
  let [code, name] = [given, givenName]
  let archived = tableOfCode(code)
  if (archived?.active === 1) {
    // A code in use by an active table doesn't fail: with 1 to 5 taken, asking for 5 gives 6. A
    // name of its own such as "Varanda" stays; "Mesa 5" becomes "Mesa 6".
    code = String(freeNumbers().next().value)
    if (!textOf(asked.name) || /^mesa \d+$/i.test(name)) name = `Mesa ${code}`
    // Free numbers are free among active tables only, so an archived row may hold this one and has
    // to be restored.
    archived = tableOfCode(code)
  }
  const stamp = now()
  const columns = columnsOf(asked)
  const table = {
    ...{ ...columns, code, name, active: asked.active === false ? 0 : 1, updated_at: stamp },
    written_notes: columns.notes,
    opened_at: columns.status === 'occupied' ? stamp : '',
  }
  if (!archived) {
    const id = insertRow(db, restaurantTables, { ...table, created_at: stamp })
    tablesChanged('delivery-table-save', 'de uma mesa/comanda criada')
    return tableById(id)!
  }
  const { id, name: previousName } = archived
  // The restored row and its audit entry are stored together or not at all. The new columns come
  // last, so they win over the blank ones.
  db.transaction(() => {
    updateRow(db, restaurantTables, id, { ...untouched, ...table })
    const { status } = table
    audit(state.currentOperator?.id, 'restaurant_table.restored', { tableId: id, code, name, previousName, status })
  })()
  tablesChanged('delivery-table-restored', 'de uma mesa/comanda restaurada')
  return { ...tableById(id)!, restored: true }
}

/**
 * Capacity 0 or none gives 4, -3 gives 1 and 2.9 gives 2; a negative total becomes 0.
 */
const columnsOf = (asked: Fields) => ({
  capacity: soundAmount(Math.max(1, Math.trunc(numberOf(asked.capacity)) || 4)),
  status: textOf(asked.status) || 'available',
  customer_name: textOf(asked.customer_name),
  total: soundAmount(Math.max(0, numberOf(asked.total))),
  notes: textOf(asked.notes),
  sort_order: Math.trunc(numberOf(asked.sort_order)),
})
