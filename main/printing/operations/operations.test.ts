/*
 * Checks how printer settings are stored, previewed and reported, by calling a till's printer
 * channels and reading back the answer or the settings. Each case opens its own till with the
 * settings it needs and puts it in the shared variable, which the hook closes afterwards.
 */
import { afterEach, expect, test } from 'vitest'
import type { Shop } from '../../../tests/shop'
import { getSetting, type SettingKey } from '../../frame/settings'
import { cash, openTill, stockProduct } from '../../sale/sale-fixtures'

let shop: Shop
afterEach(() => shop?.close())

const settings = (...keys: SettingKey[]) => keys.map(key => getSetting(key))

test('what was tried stays set, each value within its limits', async () => {
  shop = await openTill()
  const trial = { copies: 7, fontScale: 0, leftOffsetMm: -12, alignment: 'justify', width: '58' }
  // The settings are written before printing starts, so a refused print may be swallowed. Of the
  // values, 7 copies become 3 and an offset of -12 becomes -8, while a font scale of 0 counts as
  // not given and ends at 100, not at the lower limit of 80.
  await shop.invoke('printer:test', trial).catch(() => {})
  expect(
    settings(
      'printer_copies',
      'printer_font_scale',
      'printer_left_offset_mm',
      'printer_alignment',
      'printer_width',
      'printer_margin_mm',
    ),
  ).toEqual(['3', '100', '-8', 'center', '58', '1'])
})

test('a driver is not spoken to in the printer’s language, and a terminal leaves the company’s choice alone', async () => {
  shop = await openTill({ settings: { device_role: 'terminal', printer_name: 'POS-80' } })
  const values = {
    printer_transport: 'windows',
    printer_command_mode: 'escpos_text',
    printer_copies: 2,
    print_after_sale: '0',
    auth_token: 'outro',
  }
  const saved = await shop.invoke('printer:profile:save', values)
  expect(saved.settings).toMatchObject({ printer_command_mode: 'graphics', printer_page_mode: 'driver' })
  // The copies are stored even on a terminal. auth_token is no printer key, so it is dropped
  // whatever the role.
  expect(settings('printer_copies', 'print_after_sale', 'auth_token')).toEqual(['2', '1', ''])
  // The target matches neither the stored one nor the printer's name, POS-80, so the save is
  // refused before anything is written.
  await expect(shop.invoke('printer:profile:save', { printer_text_compat_target: 'TM-T20' })).rejects.toThrow(
    'Selecione pelo nome a impressora',
  )
})

test('the receipt of a sale is shown to whom it would be printed for', async () => {
  shop = await openTill({ settings: { device_role: 'terminal', cloud_device_id: 'caixa-1' } })
  expect(await shop.invoke('printer:preview', {})).toMatchObject({ sample: true, saleId: null })
  const coffee = stockProduct({ name: 'Café' })
  const request = { items: [{ id: coffee, quantity: 1 }], payments: [cash(10)], printAfterSale: false }
  const { id } = (await shop.invoke('sales:create', request as never)) as { id: number }
  const preview = await shop.invoke('printer:preview', { saleId: id, settings: { printer_receipt_footer: 'Até já' } })
  expect(preview).toMatchObject({ saleId: id, sample: false, html: expect.stringMatching(/Café[\s\S]*Até já/) })
  // This row gets a higher id than the coffee sale, yet the preview must pass over it because of
  // its sale type.
  shop.db.exec(`INSERT INTO sales (number, status, sale_type, subtotal, total, payment_method, created_at, updated_at)
    VALUES ('REC-1', 'completed', 'credit_receipt', 5, 5, 'cash', '', '')`)
  expect(await shop.invoke('printer:preview', {})).toMatchObject({ saleId: id })
  shop.db.exec("UPDATE sales SET cash_session_id = NULL, origin_device_id = 'caixa-2'")
  await expect(shop.invoke('printer:preview', { saleId: id })).rejects.toThrow('para imprimir a venda.')
})

test.each([
  [{ printer_transport: 'serial' }, false],
  [{ printer_transport: 'network', printer_network_host: '10.0.0.9' }, true],
  [{ printer_name: 'POS-80' }, true],
  [{}, false],
])('%j: whether a printer is set up', async (values, configured) => {
  // The token is planted so that the last check would notice it in the status.
  shop = await openTill({ settings: { ...values, fiscal_api_token: 'segredo' } })
  const status = await shop.invoke('printer:status')
  expect(status).toMatchObject({ configured, available: configured })
  expect(JSON.stringify(status)).not.toContain('segredo')
})
