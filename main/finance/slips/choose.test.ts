/*
 * Drives the slip channels end to end against a shop opened afresh for each test, where the test
 * itself supplies the file dialog's answers and the photo reader's output. Dialog answers wait in
 * a queue, so they have to be pushed before the channel is invoked. Attachments land in `folder`
 * as long as no company marker is written, which lets a test tell by its absence that nothing was
 * copied.
 */
import { existsSync, mkdirSync, readFileSync, truncateSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { payableSlipPdf } from '../../../tests/example-shop/files/payable-slip'
import { julianaPin, openShop, ritaPin, type Shop } from '../../../tests/shop'
import { writeActiveAccountMarker } from '../../database/companies/active-account'

let shop: Shop
let folder: string
beforeEach(async () => {
  shop = await openShop({ login: ritaPin })
  folder = join(shop.desktop.folder('userData'), 'finance-attachments')
  // Failed readings are logged as warnings, and some tests provoke them on purpose.
  vi.spyOn(console, 'warn').mockImplementation(() => {})
})
afterEach(() => {
  vi.restoreAllMocks()
  return shop.close()
})

const pdf = payableSlipPdf({
  supplier: 'Distribuidora Zumbá',
  supplierDocument: '11.444.777/0001-61',
  amount: 1234.5,
  dueDate: '2026-08-20',
  documentNumber: '4821-7',
})

/**
 * Writes the file, queues it as the dialog's answer and invokes the channel. Throwing on a
 * cancelled result narrows the type, so tests can read the slip's fields directly.
 */
async function choose(name: string, content: string | Buffer = '') {
  const file = join(shop.desktop.folder('documents'), name)
  writeFileSync(file, content)
  shop.desktop.answers.push([file])
  const slip = await shop.invoke('finance:boleto:choose')
  if (slip.canceled) throw new Error('Nothing was chosen.')
  return slip
}

const supplier = (name: string, document: string, active = 1) =>
  Number(
    shop.db
      .prepare("INSERT INTO suppliers (name, document, active, created_at, updated_at) VALUES (?, ?, ?, '', '')")
      .run(name, document, active).lastInsertRowid,
  )

test('a slip’s PDF fills the form, finds its supplier and stays attached', async () => {
  // The second supplier is newer and bears the slip's exact name and document, so it would win if
  // archived rows counted. The older one has another name and is found by its document alone.
  const id = supplier('Zumbá', '11.444.777/0001-61')
  supplier('Distribuidora Zumbá', '11444777000161', 0)
  const slip = await choose('Boleto.PDF', pdf)
  expect(slip).toMatchObject({
    fileName: 'Boleto.PDF',
    reader: 'pdf-text',
    amount: 1234.5,
    dueDate: '2026-08-20',
    supplierName: 'Distribuidora Zumbá',
    documentNumber: '4821-7',
    supplierId: id,
    supplierMatched: { id, name: 'Zumbá', document: '11.444.777/0001-61' },
    warnings: [],
  })
  expect(slip).not.toHaveProperty('rawText')
  expect(readFileSync(slip.attachmentPath)).toEqual(pdf)
  const noted = shop.db.prepare("SELECT details FROM audit_logs WHERE action = 'finance.boleto_attachment_read'")
  expect(JSON.parse(noted.pluck().get() as string)).toMatchObject({ lineRecognized: true, supplierMatched: true })
})

test('Windows reads a photo; where it cannot, the photo is attached and the form is typed', async () => {
  shop.machine.answer = () => ({ output: 'Cedente: Água Boa\r\n' })
  // The copy gets a lower-case `.jpg` ending, and the reader is given that copy, not the chosen
  // file.
  const read = await choose('foto.JPEG')
  expect(read).toMatchObject({ reader: 'windows-ocr', supplierName: 'Água Boa' })
  const [call] = shop.machine.calls
  expect(call!.args.slice(-2)).toEqual(['-InputPath', read.attachmentPath])
  // The argument before `-InputPath` is the script's own path, so the script must declare the
  // parameter that the call passes.
  expect(readFileSync(call!.args.at(-3)!, 'utf8')).toContain('param([string]$InputPath)')

  // No answer and an exit code of 1 both make the reader throw, which gives `attachment-only`.
  // Blank output is a finished reading, so it keeps `windows-ocr` but gets the same first warning.
  for (const answer of [null, { code: 1, errors: 'Sem idioma.' }, { output: ' ' }]) {
    shop.machine.answer = () => answer
    const unread = await choose('foto.png')
    expect(unread).toMatchObject({ reader: answer?.output ? 'windows-ocr' : 'attachment-only', confidence: 0 })
    expect(unread.warnings).toHaveLength(5)
    expect(unread.warnings[0]).toMatch(/^A foto foi anexada, mas/)
    expect(existsSync(unread.attachmentPath)).toBe(true)
  }
  expect((await choose('foto.pdf', '%PDF-1.4')).warnings[0]).toMatch(/^O PDF foi anexado, mas/)
})

test('what is no slip is refused before anything is copied', async () => {
  expect(await shop.invoke('finance:boleto:choose')).toEqual({ canceled: true })
  await expect(choose('nota.txt')).rejects.toThrow('Formato não permitido. Use PDF, PNG, JPG, WEBP ou BMP.')
  const large = join(shop.desktop.folder('documents'), 'grande.png')
  writeFileSync(large, '')
  // Grows the empty file to 20,971,521 bytes, one more than the limit allows.
  truncateSync(large, 20 * 1024 * 1024 + 1)
  // Two answers for the two calls below; the second is a directory, which exists but is no file.
  shop.desktop.answers.push([large], [shop.desktop.folder('documents')])
  await expect(shop.invoke('finance:boleto:choose')).rejects.toThrow('O anexo deve ter no máximo 20 MB.')
  await expect(shop.invoke('finance:boleto:choose')).rejects.toThrow('Selecione uma foto ou PDF válido.')
  shop.login(julianaPin)
  await expect(choose('boleto.pdf', pdf)).rejects.toThrow('não tem permissão')
  // Holds because size, format and permission are checked before the folder is made.
  expect(existsSync(folder)).toBe(false)
})

test('whoever sits down meanwhile gets nothing of it', async () => {
  // The operator changes while the photo is being read, after the check that follows the dialog,
  // so only the check after reading can catch it.
  shop.machine.answer = () => {
    shop.login(julianaPin)
    return { output: 'Cedente: Água Boa' }
  }
  await expect(choose('foto.png')).rejects.toThrow('O operador mudou. Escolha o boleto novamente.')
})

test('an attachment opens with its program, and nothing else does', async () => {
  const { attachmentPath } = await choose('boleto.pdf', pdf)
  const outside = join(shop.desktop.folder('documents'), 'boleto.pdf')
  // This sibling's path begins with the same characters as the real folder, so it is refused only
  // because the comparison includes the separator.
  mkdirSync(`${folder}-2`)
  writeFileSync(join(`${folder}-2`, 'x.pdf'), '')
  const account = shop.db.prepare(
    `INSERT INTO accounts (type, description, amount, due_date, attachment_path, created_at, updated_at)
     VALUES ('payable', 'Bebidas', 10, '2026-08-20', ?, '', '')`,
  )
  const open = (path: string) =>
    shop.invoke('finance:attachment:open', { id: Number(account.run(path).lastInsertRowid) })

  // The path with `..` lies outside once resolved, the folder itself lacks the trailing separator,
  // and `gone.pdf` is inside but doesn't exist.
  for (const path of ['', outside, `${folder}/../../x`, `${folder}-2/x.pdf`, folder, join(folder, 'gone.pdf')])
    await expect(open(path)).rejects.toThrow('Anexo não encontrado neste computador.')
  expect(shop.desktop.opened).toEqual([])
  // Stored before the computer had a company.
  writeActiveAccountMarker('empresa-1')
  // The company's own folder is now another one, so the file is found through the older shared
  // folder.
  expect(await open(attachmentPath)).toEqual({ ok: true })
  expect(shop.desktop.opened).toEqual([attachmentPath])
  shop.desktop.openRefusal = 'Nenhum programa abre este arquivo.'
  await expect(open(attachmentPath)).rejects.toThrow('Nenhum programa abre este arquivo.')
})
