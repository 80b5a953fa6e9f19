/*
 * Tests whole runs of the queue against a cloud whose next answer each test can choose. Sales are
 * made with sellWithNote, the clock is moved to make entries due, and processFiscalRetryQueue is
 * called with or without force. The results are then read from the entries, the notes that reached
 * the cloud and the pushes to the screens. Since a run attempts one sale at a time here, several
 * sales need several runs.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import type { Shop } from '../../../tests/shop'
import { setSettings } from '../../frame/settings'
import { state } from '../../frame/state'
import { notesOf, openFiscalTill, sellWithNote } from '../issue/issue-fixtures'
import type { FiscalRetryRow } from '../types'
import { forgetFiscalQueueRun, processFiscalRetryQueue } from './run'

let shop: Shop
beforeEach(async () => {
  shop = await openFiscalTill()
})
afterEach(() => shop.close())

const minutes = (count: number) => count * 60_000
const entries = () => shop.db.prepare<[], FiscalRetryRow>('SELECT * FROM fiscal_retry_queue ORDER BY id').all()
const entry = () => entries()[0]!
/**
 * Minutes from now, rounded; an entry that is overdue gives a negative number.
 */
const dueIn = (row: FiscalRetryRow) => Math.round((Date.parse(row.next_attempt_at!) - Date.now()) / minutes(1))
const issue = (saleId: number) => shop.invoke('fiscal:issue-and-print', { saleId, documentType: 'nfce' })
/**
 * Made one after the other, so the ids stand in the order of the sales.
 */
const sales = async (count: number) => {
  const ids: number[] = []
  for (let sale = 0; sale < count; sale++) ids.push(await sellWithNote(shop))
  return ids
}

test('a night without the cloud: every sale has one note in the end, one run after the other', async () => {
  const [first] = await sales(4)
  expect(entry()).toMatchObject({ status: 'pending', last_error: 'Aguardando primeira tentativa de emissão fiscal.' })
  expect(dueIn(entry())).toBe(5)
  // The entry is due in 5 minutes, so a run without force leaves it alone. Six minutes later it is
  // taken.
  expect(await processFiscalRetryQueue()).toMatchObject({ ok: true, processed: 0 })

  shop.clock.advance(minutes(6))
  shop.cloud.nextNote('late')
  // All four sales are due by now, and still one is processed.
  expect(await processFiscalRetryQueue()).toMatchObject({ processed: 1, failed: 1, issued: 0 })
  expect(entry()).toMatchObject({ sale_id: first, status: 'pending', attempts: 1 })
  expect(dueIn(entry())).toBe(10)
  // The program was killed within an attempt.
  shop.db.exec("UPDATE fiscal_retry_queue SET status = 'retrying', attempts = 1 WHERE id = 2")

  // Force passes over the 10 minutes the first entry has yet to wait, and the interrupted
  // 'retrying' entry is taken as well. Four clicks issue one note each in spite of limit 20, and
  // the fifth finds nothing left.
  const issued = []
  for (let click = 0; click < 5; click++)
    issued.push((await processFiscalRetryQueue({ force: true, limit: 20 })).issued)
  expect(issued).toEqual([1, 1, 1, 1, 0])
  expect(entries().map(row => row.status)).toEqual(Array(4).fill('issued'))
  expect(new Set(notesOf(shop).map(note => note.saleId)).size).toBe(4)
})

test('a hopeless note lets the others pass', async () => {
  const [hopeless] = await sales(3)
  const tried: unknown[] = []
  for (let click = 0; click < 3; click++) {
    // Without this second between the clicks the attempts would share one time, and the sort below
    // could not tell which was the latest.
    shop.clock.advance(1000)
    shop.cloud.nextNote('rejected')
    await processFiscalRetryQueue({ force: true })
    tried.push(
      [...entries()].sort((a, b) => (b.last_attempt_at ?? '').localeCompare(a.last_attempt_at ?? ''))[0]!.sale_id,
    )
  }
  // Three clicks reached three different sales: the first one, though refused, was not simply
  // tried again.
  expect(new Set(tried)).toEqual(new Set(entries().map(row => row.sale_id)))
  expect(entries().map(row => row.status)).toEqual(Array(3).fill('waiting_correction'))
  // No time brings back a note that waits for a person. Naming its sale together with force does.
  shop.clock.advance(minutes(60))
  expect(await processFiscalRetryQueue()).toMatchObject({ processed: 0 })
  expect(await processFiscalRetryQueue({ saleId: hopeless, force: true })).toMatchObject({ issued: 1 })
})

test('a note in contingency is asked for by its key until it is there', async () => {
  const [saleId] = await sales(1)
  shop.cloud.nextNote('contingency')
  expect(await issue(saleId!)).toMatchObject({ authorized: false, queueStatus: 'pending', automaticRetry: true })
  expect(dueIn(entry())).toBe(1)
  // Kept to show at the end that the same note was confirmed and no second one made.
  const { accessKey } = notesOf(shop)[0]!
  // An older version had left it to a person.
  shop.db.exec("UPDATE fiscal_retry_queue SET status = 'waiting_correction', next_attempt_at = NULL")
  // Neither force nor a due time is given, yet the run takes the entry up.
  expect(await processFiscalRetryQueue()).toMatchObject({ issued: 1 })
  expect(notesOf(shop)).toMatchObject([{ accessKey, status: 'authorized' }])
})

test('an excess of requests: only the refused note waits for a person, the others follow by themselves', async () => {
  const [refused, second, third] = await sales(3)
  shop.cloud.nextNote('blocked')
  await issue(refused!)
  shop.clock.advance(minutes(30))
  await issue(second!)
  // The block came at minute 0 and now is minute 30, so 35 left means a pause of 65 minutes in
  // all. The second sale runs into the same end instead of starting a pause of its own. The third
  // was due at minute 5 and is 25 minutes over.
  expect(entries().map(row => [row.status, dueIn(row)])).toEqual([
    ['waiting_correction', 35],
    ['pending', 35],
    ['pending', -25],
  ])
  const paused = { processed: 0, reason: 'fiscal_656_cooldown' }
  expect(await processFiscalRetryQueue({ force: true })).toMatchObject({ ...paused, cooldownSkipped: 1 })
  // The third sale has no pause in its own entry; the shop's block alone holds it back, even for a
  // person.
  expect(await shop.invoke('fiscal:retry-one', { saleId: third! })).toMatchObject(paused)

  // One minute past the end of the pause.
  shop.clock.advance(minutes(36))
  for (let run = 0; run < 4; run++) await processFiscalRetryQueue()
  expect(entries().map(row => row.status)).toEqual(['waiting_correction', 'issued', 'issued'])
  expect(await shop.invoke('fiscal:retry-one', { saleId: refused! })).toMatchObject({ ok: true, issued: 1, failed: 0 })
})

test('a refused note whose own pause lasts longer holds up nobody', async () => {
  await sales(2)
  const later = new Date(Date.now() + minutes(60)).toISOString()
  // Written into the entry alone, without a refused document behind it, so that the pause is this
  // entry's own.
  shop.db
    .prepare(
      "UPDATE fiscal_retry_queue SET status = 'waiting_correction', last_error = 'Rejeição: 656', next_attempt_at = ? WHERE id = 1",
    )
    .run(later)
  // Force does not break an entry's own pause: entry 1 is skipped and counted, and entry 2 is
  // issued.
  expect(await processFiscalRetryQueue({ force: true })).toMatchObject({ issued: 1, cooldownSkipped: 1 })
  expect(await processFiscalRetryQueue({ force: true })).toMatchObject({ processed: 0, cooldownSkipped: 1 })
})

test('whoever practises sends nothing; a mode that changed meanwhile costs no note its place', async () => {
  await sales(1)
  const { fiscal } = shop.cloud.state.companies[0]!
  fiscal.mode = { training: true, revision: 4, updatedAt: 'x' }
  // The first run fails on the changed mode and leaves the entry pending. The next one already
  // reports training and attempts nothing.
  expect(await processFiscalRetryQueue({ force: true })).toMatchObject({ failed: 1 })
  expect(entry()).toMatchObject({ status: 'pending', attempts: 1 })
  expect(dueIn(entry())).toBe(10)
  expect(await processFiscalRetryQueue({ force: true })).toMatchObject({
    trainingMode: true,
    pausedProductionQueue: true,
    message: 'Fila fiscal de produção preservada enquanto o caixa está em treinamento.',
    queue: [{ status: 'pending' }],
  })
  expect(notesOf(shop)).toEqual([])
})

test('the last attempt leaves a note to a person; one that nobody refused never runs out of them', async () => {
  await sales(2)
  // With 19 behind it, the next attempt is the 20th and last.
  shop.db.exec('UPDATE fiscal_retry_queue SET attempts = 19')
  shop.cloud.nextNote('down')
  await processFiscalRetryQueue({ force: true })
  expect(entry()).toMatchObject({ status: 'waiting_correction', attempts: 20, next_attempt_at: null })
  shop.cloud.when('/api/fiscal/config', { as: 'cut' })
  await processFiscalRetryQueue({ force: true })
  // The attempt was raised to 20 and put back to 19, because a cut line is no refusal.
  expect(entries()[1]).toMatchObject({ status: 'pending', attempts: 19 })
})

test('who asks for a note that the queue is sending gets its outcome, and one receipt comes out', async () => {
  const [saleId] = await sales(1)
  shop.db.exec('UPDATE sales SET receipt_print_requested = 1')
  // The late answer keeps the first run open long enough for the two calls after it to join.
  shop.cloud.when('/api/fiscal/issue', { late: 50, once: true })
  const run = processFiscalRetryQueue({ force: true })
  const same = processFiscalRetryQueue()
  const joined = await issue(saleId!)
  expect(joined).toMatchObject({ ok: true, authorized: true, printed: { ok: true } })
  expect(await run).toMatchObject({ issued: 1, printed: 1, printFailed: 0 })
  // The very same object: a call during a run gets that run's result and starts none.
  expect(await same).toBe(await run)
  expect(shop.pushes.at(-1)).toMatchObject({ channel: 'fiscal:queue-updated', payload: { issued: 1 } })
})

test('another company is opened within a run: nothing is written or told, and it has a queue of its own', async () => {
  await sales(1)
  shop.cloud.when('/api/fiscal/issue', { late: 50, once: true })
  const run = processFiscalRetryQueue({ force: true })
  // Attached at once, so that the rejection already has a handler while the test waits below.
  const failure = expect(run).rejects.toThrow('A empresa foi trocada')
  // The company may change only after the request has left, or the test would not reach the moment
  // between sending and answer.
  await vi.waitFor(() => expect(shop.cloud.calls.some(call => call.route === '/api/fiscal/issue')).toBe(true))
  state.tenantRuntimeEpoch++
  forgetFiscalQueueRun()
  // Taken before the run fails, so that any later write or push would show as a difference.
  const [told, before] = [shop.pushes.length, entry()]
  await failure
  expect([shop.pushes.length, entry()]).toEqual([told, before])
  expect(await processFiscalRetryQueue({ force: true })).toMatchObject({ issued: 1 })
  // The second attempt ends with the one note, although the first had already sent its request.
  expect(notesOf(shop)).toHaveLength(1)
})

test('a note that was there before leaves the queue, and its receipt comes out once', async () => {
  const [saleId] = await sales(1)
  await issue(saleId!)
  // An older version was killed between the note and its entry.
  shop.db.exec("UPDATE fiscal_retry_queue SET status = 'retrying'; UPDATE sales SET receipt_print_requested = 1")
  // The note exists already, but the run still counts it as issued and prints the receipt that was
  // asked for.
  expect(await processFiscalRetryQueue({ force: true })).toMatchObject({ issued: 1, printed: 1 })
  expect(entry()).toMatchObject({ status: 'issued', last_document_id: 1 })
  // The entry has left the open ones, so a forced run has no cause to print again.
  expect(await processFiscalRetryQueue({ force: true })).toMatchObject({ processed: 0 })
})

test('without an account nothing is tried', async () => {
  setSettings({ auth_token: '' })
  // No sale is needed here: the refusal comes even with an empty queue.
  expect(await processFiscalRetryQueue()).toMatchObject({ ok: false, reason: 'offline_or_unauthenticated' })
})
