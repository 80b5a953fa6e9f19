/*
 * Runs cancellations through the whole shop against a simulated cloud, then checks the local
 * document, the retry queue, the cloud's note and the pushes. Each test starts with one sale whose
 * note is already authorized. The later tests call reconcileCancelledFiscal492, assertKnownStatus
 * and preview directly, since these need no request.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { ritaPin, type Shop } from '../../../tests/shop'
import { state } from '../../frame/state'
import { notesOf, openFiscalTill, sellWithNote } from '../issue/issue-fixtures'
import type { FiscalDocumentRow } from '../types'
import { reconcileCancelledFiscal492 } from './reconcile'
import { assertKnownStatus, preview } from './sale-documents'

let shop: Shop
let accessKey = ''
beforeEach(async () => {
  shop = await openFiscalTill()
  const saleId = await sellWithNote(shop)
  await shop.invoke('fiscal:issue', { saleId, documentType: 'nfce' })
  accessKey = notesOf(shop)[0]!.accessKey
  // Cancelling needs a permission that the cashier of a later test lacks, so the operator changes
  // once the note is issued.
  shop.login(ritaPin)
})
afterEach(() => shop.close())

const document = () => shop.db.prepare<[], FiscalDocumentRow>('SELECT * FROM fiscal_documents').get()!
const queued = () => shop.db.prepare('SELECT count(*) FROM fiscal_retry_queue').pluck().get()
/**
 * What a test passes replaces the defaults, so an empty accessKey really goes out empty.
 */
const cancel = (asked: object = {}) =>
  shop.invoke('fiscal:cancel', { accessKey, reason: 'O cliente desistiu da compra', ...asked })

test('a fresh note is cancelled, and its sale stays', async () => {
  // Groups of four with blanks between them, to show that the key is stripped before it is checked
  // and compared.
  const spaced = accessKey.replace(/(\d{4})/g, '$1 ')
  expect(await cancel({ accessKey: spaced })).toMatchObject({
    ok: true,
    local: { accessKey, documentIds: [1], saleIds: [1] },
  })
  expect(document()).toMatchObject({
    status: 'cancelled',
    cancel_protocol: expect.stringMatching(/^9\d{14}$/),
    cancel_reason: 'O cliente desistiu da compra',
  })
  // The first status is the cloud's own copy. The queue held one entry for this note, which the
  // cancellation removes.
  expect([notesOf(shop)[0]!.status, queued()]).toEqual(['cancelled', 0])
  expect(shop.db.prepare('SELECT status FROM sales').pluck().get()).toBe('completed')
  expect(shop.pushes.slice(-2)).toMatchObject([
    { channel: 'fiscal:queue-updated', payload: { status: 'cancelled', saleIds: [1] } },
    { channel: 'commerce:changed', payload: { source: 'fiscal-cancelled' } },
  ])
})

// The preparations are functions because this table is built before beforeEach has opened a shop.
// The 43 digits and the long reason fail before the cancellation is sent; the others fail on what
// the cloud answers, or on its silence. The last pattern also forbids "automaticamente", as nobody
// here repeats the request.
test.each([
  [
    'one of yesterday',
    () => Object.assign(notesOf(shop)[0]!, { authorizedAt: '2026-07-30' }),
    {},
    /^A SEFAZ rejeitou o cancelamento por prazo \(501\)/,
  ],
  ['an unconfirmed one', () => shop.cloud.nextNote('processing'), {}, /^O servidor ainda não confirmou o cancelamento/],
  ['a key of 43 digits', () => {}, { accessKey: '1'.repeat(43) }, /^Não foi possível confirmar a chave da nota/],
  [
    'a novel for a reason',
    () => {},
    { reason: 'x'.repeat(5000) },
    /^A justificativa do cancelamento pode ter até 255 caracteres/,
  ],
  [
    'a cloud that fails',
    () => shop.cloud.when('/api/fiscal/cancel', { status: 500, body: { error: 'Falhou' } }),
    {},
    /^O cancelamento fiscal não foi confirmado.*Falhou/,
  ],
  [
    'a line that breaks',
    () => shop.cloud.when('/api/fiscal/cancel', { as: 'cut' }),
    {},
    /^(?!.*automaticamente).*Peça o cancelamento outra vez/,
  ],
])('%s stays authorized, in words', async (_, prepare, asked, message) => {
  prepare()
  await expect(cancel(asked)).rejects.toThrow(message)
  // A failed attempt must leave both the document and its queue entry untouched.
  expect([document().status, queued()]).toEqual(['authorized', 1])
})

test('a cashier cancels no note', async () => {
  shop.login('5678')
  await expect(cancel()).rejects.toThrow('Seu operador não tem permissão')
})

test('the key of a document that is known by its number alone is read from the cloud', async () => {
  // 7 is the cloud's number for the document; the local row has the id 1. The two meet through the
  // access key.
  shop.cloud.when('/api/fiscal/documents/7', { status: 200, body: { document: { access_key: accessKey } } })
  expect(await cancel({ accessKey: '', documentId: 7 })).toMatchObject({ local: { saleIds: [1] } })
})

test('after a change of company nothing is written', async () => {
  shop.cloud.when('/api/fiscal/cancel', { late: 50 })
  // The expectation is attached at once, so that the rejection has a handler while the test waits
  // below.
  const attempt = expect(cancel()).rejects.toThrow('A empresa foi trocada')
  // Changing the company before the request is out would trip an earlier check. Waiting for the
  // call makes this test reach the one that follows the answer.
  await vi.waitFor(() => expect(shop.cloud.calls.at(-1)!.route).toBe('/api/fiscal/cancel'))
  state.tenantRuntimeEpoch++
  await attempt
  expect(document().status).toBe('authorized')
})

test('what was cancelled elsewhere is cancelled here with the next search, and told once', () => {
  const answer = {
    documents: [
      { accessKey, status: 'Cancelada', cancel_reason: 'Erro' },
      { accessKey: '1', status: 'cancelled' },
    ],
  }
  const before = shop.pushes.length
  expect(reconcileCancelledFiscal492(answer)).toBe(answer)
  reconcileCancelledFiscal492(answer)
  expect(document()).toMatchObject({ status: 'cancelled', cancel_reason: 'Erro' })
  // One announcement makes two pushes, so exactly two entries mean that the second search
  // announced nothing. The count is 1 because no document here has the key "1".
  expect(shop.pushes.slice(before)).toMatchObject([{ payload: { count: 1 } }, { payload: { count: 1 } }])
})

// A pending row is harmless once another row with the same key is settled. In the last case key b
// stays pending, and the authorized a says nothing about it.
test.each([
  [
    'an attempt that was confirmed later',
    [
      ['pending_confirmation', 'a'],
      ['authorized', 'a'],
    ],
    true,
  ],
  [
    'a word of another program',
    [
      ['Emitida', 'a'],
      ['error', ''],
    ],
    true,
  ],
  [
    'a note that may exist',
    [
      ['authorized', 'a'],
      ['pending_confirmation', 'b'],
    ],
    false,
  ],
] as const)('%s: whether the sale may be cancelled', (_, rows, fine) => {
  // The ids follow the order of the rows, so the first row is the oldest.
  const check = () => assertKnownStatus(rows.map(([status, access_key], id) => ({ id, status, access_key })))
  if (fine) check()
  else expect(check).toThrow('Há uma nota com chave e situação fiscal ainda não confirmada.')
})

test('the cancellation of a sale shows where the hurry is', () => {
  expect(preview([document()])).toEqual([{ id: 1, number: '1', model: '65', status: 'authorized', spNfce: true }])
})
