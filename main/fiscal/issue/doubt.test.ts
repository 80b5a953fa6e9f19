/*
 * Follows a sale whose note was sent while the answer got lost, through cancelling, correcting,
 * naming a customer and the retry queue. The simulated cloud is told beforehand how to answer, and
 * its own notes can be changed behind the till's back. The tests then compare what the cloud holds
 * with what the till believes. Each one starts with a new till and one sale.
 */
import { afterEach, beforeEach, describe, expect, test, vi } from 'vitest'
import { obey } from '../../../tests/commands'
import { ritaPin, type Shop } from '../../../tests/shop'
import { setSettings } from '../../frame/settings'
import type { SaleRow } from '../../sale/store/store-sale'
import { cancel } from '../../sales-history/cancel/cancel-fixtures'
import { processFiscalRetryQueue } from '../queue/run'
import { notesOf, openFiscalTill, sellWithNote } from './issue-fixtures'

const anaDocument = '52998224725'
const issueRoute = '/api/fiscal/issue'
let shop: Shop
let saleId = 0
beforeEach(async () => {
  shop = await openFiscalTill()
  saleId = await sellWithNote(shop)
  shop.login(ritaPin)
})
afterEach(() => shop.close())

/**
 * These helpers are functions because shop and saleId get their values in beforeEach, after the
 * tables of test.each have been built.
 */
const issue = () => shop.invoke('fiscal:issue-and-print', { saleId, documentType: 'nfce', printReceipt: false })
const sale = () => shop.db.prepare<[], SaleRow>('SELECT * FROM sales').get()!
const stock = () => shop.db.prepare('SELECT stock FROM products').pluck().get()
const correct = (quantity = 1) =>
  shop.invoke('sales:update-items', {
    saleId,
    items: [{ productId: 1, quantity, unitPrice: 0 }],
    pin: ritaPin,
    reason: 'Quantidade errada',
  })

/** The tax office authorizes, and this computer never hears of it. */
const lost: [string, () => void][] = [
  ['the line breaks', () => shop.cloud.nextNote('late')],
  ['a server on the way gives up', () => shop.cloud.when(issueRoute, { twice: true, as: 'half', once: true })],
]

test.each(lost)('%s: who cancels asks again, and the note goes with the sale', async (_, lose) => {
  lose()
  // The two sides disagree from here on: the till has no authorization, the cloud has the note.
  expect(await issue()).toMatchObject({ authorized: false })
  expect(notesOf(shop)).toMatchObject([{ status: 'authorized' }])
  // "desistiu" has 8 characters. That it is refused shows that cancelling asked again and found a
  // note, for which a longer reason is required.
  await expect(cancel(shop, saleId, { reason: 'desistiu' })).rejects.toThrow('pelo menos 15 caracteres')
  expect(await cancel(shop, saleId)).toMatchObject({ fiscal: { accessKey: notesOf(shop)[0]!.accessKey } })
  // The full stock of 100 shows that the goods came back along with the cancelled note.
  expect([notesOf(shop).map(({ status }) => status), sale().status, stock()]).toEqual([['cancelled'], 'cancelled', 100])
})

test('as long as nobody answers the sale stays as it is, and a no sets it free', async () => {
  shop.cloud.nextNote('late')
  await issue()
  expect(await shop.invoke('sales:cancel-preview', { saleId })).toMatchObject({ noteUnanswered: true })
  // The returned function ends this behaviour again; until then each request to issue fails with a
  // 500.
  const silence = shop.cloud.when(issueRoute, { status: 500, body: { error: 'Falhou' } })
  // The whole row and the stock are kept, so a refused action that changed just one column would
  // show.
  const before = [sale(), stock()]
  await expect(cancel(shop, saleId)).rejects.toThrow('a resposta não chegou')
  await expect(correct()).rejects.toThrow('A nota desta venda ainda não foi confirmada.')
  await expect(shop.invoke('sales:fiscalize', { saleId, document: anaDocument })).rejects.toThrow(
    'Existe uma nota aguardando confirmação.',
  )
  // Deleting the entry would drop the question that is still open.
  await expect(shop.invoke('fiscal:queue:delete', { ids: [1] })).rejects.toThrow('ainda não teve resposta')
  expect([sale(), stock()]).toEqual(before)
  // What the cloud cannot say now is asked again by itself, in whatever words it failed.
  expect(shop.db.prepare('SELECT status FROM fiscal_retry_queue').pluck().get()).toBe('pending')

  silence()
  // Makes the cloud's note undecided again, so that the next question can be answered with a
  // rejection.
  notesOf(shop)[0]!.status = 'new'
  shop.cloud.nextNote('rejected')
  await processFiscalRetryQueue({ force: true })
  await correct()
  await cancel(shop, saleId, { reason: 'desistiu' })
  expect([sale().status, stock()]).toEqual(['cancelled', 100])
})

// These refusals concern the request itself, not an earlier note. They must neither raise a doubt
// where there was none nor settle one that exists.
test.each([
  ['who is not signed in', { status: 401, body: { error: 'Sessão expirada' } }],
  ['an excess of requests', { status: 422, body: { error: 'Rejeição: 656 - Consumo Indevido' } }],
  [
    'a number that is taken',
    { fields: { ok: false, status: 'rejected', error: 'Rejeição: 539 - Duplicidade de NF-e' } },
  ],
])('%s says nothing of the note before, and makes none', async (_, behaviour) => {
  shop.cloud.when(issueRoute, { ...behaviour, once: true })
  await issue()
  expect(await shop.invoke('sales:cancel-preview', { saleId })).not.toHaveProperty('noteUnanswered')
  // Clears the global block, which would otherwise keep the next attempts from going out.
  setSettings({ fiscal_global_block_until: '', fiscal_global_block_reason: '', fiscal_global_block_created_at: '' })
  shop.cloud.nextNote('late')
  await issue()
  // The same refusal as before, now after a lost answer: this time the doubt has to remain.
  shop.cloud.when(issueRoute, { ...behaviour, once: true })
  await issue()
  expect(await shop.invoke('sales:cancel-preview', { saleId })).toHaveProperty('noteUnanswered')
})

test('a note in contingency that is refused in the end keeps no sale', async () => {
  shop.cloud.nextNote('contingency')
  await issue()
  // The rejection is the answer to the question that cancelling asks, and it lets the sale go.
  shop.cloud.nextNote('rejected')
  await cancel(shop, saleId)
  expect([sale().status, stock()]).toEqual(['cancelled', 100])
})

test('a program that ends within an attempt knows afterwards that somebody was asked', async () => {
  shop.cloud.when(issueRoute, { late: 100, once: true })
  // Left without await on purpose, so that the queue can be read while the answer is still
  // outstanding.
  const attempt = issue()
  await vi.waitFor(() => expect(shop.cloud.calls.at(-1)!.route).toBe(issueRoute))
  const entry = shop.db.prepare('SELECT unanswered_since FROM fiscal_retry_queue').pluck()
  // The time is stored before the answer arrives; a program that stopped here would find it at its
  // next start.
  expect(entry.get()).toMatch(/^20/)
  await attempt
  // An answer, once received, clears the mark.
  expect(entry.get()).toBeNull()
})

test('a sale that was never sent is cancelled without a line', async () => {
  // The attempt breaks off at the preflight, before the note itself is sent.
  shop.cloud.when('/api/fiscal/preflight', { as: 'cut' })
  expect(await issue()).toMatchObject({ authorized: false })
  // With every route cut, the cancellation can succeed only if it does not depend on the cloud.
  shop.cloud.when('*', { as: 'cut' })
  await cancel(shop, saleId, { reason: 'desistiu' })
  expect(sale().status).toBe('cancelled')
})

describe('a CPF for a note whose answer got lost', () => {
  // Three ways to the same request. Failures are turned into strings, so one expectation fits them
  // all.
  const ask: [string, (document: string) => Promise<unknown>][] = [
    ['the till', document => shop.invoke('sales:fiscalize', { saleId, document }).catch(String)],
    ['the Host', document => obey(shop, 'sale.fiscalize', { saleUuid: sale().sync_uuid, document })],
    [
      'the Host, for a sale of its own,',
      async document => {
        const asked = { action: 'fiscalize', saleUuid: sale().sync_uuid!, document, pin: ritaPin }
        // String is the second argument of then and receives the rejection, while a success is
        // unwrapped to its result.
        return shop.invoke('host:sale-action', asked).then(({ result }) => result, String)
      },
    ],
  ]
  test.each(ask)('%s hears that the note names nobody', async (_, fiscalize) => {
    shop.cloud.nextNote('late')
    await issue()
    expect(await fiscalize(anaDocument)).toMatch('A nota já foi autorizada. Não é possível trocar o CPF/CNPJ')
    // The refused CPF must not have reached the sale either.
    expect(sale().customer_document).toBe('')
    // An empty document agrees with what the note names, so the existing note is returned.
    expect(await fiscalize('')).toMatchObject({ authorized: true, alreadyIssued: true })
  })

  test.each(ask)('%s puts it on the new one, where the first was refused', async (_, fiscalize) => {
    shop.cloud.nextNote('late')
    await issue()
    notesOf(shop)[0]!.status = 'new'
    shop.cloud.nextNote('rejected')
    expect(await fiscalize(anaDocument)).toMatchObject({ authorized: true })
    const sent = shop.cloud.calls.filter(({ route }) => route === issueRoute)
    // Three requests: the lost one, the question about it with the same empty recipient, and the
    // new note with the CPF. Asking with the CPF already in place would have changed the note in
    // doubt.
    expect(sent).toMatchObject(['', '', anaDocument].map(document => ({ body: { sale: { customer: { document } } } })))
  })
})

test('a note that was cancelled at the tax office meanwhile counts as that at once', async () => {
  shop.cloud.nextNote('late')
  await issue()
  notesOf(shop)[0]!.status = 'cancelled'
  // Issuing again first learns how the old note stands, so this call reports the cancellation and
  // queues nothing; the next one is refused outright.
  expect(await issue()).toMatchObject({ authorized: false, document: { status: 'cancelled' }, queued: false })
  await expect(issue()).rejects.toThrow('Esta venda possui uma nota cancelada.')
  // The short reason is enough, since no authorized note is left to cancel.
  await cancel(shop, saleId, { reason: 'desistiu' })
  expect(sale().status).toBe('cancelled')
})
