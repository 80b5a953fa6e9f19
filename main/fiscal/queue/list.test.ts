/*
 * Tests how entries are listed, removed, brought back and counted, mostly through the shop's own
 * calls. Sales are made with sellWithNote, their rows are bent by plain SQL into the case at hand,
 * and the lists, totals or statuses are compared. The operator and the company's epoch live in the
 * shared state, so some tests change them there directly.
 */
import { afterEach, beforeEach, expect, test } from 'vitest'
import { ritaPin, type Shop } from '../../../tests/shop'
import { setSetting } from '../../frame/settings'
import { state } from '../../frame/state'
import { fiscalGlobalBlock } from '../block'
import { openFiscalTill, sellWithNote } from '../issue/issue-fixtures'
import { queueForgottenSales } from './forgotten'
import { cleanupUnrequestedFiscalQueue } from './list'
import { queueFiscalRetry } from './queue'

let shop: Shop
// A new shop for each test lets the tests count on entry ids that start at 1.
beforeEach(async () => {
  shop = await openFiscalTill()
})
afterEach(() => shop.close())

const set = (id: number, fields: string) => shop.db.exec(`UPDATE fiscal_retry_queue SET ${fields} WHERE id = ${id}`)
const statuses = () => shop.db.prepare('SELECT status FROM fiscal_retry_queue ORDER BY id').pluck().all()

test('what goes on by itself stands first, what was issued last', async () => {
  for (let sale = 0; sale < 5; sale++) await sellWithNote(shop)
  // Gives entries 1 to 5 these statuses in turn. The list must then read 4, 3, 2, 1, and entry 5
  // is absent because 'not_requested' is not among the listed groups.
  for (const [index, status] of ['issued', 'waiting_correction', 'retrying', 'pending', 'not_requested'].entries())
    set(index + 1, `status = '${status}'`)
  const ids = async (asked?: object) => (await shop.invoke('fiscal:queue', asked ?? {})).map(row => row.id)
  expect(await ids()).toEqual([4, 3, 2, 1])
  // The limit runs across the groups: pending and retrying fill both places, so the later groups
  // are not read.
  expect(await ids({ limit: 2 })).toEqual([4, 3])
  expect(await ids({ status: 'not_requested', limit: 'x' })).toEqual([5])
  state.currentOperator = null
  await expect(ids()).rejects.toThrow('Entre como operador para consultar os documentos da empresa.')
})

// The number is how many entries leave. In the third case the SQL finds the text, but the pattern
// does not reach across the full stop between "Marque" and "CPF/CNPJ". The last case stays because
// the cleanup does not look at the environment.
test.each([
  ["UPDATE fiscal_retry_queue SET last_error = 'NOTA NÃO SOLICITADA neste caixa'", 1],
  ["UPDATE fiscal_retry_queue SET last_error = 'Marque a opção CPF/CNPJ na nota'", 1],
  ["UPDATE fiscal_retry_queue SET last_error = 'Marque outra. CPF/CNPJ na nota é opcional'", 0],
  ['UPDATE sales SET fiscal_requested = 0', 1],
  ["UPDATE sales SET requested_document_type = 'nfe', customer_document = '123'", 1],
  ["UPDATE sales SET requested_fiscal_environment = 'homologation'", 0],
])('sales that ask for no note leave the queue, once: %s', async (change, gone) => {
  await sellWithNote(shop)
  shop.db.exec(change)
  // The second call finds nothing, since the first set the entry to 'not_requested', which the
  // search leaves out.
  expect([cleanupUnrequestedFiscalQueue(), cleanupUnrequestedFiscalQueue()]).toEqual([gone, 0])
  expect(statuses()).toEqual([gone ? 'not_requested' : 'pending'])
})

test('who may take a note out of the queue, and for how long an approval holds', async () => {
  for (let sale = 0; sale < 3; sale++) await sellWithNote(shop)
  // The repeated id collapses and 'x' is no number, so one entry goes and the count is 1.
  const remove = (id: number) => shop.invoke('fiscal:queue:delete', { ids: [id, id, 'x'] })
  const approve = () => shop.invoke('operator:authorize', { permission: 'fiscal', pin: ritaPin })
  const refused = 'Seu operador não tem permissão'
  await expect(remove(1)).rejects.toThrow(refused)
  await approve()
  expect(await remove(1)).toMatchObject({ ok: true, count: 1, queue: [{ id: 3 }, { id: 2 }] })
  // The approval was spent on the removal before; a second one needs its own.
  await expect(remove(2)).rejects.toThrow(refused)

  await approve()
  // From here on each approval is spoilt in one way: by 61 seconds gone, another epoch, another
  // permission, another operator. Entry 2 must outlast all these refusals, because the end of the
  // test removes it.
  shop.clock.advance(61_000)
  await expect(remove(2)).rejects.toThrow(refused)
  await approve()
  state.tenantRuntimeEpoch++
  await expect(remove(2)).rejects.toThrow(refused)
  await shop.invoke('operator:authorize', { permission: 'discount_sale', pin: ritaPin })
  await expect(remove(2)).rejects.toThrow(refused)
  await approve()
  state.currentOperator = { ...state.currentOperator!, id: 99 }
  await expect(remove(2)).rejects.toThrow(refused)

  // Logged in with this PIN, the operator removes the entry without an approval.
  shop.login(ritaPin)
  expect(await remove(2)).toMatchObject({ count: 1 })
})

test('a sale that was taken out of the queue is there again after a start, and begins no pause', async () => {
  const [removed, issued] = [await sellWithNote(shop), await sellWithNote(shop)]
  await shop.invoke('fiscal:issue', { saleId: issued, documentType: 'nfce' })
  shop.cloud.nextNote('blocked')
  await shop.invoke('fiscal:issue', { saleId: removed, documentType: 'nfce' })
  shop.clock.advance(5 * 3_600_000)
  shop.db.exec('DELETE FROM fiscal_retry_queue')
  // The empty body is enough: the generator does its work between the yields, and the loop drives
  // it to its end.
  for (const _ of queueForgottenSales(shop.db));
  expect(shop.db.prepare('SELECT sale_id, status FROM fiscal_retry_queue').all()).toEqual([
    { sale_id: removed, status: 'waiting_correction' },
  ])
  // The old error is entered as remembered, so a block from hours ago does not start a new pause
  // now.
  expect(fiscalGlobalBlock()).toBeNull()
})

test('queueing knows the sale: one that has its note, or wants none, waits for nothing', async () => {
  const [issued, unwanted] = [await sellWithNote(shop), await sellWithNote(shop)]
  await shop.invoke('fiscal:issue', { saleId: issued, documentType: 'nfce' })
  shop.db.exec(`UPDATE sales SET requested_fiscal_environment = 'homologation' WHERE id = ${unwanted}`)
  // The error 'timeout' has no say in either case: enterFiscalQueue looks at the sale's wish and
  // its existing note before it judges the words.
  const again = (saleId: number) => queueFiscalRetry({ saleId, error: 'timeout' })
  expect(again(issued)).toMatchObject({ status: 'issued', access_key: expect.stringMatching(/^\d{44}$/) })
  expect(again(unwanted)).toMatchObject({ status: 'not_requested' })
  expect(queueFiscalRetry({ saleId: 0 })).toBeNull()
})

test('the overview counts, and tells no secrets', async () => {
  const [issued, refused] = [await sellWithNote(shop), await sellWithNote(shop)]
  await sellWithNote(shop)
  setSetting('fiscal_api_token', 'segredo')
  await shop.invoke('fiscal:issue', { saleId: issued, documentType: 'nfce' })
  shop.cloud.nextNote('rejected')
  await shop.invoke('fiscal:issue', { saleId: refused, documentType: 'nfce' })
  const overview = await shop.invoke('fiscal:status')
  // The refused sale counts twice, as attention by its entry and as an error by its document. The
  // sale that was not tried is the one pending.
  expect(overview).toMatchObject({ totals: { authorized: 1, pending: 1, attention: 1, errors: 1 }, globalBlock: null })
  expect(JSON.stringify(overview)).not.toContain('segredo')
  // Two rows for three sales, newest first, as the untried sale has no document yet. The map turns
  // the pattern into a matcher, because toMatchObject does not test a string against a plain
  // regular expression.
  expect(await shop.invoke('fiscal:list')).toMatchObject(
    [
      { sale_id: refused, status: 'rejected', queue_status: 'waiting_correction', queue_error: /778/ },
      { sale_id: issued, status: 'authorized', queue_status: 'issued' },
    ].map(row => ('queue_error' in row ? { ...row, queue_error: expect.stringMatching(row.queue_error!) } : row)),
  )
})
