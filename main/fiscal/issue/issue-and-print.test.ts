/*
 * Drives the issuing of a note from the till's call to the cloud and back, and checks what is left
 * in the documents, the retry queue, the cloud's own notes and the printed paper. Each test starts
 * with a fresh till, sells with a note pending and then disturbs one step: the answer, the mode,
 * the sale or the company. Many tests wait until a certain request has gone out before they
 * interfere, because the moment of the change is what they are about.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { MemoryWindow } from '../../../desktop/memory/window'
import type { Shop } from '../../../tests/shop'
import { formatBusinessDateTime } from '../../frame/clock'
import { state } from '../../frame/state'
import { runningAutomaticReceipt } from '../../printing/queue/background'
import { isCloudSilent } from '../../server/memory'
import { fiscalGlobalBlock } from '../block'
import { assertKnownStatus } from '../cancel/sale-documents'
import type { FiscalDocumentRow } from '../types'
import { notesOf, openFiscalTill, sellWithNote } from './issue-fixtures'

let shop: Shop
beforeEach(async () => {
  shop = await openFiscalTill()
})
// Spies are lifted before the shop closes, and what close gives is returned so that Vitest waits
// for it.
afterEach(() => {
  vi.restoreAllMocks()
  return shop.close()
})

const issue = (saleId: number, printReceipt = false) =>
  shop.invoke('fiscal:issue-and-print', { saleId, documentType: 'nfce', printReceipt })

const documents = () => shop.db.prepare<[], FiscalDocumentRow>('SELECT * FROM fiscal_documents').all()
const queue = () => shop.db.prepare<[], { status: string }>('SELECT * FROM fiscal_retry_queue').all()
/**
 * Counts the requests that reached the cloud on one route, which shows whether an attempt stopped
 * before it.
 */
const asked = (route: string) => shop.cloud.calls.filter(call => call.route === `/api/fiscal/${route}`).length

test('a sale gets one note and its receipt with it, however often it is asked for', async () => {
  const saleId = await sellWithNote(shop)
  // Both calls are started before either is awaited, so the second meets the first under way and
  // must end with the very same result.
  const [first, same] = await Promise.all([issue(saleId, true), issue(saleId, true)])
  const [note] = notesOf(shop)
  expect(first).toMatchObject({ authorized: true, document: { access_key: note!.accessKey, status: 'authorized' } })
  expect(first.printed).toMatchObject({ ok: true })
  expect(same).toEqual(first)
  expect(await issue(saleId, true)).toEqual({
    ok: true,
    authorized: true,
    alreadyIssued: true,
    document: first.document,
  })
  // Three requests for the note have left one document, one question to the cloud and one finished
  // queue row.
  expect([documents().length, asked('issue'), queue()]).toMatchObject([1, 1, [{ status: 'issued' }]])
})

test.each([
  ['rejected', 'rejected', 'Há dados fiscais inválidos em um produto da venda.', 'Rejeição: 778 - NCM inexistente'],
  [
    'contingency',
    'pending_confirmation',
    'Serviço fiscal temporariamente indisponível.',
    'SEFAZ ainda não confirmou a nota',
  ],
  ['late', 'error', 'Serviço fiscal temporariamente indisponível.', 'Não foi possível alcançar'],
  ['down', 'error', 'Serviço fiscal temporariamente indisponível.', 'SEFAZ fora do ar'],
] as const)('after "%s" the next attempt gives the one note', async (word, status, message, reason) => {
  // The word given to the cloud decides how it treats the next note only; the second attempt below
  // meets an ordinary cloud.
  const saleId = await sellWithNote(shop)
  shop.cloud.nextNote(word)
  const outcome = await issue(saleId, true)
  expect(outcome).toMatchObject({ authorized: false, status: 'waiting_note', saleId, message, document: { status } })
  expect(outcome.technicalError).toMatch(reason)
  // Only a rejection needs somebody to correct something. In the other cases the row stays
  // pending.
  expect(outcome.queueStatus).toBe(word === 'rejected' ? 'waiting_correction' : 'pending')
  expect(outcome.provisionalPrinted).toMatchObject({ ok: true })
  // The next customer's note is tried at once, whatever became of this one.
  expect(isCloudSilent()).toBe(false)

  expect(await issue(saleId)).toMatchObject({ authorized: true })
  // The failed attempt keeps its row and the new one is added after it: for 'rejected' this reads
  // rejected, authorized. The cloud nevertheless holds a single note.
  expect(documents().map(row => row.status)).toEqual([status, 'authorized'])
  expect(notesOf(shop)).toHaveLength(1)
  expect(shop.db.prepare('SELECT status FROM sales').pluck().all()).toEqual(['completed'])
})

test('half a proof authorizes nothing, and half a key stands in no way later', async () => {
  const saleId = await sellWithNote(shop)
  // An access key has 44 digits and this one has 43. The answer therefore proves nothing, and the
  // document is stored with an empty key, which hasUnconfirmedNote leaves out of its count.
  shop.cloud.when('/api/fiscal/issue', { fields: { accessKey: '3'.repeat(43) }, once: true })
  const unproven = { status: 'pending_confirmation', access_key: '' }
  expect(await issue(saleId)).toMatchObject({ authorized: false, document: unproven })
  expect(await issue(saleId)).toMatchObject({ authorized: true })
  assertKnownStatus(documents())
})

test('paper that takes its time holds up no other note', async () => {
  const [slow, next] = [await sellWithNote(shop), await sellWithNote(shop)]
  // Set once the mocked print starts; calling it lets the held paper finish.
  let comesOut = () => {}
  const pdf = vi.spyOn(MemoryWindow.prototype, 'pdf').mockImplementationOnce(
    () =>
      new Promise(resolve => {
        comesOut = () => resolve(Buffer.from('%PDF-1.4'))
      }),
  )
  const first = issue(slow, true)
  // By now the first attempt has reached its paper, so what follows happens while the printing is
  // held.
  await vi.waitFor(() => expect(pdf).toHaveBeenCalled())
  // Would hang if the printing of the first sale kept back the notes of others.
  expect(await issue(next)).toMatchObject({ authorized: true })
  const same = issue(slow, true)
  comesOut()
  expect(await first).toMatchObject({ authorized: true, printed: { ok: true } })
  expect(await same).toMatchObject({ authorized: true })
  // Two sales, two questions: the repeated call for the slow sale asked the cloud for nothing.
  expect(asked('issue')).toBe(2)
})

test('a sale that was cancelled while its note waited for its turn is in no queue', async () => {
  const [first, cancelled] = [await sellWithNote(shop), await sellWithNote(shop)]
  // The first answer is 50 ms late, so the second sale is still waiting for its turn when it is
  // cancelled below.
  shop.cloud.when('/api/fiscal/issue', { late: 50, once: true })
  const attempts = [issue(first), issue(cancelled)]
  shop.db.exec(`UPDATE sales SET status = 'cancelled' WHERE id = ${cancelled};
    DELETE FROM fiscal_retry_queue WHERE sale_id = ${cancelled}`)
  // The cancelled sale must not be put back into the queue from which it was just deleted; only
  // the first sale's row remains.
  expect(await Promise.all(attempts)).toMatchObject([{ authorized: true }, { authorized: false, queued: false }])
  expect(queue()).toMatchObject([{ status: 'issued' }])
})

test('an excess of requests keeps this shop away from the tax office for a while', async () => {
  const saleId = await sellWithNote(shop)
  shop.cloud.nextNote('blocked')
  const { message, help } = await issue(saleId)
  expect(message).toBe('A SEFAZ bloqueou o emissor por consumo indevido.')
  // Whoever stands at the till reads until when.
  expect(help).toContain(`O bloqueio termina em ${formatBusinessDateTime(fiscalGlobalBlock()!.until)}.`)
  // Taken before the second sale, to show that its attempt adds no request.
  const sent = asked('issue')
  // The block holds for the whole shop, not only for the sale that met it: another sale gets no
  // document, stays pending and is told until when.
  expect(await issue(await sellWithNote(shop))).toMatchObject({
    authorized: false,
    document: null,
    queueStatus: 'pending',
    pausedUntil: fiscalGlobalBlock()!.until,
  })
  expect([asked('issue'), documents().length]).toEqual([sent, 1])
})

test('no test note takes the place of a real one', async () => {
  const papers = vi.spyOn(MemoryWindow.prototype, 'pdf')
  const saleId = await sellWithNote(shop)
  // The cloud now says training while the sale was made for a real note.
  Object.assign(shop.cloud.state.companies[0]!.fiscal, { mode: { training: true, revision: 4, updatedAt: 'x' } })
  expect((await issue(saleId)).technicalError).toContain('este caixa está em Treinamento/Homologação')
  // Stopped before the preflight: no request, no document, and the sale stays in the queue.
  expect([asked('preflight'), documents(), queue()]).toMatchObject([0, [], [{ status: 'pending' }]])
  // Asking for the receipt twice must refuse the note both times and yet bring out one paper
  // between them.
  for (let asked = 0; asked < 2; asked++)
    await expect(issue(saleId, true)).rejects.toThrow('Volte o caixa para Produção')
  // The receipt is made in the background, so it has to be finished before the papers are counted.
  await runningAutomaticReceipt(saleId)
  // Who has paid gets the paper, once.
  expect(papers).toHaveBeenCalledOnce()
})

test.each(['config', 'status'])('a %s that cannot be read lets the note wait, and blames nothing else', async route => {
  const saleId = await sellWithNote(shop)
  // Without once the route stays broken, so a second read cannot help. Either route fails the
  // pair, and both end in the same message.
  shop.cloud.when(`/api/fiscal/${route}`, { as: 'cut' })
  expect(await issue(saleId)).toMatchObject({
    message: 'Serviço fiscal temporariamente indisponível.',
    technicalError: expect.stringMatching(/^Emissão bloqueada: não foi possível carregar a configuração fiscal/),
  })
  expect([documents(), queue()]).toMatchObject([[], [{ status: 'pending' }]])
})

test('the emitter must be ready; what only services need is no reason', async () => {
  const saleId = await sellWithNote(shop)
  // The first complaint concerns services and must vanish. The other two say the same, once as an
  // object and once as a string, and must appear as one.
  const errors = ['Informe a inscrição municipal', { message: 'IE irregular' }, 'IE irregular']
  // The checks confirm the library but not the certificate, and no certificate message is given,
  // so the default wording for it is expected.
  shop.cloud.when('/api/fiscal/status', { fields: { errors, checks: { composer: true } } })
  const { fiscal } = shop.cloud.state.companies[0]!
  fiscal.config = { ...fiscal.config, cscIdProduction: '' }
  expect((await issue(saleId)).technicalError).toBe(
    'Emissão em produção bloqueada: certificado A1 inválido ou não confirmado; IE irregular; CSC/Token NFC-e ou ID CSC de produção não configurado.',
  )
})

test.each([
  ['the same again: the note is asked for once more', false, true, [3, 5]],
  ['another one: the note waits', true, false, [3]],
])('the company’s mode changes meanwhile and is %s', async (_, training, authorized, revisions) => {
  const saleId = await sellWithNote(shop)
  const body = { error: 'O Host alterou o modo fiscal. Sincronize o caixa.' }
  shop.cloud.when('/api/fiscal/preflight', { status: 409, body, late: 50, once: true })
  const attempt = issue(saleId)
  // The mode may change only after the first check has gone out with revision 3; earlier, that
  // request would already carry 5.
  await vi.waitFor(() => expect(asked('preflight')).toBe(1))
  shop.cloud.state.companies[0]!.fiscal.mode = { training, revision: 5, updatedAt: '2026-07-31T12:00:00.000Z' }
  expect(await attempt).toMatchObject({ authorized })
  const checks = shop.cloud.calls.filter(({ route }) => route === '/api/fiscal/preflight')
  // With the same environment the check is repeated with the new revision, 3 and then 5. With
  // training on, the environment differs and the refusal ends it after 3.
  expect(checks.map(call => call.body.expectedFiscalModeRevision)).toEqual(revisions)
})

test('a sale that is cancelled while its note is checked gets none', async () => {
  const saleId = await sellWithNote(shop)
  shop.cloud.when('/api/fiscal/preflight', { late: 50 })
  const attempt = issue(saleId)
  // The sale is cancelled between the check and the issuing, the gap that assertStillWanted
  // covers.
  await vi.waitFor(() => expect(asked('preflight')).toBe(1))
  shop.db.exec("UPDATE sales SET status = 'cancelled'")
  expect((await attempt).technicalError).toMatch(/^Venda cancelada/)
  expect(notesOf(shop)).toEqual([])
  expect(shop.db.prepare('SELECT status FROM sales').pluck().all()).toEqual(['cancelled'])
})

test.each(['status', 'preflight', 'issue'])('a change of company during "%s" leaves nothing behind', async route => {
  const pdf = vi.spyOn(shop.desktop.paper, 'pdf')
  const [one, other] = [await sellWithNote(shop), await sellWithNote(shop)]
  shop.cloud.when(`/api/fiscal/${route}`, { late: 50, once: true })
  const attempts = Promise.allSettled([issue(one, true), issue(other, true)])
  await vi.waitFor(() => expect(asked(route)).toBe(1))
  // A new epoch stands for the switch of company: the contexts taken by both attempts no longer
  // hold.
  state.tenantRuntimeEpoch++
  // Counted after the switch, so that anything the old attempts still announce would show.
  const told = shop.pushes.length
  const switched = { reason: expect.objectContaining({ message: expect.stringContaining('A empresa foi trocada') }) }
  expect(await attempts).toMatchObject([switched, switched])
  // Even an answer to "issue" that arrives after the switch is not written down; both sales stay
  // pending as they were.
  expect([documents(), queue()]).toMatchObject([[], [{ status: 'pending' }, { status: 'pending' }]])
  expect([shop.pushes.length, pdf.mock.calls.length]).toEqual([told, 0])
})

test.each([
  ["status = 'refund_pending'", 'A venda está cancelada ou com estorno pendente.'],
  ["sale_type = 'credit_receipt'", 'Emita a nota na venda original, não no recibo da parcela.'],
])('a sale with %s gets no note', async (change, message) => {
  // The sale is changed after it was made, so the refusal comes from the issuing itself. It is
  // thrown, not returned as an outcome.
  const saleId = await sellWithNote(shop)
  shop.db.exec(`UPDATE sales SET ${change}`)
  await expect(issue(saleId)).rejects.toThrow(message)
})

test.each([
  ['nfce', 'cancelled', '', 'Esta venda possui uma nota cancelada.'],
  ['nfe', 'error', '1'.repeat(44), 'Há outro modelo fiscal aguardando confirmação.'],
])('beside a document %s, %s, there is none', async (type, status, key, message) => {
  const saleId = await sellWithNote(shop)
  // The NF-e row has a full key and the status error, which counts as a note that may exist; the
  // cancelled one blocks even without a key.
  shop.db.exec(`INSERT INTO fiscal_documents (sale_id, document_type, environment, status, access_key, created_at, updated_at)
    VALUES (${saleId}, '${type}', 'production', '${status}', '${key}', '', '')`)
  await expect(issue(saleId)).rejects.toThrow(message)
  expect(asked('issue')).toBe(0)
})
