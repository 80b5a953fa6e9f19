/*
 * Checks kitchen tickets from the request to the paper: how orders and sales are read, what the
 * ticket says, which printer gets it, and how preparations are numbered, listed and charged. Each
 * test opens its own shop and mostly goes through its channels, as the till would. Printing itself
 * is mocked, so the tests inspect the HTML and options handed to `printHtmlDocument`. That mock is
 * shared by the whole file, and tests that count its calls depend on what it has already recorded.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { openShop, ritaPin, type Shop } from '../../tests/shop'
import { getSetting, setSettings } from '../frame/settings'
import { printHtmlDocument } from '../printing/pipeline/print'
import type { PrintResult } from '../printing/types'
import { stockProduct } from '../sale/sale-fixtures'
import { type KitchenOrderRequest, kitchenOrderData, parseKitchenItems } from './order'
import { printKitchenOrder } from './print-order'
import { kitchenTicketHtml, paymentLine } from './ticket'

// Only `printHtmlDocument` is replaced; the rest of the module stays real. It resolves to an empty
// result unless a test makes the next call fail.
vi.mock(import('../printing/pipeline/print'), async original => ({
  ...(await original()),
  printHtmlDocument: vi.fn(async () => ({}) as PrintResult),
}))
const print = vi.mocked(printHtmlDocument)

let shop: Shop
beforeEach(async () => {
  shop = await openShop({ login: ritaPin })
})
afterEach(() => shop.close())

const ticket = (request: KitchenOrderRequest, width: '58' | '80' = '80') =>
  kitchenTicketHtml(kitchenOrderData(request), width)
/**
 * Style and title go with their content, and other tags become line breaks, so `<b>2x</b>` reads
 * as '2x'. Entities are left alone, which lets a test see that a customer's name was escaped.
 */
const read = (html: string) =>
  html
    .replace(/<(style|title)>.*?<\/\1>/gs, '')
    .replace(/<[^>]+>/g, '\n')
    .split('\n')
    .filter(Boolean)

test('a ticket says what, how many, how and for whom', () => {
  // Mixes spellings on purpose: the lines sit as JSON under `rows`, with `title`, `qty` and
  // `complement`, and the phone is found only inside `customer`.
  const order = {
    id: 7,
    order_number: 'PREP-1',
    fulfillment: 'takeaway',
    table_number: 4,
    customer: { name: 'Ana <b>', phone: '11 9' },
    shipping_street: 'Rua A',
    shipping_city: 'Santos',
    created_at: '2026-03-04T15:00:00.000Z',
    payment_method: 'cash_on_delivery',
    items_json: '{"rows":[{"title":"Meia pizza","qty":0.5,"complement":"sem <script>","line_total":20}]}',
  }
  // 15:00 UTC is printed as 12:00, the shop's time. 'UN' stands in for the unit that the line
  // doesn't give, and no price shows yet.
  expect(read(ticket({ order, source: 'online' }))).toEqual([
    'Mercearia da Rita',
    'PREP-1',
    'Mesa 4',
    'Mesa 4',
    '04/03/2026, 12:00:00',
    'ONLINE',
    'Ana &lt;b&gt;',
    '11 9',
    'Rua A • Santos',
    'COBRAR NA ENTREGA • Dinheiro',
    '0,5x',
    'Meia pizza',
    'OBS: sem &lt;script&gt;',
    'UN',
    'COZINHA • 1 ITEM(NS)',
  ])
  setSettings({ kitchen_show_prices: '1' })
  expect(ticket({ order })).toContain('20,00')
  // The online store tells the shop's own hours, whatever this computer is set to.
  expect(ticket({ order: { ...order, created_at: '2026-03-04 15:00:00' } })).toContain('04/03/2026, 15:00:00')
  expect(read(ticket({ order: {} }))).toContain('Nenhum item detalhado recebido.')
  expect(parseKitchenItems('not JSON')).toEqual([])
})

test('a stored sale is read with its table', () => {
  // Sale 1 sits at a table with one line; sale 2 has neither table nor lines.
  shop.db.exec(`
    INSERT INTO restaurant_tables (id, name, customer_name, created_at, updated_at) VALUES (3, 'Varanda', 'Bia', '', '');
    INSERT INTO sales (id, number, subtotal, total, payment_method, created_at, table_id)
      VALUES (1, 'V1', 10, 10, 'cash', '2026-03-04T15:00:00.000Z', 3), (2, 'V2', 1, 1, 'cash', '', NULL);
    INSERT INTO sale_items (sale_id, description, quantity, unit_price, cost, total) VALUES (1, 'Suco', 2, 5, 0, 10)`)
  // The request names a sale and an order, and the sale wins.
  expect(kitchenOrderData({ saleId: 1, order: { id: 9 } })).toMatchObject({
    number: 'V1',
    tableName: 'Varanda',
    // Bia sits there now.
    customerName: 'Balcão',
    items: [{ name: 'Suco', quantity: 2, unit: 'UN', notes: '' }],
  })
  expect(kitchenOrderData({ saleId: 2 }).customerName).toBe('Balcão')
  expect(() => kitchenOrderData({ saleId: 3 })).toThrow('Venda não encontrada para impressão da cozinha.')
})

// Covers a status in capitals, a collected payment with its method and collector, a method code
// without a label of its own, which prints with a space for the underscore, and a missing method.
test.each([
  [{ payment_status: 'PAID' }, 'PAGAMENTO CONFIRMADO'],
  [{ payment_status: 'paid', payment_collected_by: 'Léo', payment_collected_method: 'pix' }, 'PAGO • Pix • Léo'],
  [{ payment_timing: 'at_delivery', payment_method: 'vale_refeicao' }, 'COBRAR NA ENTREGA • vale refeicao'],
  [{ payment_timing: 'at_delivery' }, 'COBRAR NA ENTREGA • Não informada'],
  [{ payment_method: 'mercado_pago', payment_status: 'pending' }, 'PAGAMENTO PENDENTE'],
])('money still due: %o', (order, line) => {
  expect(paymentLine(kitchenOrderData({ order }))).toBe(line)
})

test('the test ticket comes out at the kitchen, whatever the till prints through', async () => {
  // The test ticket sets `requirePrinter`, so without a printer it fails. The plain request on the
  // next line is merely skipped.
  await expect(shop.invoke('delivery:printer:test')).rejects.toThrow('Configure ao menos uma impressora da cozinha')
  expect(await printKitchenOrder({ order: {} })).toMatchObject({ skipped: true, reason: 'no_printer' })

  const stored = await shop.invoke('delivery:printer:save', {
    printer1: 'Fogão',
    printer2: 'Bar',
    copies: 7,
    autoPrintLocal: false,
  })
  // Seven copies are cut to 3, and the widths that weren't given become 80 and 58.
  expect(stored).toMatchObject({ printer1Width: '80', printer2Width: '58', copies: 3, autoPrintLocal: false })
  expect(await shop.invoke('delivery:printer:test', { printerSlot: '2' })).toMatchObject({ printers: ['Bar'] })
  // The whole call list is compared, so a call left in the mock by an earlier test would fail this
  // too.
  expect(print.mock.calls).toEqual([
    [
      expect.stringContaining('width: 54mm'),
      { silent: true, copies: 3, printerName: 'Bar', paperWidthMm: 58, transport: 'windows', onlyThere: true },
    ],
  ])

  // The other one prints all the same.
  print.mockRejectedValueOnce(new Error('Sem papel.'))
  // The slot defaults to both. Fogão is first and takes the failure, yet the last call is for Bar:
  // the error is raised only after the second printer had its turn.
  await expect(shop.invoke('delivery:printer:test')).rejects.toThrow('Impressora da cozinha “Fogão”: Sem papel.')
  expect(print.mock.lastCall?.[1]).toMatchObject({ printerName: 'Bar' })
})

test('a terminal keeps its own printers and leaves the rules to the Host', async () => {
  setSettings({ device_role: 'terminal', kitchen_show_prices: '1' })
  await shop.invoke('delivery:printer:save', { printer1: 'Fogão', showPrices: false })
  // The printer's name was stored, but `showPrices: false` was not: the setting keeps its '1'.
  expect([getSetting('kitchen_printer_1'), getSetting('kitchen_show_prices')]).toEqual(['Fogão', '1'])
})

const pizza = { productId: 1, name: 'Pizza', variant_name: 'Grande', quantity: 2, price: 30, notes: 'Sem cebola' }

test('a cart that is cooked first keeps what was ordered, with its size, until somebody pays', async () => {
  setSettings({ kitchen_printer_1: 'Fogão' })
  // This is 23:59 on 31 July in the shop, so the number carries 20260731 although UTC is already
  // in August. One minute later the day changes and counting restarts at 0001.
  shop.clock.set('2026-08-01T02:59:00.000Z')
  const send = (more: object = {}) => shop.invoke('delivery:preparation:send', { items: [pizza], total: 60, ...more })
  // An unknown fulfillment falls back to takeaway. `printed` says only that the ticket is queued,
  // as the till doesn't wait for paper.
  const { ticket, printed } = await send({ fulfillment: 'mars', notes: 'Rápido' })
  expect([ticket, printed]).toMatchObject([
    { ticket_number: 'PREP-20260731-0001', fulfillment: 'takeaway', status: 'preparing', payment_status: 'pending' },
    { queued: true },
  ])
  expect(ticket.items).toEqual([expect.objectContaining(pizza)])
  const paper = read(print.mock.lastCall![0])
  expect(paper).toEqual(expect.arrayContaining(['2x', 'Pizza • Grande', 'OBS: Sem cebola', 'PAGAMENTO PENDENTE']))
  expect(paper).toContain('OBSERVAÇÕES: Origem: PDV • COBRAR DEPOIS • Operador: Dona Rita • Rápido')
  expect((await send()).ticket.ticket_number).toBe('PREP-20260731-0002')
  shop.clock.advance(60_000)
  expect((await send()).ticket.ticket_number).toBe('PREP-20260801-0001')

  const change = (asked: object) => shop.invoke('delivery:preparation:status', asked)
  // The unknown payment status is ignored and the ticket stays pending.
  expect(await change({ id: 1, status: 'ready', paymentStatus: 'x' })).toMatchObject({ payment_status: 'pending' })
  await change({ id: 2, status: 'completed' })
  const numbers = async (asked: object) => (await shop.invoke('delivery:preparation:list', asked)).map(({ id }) => id)
  // Ticket 2 is completed, so it is listed only on request, and then after the open ones rather
  // than by id.
  expect([await numbers({}), await numbers({ includeClosed: true })]).toEqual([
    [1, 3],
    [1, 3, 2],
  ])
  // A returnable charge is nothing to cook, so this cart counts as empty.
  await expect(send({ items: [{ returnable_charge: 1 }] })).rejects.toThrow('Adicione itens antes de enviar')
  await expect(send({ items: [{ ...pizza, quantity: -1 }] })).rejects.toThrow('negativa')
  await expect(change({ id: 9 })).rejects.toThrow('Preparação não encontrada.')
  await expect(shop.invoke('delivery:preparation:detail', {})).rejects.toThrow('Preparação inválida.')
})

test('a ticket that fails behind the till is told with its printer and its dishes', async () => {
  setSettings({ kitchen_printer_1: 'Fogão' })
  print.mockRejectedValueOnce(new Error('Sem papel.'))
  const { ticket } = await shop.invoke('delivery:preparation:send', { items: [pizza] })
  // Sending succeeds although the print fails; the notification arrives later and has to be waited
  // for.
  await vi.waitFor(() =>
    expect(shop.pushes).toContainEqual({
      channel: 'notification:center',
      payload: expect.objectContaining({
        title: 'A cozinha não recebeu um pedido',
        body: `${ticket.ticket_number}: 2x Pizza • Grande. Impressora da cozinha “Fogão”: Sem papel.`,
      }),
    }),
  )
})

test('what was ordered after the rest was cooked ahead reaches the kitchen with the payment, alone', async () => {
  // The waits below compare call totals, so earlier calls must be gone.
  print.mockClear()
  setSettings({ kitchen_printer_1: 'Fogão' })
  await shop.invoke('cash:open', { openingAmount: 0 })
  const [burger, coffee] = [stockProduct({ name: 'Burger', price: 30 }), stockProduct({ name: 'Café', price: 5 })]
  const { ticket } = await shop.invoke('delivery:preparation:send', { items: [{ productId: burger }] })
  // The ticket cooked ahead must be printed before any charge, because `slice(1)` below drops
  // exactly that call.
  await vi.waitUntil(() => print.mock.calls.length === 1)
  const charge = (items: object[], amount: number) =>
    shop.invoke('sales:create', {
      ...{ items: items as never, payments: [{ methodCode: 'cash', amount }], printAfterSale: false },
      ...{ restaurantMode: true, preparationAfterPayment: true, preparationTicketId: ticket.id },
    })
  await charge([{ id: burger, quantity: 1, kitchen_quantity: 1 }], 30)
  // Three burgers at 30 and a coffee at 5 make 95. One burger is marked as already with the
  // kitchen, which leaves 3 - 1 = 2 to cook, plus the coffee.
  await charge(
    [
      { id: burger, quantity: 3, kitchen_quantity: 1 },
      { id: coffee, quantity: 1 },
    ],
    95,
  )
  await vi.waitUntil(() => print.mock.calls.length > 1)
  // A single inner list also proves that the first charge, whose only burger was cooked already,
  // printed nothing.
  expect(print.mock.calls.slice(1).map(([html]) => read(html).filter(text => /x$|Burger|Café$/.test(text)))).toEqual([
    ['2x', 'Burger', '1x', 'Café'],
  ])
})
