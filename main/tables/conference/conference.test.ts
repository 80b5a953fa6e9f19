/*
 * Checks the conference papers of the till's cart, of a table's bill and of the waiter's request
 * by reading the text of the HTML handed to the printer. The print function is mocked, so a test
 * decides what the printer answers. Each test opens a shop of its own with table 5 in it; the last
 * two groups check page sizes and times without printing.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { leaveCommand } from '../../../tests/commands'
import type { Shop } from '../../../tests/shop'
import { fiscalSettings } from '../../fiscal/settings'
import { setSettings } from '../../frame/settings'
import { state } from '../../frame/state'
import { printConfiguredThermalDocument } from '../../printing/pipeline/print'
import type { PrintResult } from '../../printing/types'
import { pullAndApplyRemoteCommands } from '../../sync/commands/pull'
import { openSnackBar, serve } from '../fixtures'
import { conferencePrintLayoutR92, timeOf } from './page'

// Only the print call is replaced; the module's other exports stay real.
vi.mock(import('../../printing/pipeline/print'), async original => ({
  ...(await original()),
  printConfiguredThermalDocument: vi.fn(),
}))
const print = vi.mocked(printConfiguredThermalDocument)
const printed = { ok: true, acceptedByWindows: true, printerName: 'Balcão' } as PrintResult

let shop: Shop
beforeEach(async () => {
  shop = await openSnackBar({ cloud: true })
  // The reset clears earlier calls and answers, so the last call belongs to the current test and a
  // refusal set in one doesn't reach the next.
  print.mockReset().mockResolvedValue(printed)
  // The customer's name has markup in it to show that it is escaped, and the service charge of 10
  // is there to tell the waiter's paper from the till's.
  shop.db.exec(`INSERT INTO restaurant_tables (id, code, name, customer_name, service_charge_amount, created_at, updated_at)
    VALUES (5, '5', 'Varanda', 'Ana <b>', 10, '', '')`)
})
afterEach(() => shop.close())

/** The blocks of the last paper, as it reads. */
const paper = () =>
  print.mock
    .lastCall![0].replace(/^[\s\S]*<body[^>]*>/, '')
    .replace(/<[^>]+>/g, '\n')
    .replaceAll('\u00a0', ' ')
    .split('\n')
    .filter(line => line.trim())

/**
 * The line with quantity 0 must vanish, which is why two items are expected. Suco has no time of
 * adding and shows dashes.
 */
const cart = {
  items: [
    { name: 'Pizza', variantName: 'Grande', quantity: 1, price: 40, addedAt: '2026-07-31T23:05:00.000Z' },
    { name: 'Suco', quantity: 0.5, price: 20 },
    { name: 'Nada', quantity: 0 },
  ],
}

test('the cart on paper: what was ordered, what it comes to, and what a credit leaves to pay', async () => {
  expect(await shop.invoke('pos:print-conference', cart)).toMatchObject({ ok: true, itemCount: 2 })
  expect(print.mock.lastCall).toEqual([
    expect.stringContaining('<body data-thermal-conference="2.0.192">'),
    { silent: true, copies: 1, paperWidthMm: 80, conferencePrint: true },
  ])
  // 1 × 40 and 0.5 × 20 make 50. The stored 23:05 is UTC and reads 20:05 in the shop's time.
  expect(paper()).toEqual([
    ...['Mercearia da Rita', 'CONFERÊNCIA', 'Venda no PDV', 'NÃO É DOCUMENTO FISCAL'],
    ...['Operador', 'Juliana', 'Horário', '31/07/2026, 18:00:00', 'ITENS'],
    ...['Pizza • Grande', '1 × R$ 40,00 • Lançado às 20:05', 'R$ 40,00'],
    ...['Suco', '0,5 × R$ 20,00 • Lançado às --:--', 'R$ 10,00'],
    ...['Subtotal', 'R$ 50,00', 'TOTAL', 'R$ 50,00'],
    ...['Confira os itens antes do pagamento.', 'QuorvoOnline • conferência não fiscal'],
  ])
  // 50 + 5 - 5 is 50 again, and the credit of 20 leaves 30. The slice cuts off the two lines at
  // the foot.
  const more = { surchargeAmount: 5, surchargeCategory: 'service', discount: 5, creditApplied: 20 }
  await shop.invoke('pos:print-conference', { ...cart, ...more })
  expect(paper().slice(-14, -2)).toEqual([
    ...['Subtotal', 'R$ 50,00', 'Taxa de serviço', '+ R$ 5,00', 'Desconto', '- R$ 5,00', 'TOTAL', 'R$ 50,00'],
    ...['Crédito reservado para esta venda', 'R$ 20,00', 'Restante em outras formas', 'R$ 30,00'],
  ])

  await expect(shop.invoke('pos:print-conference', { items: [] })).rejects.toThrow('Adicione produtos antes')
  // An ok result isn't enough: without acceptedByWindows the conference counts as not printed.
  print.mockResolvedValue({ ok: true, acceptedByWindows: false } as PrintResult)
  await expect(shop.invoke('pos:print-conference', cart)).rejects.toThrow('A impressora não confirmou a conferência.')
  state.currentOperator = null
  await expect(shop.invoke('pos:print-conference', cart)).rejects.toThrow('Entre com o PIN de um funcionário')
})

test('a table’s bill says of each dish what is paid; the waiter’s has the service on it', async () => {
  const till = () => shop.invoke('delivery:table:print-conference', { tableId: 5 })
  await expect(till()).rejects.toThrow('Esta mesa/comanda ainda não possui produtos para imprimir.')
  serve(shop, 5, { Bife: [1, 20], Vinho: [1, 80] })
  // The second payment has no operator and no time, the first no payer, so each gap's wording is
  // seen on the paper.
  shop.db.exec(`INSERT INTO table_partial_payments (table_id, amount, payer_name, method_name, operator_name, created_at, updated_at)
    VALUES (5, 10, '', 'Pix', 'Juliana', '2026-07-31T21:10:00.000Z', ''), (5, 20, 'Léo', 'Dinheiro', '', '', '')`)
  expect(await till()).toMatchObject({ itemCount: 2, table: 'Varanda' })
  const bill = paper()
  // The reader strips tags but leaves entities as they are, so an unescaped name would have lost
  // its <b> here.
  expect(bill.slice(4, 6)).toEqual(['Cliente', 'Ana &lt;b&gt;'])
  // The 30 paid ahead covers the dishes in order: Bife takes its 20 and is paid, the other 10 goes
  // to Vinho, which still lacks 70 of 80.
  expect(bill.slice(bill.indexOf('ITENS DA COMANDA') + 1, -2)).toEqual([
    ...['Bife', '1 × R$ 20,00 • Lançado às 18:00', 'PAGO R$ 20,00 • FALTA R$ 0,00', 'R$ 20,00'],
    ...['Vinho', '1 × R$ 80,00 • Lançado às 18:00', 'PAGO PARCIAL R$ 10,00 • FALTA R$ 70,00', 'R$ 80,00'],
    ...['PAGAMENTOS JÁ RECEBIDOS', 'Pagador não informado', 'Pix • 18:10 • por Juliana', 'R$ 10,00'],
    ...['Léo', 'Dinheiro • --:--', 'R$ 20,00'],
    ...['Subtotal', 'R$ 100,00', 'Já pago', '- R$ 30,00', 'A CONFERIR', 'R$ 70,00'],
  ])

  const asked = leaveCommand(shop, 'restaurant.table.conference.print', { tableCode: '5', requestedBy: 'Davi' })
  await pullAndApplyRemoteCommands()
  expect(asked.outcome).toMatchObject({ printed: true, tableName: 'Varanda', itemCount: 2, printerName: 'Balcão' })
  expect(paper()).toContain('Solicitado por Davi')
  // 100 + 10 service - 10 - 20 leaves 80. Each payment is named after its payer, or after its
  // method where no payer is known.
  expect(paper().slice(-12, -2)).toEqual([
    ...['Subtotal', 'R$ 100,00', 'Serviço', '+ R$ 10,00', 'Pix', '- R$ 10,00', 'Léo', '- R$ 20,00'],
    ...['A CONFERIR', 'R$ 80,00'],
  ])
  expect(shop.db.prepare("SELECT count(*) FROM audit_logs WHERE action LIKE 'table.remote%'").pluck().get()).toBe(1)

  // Nobody stands at the till: a file is no paper.
  print.mockResolvedValue({ ...printed, acceptedByWindows: false, filePath: 'x' })
  // The refusal ends up in the command's outcome; the pull itself doesn't throw.
  const again = leaveCommand(shop, 'restaurant.table.conference.print', { tableCode: '5' })
  await pullAndApplyRemoteCommands()
  expect(again.outcome).toContain('O Windows não confirmou a entrada da conferência')
})

test('a ready-made portion has its name on both', async () => {
  serve(shop, 5, { Rum: [2, 9.9] })
  // The line holds just the preset's id; the label on the paper comes from the product's options
  // with the same id, "dose".
  shop.db.exec(`UPDATE restaurant_table_items SET fraction_preset_id = 'dose';
    UPDATE products SET fraction_options_json = '[{"id":"dose","label":"Dose 50 ml","quantity":50,"unit":"ML","price":9.9}]',
      fraction_sale_enabled = 1, package_quantity = 1000, package_unit = 'ML', sale_package_unit = 'GF'`)
  await shop.invoke('delivery:table:print-conference', { tableId: 5 })
  expect(paper()).toContain('Rum • Dose 50 ml')
  // The paper is read again after this second print, since only the last call counts.
  leaveCommand(shop, 'restaurant.table.conference.print', { tableCode: '5' })
  await pullAndApplyRemoteCommands()
  expect(paper()).toContain('Rum • Dose 50 ml')
})

test.each([
  ['58', '58mm auto', '13px'],
  ['80', '80mm auto', '15px'],
  ['a4', 'A4', '15px'],
  ['letter', 'Letter', '15px'],
])('on %s the page is %s', (printer_width, size, grand) => {
  // The width has to be set before fiscalSettings() is read for the layout.
  setSettings({ printer_width })
  const { style } = conferencePrintLayoutR92(fiscalSettings())
  expect(style).toContain(`size: ${size};`)
  // Matching up to the next closing brace keeps the font size within the rule for the grand total.
  expect(style).toMatch(new RegExp(`grand {[^}]+font-size: ${grand}`))
})

// A moment without a zone keeps its hour, one in UTC moves back three hours, and an empty or
// unreadable one gives dashes instead of an error.
test.each([
  ['', '--:--'],
  ['2026-07-31 20:15:00', '20:15'],
  ['2026-07-31T23:15:00.000Z', '20:15'],
  ['ontem', '--:--'],
])('"%s" is %s o’clock', (moment, time) => {
  expect(timeOf(moment)).toBe(time)
})
