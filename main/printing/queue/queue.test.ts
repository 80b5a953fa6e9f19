import { writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import type { Shop } from '../../../tests/shop'
import { PdvDatabase } from '../../database/connection'
import { state } from '../../frame/state'
import { cash, openTill, stockProduct } from '../../sale/sale-fixtures'
import type { PrintResult } from '../types'
import { printSaleReceipt } from './queue'

type Job = { html: string; ends(result?: Partial<PrintResult>): void; fails(message: string): void }

/** What the printer was given, oldest first; a test says how each paper ends. */
const papers = vi.hoisted((): Job[] => [])
vi.mock('../pipeline/print', () => ({
  // The promise's executor runs at once, so a paper is in the list as soon as the printer is
  // called, in calling order.
  printConfiguredThermalDocument: (html: string) =>
    new Promise((resolve, reject) =>
      papers.push({
        html,
        // Success is the default; a test overrides single fields, such as `acceptedByWindows:
        // false`, and keeps the rest.
        ends: result => resolve({ ok: true, copies: 1, printerName: 'POS-80', acceptedByWindows: true, ...result }),
        fails: message => reject(new Error(message)),
      }),
    ),
}))

let shop: Shop
let coffee: number
beforeEach(async () => {
  papers.length = 0
  shop = await openTill()
  coffee = stockProduct({ name: 'Café' })
})
// Ending a paper that a test already settled changes nothing, so all of them can be ended here.
afterEach(async () => {
  // The next test's paper waits for this one's.
  for (const paper of papers) paper.ends()
  // Resolving only schedules what follows; one turn of the event loop lets the queue finish its
  // bookkeeping while the database is still open.
  await new Promise(resolve => setImmediate(resolve))
  await shop.close()
})

/**
 * The default id is made anew per call, so only a test that passes its own id repeats a request.
 */
const sale = (printAfterSale: boolean, requestId = crypto.randomUUID()) =>
  shop.invoke('sales:create', {
    items: [{ id: coffee, quantity: 1 }],
    payments: [cash(10)],
    printAfterSale,
    requestId,
  } as never) as Promise<{ id: number; receiptPrintJob?: { status: string; deduplicated?: true } }>

/**
 * A queued print starts asynchronously, hence the polling; an index into `papers` is valid only
 * after this.
 */
const paper = (count: number) => vi.waitFor(() => expect(papers).toHaveLength(count))
const told = () =>
  shop.pushes.flatMap(({ channel, payload }) =>
    channel === 'printer:background-state' ? [(payload as { status: string }).status] : [],
  )
const stored = (id: number) =>
  JSON.parse(
    (shop.db.prepare('SELECT receipt_auto_print_json AS json FROM sales WHERE id = ?').get(id) as { json: string })
      .json,
  )

// The first two share one key and so one promise, and the failure reaches both. The third differs
// in its copies, gets its own key and still runs after the failure.
test('two requests for the same paper share it; another number of copies waits for its turn', async () => {
  const { id } = await sale(false)
  const prints = [printSaleReceipt(id, true, 1), printSaleReceipt(id, true, 1), printSaleReceipt(id, true, 2)]
  await paper(1)
  papers[0]!.fails('Sem papel.')
  await expect(prints[0]).rejects.toThrow('Sem papel.')
  await expect(prints[1]).rejects.toThrow('Sem papel.')
  await paper(2)
  papers[1]!.ends()
  await expect(prints[2]).resolves.toMatchObject({ ok: true })
})

// The window is 4000 ms: at 3000 the earlier result is handed back, at 4500 a new paper starts.
// Naming the copies skips that check, so 1000 ms with one copy prints again.
test.each([
  [3000, undefined, 1],
  [4500, undefined, 2],
  [1000, 1, 2],
])('%i ms later, with %s copies asked: %i papers', async (ms, copies, count) => {
  const { id } = await sale(false)
  const first = printSaleReceipt(id)
  await paper(1)
  papers[0]!.ends()
  await first
  shop.clock.advance(ms)
  const again = printSaleReceipt(id, false, copies)
  // Only the deduplicated answer can be awaited here; in the other rows `again` stays pending
  // until the clean-up ends its paper.
  if (count === 1) await expect(again).resolves.toMatchObject({ deduplicated: true, saleId: id })
  await paper(count)
})

test('a note that was authorized since is another paper, however short ago the last one came out', async () => {
  const { id } = await sale(false)
  const provisional = printSaleReceipt(id)
  await paper(1)
  shop.db.exec(`INSERT INTO fiscal_documents (sale_id, document_type, status, created_at, updated_at)
    VALUES (${id}, 'nfce', 'authorized', '', '')`)
  // The provisional paper is still running, but the note's id and status are part of the key, so
  // this request queues behind it instead of sharing it.
  const note = printSaleReceipt(id)
  papers[0]!.ends()
  await provisional
  await paper(2)
  papers[1]!.ends()
  expect(await note).not.toHaveProperty('deduplicated')
  expect(await printSaleReceipt(id)).toMatchObject({ deduplicated: true })

  // A new status changes the key once more, so the print just remembered for the authorized note
  // does not match.
  shop.db.exec("UPDATE fiscal_documents SET status = 'cancelled'")
  printSaleReceipt(id)
  await paper(3)
})

test('the receipt of a sale comes by itself once, whatever became of it', async () => {
  const requestId = crypto.randomUUID()
  const { id, receiptPrintJob } = await sale(true, requestId)
  expect(receiptPrintJob).toMatchObject({ status: 'queued' })
  await paper(1)
  expect(papers[0]!.html).toContain('Café')
  expect(stored(id)).toMatchObject({ status: 'printing' })
  // Without confirmation by Windows and without a file path, the job counts as an error although
  // `ok` is still true.
  papers[0]!.ends({ acceptedByWindows: false })
  await vi.waitFor(() => expect(told()).toEqual(['queued', 'printing', 'error']))
  const error = 'O destino de impressão não confirmou o trabalho.'
  expect(stored(id)).toMatchObject({ status: 'error', queued: false, error })

  // Repeating the request id returns the same sale with the stored outcome of its job, and no
  // second automatic paper.
  expect(await sale(true, requestId)).toMatchObject({ id, receiptPrintHandled: true, receiptPrintJob: { error } })
  const automatic = { saleId: id, background: true }
  expect(await shop.invoke('receipt:print', automatic)).toMatchObject({ error, deduplicated: true })
  expect(papers).toHaveLength(1)
  // A person who asks gets paper.
  const reprint = shop.invoke('receipt:print', { saleId: id })
  await paper(2)
  papers[1]!.ends()
  expect(await reprint).toMatchObject({ confirmed: true, printerName: 'POS-80' })
})

test('who asks while the receipt is on its way gets that one; what a former run left is printed at once', async () => {
  const { id } = await sale(true)
  await paper(1)
  const asked = shop.invoke('receipt:print', { saleId: id })
  // A file path is enough for confirmation here, even though Windows accepted nothing.
  papers[0]!.ends({ acceptedByWindows: false, filePath: '/Impressos/Cupom.pdf' })
  expect(await asked).toMatchObject({ confirmed: true, deduplicated: true, filePath: '/Impressos/Cupom.pdf' })

  // The stored state says `printing`, but no such job is running in this process; the request must
  // print rather than wait for it.
  shop.db
    .prepare('UPDATE sales SET receipt_auto_print_json = ? WHERE id = ?')
    .run(JSON.stringify({ jobId: 'print-1-1', saleId: id, status: 'printing', ok: true }), id)
  const later = shop.invoke('receipt:print', { saleId: id })
  await paper(2)
  papers[1]!.ends()
  expect(await later).toMatchObject({ confirmed: true })
})

test('another company is opened: its sale of the same number is neither printed nor taken for printed', async () => {
  const first = await sale(false)
  const second = await sale(true)
  await paper(1)
  // This one queues behind the automatic receipt, so its turn comes only after the database has
  // been switched.
  const waiting = printSaleReceipt(first.id)
  const left = shop.db
  const path = join(shop.desktop.folder('userData'), 'other.db')
  // The copy holds the same sales under the same numbers, so only the connection tells the two
  // companies apart.
  writeFileSync(path, left.serialize())
  state.useDatabase(new PdvDatabase(path), path)
  papers[0]!.ends()
  await expect(waiting).rejects.toThrow('A empresa foi trocada antes do envio do cupom.')
  // After the switch, the outcome of the old company's job is not announced.
  expect(told()).toEqual(['queued', 'printing'])
  expect(papers).toHaveLength(1)

  // Recent prints are kept per connection, so the paper that just came out for this number in the
  // other database is not found.
  const print = printSaleReceipt(second.id)
  await paper(2)
  papers[1]!.ends()
  expect(await print).not.toHaveProperty('deduplicated')
  left.close()
})
