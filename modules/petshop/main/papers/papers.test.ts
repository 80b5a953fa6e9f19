/*
 * Drives contracts, prescriptions and documents through the shop's channels, then compares the
 * answers with the rows in the database and the files on disk. A new shop is opened for each test,
 * with the clock set to one moment and Rita logged in, so numbers, versions and row counts start
 * from nothing. File dialogs are answered from a queue that a test fills beforehand. The refusal
 * tests also check that nothing was written.
 */
import { createHash } from 'node:crypto'
import { readdirSync, readFileSync, rmSync, writeFileSync } from 'node:fs'
import { dirname, join } from 'node:path'
import { afterEach, beforeEach, expect, test } from 'vitest'
import { julianaPin, openShop, ritaPin, type Shop } from '../../../../tests/shop'
import { contractPaper } from './contract-paper'

let shop: Shop
beforeEach(async () => {
  shop = await openShop({ login: ritaPin, at: '2026-03-10T15:00:00Z' })
  // Two SQL values in one string: it fills created_at and updated_at together.
  const at = "'2026-03-01', '2026-03-01'"
  // Rex (1) is Ana's and Mia (2) is Bia's. The refusal of customer 1 with pet 2 rests on this
  // pairing.
  shop.db.exec(`
    INSERT INTO customers (id, name, created_at, updated_at) VALUES (1, 'Ana', ${at}), (2, 'Bia', ${at});
    INSERT INTO customer_pets (id, customer_id, name, created_at, updated_at) VALUES (1, 1, 'Rex', ${at}), (2, 2, 'Mia', ${at})`)
})
afterEach(() => shop.close())

const rows = (sql: string) => shop.db.prepare(sql).all()
const sha256 = (data: string | Buffer) => createHash('sha256').update(data).digest('hex')

test('a signed contract stays as it was signed, whatever becomes of its template', async () => {
  const template = await shop.invoke('petshop:contract-template:save', { name: 'Banho', bodyHtml: '<p>Um</p>' })
  // The form says draft, but the signature name decides: the contract comes back signed.
  const signed = await shop.invoke('petshop:contract:save', {
    customerId: 1,
    petId: 1,
    templateId: template.id,
    status: 'draft',
    signatureName: 'Ana',
  })
  const { contract_number: number, created_at: at } = signed
  // The hash is worked out here a second time, from number, text, signer and moment joined by "|".
  // A change to that order or to the separator breaks this check.
  expect(signed).toMatchObject({
    status: 'signed',
    title: 'Banho',
    signature_hash: sha256(`${number}|<p>Um</p>|Ana|${at}`),
  })

  // Versions under one name run 1, 2, then 7 because it was asked for, then 8 as the next after
  // the highest. All four stay in the list.
  const next = { name: 'Banho', bodyHtml: '<p>Dois</p>' }
  expect((await shop.invoke('petshop:contract-template:save', next)).version).toBe(2)
  expect((await shop.invoke('petshop:contract-template:save', { ...next, version: 7 })).version).toBe(7)
  expect((await shop.invoke('petshop:contract-template:save', next)).version).toBe(8)
  expect(await shop.invoke('petshop:contract-templates:list')).toHaveLength(4)
  // The contract still holds the text and version it was signed with, though three newer versions
  // exist by now.
  expect(rows('SELECT body_html_snapshot, template_version FROM petshop_contracts')).toEqual([
    { body_html_snapshot: '<p>Um</p>', template_version: 1 },
  ])

  // Nobody signed it; and two of one moment have two numbers.
  const draft = await shop.invoke('petshop:contract:save', { customerId: 1, bodyHtml: 'x', status: 'signed' })
  expect(draft).toMatchObject({ status: 'draft', signature_hash: '' })
  expect(draft.contract_number).not.toBe(number)
  // The search ignores case and reaches the pet's name. The draft has no pet, so just the signed
  // contract is found.
  const found = await shop.invoke('petshop:contracts:list', { query: 'REX' })
  expect(found).toMatchObject({ total: 1, rows: [{ customer_name: 'Ana', pet_name: 'Rex' }] })
})

// Each form breaks one rule: no tutor, an unknown tutor, another tutor's pet, no text, too long a
// text, an end one day before the start.
test.each([
  [{}, 'Selecione o tutor do contrato.'],
  [{ customerId: 9, bodyHtml: 'x' }, 'Selecione um tutor cadastrado.'],
  [{ customerId: 1, petId: 2, bodyHtml: 'x' }, 'Selecione um pet pertencente ao tutor.'],
  [{ customerId: 1 }, 'O contrato está sem conteúdo.'],
  [{ customerId: 1, bodyHtml: 'x'.repeat(1_000_000) }, 'O texto do contrato passa de 50.000 caracteres.'],
  [{ customerId: 1, bodyHtml: 'x', startsOn: '2026-03-10', expiresOn: '2026-03-09' }, 'não pode ser anterior'],
])('a contract %# is refused in a sentence', async (form, refusal) => {
  await expect(shop.invoke('petshop:contract:save', form as never)).rejects.toThrow(refusal)
  // The timeline is read too: a refused contract must not leave an entry there.
  expect(rows('SELECT id FROM petshop_contracts UNION ALL SELECT id FROM petshop_timeline')).toEqual([])
})

test('a contract is printed as it was written', async () => {
  const paperOf = async (bodyHtml: string) => {
    const { id } = await shop.invoke('petshop:contract:save', { customerId: 1, bodyHtml, signatureName: 'Ana' })
    return contractPaper(id).html
  }
  const typed = await paperOf('1. Peso < 10 kg\n2. Vacinado')
  // Plain text is escaped and put into a paragraph with its line break kept, while a text that is
  // already HTML goes in unchanged.
  expect(typed).toContain('<p>1. Peso &lt; 10 kg\n2. Vacinado</p>')
  expect(typed).toContain('<b>Status:</b> Assinado')
  expect(await paperOf('<p>Um</p><p>Dois</p>')).toContain('\n<p>Um</p><p>Dois</p></section>')
})

test('a prescription needs its veterinarian and a medicine, and is frozen', async () => {
  // The nameless first medicine is dropped without a refusal, so the list further down shows one
  // medicine.
  const form = { petId: 1, veterinarianCrmv: 'SP 1', medications: [{ name: '' }, { name: 'Vermífugo', dose: '1 ml' }] }
  const save = (changes: object) => shop.invoke('petshop:prescription:save', { ...form, ...changes })
  await expect(save({ veterinarianCrmv: ' ' })).rejects.toThrow('Informe médico-veterinário e CRMV.')
  await expect(save({ medications: [{ name: ' ' }] })).rejects.toThrow('Inclua ao menos um medicamento.')
  // One character over the limit: the text is refused, not cut.
  await expect(save({ instructions: 'x'.repeat(5001) })).rejects.toThrow('As instruções passam de 5.000 caracteres.')
  // No veterinarian name was given, so the logged-in operator's is taken. The customer comes from
  // the pet.
  expect(await save({})).toMatchObject({ status: 'issued', veterinarian_name: 'Dona Rita', customer_id: 1 })
  const draft = await save({ issue: false })
  expect(draft).toMatchObject({ status: 'draft', issued_at: null })
  const list = await shop.invoke('petshop:prescriptions:list', { petId: 1, status: 'draft' })
  // A field that was never typed comes back as an empty string, not as undefined.
  expect(list).toMatchObject([{ pet_name: 'Rex', medications: [{ name: 'Vermífugo', dose: '1 ml', frequency: '' }] }])

  // Closing the dialog keeps nothing; a chosen place is remembered.
  expect(await shop.invoke('petshop:prescription:pdf', { id: draft.id })).toEqual({ canceled: true })
  const path = join(shop.desktop.folder('documents'), 'receita.pdf')
  // The next dialog takes its answer from this queue. With nothing queued it counts as canceled,
  // as in the call before.
  shop.desktop.answers.push(path)
  await shop.invoke('petshop:prescription:pdf', { id: draft.id })
  expect(readFileSync(path).length).toBeGreaterThan(0)
  // One row with a path: the canceled attempt on the same draft wrote none.
  expect(rows("SELECT pdf_path FROM petshop_prescriptions WHERE pdf_path <> ''")).toEqual([{ pdf_path: path }])

  shop.login(julianaPin)
  // The same form went through for Rita, so it is the login that is refused.
  await expect(save({})).rejects.toThrow('Somente o proprietário ou um administrador')
})

test('a document is kept as a copy, and opened from its store alone', async () => {
  const folder = shop.desktop.folder('documents')
  // Writes a file, queues it as the dialog's answer and asks for it to be stored for customer 1.
  const choose = (name: string, content: string | Buffer) => {
    const path = join(folder, name)
    writeFileSync(path, content)
    shop.desktop.answers.push([path])
    return shop.invoke('petshop:document:choose', { customerId: 1, title: 'Exame' })
  }
  expect(await shop.invoke('petshop:document:choose', {})).toEqual({ canceled: true })
  await expect(choose('jogo.exe', 'MZ')).rejects.toThrow('Formato de documento não permitido.')
  // The extension is allowed here but the content is not a PDF, so both are looked at.
  await expect(choose('jogo.pdf', 'MZ')).rejects.toThrow('Use PDF, PNG, JPG ou WEBP.')
  // One byte over 15 MiB. The fill repeats "%PDF-", so the file begins like a PDF and size is the
  // reason left to refuse it.
  await expect(choose('longo.pdf', Buffer.alloc(15 * 1024 * 1024 + 1, '%PDF-'))).rejects.toThrow('excede o limite')
  expect(rows('SELECT id FROM petshop_documents')).toEqual([])

  const kept = await choose('Exame.PDF', '%PDF-1.4 exame')
  // Narrows the type: the fields of the stored document exist just on the answer that was not
  // canceled.
  if (kept.canceled) throw new Error('Nothing was chosen.')
  expect(kept).toMatchObject({ file_name: 'Exame.PDF', file_extension: 'pdf', sha256: sha256('%PDF-1.4 exame') })
  const open = () => shop.invoke('petshop:document:open', { id: kept.id })
  await open()
  expect(shop.desktop.opened).toEqual([kept.file_path])
  // The store holds this one copy; the refused files left nothing beside it.
  expect(readdirSync(dirname(kept.file_path))).toHaveLength(1)

  rmSync(kept.file_path)
  await expect(open()).rejects.toThrow('O arquivo não está mais disponível neste computador.')
  // Among these are an existing file outside the store, a folder whose name merely begins like the
  // store's, and a path that climbs out through "..". Comparing the beginning of the path as text
  // would let the last one pass.
  for (const path of [
    '',
    join(folder, 'jogo.exe'),
    `${dirname(kept.file_path)}-x/a.pdf`,
    `${dirname(kept.file_path)}/../a.pdf`,
  ]) {
    shop.db.prepare('UPDATE petshop_documents SET file_path = ?').run(path)
    await expect(open()).rejects.toThrow('não pertence ao armazenamento protegido')
  }
  expect(shop.desktop.opened).toHaveLength(1)
  // One opening that worked, one with the file gone and four refused paths make six: failed
  // attempts are logged as well.
  expect(rows("SELECT id FROM petshop_document_access_log WHERE action = 'open'")).toHaveLength(6)
})
