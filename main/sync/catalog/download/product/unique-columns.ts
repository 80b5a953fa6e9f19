/*
 * Clears values out of unique columns of the products table on a terminal, so that a product from
 * the Host is not refused because of them. One way in starts from the database's refusal:
 * makeWayFor reads the column out of the message and either releases the cloud key or passes the
 * column on. The other is a direct call, which takes a default column. Both end in a check of
 * role, name and live schema before anything is written. The count of changed rows decides the
 * answer, and zero means that nothing gave way.
 */
import { releaseProductCloudKeyForCanonical } from '../../../../catalog/keys/product-binding'
import { productByCatalogKey } from '../../../../catalog/product-rows'
import { deviceRoleState } from '../../../../computer/role'
import { statement } from '../../../../database/statements'
import { messageOf } from '../../../../frame/failure'
import { appendRuntimeLog } from '../../../../frame/runtime-log'
import { state } from '../../../../frame/state'

/*
 * Files of older versions have columns that this program doesn't know and that allow each value once. What a terminal
 * wrote there itself may keep the Host's products out, so it gives way.
 */

type Column = { name: string; type: string; notnull: number; hidden: number }

function terminalProductUniqueColumns() {
  const { db } = state
  const columns = statement<Column>(
    db,
    'SELECT lower(name) AS name, type, "notnull", hidden FROM pragma_table_xinfo(\'products\')',
  ).all()
  // An index over two columns gives two rows here and fails count(*) = 1; an index on an
  // expression has no column name and falls out too. max() only picks the single name of its
  // group.
  const unique = statement<{ name: string }>(
    db,
    `SELECT lower(max(i.name)) AS name FROM pragma_index_list('products') l, pragma_index_info(l.name) i
     WHERE l."unique" = 1 GROUP BY l.name HAVING count(*) = 1 AND max(i.name) IS NOT NULL`,
  ).all()
  return {
    columns: new Map(columns.map(column => [column.name, column])),
    unique: new Set(unique.map(row => row.name)),
  }
}

export function neutralizeTerminalLegacyProductUniqueIdentifiers(name = 'serial_fiscal_product_id') {
  const nothing = { changed: 0, columns: [] as string[] }
  const column = name.trim().toLowerCase()
  if (deviceRoleState().role !== 'terminal') return nothing
  // The name becomes part of the SQL text in neutralize, where a column can't be a bound
  // parameter, so nothing but a plain identifier may pass.
  if (!/^[a-z_][a-z0-9_]*$/.test(column) || ['id', 'barcode', 'cloud_sync_key'].includes(column)) return nothing
  const known = terminalProductUniqueColumns()
  const found = known.columns.get(column)
  // Generated columns are listed as hidden and can't be updated.
  if (!found || found.hidden || !known.unique.has(column)) return nothing
  try {
    const changed = neutralize(found)
    if (!changed) return nothing
    appendRuntimeLog(`Cópia exata do Host: ${changed} vínculo(s) legado(s) neutralizado(s) em ${column}.`)
    return { changed, columns: [column] }
  } catch (error) {
    appendRuntimeLog(`Identificador legado ${column} não pôde ser neutralizado automaticamente: ${messageOf(error)}`)
    return nothing
  }
}

/** Only values that are still in the way: with a required column every new product brings one. */
function neutralize({ name, type, notnull }: Column): number {
  const set = (value: string, inTheWay: string) =>
    statement(
      state.db,
      `UPDATE products SET ${name} = ${value}, cloud_payload_hash = '', cloud_synced_at = '' WHERE ${inTheWay}`,
    ).run().changes
  // A unique index in SQLite takes any number of NULLs, so an optional column is simply emptied.
  if (!notnull) return set('NULL', `${name} IS NOT NULL`)
  // The row's id makes the number unique: id 7 becomes -1000000007. Rows that have theirs already
  // are skipped, so a repeated call counts only new ones.
  if (/INT|REAL|NUM|DEC|DOUBLE|FLOAT/i.test(type)) return set('-(1000000000 + id)', `${name} <> -(1000000000 + id)`)
  return set("'terminal-legacy-' || id || '-' || lower(hex(randomblob(5)))", `${name} NOT LIKE 'terminal-legacy-%'`)
}

const productUniqueConstraintColumn = (error: unknown): string =>
  /UNIQUE constraint failed:\s*products\.(\w+)/i.exec(messageOf(error))?.[1]?.toLowerCase() ?? ''

/** After a refusal: true when what stood in the way of the received product gave way. */
export function makeWayFor(key: string, error: unknown): boolean {
  const column = productUniqueConstraintColumn(error)
  if (!column) return false
  // The key has its own way because the neutralizer refuses it. It refuses barcode as well, so a
  // barcode conflict ends in false here.
  const { changed } =
    column === 'cloud_sync_key'
      ? releaseProductCloudKeyForCanonical(key, productByCatalogKey(key)?.id ?? 0)
      : neutralizeTerminalLegacyProductUniqueIdentifiers(column)
  if (!changed) return false
  appendRuntimeLog(`Conflito exclusivo em products.${column} corrigido; reaplicando o produto canônico do Host.`)
  return true
}
