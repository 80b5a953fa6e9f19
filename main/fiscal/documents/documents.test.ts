/*
 * Drives the fiscal document channels through a whole till with a simulated cloud, desktop and
 * database, on a new shop for each test. Several tests let a cashier make a note and then go on as
 * the owner. Save dialogs are scripted by pushing paths to the desktop's answers; with nothing
 * pushed, the dialog counts as cancelled. The slip's page is tested directly, without a channel.
 */
import { readdirSync, readFileSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { afterEach, beforeEach, expect, test } from 'vitest'
import { julianaPin, ritaPin, type Shop } from '../../../tests/shop'
import { state } from '../../frame/state'
import { notesOf, openFiscalTill, sellWithNote } from '../issue/issue-fixtures'
import { consultationHtml } from './consultation-copy'

let shop: Shop
beforeEach(async () => {
  shop = await openFiscalTill()
})
afterEach(() => shop.close())

/** Juliana sells; then the owner looks at the documents. */
const note = async (word?: 'rejected') => {
  shop.login(julianaPin)
  if (word) shop.cloud.nextNote(word)
  const saleId = await sellWithNote(shop)
  // A failure is swallowed here because the tests care about the document that the cloud holds
  // afterwards, not about how issuing ended.
  await shop.invoke('fiscal:issue', { saleId, documentType: 'nfce' }).catch(() => {})
  shop.login(ritaPin)
  return notesOf(shop).at(-1)!
}
const found = async () => {
  const { documents, pagination } = await shop.invoke('fiscal:search', { page: 1, pageSize: 25 })
  return { ids: documents.map(({ id }) => id), total: pagination.total }
}
const audited = (action: string) =>
  shop.db.prepare<[string], string>('SELECT details FROM audit_logs WHERE action = ?').pluck().all(action)
const at = (name: string) => join(shop.desktop.folder('downloads'), name)

test('failed documents leave the list, all that were asked for or none', async () => {
  const refused = await note('rejected')
  const authorized = await note()
  const hide = (...ids: string[]) => shop.invoke('fiscal:documents:hide', { ids })

  // One authorized document spoils the whole request: the rejected one beside it stays listed too,
  // as the total of 2 below confirms.
  await expect(hide(refused.id, authorized.id)).rejects.toThrow(
    '1 documento(s) autorizado(s) precisam ser cancelados antes da exclusão.',
  )
  await expect(hide(refused.id, 'unknown')).rejects.toThrow('Somente documentos com erro')
  expect((await found()).total).toBe(2)

  // The same id given twice counts once. Hiding it again afterwards is no error and adds no second
  // entry to the stored list.
  expect(await hide(refused.id, refused.id)).toEqual({ ok: true, count: 1, blocked: [] })
  await hide(refused.id)
  // The cloud still reports both notes; the search subtracts the one it left out, so 2 becomes 1.
  expect(await found()).toEqual({ ids: [authorized.id], total: 1 })
  expect(audited('fiscal.documents.hidden')[0]).toContain('errors_or_cancelled_only')
})

test('a cashier hides nothing without somebody who may; nobody reads documents before a login', async () => {
  const { id } = await note('rejected')
  shop.login(julianaPin)
  const hide = () => shop.invoke('fiscal:documents:hide', { ids: [id] })
  await expect(hide()).rejects.toThrow()
  // An approval by PIN serves a single request: the first hide goes through, the next one is
  // refused again.
  await shop.invoke('operator:authorize', { permission: 'fiscal', pin: ritaPin })
  expect(await hide()).toMatchObject({ count: 1 })
  await expect(hide()).rejects.toThrow()

  state.currentOperator = null
  for (const channel of ['fiscal:search', 'fiscal:export'] as const)
    await expect(shop.invoke(channel)).rejects.toThrow('Entre como operador')
})

test('a note that was cancelled elsewhere is cancelled here after the next search', async () => {
  const elsewhere = await note()
  // Changes the note inside the simulated cloud. The till's own row follows only because the
  // search hands its answer to the reconciliation.
  elsewhere.status = 'cancelled'
  await found()
  expect(shop.db.prepare('SELECT status FROM fiscal_documents').pluck().get()).toBe('cancelled')
})

// Names are cut by Windows rules, which split at both kinds of slash, so either system's path is
// reduced to its last part. The names '..' and '' hold nothing but dots or nothing at all, so the
// name built from the document's id takes their place.
test.each([
  ['../../.ssh/authorized_keys', 'authorized_keys'],
  ['C:\\Windows\\nota.xml', 'nota.xml'],
  ['..', 'documento-fiscal-production-1.xml'],
  ['', 'documento-fiscal-production-1.xml'],
])('the cloud calls a file "%s": it is offered as %s', async (fileName, proposed) => {
  const contentBase64 = Buffer.from('<nota/>').toString('base64')
  shop.cloud.when('/api/fiscal/documents/production-1/download', { status: 200, body: { fileName, contentBase64 } })
  // No path has been pushed yet, so the download ends as cancelled, but the dialog already shows
  // which name was proposed.
  expect(await shop.invoke('fiscal:document:download', { id: 'production-1' })).toEqual({ canceled: true })
  expect(shop.desktop.dialogs.at(-1)!.options.path).toBe(at(proposed))

  shop.desktop.answers.push(at('minha.xml'))
  const saved = await shop.invoke('fiscal:document:download', { id: 'production-1' })
  expect(saved).toEqual({ ok: true, filePath: at('minha.xml'), fileName: 'minha.xml' })
  expect(readFileSync(at('minha.xml'), 'utf8')).toBe('<nota/>')
})

test('no XML, no dialog; and an id leads nowhere else', async () => {
  shop.cloud.when('/api/fiscal/documents/7/download', { status: 200, body: {} })
  await expect(shop.invoke('fiscal:document:download', { id: 7 })).rejects.toThrow('sem XML disponível')
  await expect(shop.invoke('fiscal:document:get', { id: '..' })).rejects.toThrow('Escolha um documento')
  // Missing content is refused before the save step, and the id '..' before a request is even
  // sent, so neither gets as far as a dialog.
  expect(shop.desktop.dialogs).toEqual([])
})

test('a company that is opened while somebody chooses the place gets no file of the other', async () => {
  const { id } = await note()
  const choose = shop.desktop.chooseTarget.bind(shop.desktop)
  shop.desktop.answers.push(at('nota.xml'))
  // Raising the epoch while the dialog is open stands for a change of company. A path is still
  // chosen, so only the check after the dialog can keep the file from being written.
  shop.desktop.chooseTarget = async options => {
    state.tenantRuntimeEpoch++
    return choose(options)
  }
  await expect(shop.invoke('fiscal:document:download', { id })).rejects.toThrow('A empresa foi trocada')
  expect(readdirSync(shop.desktop.folder('downloads'))).toEqual([])
})

const march = { dateFrom: '2026-03-01', dateTo: '2026-03-31' }

test("the accountant's package of an older cloud: asked again without the fields that it refuses", async () => {
  const route = '/api/fiscal/export'
  const contentBase64 = Buffer.from('zip').toString('base64')
  // This refusal is given once, so the second request meets the 200 below. Status 422 together
  // with the word Campo is what makes the export ask again.
  shop.cloud.when(route, { status: 422, body: { error: 'Campo accountantMode inválido' }, once: true })
  shop.cloud.when(route, { status: 200, body: { contentBase64, count: 3 } })
  // An older package already lies at the chosen path, to show that saving replaces its content.
  writeFileSync(at('contador.zip'), 'the month before')
  shop.desktop.answers.push(at('contador.zip'))

  const saved = await shop.invoke('fiscal:export', { ...march, selectedIds: ['1', '2', '3'], includePurchases: true })
  expect(saved).toMatchObject({ fileName: 'contador.zip', count: 3, selectedCount: 3 })
  expect(readFileSync(at('contador.zip'), 'utf8')).toBe('zip')
  expect(shop.desktop.dialogs[0]!.options.path).toBe(
    at('QuorvoOnline-Contador-2026-03-01-a-2026-03-31-3-selecionadas.zip'),
  )
  // Exactly two requests are expected: the first with the manifest switched on by default, the
  // second with the same days but without the option fields.
  const asked = shop.cloud.calls.filter(call => call.route === route).map(({ body }) => body)
  expect(asked).toMatchObject([{ includeManifest: true, includePurchases: true }, march])
  expect(Object.keys(asked[1]!)).not.toContain('includePurchases')
  expect(audited('fiscal.accountant.export')).toHaveLength(1)
})

test("a sale's XML is saved from this computer, wherever its document keeps it", async () => {
  await note()
  const save = () => shop.invoke('sales:fiscal-xml-download', { saleId: 1 })
  const { accessKey } = notesOf(shop)[0]!
  shop.desktop.answers.push(at('1.xml'), at('2.xml'))
  await save()
  expect(readFileSync(at('1.xml'), 'utf8')).toContain(accessKey)
  expect(shop.desktop.dialogs[0]!.options.path).toBe(at(`NFCE-${accessKey}.xml`))

  // With the column emptied, the XML has to come from the stored answer; procNFe is the last place
  // searched there.
  const keep = shop.db.prepare("UPDATE fiscal_documents SET xml_content = '', provider_response = ?")
  keep.run('{"procNFe":"<proc/>"}')
  await save()
  expect(readFileSync(at('2.xml'), 'utf8')).toBe('<proc/>')
  // A stored answer that cannot be parsed counts as having no XML, so the usual refusal appears
  // instead of a parsing error.
  keep.run('not JSON')
  await expect(save()).rejects.toThrow('O XML ainda não está disponível.')
  await expect(shop.invoke('sales:fiscal-xml-download', { saleId: 2 })).rejects.toThrow('não encontrado nesta venda')
})

test('the slip of a document says what is missing and lets nothing through', () => {
  const html = consultationHtml({ documentType: 'nfce', total: 12.5, partyName: '<b>Ana' })
  for (const said of ['NFC-e — reimpressão', 'R$ 12,50', 'Sem chave', '&lt;b&gt;Ana', '— / Série —'])
    expect(html).toContain(said)
})
