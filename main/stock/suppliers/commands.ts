/*
 * Stores a supplier sent from the phone as a new row or over an existing one. sentPerson supplies
 * the id and the common fields, and the supplier's own fields are laid over them before the write.
 */
import type { Fields } from '../../../common/fields'
import { said, sentText } from '../../../common/said'
import { suppliers } from '../../database/schema/stock'
import type { RowOf } from '../../database/schema/table'
import { insertRow, updateRow } from '../../database/write-row'
import { state } from '../../frame/state'
import { sentPerson } from '../../records/sent-person'
import type { CommandHandlers, CommandResult } from '../../sync/commands/command'

function upsertSupplier(payload: Fields): CommandResult {
  const { id, row } = sentPerson(payload, 'suppliers', 'fornecedor')
  const values: Partial<RowOf<typeof suppliers>> = {
    ...row,
    ...said({
      contact_name: sentText(payload, 190, 'contactName', 'contact_name'),
      address: sentText(payload, 500, 'address'),
      note: sentText(payload, 1000, 'note'),
    }),
  }
  // Without an id the supplier is new, and its creation takes the same stamp as its last change.
  if (!id)
    return { supplierId: insertRow(state.db, suppliers, { ...values, created_at: row.updated_at }), created: true }
  updateRow(state.db, suppliers, id, values)
  return { supplierId: id, updated: true }
}

/** Suppliers that somebody edits on the phone, by their ids of this computer. */
export const supplierCommands: CommandHandlers = {
  'supplier.upsert': { run: upsertSupplier, exchange: 'phone' },
}
