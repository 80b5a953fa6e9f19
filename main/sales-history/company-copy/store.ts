import { type Fields, textOf } from '../../../common/fields'
import { recordOf, storedRecord } from '../../../common/json'
import type { Db } from '../../database/connection'
import {
  hostCash,
  hostCashSessions,
  hostFiscalDocuments,
  hostHistory,
  hostSaleItems,
  hostSalePayments,
  hostSales,
} from '../../database/schema/history'
import { hostCopyOf, withHostCopy } from '../../database/schema/history-names'
import type { RowOf, Table } from '../../database/schema/table'
import { statement } from '../../database/statements'
import { state } from '../../frame/state'
import { assertTenantRequestContext, tenantRequestContext } from '../../frame/tenant-context'
import { inTurns, withCheck } from '../../frame/turns'
import { saleAccessDescriptor } from '../access'
import { copiedItems, copiedNote, copiedPayments, copiedSale, copiedSession } from './rows'
import { copiedTables } from './schema'

/** Sales of one transaction: a till that sells meanwhile waits for no more. */
const mostAtOnce = 4

const partsOfSale = [hostSalePayments, hostSaleItems, hostFiscalDocuments]

const rememberSale = `INSERT INTO host_history544 AS known (uuid, tenant, device, detail) VALUES (?, ?, ?, ?)
  ON CONFLICT (uuid) DO UPDATE SET tenant = excluded.tenant, device = excluded.device, detail = iif(
    known.detail ->> '$.asked' IS NOT NULL, json_set(excluded.detail, '$.asked', known.detail ->> '$.asked'), excluded.detail)
  RETURNING id`

/**
 * The Host's copy of what the company's other registers sold, beside its own sales. It is only read: nothing of it is
 * ever sent, moves stock or changes a sale of this computer.
 */
class HostHistory {
  /** Works like the database, but reads sales, their parts and their sessions together with the copied ones. */
  readonly view: Db
  /** The same for the copied ones alone, under their negative numbers. */
  readonly copies: Db

  constructor(private readonly db: Db) {
    const reading = (named: (table: string) => string): Db =>
      Object.create(db, { prepare: { value: (sql: string) => db.prepare(historyQuery(sql, named)) } })
    this.view = reading(withHostCopy)
    this.copies = reading(hostCopyOf)
  }

  /** Stores a page of the cloud's history and answers how many sales it had. One that comes again takes its own place. */
  async ingest(tenant: string, rows: readonly Fields[]): Promise<number> {
    if (rows.some(row => textOf(row.tenant_id) !== tenant || !textOf(row.local_uuid)))
      throw new Error('Histórico de outra empresa descartado.')
    const context = tenantRequestContext()
    await inTurns(withCheck(this.#store(tenant, rows), () => assertTenantRequestContext(context)))
    return rows.length
  }

  *#store(tenant: string, rows: readonly Fields[]): Generator<void, void> {
    for (let at = 0; at < rows.length; at += mostAtOnce) {
      this.db
        .transaction(() => {
          for (const row of rows.slice(at, at + mostAtOnce)) this.#copy(tenant, row)
        })
        .immediate()
      yield
    }
  }

  #copy(tenant: string, row: Fields): void {
    const uuid = textOf(row.local_uuid)
    if (statement(this.db, 'SELECT 1 FROM sales WHERE sync_uuid = ?').get(uuid)) return
    const device = textOf(row.device_id)
    const id = -statement<{ id: number }>(this.db, rememberSale).get(uuid, tenant, device, JSON.stringify(row))!.id
    const session = this.#sessionNumber(`${device}:${textOf(row.cash_session_local_id) || 'unknown'}`)

    this.#replace(hostCashSessions, 'id', session, [copiedSession(row, session)])
    this.#replace(hostSales, 'id', id, [copiedSale(row, { id, session })])
    this.#replace(hostSalePayments, 'sale_id', id, copiedPayments(row, id))
    this.#replace(hostSaleItems, 'sale_id', id, copiedItems(row, id))
    const note = copiedNote(row, id)
    this.#replace(hostFiscalDocuments, 'sale_id', id, note ? [note] : [])
  }

  #sessionNumber(key: string): number {
    statement(this.db, 'INSERT INTO host_cash544 (cash_key) VALUES (?) ON CONFLICT DO NOTHING').run(key)
    return -(statement(this.db, 'SELECT id FROM host_cash544 WHERE cash_key = ?').pluck().get(key) as number)
  }

  /** Deleted and written anew: where a row only takes another's place, the sums would not hear of the former one. */
  #replace({ name, columns }: Table, key: 'id' | 'sale_id', id: number, rows: readonly Fields[]): void {
    statement(this.db, `DELETE FROM ${name} WHERE ${key} = ?`).run(id)
    const names = Object.keys(columns)
    const places = names.map(() => '?').join(', ')
    const insert = statement(this.db, `INSERT INTO ${name} (${names.join(', ')}) VALUES (${places})`)
    for (const row of rows) insert.run(...names.map(column => storable(row[column])))
  }

  /** A page of the sales list, its copied sales under the name by which every computer knows them. */
  decorate<Row extends Fields, Page extends { rows: readonly Row[] }>(page: Page) {
    const rows = page.rows.map(row => {
      if (typeof row.id !== 'number' || row.id >= 0) return row
      const access = saleAccessDescriptor(row, { remote: true })
      return { ...row, id: `remote:${textOf(row.sync_uuid)}`, remote: true, local: false, access }
    })
    return { ...page, rows, historyCached: true }
  }

  /** A copied sale with everything that is known of it; null where the cloud has to be asked. */
  detail(tenant: string, uuid: string) {
    const known = statement<RowOf<typeof hostHistory>>(
      this.db,
      'SELECT * FROM host_history544 WHERE uuid = ? AND tenant = ?',
    ).get(uuid, tenant)
    const sale = known && statement<Fields>(this.db, 'SELECT * FROM host_sales544 WHERE id = ?').get(-known.id)
    if (!sale) return null
    const { device_id, device_name, device_fingerprint, payload } = storedRecord<Fields>(known.detail)
    const parts = ({ name }: Table) =>
      // Their numbers count down from the first.
      statement<Fields>(this.db, `SELECT * FROM ${name} WHERE sale_id = ? ORDER BY id DESC`).all(-known.id)
    const [note] = parts(hostFiscalDocuments)
    const told = recordOf(payload)
    return {
      sale: {
        ...sale,
        ...{ id: `remote:${uuid}`, remote: true, device_id, device_name, device_fingerprint },
        ...(note && {
          fiscal_status: note.status,
          fiscal_number: note.number,
          fiscal_access_key: note.access_key,
          fiscal_protocol: note.protocol,
        }),
      },
      items: parts(hostSaleItems),
      payments: parts(hostSalePayments),
      originDevice: { id: device_id, name: device_name, fingerprintHash: device_fingerprint },
      receiptSnapshot: told.receiptSnapshot ?? null,
      returnAdjustment447: told.returnAdjustment447,
      fiscalDocument: null,
      fiscalQueue: null,
      remote: true as const,
      cached: true as const,
    }
  }

  /** The register has been asked for something. It may do one thing, which changes the sale, and refuse the next. */
  markAsked(uuid: string): void {
    statement(this.db, "UPDATE host_history544 SET detail = json_set(detail, '$.asked', 1) WHERE uuid = ?").run(uuid)
  }

  isAskedFor(uuid: string): boolean {
    return this.#askedMark(uuid) === 1
  }

  /** Of a register that another one has replaced since. */
  isAskedInVain(uuid: string): boolean {
    return this.#askedMark(uuid) === 'in vain'
  }

  #askedMark(uuid: string): unknown {
    const mark = "SELECT detail ->> '$.asked' FROM host_history544 WHERE uuid = ?"
    return statement(this.db, mark).pluck().get(uuid)
  }

  async clear(): Promise<void> {
    const context = tenantRequestContext()
    await inTurns(withCheck(this.#empty(), () => assertTenantRequestContext(context)))
  }

  *#empty(): Generator<void, void> {
    for (const { name } of [hostSales, ...partsOfSale, hostCashSessions, hostHistory, hostCash]) {
      const some = `DELETE FROM ${name} WHERE rowid IN (SELECT rowid FROM ${name} LIMIT 200)`
      do {
        yield
      } while (statement(this.db, some).run().changes)
    }
  }

  count(): number {
    return statement(this.db, 'SELECT count(*) FROM host_history544').pluck().get() as number
  }
}

const stores = new WeakMap<Db, HostHistory>()

/** The copy that belongs to the open company. */
export function hostHistory544(): HostHistory {
  const known = stores.get(state.db) ?? new HostHistory(state.db)
  stores.set(state.db, known)
  return known
}

const readTables = new RegExp(`\\b(FROM|JOIN)(\\s+)(${copiedTables.join('|')})\\b`, 'gi')

const historyQuery = (sql: string, named: (table: string) => string): string =>
  /^\s*(SELECT|WITH|EXPLAIN)\b/i.test(sql)
    ? sql.replace(
        readTables,
        (_, word: string, space: string, table: string) => word + space + named(table.toLowerCase()),
      )
    : sql

function storable(value: unknown): unknown {
  if (value === undefined) return null
  if (typeof value === 'boolean') return Number(value)
  return typeof value === 'object' && value !== null ? JSON.stringify(value) : value
}
