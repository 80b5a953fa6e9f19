import { closeSync, existsSync, fstatSync, ftruncateSync, openSync, readFileSync, readSync, writeSync } from 'node:fs'
import { messageOf } from '../../frame/failure'
import { appendRuntimeLog } from '../../frame/runtime-log'
import { writeWhole } from '../../frame/whole-file'
import { type Db, PdvDatabase } from '../connection'
import { sqliteLooksValid } from './sqlite-file'

/*
 * SQLite finds every table through a list that lies in the same file. Where a page of it is damaged, nothing of the file
 * can be read any more, so a second list stands beside it. It also tells the program's own triggers and views from those
 * that came into the file by another hand.
 */

const listPath = (database: string): string => `${database}.tables`

/** Whether the company had a database here before. */
export const hasTableList = (database: string): boolean => existsSync(listPath(database))

export function keepTableList(db: Db, path: string): void {
  const list = JSON.stringify(db.prepare("SELECT * FROM sqlite_master WHERE type <> 'index' ORDER BY name").all())
  if (readList(path) === list) return
  try {
    writeWhole(listPath(path), list)
  } catch (error) {
    appendRuntimeLog(`A lista de tabelas não foi guardada: ${messageOf(error)}`)
  }
}

function readList(path: string): string {
  try {
    return readFileSync(listPath(path), 'utf8')
  } catch {
    return ''
  }
}

type Entry = { type: string; name: string; tbl_name: string; rootpage: number; sql: string }

function entries(database: string): Entry[] {
  try {
    return JSON.parse(readList(database) || '[]')
  } catch {
    return []
  }
}

/** The triggers and views that the program left in this place, by their text; empty where an older version closed it. */
export const knownObjects = (database: string): ReadonlySet<string> =>
  new Set(entries(database).flatMap(({ type, sql }) => (type === 'table' ? [] : sql)))

/** Gives a copy of a damaged database the list that was kept beside it. It has no indexes: only its rows can be read. */
export function restoreTableList(copy: string, database: string): string {
  const tables = entries(database).filter(({ type }) => type === 'table')
  if (!tables.length) throw new Error('Não há outra lista de tabelas.')
  const freePages = writeFirstPage(copy, Math.max(...tables.map(({ rootpage }) => rootpage)))
  const db = new PdvDatabase(copy)
  try {
    db.unsafeMode().pragma('writable_schema = ON')
    const add = db.prepare('INSERT INTO sqlite_master VALUES (@type, @name, @tbl_name, @rootpage, @sql)')
    for (const table of tables) add.run(table)
  } finally {
    db.close()
  }
  // SQLite would have written into these pages. Whoever reads the others must know which ones hold nothing any more.
  const file = openSync(copy, 'r+')
  try {
    writeSync(file, freePages, 0, freePages.length, freeList)
  } finally {
    closeSync(file)
  }
  return copy
}

/** Where the first page says how many there are, and which are free. */
const pageCount = 28
const freeList = 32

/** Answers which pages were free. An empty list. What is added to it must lie behind all other pages, also behind those that a cut file has lost. */
function writeFirstPage(path: string, lastKnown: number): Buffer {
  const empty = new PdvDatabase(':memory:')
  empty.pragma('user_version = 1')
  const page = empty.serialize()
  empty.close()
  const file = openSync(path, 'r+')
  try {
    const former = Buffer.alloc(page.length)
    readSync(file, former, 0, page.length, 0)
    const looksValid = sqliteLooksValid(path)
    const said = looksValid ? former.readUInt32BE(pageCount) : 0
    const count = Math.max(lastKnown, said, Math.ceil(fstatSync(file).size / page.length))
    ftruncateSync(file, count * page.length)
    page.writeUInt32BE(count, pageCount)
    writeSync(file, page, 0, page.length, 0)
    // A list that agrees with no count is one that nobody can use.
    return looksValid
      ? Buffer.from(former.subarray(freeList, freeList + 8))
      : Buffer.from([0, 0, 0, 0, 255, 255, 255, 255])
  } finally {
    closeSync(file)
  }
}
