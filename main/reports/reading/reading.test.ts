/*
 * Checks what a report sees while the shop writes, when it is computed again, and how failures
 * reach whoever asked. The tests put a function of their own in place of the `costPlan` reading
 * and ask for it through `readBeside` or `answerBeside`. Until a test names a thread program,
 * questions are answered in this process, where that replacement can be seen.
 */
import { mkdtempSync, rmSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import Database from 'better-sqlite3'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { openShop, type Shop } from '../../../tests/shop'
import { hasDamageNote } from '../../database/files/damage'
import { state } from '../../frame/state'
import { tenantTransitionError } from '../../frame/tenant-context'
import { readings } from '../../program/readings'
import { answerBeside, readBeside } from './beside'
import { endThreads, inThread, useThreads } from './threads'
import { wholeFailure } from './whole-failure'

let shop: Shop
beforeEach(async () => {
  shop = await openShop({ login: '1234' })
})
afterEach(async () => {
  vi.restoreAllMocks()
  await shop.close()
})

const products = () => state.db.prepare('SELECT COUNT(*) FROM products').pluck().get()
const add = "INSERT INTO products (name, created_at, updated_at) VALUES ('Pão', '', '')"
/** Lets a report be whatever the test needs. */
const reads = (read: () => unknown) => vi.spyOn(readings, 'costPlan').mockImplementation(read as never)

test('all that a report reads is of one moment, and it can write nothing', async () => {
  const { db } = shop
  reads(() => {
    const before = products()
    // `state.db` is the reader's connection here and `db` the shop's: the insert goes through,
    // while the open transaction still counts 0 products.
    db.exec(add)
    return { before, after: products() }
  })
  expect(await readBeside('costPlan', {})).toEqual({ before: 0, after: 0 })
  expect(products()).toBe(1)
  reads(() => state.db.exec(add))
  await expect(readBeside('costPlan', {})).rejects.toThrow('readonly')
  expect(state.db).toBe(db)
})

test('a report is computed again after a write alone, and a page that has its answer hears so', async () => {
  const read = reads(() => ({ products: products() }))
  const ask = async (known?: string) => (await answerBeside('costPlan', { dateFrom: '', known })).value()
  const first = await ask('')
  expect(first).toEqual({ products: 0, mark: expect.any(String) })
  expect(await ask(first.mark)).toEqual({ unchanged: true })
  expect(await ask()).toEqual({ products: 0 })
  // Three questions, one computation: the second was settled by its mark, the third came from
  // memory and, having sent no `known`, without a mark.
  expect(read).toHaveBeenCalledTimes(1)
  // A write that changes nothing of the answer.
  shop.db.exec("INSERT INTO vendors (name, created_at, updated_at) VALUES ('Ana', '', '')")
  expect(await ask(first.mark)).toEqual({ unchanged: true })
  shop.db.exec(add)
  expect(await ask(first.mark)).toMatchObject({ products: 1 })
  // One for the first question, one after the vendor, one after the product. The mark follows the
  // answer and not the write, so the vendor still gave "unchanged".
  expect(read).toHaveBeenCalledTimes(3)
})

test('damage that a report meets beside the till arrives with its text, and the next start repairs it', async () => {
  const damage = Object.assign(new Database.SqliteError('database disk image is malformed', 'SQLITE_CORRUPT'))
  // `structuredClone` copies as a message between threads does, so this shows that the text would
  // survive the way.
  expect(structuredClone(wholeFailure(damage))).toMatchObject({ message: 'database disk image is malformed' })
  reads(() => {
    throw damage
  })
  await expect(readBeside('costPlan', {})).rejects.toThrow('malformed')
  expect(hasDamageNote(state.databasePath)).toBe(true)
})

test('a thread that dies is told and the next question starts another; nobody hears a former company', async () => {
  const folder = mkdtempSync(join(tmpdir(), 'thread-'))
  const file = join(folder, 'thread.mjs')
  writeFileSync(
    file,
    `import { parentPort } from 'node:worker_threads'
     parentPort.postMessage('ready')
     parentPort.on('message', ({ id, task }) => {
       if (task.making === 'die') process.exit(3)
       if (task.making === 'fail')
         parentPort.postMessage({ id, error: new Error('Período inválido.'), code: 'SQLITE_FULL' })
       if (task.making === 'answer') parentPort.postMessage({ id, bytes: new Uint8Array([7]) })
     })`,
  )
  useThreads(file)
  const ask = (making: string) =>
    inThread({ currentOperator: null, activeCashSessionOverrideId: null }, { making, payload: {} })
  try {
    await expect(ask('fail')).rejects.toMatchObject({ message: 'Período inválido.', code: 'SQLITE_FULL' })
    await expect(ask('die')).rejects.toThrow('A consulta foi interrompida. Tente de novo.')
    // The dead thread had said it was ready, so the program stays set and this question starts
    // another.
    expect([...(await ask('answer'))]).toEqual([7])
    // The stub never replies to this task; only `endThreads` settles the promise.
    const late = ask('never')
    endThreads(tenantTransitionError())
    await expect(late).rejects.toThrow('A empresa foi trocada')

    // A thread that fails before its first message clears the program. The report is then read
    // here, as its count from the replacement shows.
    useThreads(join(folder, 'missing.mjs'))
    reads(() => ({ products: products() }))
    expect(await readBeside('costPlan', {})).toEqual({ products: 0 })
  } finally {
    // The program and the threads belong to the module and would otherwise outlast this test.
    useThreads('')
    endThreads(tenantTransitionError())
    rmSync(folder, { recursive: true })
  }
})
