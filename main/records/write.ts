/*
 * Carries out the inserts, updates, removals and bulk changes that screens ask for. An insert or
 * update finds its table in the registry, checks the operator's rights, reduces the sent data to
 * writable columns, applies the product rules where they are due, writes, and then reports the
 * change for syncing. Removing products, customers or suppliers is handed to archive operations,
 * which receive the PIN and the reason. Where a write runs inside stored, the database's refusals
 * are reworded for the person at the screen.
 */
import { isRecord } from '../../common/json'
import { byOwnerOnHost } from '../access/guards'
import { changePeople } from '../access/operators/change-people'
import { assertCurrentOperatorOwnerAdmin, requirePermission } from '../access/rights'
import { afterCatalogChange } from '../catalog/after-change'
import { setProductBulkStatus } from '../catalog/bulk/status'
import { describeConflict, isIdentityRefusal } from '../catalog/codes/identity'
import { normalizeProductConstraintError } from '../catalog/conflicts'
import { catalogEdit } from '../catalog/guard'
import { changedColumns, updateProduct, withTypedFigures } from '../catalog/price-and-stock/product'
import { archiveProducts, normalizeDeleteIds } from '../catalog/product/archive'
import { duplicateProducts } from '../catalog/product/duplicate'
import { type ProductRow, productById } from '../catalog/product-rows'
import type { SyncReason } from '../changes/reasons'
import { scheduleOperationalSync } from '../changes/schedule'
import { assertHostMasterWrite } from '../computer/role'
import { archiveCustomers } from '../customers/archive'
import { type CustomerRow, customerById, saveCustomer } from '../customers/save'
import { statement } from '../database/statements'
import { assertNotHostManaged } from '../finance/ledger/from-host'
import { removeLedgerEntry } from '../finance/purge/remove-entry'
import { now } from '../frame/clock'
import { setSetting } from '../frame/settings'
import { state } from '../frame/state'
import { clearProductPages } from '../sale/pos/page-cache'
import { archiveSuppliers } from '../stock/suppliers/archive'
import type { ListedRow } from './list'
import { productRow } from './product'
import { normalizeRow, type Row, readableRefusal } from './row'
import { type RecordTable, recordTable, withoutPin } from './tables'

export type RecordInsert = { table: string; data: object; skipStorefrontSync?: boolean }
export type RecordUpdate = RecordInsert & { id: number }

export function insertRecord({ table, data, skipStorefrontSync = false }: RecordInsert): ListedRow {
  const entry = recordTable(table)
  assertMayWrite(entry, entry.right)
  // Fields that may not be written are dropped before the product rules see the row.
  const row = byRules(table, normalizeRow(entry, sentFields(table, data), true))
  const columns = Object.keys(row)
  // A table with a field list has at least its timestamps here, so the row is empty only for
  // tables without one, such as purchases.
  if (!columns.length) throw new Error('Este cadastro é gravado somente pela tela própria dele.')
  const id = stored(row, 0, () => {
    // The editor says who else has the same document: it may be meant.
    if (table === 'customers') return saveCustomer(row as Partial<CustomerRow>, undefined, { sharedDocument: true })
    // The column names come from the prepared row, not directly from the request, and the values
    // are bound.
    const sql = `INSERT INTO ${table} (${columns.join(', ')}) VALUES (${columns.map(column => `@${column}`).join(', ')})`
    return Number(statement(state.db, sql).run(row).lastInsertRowid)
  })
  afterWrite(
    entry,
    id,
    skipStorefrontSync,
    table === 'customers' ? 'do cadastro de cliente' : `do cadastro em ${table}`,
  )
  // Read back from the database, so that the answer includes defaults and the new id.
  return recordById(table, id)!
}

/** Null when the form sent nothing that may be written. */
export function updateRecord({ table, id, data, skipStorefrontSync = false }: RecordUpdate): ListedRow | null {
  const entry = recordTable(table)
  assertMayWrite(entry, entry.right)
  const given = normalizeRow(entry, sentFields(table, data), false)
  // As in an insert, the timestamp keeps this from being empty for a table with a field list.
  if (!Object.keys(given).length) return null
  const known = existing(table, id)
  if (table === 'accounts') assertNotHostManaged([known])
  const row = byRules(table, given, known)
  // stored is outermost, so it also rewords what is thrown by the check around changes to users.
  stored<unknown>(row, known, () => change<unknown>(table, () => writeRow(table, known, row)))
  const reason: SyncReason = table === 'customers' ? 'da atualizacao do cliente' : `da atualização em ${table}`
  afterWrite(entry, known, skipStorefrontSync, reason)
  return recordById(table, known)
}

/**
 * Products and customers are saved by their own modules; other tables get an UPDATE of just the
 * columns in row. For a product only the columns that differ from the stored ones are passed on,
 * within one transaction.
 */
function writeRow(table: string, id: number, row: Row): void {
  const product = table === 'products' && productById(id)
  const customer = table === 'customers' && customerById(id)
  if (product) state.db.transaction(() => updateProduct(product, changedColumns(row, product), now()))()
  else if (customer) saveCustomer(row as Partial<CustomerRow>, customer, { sharedDocument: true })
  else {
    const set = Object.keys(row).map(column => `${column} = @${column}`)
    statement(state.db, `UPDATE ${table} SET ${set.join(', ')} WHERE id = @id`).run({ ...row, id })
  }
}

/**
 * What the page asks for is always somebody's doing: where no right opens a table, its owner or an administrator must be
 * logged in. The account book has rights of its own, which were asked for before the request came here.
 */
function assertMayWrite({ table, hostMaster }: RecordTable, right = ''): void {
  if (table.name === 'accounts') return
  const label = `Os cadastros de ${table.name}`
  if (right) requirePermission(right, 'Seu funcionário não tem permissão para alterar este cadastro.')
  else assertCurrentOperatorOwnerAdmin(`alterar ${label.toLowerCase()}`)
  if (hostMaster) assertHostMasterWrite(label)
}

/** An emptied price, cost or stock was not typed and stays. What is no record is refused where it is read. */
const sentFields = (table: string, data: unknown): unknown =>
  table === 'products' && isRecord(data) ? withTypedFigures(data) : data

/**
 * An id of 0 stands for a new record. For a product, the stored row fills in what the change
 * leaves out.
 */
function byRules(table: string, row: Row, id = 0): Row {
  return table === 'products' ? productRow(row, productById(id)) : row
}

/** Somebody must go on administering the shop. */
const change = <Result>(table: string, write: () => Result): Result =>
  table === 'users' ? changePeople(write) : write()

/** Says what the database refuses in the words of the catalog, or at least in the shop's language. */
function stored<Result>(row: Row, id: number, write: () => Result): Result {
  try {
    return write()
  } catch (error) {
    // This test must come first: readableRefusal would turn a UNIQUE failure into a general
    // sentence, while describeConflict can use the row to say what collides.
    if (isIdentityRefusal(error)) throw describeConflict(row, id)
    throw readableRefusal(normalizeProductConstraintError(error))
  }
}

/**
 * Rows of users lose their PIN hash here, so answers to inserts and updates do not carry it
 * either.
 */
const recordById = (table: string, id: number): ListedRow | null => {
  const row = statement<ListedRow>(state.db, `SELECT * FROM ${table} WHERE id = ?`).get(id)
  return row ? (table === 'users' ? withoutPin(row) : row) : null
}

/**
 * The text '7' is accepted as 7. Anything but a number or text becomes 0, since Number([7]) would
 * otherwise also give 7. Returns the id as a number for the statements that follow.
 */
function existing(table: string, id: unknown): number {
  const known = typeof id === 'number' || typeof id === 'string' ? Number(id) : 0
  if (!Number.isSafeInteger(known) || !recordById(table, known))
    throw new Error('Registro não encontrado. Atualize a tela e tente novamente.')
  return known
}

/**
 * Tables that are neither products nor marked as the Host's, such as accounts, schedule nothing
 * here.
 */
function afterWrite({ table, hostMaster }: RecordTable, id: number, skipStorefront: boolean, reason: SyncReason): void {
  if (table.name === 'products')
    afterCatalogChange({
      ids: [id],
      reason: 'de produto',
      source: 'product-record',
      images: skipStorefront ? undefined : true,
    })
  else if (hostMaster) changed(table.name, reason)
}

function changed(table: string, reason: SyncReason): void {
  if (table === 'categories') clearProductPages()
  scheduleOperationalSync(reason)
}

const deleteProducts = catalogEdit('Os produtos', archiveProducts)
const deleteSuppliers = byOwnerOnHost('Os fornecedores', archiveSuppliers)

type Approval = { pin?: unknown; reason?: string }

export function removeRecord({ table, id, pin = '', reason = '' }: { table: string; id: number } & Approval) {
  const entry = recordTable(table)
  // These three return before the rights check below and leave the approval to the operation they
  // call.
  if (table === 'products') return deleteProducts({ ids: [id], pin, reason })
  if (table === 'customers') return archiveCustomers({ ids: [id], pin, reason })
  if (table === 'suppliers') return deleteSuppliers({ ids: [id], pin, reason })
  assertMayWrite(entry)
  const known = existing(table, id)
  if (table === 'accounts') {
    removeLedgerEntry(known)
    return { ok: true as const }
  }
  // A vendor is only made inactive and keeps its row; the other tables reaching this point lose
  // theirs. If other rows still refer to it, the foreign key refusal is reworded as a record in
  // use. No row values are at hand, hence the empty object.
  stored({}, known, () =>
    table === 'vendors'
      ? statement(state.db, 'UPDATE vendors SET active = 0, updated_at = ? WHERE id = ?').run(now(), known)
      : change(table, () => statement(state.db, `DELETE FROM ${table} WHERE id = ?`).run(known)),
  )
  if (entry.hostMaster) changed(table, `da remoção em ${table}`)
  return { ok: true as const }
}

export type BulkRequest = { table: string; ids: unknown[]; action: 'activate' | 'deactivate' | 'duplicate' } & Approval

export function changeRecords({ table, ids, action, pin = '', reason = '' }: BulkRequest) {
  const entry = recordTable(table, 'Selecione registros')
  // Anything but a list counts as an empty selection and is refused on the next line.
  const chosen = normalizeDeleteIds(Array.isArray(ids) ? ids : [])
  if (!chosen.length) throw new Error('Selecione registros')
  assertMayWrite(entry)
  // Must precede the check of the action, which accepts only activating and deactivating. For
  // other tables a duplicate therefore ends in that refusal.
  if (table === 'products' && action === 'duplicate') {
    duplicateProducts({ ids: chosen }, copySku)
    return { ok: true as const }
  }
  if (action !== 'activate' && action !== 'deactivate') throw new Error('Esta ação não existe para estes registros.')
  const active = action === 'activate'
  if (table === 'products') return setProductBulkStatus({ ids: chosen, active })
  // Deactivating customers or suppliers means archiving them, with PIN and reason. Activating them
  // continues to the plain update below.
  if (table === 'customers' && !active) return archiveCustomers({ ids: chosen, pin, reason })
  if (table === 'suppliers' && !active) return deleteSuppliers({ ids: chosen, pin, reason })
  // Accounts, for example, have no such column and are refused here instead of by the database.
  if (!Object.hasOwn(entry.table.columns, 'active'))
    throw new Error('Estes registros não podem ser ativados nem desativados.')
  // The ids travel as one JSON text, so the statement stays the same for a selection of any
  // length.
  const { changes } = change(table, () =>
    statement(
      state.db,
      `UPDATE ${table} SET active = ?, updated_at = ? WHERE id IN (SELECT value FROM json_each(?))`,
    ).run(active ? 1 : 0, now(), JSON.stringify(chosen)),
  )
  // Only a selection without a single match is refused; ids that no longer exist are passed over
  // if others were changed.
  if (!changes) throw new Error('Registro não encontrado. Atualize a tela e tente novamente.')
  if (table === 'categories') setSetting('storefront_pending_sync', '1')
  if (entry.hostMaster)
    changed(table, table === 'categories' ? 'do status das categorias' : `da alteração em massa de ${table}`)
  return { ok: true as const }
}

/** Several copies may be made within one millisecond. */
function copySku({ sku }: ProductRow): string {
  const taken = statement(state.db, 'SELECT 1 FROM products WHERE sku = ? COLLATE NOCASE')
  let stamp = Date.now()
  while (taken.get(`${sku}-COPIA-${stamp}`)) stamp++
  return `${sku}-COPIA-${stamp}`
}
