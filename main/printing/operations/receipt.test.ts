/*
 * Follows the receipt of a finished sale into a PDF file, a preview and a print, and checks who
 * may have it. A new till with one sale is made before each test, and the tests then cancel that
 * sale or move it to another register.
 */
import { readFileSync } from 'node:fs'
import { join } from 'node:path'
import { afterEach, beforeEach, expect, test } from 'vitest'
import type { Shop } from '../../../tests/shop'
import { openTill } from '../../sale/sale-fixtures'
import { cancel, sellTwo } from '../../sales-history/cancel/cancel-fixtures'

let shop: Shop
let sale: { id: number; number: string }
beforeEach(async () => {
  shop = await openTill()
  sale = await sellTwo(shop)
})
afterEach(() => shop.close())

/**
 * The default is read at each call, so it is the id of the sale just made. An explicit 0 does not
 * fall back to it.
 */
const savePdf = (saleId: number = sale.id) => shop.invoke('sales:receipt-pdf', { saleId })

test('the receipt becomes a file where somebody wants it, under the sale’s number', async () => {
  // No answer is queued for the dialog yet, which counts as closing it.
  expect(await savePdf()).toEqual({ ok: false, canceled: true })
  const path = join(shop.desktop.folder('documents'), 'recibo')
  shop.desktop.answers.push(path)
  expect(await savePdf()).toMatchObject({ ok: true, filePath: `${path}.pdf`, fileName: 'recibo.pdf' })
  expect(readFileSync(`${path}.pdf`, 'latin1')).toMatch(/^%PDF/)
  expect(shop.desktop.shown).toEqual([`${path}.pdf`])
  // This is the dialog of the first, cancelled call. The dot after the folder's name matches
  // either kind of path separator.
  expect(shop.desktop.dialogs[0]!.options.path).toMatch(new RegExp(`Comprovantes.comprovante-${sale.number}\\.pdf$`))
})

test('a cancelled sale still has its receipt, which says so', async () => {
  await cancel(shop, sale.id)
  const { html } = await shop.invoke('printer:preview', { saleId: sale.id })
  expect(html).toContain('VENDA CANCELADA')
  expect(html).toMatch(/Dinheiro/)
  expect(await shop.invoke('receipt:print', { saleId: sale.id })).toMatchObject({ ok: true, confirmed: true })
})

test('another register’s receipt is made there or at the Host', async () => {
  // With no cash session and another origin device, the sale no longer belongs to this register.
  shop.db.exec("UPDATE sales SET cash_session_id = NULL, origin_device_id = 'caixa-2'")
  shop.db.exec(
    "INSERT OR REPLACE INTO settings (key, value) VALUES ('device_role', 'terminal'), ('cloud_device_id', 'caixa-1')",
  )
  await expect(savePdf()).rejects.toThrow('para gerar o comprovante em PDF.')
  await expect(savePdf(0)).rejects.toThrow('Venda inválida para gerar o comprovante.')
})
