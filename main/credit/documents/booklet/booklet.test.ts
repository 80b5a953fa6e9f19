import { existsSync } from 'node:fs'
import { basename } from 'node:path'
import { afterEach, beforeEach, expect, test } from 'vitest'
import { ritaPin, type Shop } from '../../../../tests/shop'
import { reader } from '../../../sales-history/cancel/cancel-fixtures'
import { page, sellBooklet } from '../../booklet/booklet-fixtures'
import { conversation, papersOf } from '../paper-fixtures'
import { creditBookletHtml } from './page'

let shop: Shop
let papers: string[]
beforeEach(async () => {
  // The number is set here because the message tests expect it as recipient.
  shop = await sellBooklet()
  shop.db.exec("UPDATE customers SET whatsapp = '11987654321'")
  papers = papersOf(shop)
})
afterEach(() => shop.close())

const credit = { creditSaleId: 1 }
/**
 * Lists the code box of each page in page order, so one array shows the state of the whole
 * booklet. The last pattern catches the different notices printed in place of a code. Without a
 * match the result is null, not an empty list.
 */
const codes = () => creditBookletHtml(1).match(/PIX PARA PAGAR|PARCELA<br>PAGA|PIX<br>[A-ZÃ ]+/g)

test('a booklet is made with a code on each page and kept as a file under its code', async () => {
  // Nothing has been generated yet, so both pages show a notice, and opening the folder is refused
  // for want of a PDF.
  expect(codes()).toEqual(['PIX<br>NÃO CONFIGURADO', 'PIX<br>NÃO CONFIGURADO'])
  await expect(shop.invoke('credit:booklet:open-folder', credit)).rejects.toThrow('Gere o PDF do carnê')
  const made = await shop.invoke('credit:booklet:generate', credit)
  expect(made).toMatchObject({ ok: true, total: 2, readyCount: 2, pdfError: '', pdf: { ok: true, pages: 1 } })
  expect(codes()).toEqual(['PIX PARA PAGAR', 'PIX PARA PAGAR'])
  // The path is read from the database, which proves that the file was recorded on the credit as
  // well as written.
  const path = String(reader(shop).value('SELECT booklet_pdf_path FROM credit_sales'))
  expect([existsSync(path), basename(path)]).toEqual([true, 'CAR-20260731-000001.pdf'])
  // R$ 80,00 is the sum of both installments, 2 × 40.
  expect(papers[0]).toContain('CAPA DO CARNÊ 2 parcela(s) Saldo do carnê R$ 80,00')
  expect(papers[0]).toMatch(/Parcela 1\/2 Vencimento 30\/08\/2026 Valor R\$ 40,00 SACADO Ana Documento não informado/)
  await shop.invoke('credit:booklet:open-folder', credit)
  expect(shop.desktop.shown).toEqual([path])
})

test('a page whose money would not be booked shows no code, on paper and in the message', async () => {
  await shop.invoke('credit:booklet:generate', credit)
  // The old codes cannot be ended, and so are not renewed.
  shop.cloud.when('/api/pix/cancel', { status: 404 })
  // Paying 15 of the first 40 closes that installment and moves the missing 25 to the second,
  // which becomes 65. The code made for 40 no longer fits, so the page calls it outdated.
  await shop.invoke('credit:receive', { installmentId: 1, amount: 15, pin: ritaPin })
  expect(codes()).toEqual(['PARCELA<br>PAGA', 'PIX<br>DESATUALIZADO'])
  await shop.invoke('credit:booklet:whatsapp', credit)
  const { lines } = conversation(shop)
  expect(lines).toContain('📆 *Parcela:* 2/2')
  expect(lines).toContain('💰 *Valor:* *R$ 65,00*')
  // The amount is still told; only the code is left out.
  expect(lines).not.toContain('*PIX Copia e Cola:*')
})

test('codes on a key that the shop no longer uses stand on no paper', async () => {
  await shop.invoke('integration:pix-manual:save', { pixKey: 'antiga@loja.com', keyType: 'email' })
  await shop.invoke('credit:booklet:generate', { ...credit, provider: 'manual' })
  expect(codes()).toEqual(['PIX PARA PAGAR', 'PIX PARA PAGAR'])
  // Changing the key alone makes the stored codes outdated, with no change to the debt.
  await shop.invoke('integration:pix-manual:save', { pixKey: 'nova@loja.com', keyType: 'email' })
  expect(codes()).toEqual(['PIX<br>DESATUALIZADO', 'PIX<br>DESATUALIZADO'])
  const listed = await shop.invoke('finance:charges', credit)
  // The list of charges must hold back the old codes too, not just the paper.
  expect(listed.map(({ booklet_pix_payload }) => booklet_pix_payload)).toEqual(['', ''])
  // Generating again makes codes on the new key, so the pages can be paid once more.
  await shop.invoke('credit:booklet:generate', { ...credit, provider: 'manual' })
  expect(codes()).toEqual(['PIX PARA PAGAR', 'PIX PARA PAGAR'])
})

test('the message brings the code of the next page, and the file lies on the clipboard', async () => {
  await shop.invoke('credit:booklet:generate', credit)
  const { pdf, hint } = (await shop.invoke('credit:booklet:whatsapp', credit)) as { pdf: object; hint: string }
  // The clipboard must hold the very file that the answer names.
  expect(shop.desktop.clipboard).toEqual({ file: (pdf as { filePath: string }).filePath })
  expect(hint).toContain('copiado como arquivo')
  const { phone, lines } = conversation(shop)
  // The country code 55 is put before the stored 11987654321.
  expect(phone).toBe('5511987654321')
  // The four lines are compared from the heading on. Were the heading missing, indexOf would give
  // -1 and the slice only the last line, so the test would fail.
  expect(lines.slice(lines.indexOf('*PIX Copia e Cola:*')).slice(0, 4)).toEqual([
    '*PIX Copia e Cola:*',
    page(shop).booklet_pix_payload,
    '',
    '✅ O pagamento pela Mercado Pago recebe baixa automática.',
  ])
})

test('the charges stand when the file cannot be written, and that is told', async () => {
  // Only the writing of the PDF fails here; both charges still have to be ready.
  shop.desktop.paper.pdf = () => {
    throw new Error('Disco cheio.')
  }
  expect(await shop.invoke('credit:booklet:generate', credit)).toMatchObject({
    ok: true,
    readyCount: 2,
    pdf: null,
    pdfError: 'Disco cheio.',
  })
})

test('it is printed where somebody chose, as often as they say, or by the system’s dialog', async () => {
  const { paper, answers } = shop.desktop
  paper.printers = [{ name: 'Escritório', displayName: '', description: '', status: 0, isDefault: true }]
  const print = (more: object = {}) => shop.invoke('credit:booklet:print', { ...credit, ...more })
  // No answer is queued yet, which counts as cancelling, and no job is recorded.
  expect(await print()).toEqual({ ok: false, cancelled: true })
  // One answer for each of the two prints that follow. The first ends as a silent job of two
  // copies on the named printer, the second as a single copy through the system's dialog.
  answers.push(1, 0)
  expect(await print({ printerName: 'Escritório' })).toMatchObject({ ok: true, dialogShown: false })
  expect(await print()).toMatchObject({ ok: true, dialogShown: true })
  expect(paper.printed.map(({ options }) => options)).toEqual([
    { silent: true, copies: 2, margins: 'none', page: 'A4', printer: 'Escritório' },
    { silent: false, copies: 1, margins: 'none', page: 'A4' },
  ])
  // The print is confirmed this time, so the error comes from the printer and must reach the
  // caller.
  answers.push(0)
  paper.refusal = 'Sem papel.'
  await expect(print()).rejects.toThrow('Sem papel.')
})

test('a debt on bank slips hands out the banks’ own papers, unless its booklet is meant', async () => {
  // The BOL- code alone turns the credit into one on bank slips; no slip has to be issued for this
  // test.
  shop.db.exec("UPDATE credit_sales SET booklet_code = 'BOL-1'")
  await expect(shop.invoke('credit:booklet:pdf', credit)).rejects.toThrow('Abra Boletos e Pix')
  // askPath is off so that the file is saved without asking where.
  const asBooklet = { ...credit, asBooklet: true, askPath: false }
  expect(await shop.invoke('credit:booklet:pdf', asBooklet)).toMatchObject({ ok: true, fileName: 'BOL-1.pdf' })
})
