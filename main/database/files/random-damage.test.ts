/*
 * Damages one sector of a shop's database again and again, repairs it and compares the sales that
 * come back with those that were there. The database is built once, with a backup from before the
 * last changes, and dbstat tells which sales lie on which page. With that map a round can tell a
 * loss that the sector explains from one that it doesn't.
 */
import { readFileSync, writeFileSync } from 'node:fs'
import { dirname, join } from 'node:path'
import { expect, test } from 'vitest'
import { drawOf } from '../../../tests/agree/draw'
import { emptyComputer } from '../../../tests/empty-computer'
import { state } from '../../frame/state'
import { closeDatabase } from '../companies/switch'
import type { Db } from '../connection'
import { initDb } from '../open'
import { recoverSqliteAfterIoFailure } from './recovery'
import { copySqliteFamily, readSqliteFile } from './sqlite-file'

const computer = emptyComputer()

/** `DAMAGES=500 npx vitest run random-damage` looks longer. */
const times = Number(process.env.DAMAGES ?? 16)

/**
 * NOT INDEXED reads the rows from the table itself, not from an index that may say something else.
 * As JSON, two states of a sale compare in one step, with all their columns.
 */
const salesIn = (db: Db) =>
  new Map(
    db
      .prepare<[], { id: number }>('SELECT * FROM sales NOT INDEXED ORDER BY id')
      .all()
      .map(sale => [sale.id, JSON.stringify(sale)]),
  )

test('one bad sector costs no sale that lies elsewhere, and no backup replaces what can be read', () => {
  initDb()
  const { db, databasePath: targetPath } = state
  const sell = db.prepare(
    "INSERT INTO sales (number, subtotal, total, payment_method, cancellation_reason, created_at) VALUES (?, ?, ?, 'cash', ?, '')",
  )
  // Texts of many lengths fill the pages unevenly: sale 41 repeats the phrase once, sale 40 not at
  // all. Every fiftieth repeats it 500 times, about 9,500 bytes, which a page of 4096 can't hold.
  const sellTo = (from: number, to: number) => {
    for (let at = from; at <= to; at++)
      sell.run(String(at), at, at, 'Entregar à tarde. '.repeat(at % 50 ? at % 40 : 500))
  }
  sellTo(1, 200)
  const yesterday = salesIn(db)
  db.pragma('wal_checkpoint(TRUNCATE)')
  copySqliteFamily(targetPath, join(dirname(targetPath), 'backups', 'ontem.db'))
  // Since then some were changed, some deleted, and others made.
  db.exec(
    "UPDATE sales SET total = total + 0.5, cancellation_reason = cancellation_reason || '!' WHERE id % 3 = 0; DELETE FROM sales WHERE id = 50",
  )
  sellTo(201, 400)
  db.pragma('wal_checkpoint(TRUNCATE)')
  const sold = salesIn(db)
  const pages = db
    .prepare<[], { path: string; pageno: number; pagetype: string; ncell: number }>(
      "SELECT path, pageno, pagetype, ncell FROM dbstat WHERE name = 'sales' ORDER BY path",
    )
    .all()
  closeDatabase()
  const whole = readFileSync(targetPath)
  const ids = [...sold.keys()]
  const idsAt = new Map<string, number[]>()
  const idsOn = new Map<number, number[]>()
  for (const { path, pageno, pagetype, ncell } of pages) {
    // Sorted by path, the leaves come in the order of the ids, so each takes the next `ncell` of
    // them. An overflow page at /00a/003+000000 belongs to the leaf /00a/, which sorts before it
    // and is known by then.
    if (pagetype === 'leaf') idsAt.set(path, ids.splice(0, ncell))
    // A long text goes on in other pages.
    idsOn.set(pageno, idsAt.get(path.replace(/[^/]*\+.*/, '')) ?? [])
  }

  const inner = pages.filter(({ pagetype }) => pagetype === 'internal').map(({ pageno }) => pageno)
  const ofSales = pages.map(({ pageno }) => pageno)
  const all = Array.from({ length: whole.length / 4096 }, (_, at) => at + 1)
  const userDataPath = computer.desktop.folder('userData')
  for (let day = 1; day <= times; day++) {
    const { below, one } = drawOf(day)
    // Of four days, two hit any page of the sales, one an inner page and one any page of the file.
    const page = one([ofSales, ofSales, inner, all][day % 4]!)
    // Pages count from 1: page 3 and sector 2 give 2 * 4096 + 2 * 512 = 9216.
    const from = (page - 1) * 4096 + below(8) * 512
    const fill = one([() => 0, () => 0xa5, () => below(256)])
    // A new copy, so that one day's damage doesn't add to another's.
    const bytes = Buffer.from(whole)
    for (let at = from; at < from + 512; at++) bytes[at] = fill()
    writeFileSync(targetPath, bytes)
    recoverSqliteAfterIoFailure({ targetPath, userDataPath })

    const kept = readSqliteFile(targetPath, salesIn)
    const hit = idsOn.get(page) ?? []
    const changed = [...sold.keys()].filter(id => kept.get(id) !== sold.get(id) && !hit.includes(id))
    // Where pages were found again, nobody knows whether another one lay between them: there the backup may know more.
    const deletedBefore = inner.includes(page)
      ? []
      : [...kept.keys()].filter(id => !sold.has(id) && !hit.some(other => Math.abs(other - id) < 2))
    // A sale that the sector lay in is gone or as it was: nobody sold anything for zeros.
    const isWiped = new Set(bytes.subarray(from, from + 512)).size === 1
    const overwritten = hit.filter(
      id => isWiped && kept.has(id) && ![sold, yesterday].some(known => known.get(id) === kept.get(id)),
    )
    const wrong = { changed, deletedBefore, overwritten }
    // The day stands on both sides only so that a failure names the draw that led to it.
    expect({ day, ...wrong }).toEqual({ day, changed: [], deletedBefore: [], overwritten: [] })
  }
})
