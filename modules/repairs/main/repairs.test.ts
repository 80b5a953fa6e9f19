/*
 * Drives repair orders through the shop's own channels: saved at the counter, charged at the till,
 * then corrected, paid back, cancelled or cleaned up. The usual path is save, which returns the
 * stored order, then charge, which makes a cart of that order and sells it. A cart holds the order
 * as it was when read, and several tests change the order in between to see what the till does.
 * Amounts and stock are checked on the order, the sale, the dashboard and the tables.
 */
import { afterEach, beforeEach, expect, test } from 'vitest'
import type { FieldRefusal } from '../../../common/field-refusal'
import type { Fields } from '../../../common/fields'
import type { SaleAgreement } from '../../../common/selling/agreement'
import type { SaleResult } from '../../../common/selling/sale'
import { cleanupSalesBetween } from '../../../main/cleanup/scopes'
import { cancelReturn, takeBack } from '../../../main/returns/money/money-fixtures'
import { saleReturnDetail } from '../../../main/returns/money/sale-detail'
import { cash, openTill, stockProduct, stockVariant } from '../../../main/sale/sale-fixtures'
import { cancel, reader } from '../../../main/sales-history/cancel/cancel-fixtures'
import { ritaPin, type Shop } from '../../../tests/shop'
import { settleOldFreeParts } from './orders/free-parts'
import type { RepairOrder } from './records'

let shop: Shop
let battery = 0
// Each test gets a new shop with an open till and five batteries. The catalog asks 90 while the
// orders below ask 80, which shows whose price a sale took.
beforeEach(async () => {
  shop = await openTill()
  battery = stockProduct({ name: 'Bateria', price: 90, stock: 5, unit: 'UN' })
})
afterEach(() => shop.close())

/**
 * The cast passes each action off as one known channel, so neither the action's name nor its
 * payload is checked by the compiler; the caller states the answer's type.
 */
const ask = <Answer>(action: string, payload: Fields = {}) =>
  shop.invoke(`technical:${action}` as 'technical:dashboard', payload as never) as Promise<unknown> as Promise<Answer>

const phone = { customerName: 'Ana', customerPhone: '(11) 98765-4321', brand: 'Lume', reportedDefect: 'Não carrega' }
/**
 * The form overrides the defaults. An edit that doesn't name its items therefore sends an empty
 * list, which is why tests that mean to keep the parts pass them again.
 */
async function save(form: Fields = {}) {
  const answer = await ask<{ order: RepairOrder } & Partial<FieldRefusal>>('orders:save', {
    ...phone,
    items: [],
    ...form,
  })
  // A refusal may come back as an answer instead of an error. Thrown here, it can be expected with
  // rejects.toThrow like any other.
  if (answer.fieldRefusal) throw new Error(answer.fieldRefusal.message)
  return answer.order
}

const labour = { itemType: 'service', description: 'Mão de obra', quantity: 1, unitPrice: 60 }
/**
 * A function, because the battery gets its id before each test; a constant would be made while
 * that is still 0.
 */
const part = () => ({ productId: battery, description: 'Bateria nova', quantity: 1, unitPrice: 80 })

/** What the till sends of an order. */
const cartOf = (order: RepairOrder) => ({
  technicalOrderId: order.id,
  items: order.items.map(item => ({
    id: item.product_id ?? `technical-${item.id}`,
    name: item.description,
    quantity: item.quantity,
    price: item.unit_price,
    technical_order_item_id: item.id,
    manual_price_override: true,
  })),
})
/**
 * Whatever is in more replaces the cart, discount or payments. The discount of 10 fits the order
 * of repaired(); an order without one passes 0.
 */
const charge = (order: RepairOrder, amount: number, more: Fields = {}) =>
  shop.invoke('sales:create', {
    ...cartOf(order),
    discount: 10,
    payments: [cash(amount)],
    ...more,
  } as never) as Promise<unknown> as Promise<SaleResult>

/**
 * 80 for the battery and 60 for labour make 140, less 10 is 130.
 */
const repaired = () => save({ items: [part(), labour], discount: 10, status: 'ready' })

test('a device comes in, is repaired, charged at its order’s prices, and can be charged again once the sale is cancelled', async () => {
  const order = await repaired()
  expect(order).toMatchObject({ order_number: 'OS-20260731-000001', subtotal: 140, total: 130 })
  // Saving the order has taken nothing from the shelf: all five batteries are still there. Labour
  // has no stock, hence null.
  expect(order.items.map(({ unit, stock_available }) => [unit, stock_available])).toEqual([
    ['UN', 5],
    ['UN', null],
  ])
  const sale = await charge(order, 130)
  expect(sale).toMatchObject({ total: 130, technicalOrderId: order.id })
  const { all, value } = reader(shop)
  expect(all('SELECT description, unit, unit_price FROM sale_items')).toEqual([
    { description: 'Bateria nova', unit: 'UN', unit_price: 80 },
    { description: 'Mão de obra', unit: 'SERV', unit_price: 60 },
  ])
  // The sale is what takes the battery, 5 to 4, and cancelling it below brings it back to 5.
  expect(value(`SELECT stock FROM products WHERE id = ${battery}`)).toBe(4)
  await expect(charge(order, 130)).rejects.toThrow('já foi cobrada no caixa')

  await cancel(shop, sale.id)
  expect(value(`SELECT stock FROM products WHERE id = ${battery}`)).toBe(5)
  // Read again, because the order held since the start knows nothing of the sale and its
  // cancellation.
  const free = await ask<RepairOrder>('orders:detail', { id: order.id })
  expect(free).toMatchObject({ status: 'ready', discount: 10, total: 130, sale_id: null, paid_at: null })
  expect(free.events[0]!.note).toBe(`Venda ${sale.number} cancelada. A OS pode ser cobrada novamente.`)
  expect(await charge(free, 130)).toMatchObject({ total: 130 })
})

test('a line that is left out takes its share of the discount along, and more than the order has costs the catalog’s price', async () => {
  const order = await repaired()
  const [battery] = cartOf(order).items
  // Labour is left out. The second battery line asks for two more than the order has, at the
  // catalog's 90.
  const sale = await charge(order, 300, { items: [battery, { ...battery, quantity: 2, price: 90 }] })
  // 80 less its share of 10, and two more for 90.
  expect(sale.total).toBe(254.29)
})

test('an order that was saved again since it was opened at the till is refused before anybody pays', async () => {
  const order = await repaired()
  // The same parts at the same prices, yet saving them again is enough: the cart below is still
  // made from the first answer.
  await save({ id: order.id, items: [part(), labour], discount: 10 })
  await expect(charge(order, 130)).rejects.toThrow('foi alterada depois de aberta no caixa')
})

/** The customer has the code for the PIX; called, the money arrives. */
async function slowPix(order: RepairOrder) {
  // The sale is agreed on first, which gives a seal. The returned function sends the same request
  // later, with that seal and the payment's id, so a test can change the order between the two.
  const pix = { methodCode: 'pix_manual', amount: 130 }
  const asked = { ...cartOf(order), discount: 10, payments: [pix], requestId: 'slow' }
  const { seal } = (await shop.invoke('sales:agree', asked as never)) as SaleAgreement
  const payments = [{ ...pix, externalPaymentId: 'pix-1' }]
  return () => charge(order, 130, { requestId: 'slow', payments, agreement: seal })
}

test('a PIX that arrives after somebody paid in cash is stored without the order', async () => {
  const order = await repaired()
  const arrives = await slowPix(order)
  const inCash = await charge(order, 130)
  const late = await arrives()
  // The money has arrived, so the late sale is stored at its full 130. The order stays with the
  // cash sale, and a notice names both.
  expect(late.total).toBe(130)
  expect(await ask<RepairOrder>('orders:detail', { id: order.id })).toMatchObject({ sale_id: inCash.id })
  const notices = JSON.stringify(shop.pushes)
  expect(notices).toContain(`já estava paga pela venda ${inCash.number}. A venda ${late.number} também recebeu`)
})

test('a PIX pays its order also when that was saved anew and cancelled meanwhile', async () => {
  const order = await repaired()
  const arrives = await slowPix(order)
  // With labour alone the order would now come to 60, and it is cancelled besides. What was agreed
  // on before the PIX counts: the order ends up paid, at 130.
  await save({ id: order.id, items: [labour], status: 'cancelled' })
  const { id } = await arrives()
  expect(await ask<RepairOrder>('orders:detail', { id: order.id })).toMatchObject({
    status: 'paid',
    sale_id: id,
    total: 130,
  })
})

test('an order follows its sale: when it is corrected, paid back, and when that was a mistake', async () => {
  const { id } = await save({ items: [part()] })
  // Reads the order anew at each call, since every step below changes it.
  const order = () => ask<RepairOrder>('orders:detail', { id })
  const sale = await charge(await order(), 80, { discount: 0, saveCustomer: true, customerName: 'Ana' })
  // The corrected sale takes the order along, from 80 to 70.
  const items = [{ productId: battery, quantity: 1, unitPrice: 70 }]
  await shop.invoke('sales:update-items', { saleId: sale.id, items, pin: ritaPin, reason: 'Preço errado' })
  expect(await order()).toMatchObject({ subtotal: 70, total: 70, status: 'paid' })

  const lines = saleReturnDetail(sale.id).items.map(item => ({ saleItemId: item.id!, quantity: 1 }))
  const { return_id } = await takeBack(shop, sale.id, { items: lines })
  // A return leaves the order's total as it was and is told beside it: 70 less 70 returned is 0
  // net.
  expect(await order()).toMatchObject({ total: 70, returned_total: 70, net_total: 0 })
  expect(await ask('dashboard')).toMatchObject({ billed_total: 0, returned_total: 70 })
  await cancelReturn(shop, return_id)
  const { events, ...left } = await order()
  expect(left).toMatchObject({ returned_total: 0, net_total: 70 })
  // The newest event comes first. Cutting each note at " #" drops the number of the return and
  // what follows it.
  expect(events.slice(0, 2).map(({ note }) => note.split(' #')[0])).toEqual(['Cancelamento da devolução', 'Devolução'])

  await cancel(shop, sale.id)
  // Back to the 80 the order was saved with, not the 70 of the corrected sale.
  expect(await order()).toMatchObject({ status: 'ready', total: 80, paid_at: null })
})

test('money that was paid back stays so when old sales are cleaned up', async () => {
  const { id } = await save({ items: [part()] })
  const order = () => ask<RepairOrder>('orders:detail', { id })
  const sale = await charge(await order(), 80, { discount: 0, saveCustomer: true, customerName: 'Ana' })
  const lines = saleReturnDetail(sale.id).items.map(item => ({ saleItemId: item.id!, quantity: 1 }))
  await takeBack(shop, sale.id, { items: lines })
  // The sale goes, and with it the order's link to it. The 80 paid back must still be known, or
  // dashboard and report would count the order as 80 earned.
  cleanupSalesBetween('2026-01-01', '2026-12-31')
  expect(await order()).toMatchObject({ sale_id: null, total: 80, returned_total: 80, net_total: 0 })
  expect(await ask('dashboard')).toMatchObject({ billed_total: 0, returned_total: 80 })
  expect(await ask('reports')).toMatchObject({ totals: { billed: 0 } })
})

test('a warranty lasts as long as somebody may keep it', async () => {
  expect(await save({ warrantyDays: '365' })).toMatchObject({ warranty_days: 365 })
  // A number this large is refused with a message about days instead of being stored.
  await expect(save({ warrantyDays: '100000000000000000000' })).rejects.toThrow('Informe a garantia em dias')
})

test('what was paid last month can be handed over, whatever became of catalog and customer', async () => {
  const customer = shop.db
    .prepare("INSERT INTO customers (name, active, created_at, updated_at) VALUES ('Ana', 1, '', '')")
    .run()
  const order = await save({ items: [part()], customerId: Number(customer.lastInsertRowid) })
  await charge(order, 80, { discount: 0 })
  // Neither the battery nor the customer can be chosen for new orders now; the paid order still
  // names both.
  shop.db.exec('UPDATE products SET active = 0; UPDATE customers SET active = 0')
  const paid = await ask<RepairOrder>('orders:detail', { id: order.id })
  const form = { ...paid, customerId: paid.customer_id }
  // Another price for a line that was already sold is refused, while the status and the diagnosis
  // may still change below.
  await expect(save({ ...form, items: [{ ...paid.items[0], unit_price: 70 }], status: 'delivered' })).rejects.toThrow(
    'Os valores e itens desta OS já estão vinculados à venda.',
  )
  expect(await save({ ...form, status: 'delivered', diagnosis: 'Bateria gasta' })).toMatchObject({
    status: 'delivered',
    total: 80,
    delivered_at: expect.any(String),
  })
})

test('the unlock code stays until it is touched, and leaves by one channel alone', async () => {
  const order = await save({ devicePassword: '1379' })
  // The form doesn't mention the code, so it stays. Only an empty text, as at the end of this
  // test, removes it.
  const kept = await save({ id: order.id, updated_at: order.updated_at })
  expect(kept.has_device_password).toBe(true)
  // Neither the code nor a text with "v1:" may turn up in a saved order or in the list.
  expect(JSON.stringify([order, kept, await ask('orders:list')])).not.toMatch(/1379|v1:/)
  expect(await ask('orders:device-password', { id: order.id })).toEqual({ devicePassword: '1379' })
  expect((await save({ id: order.id, devicePassword: '' })).has_device_password).toBe(false)
})

// The forms are functions because this table is built before any battery exists. The discount of
// 60,01 is one cent above the labour's 60.
test.each<[string, () => Fields, string]>([
  ['nobody', () => ({ customerName: '' }), 'Informe ou selecione o cliente.'],
  ['a billion batteries', () => ({ items: [{ ...part(), quantity: '1e9' }] }), 'Confira os valores'],
  ['less than nothing', () => ({ items: [{ ...part(), quantity: '-2' }] }), 'a quantidade maior que zero'],
  ['half a battery', () => ({ items: [{ ...part(), quantity: 1.5 }] }), 'precisam de quantidade inteira'],
  ['a payment by hand', () => ({ status: 'paid' }), 'Use Cobrar no caixa'],
  ['unpaid goods handed over', () => ({ items: [labour], status: 'delivered' }), 'Conclua a cobrança no caixa'],
  ['a discount above the sum', () => ({ items: [labour], discount: '60,01' }), 'entre zero e o subtotal'],
  ['too much', () => ({ items: Array(501).fill(labour) }), 'Confira as peças e serviços da OS.'],
])('%s is refused, and nothing is stored', async (_, form, message) => {
  await expect(save(form())).rejects.toThrow(message)
  expect(reader(shop).value('SELECT COUNT(*) FROM technical_service_orders')).toBe(0)
})

test('a part in colours names its colour; two at one order don’t overwrite each other', async () => {
  const cover = stockProduct({ name: 'Capa', price: 0 })
  const blue = stockVariant({ product_id: cover, name: 'Azul', price: 30 })
  const item = { productId: cover, description: 'Capa', quantity: 1, unitPrice: 30 }
  // The product has a variant, so naming the product alone doesn't say which stock is meant.
  await expect(save({ items: [item] })).rejects.toThrow('Escolha a variação da peça')
  const order = await save({ items: [{ ...item, variantId: blue }] })
  expect(order.items[0]).toMatchObject({ variant_name: 'Azul', stock_available: 100 })
  await save({ id: order.id, diagnosis: 'Pronta', updated_at: order.updated_at })
  // Stands for a save from elsewhere: the stamp that the form still holds no longer matches the
  // stored one, and the save is refused.
  shop.db.exec("UPDATE technical_service_orders SET updated_at = 'later'")
  await expect(save({ id: order.id, updated_at: order.updated_at })).rejects.toThrow('atualizada em outro atendimento')
})

test('a part that is sold no more since it was mounted stays in its order, which can be finished and paid', async () => {
  const order = await save({ items: [part()], status: 'repair' })
  shop.db.exec('UPDATE products SET active = 0, stock = 0')
  // The same part is refused in a new order; only the order that already has it may keep it.
  await expect(save({ items: [part()] })).rejects.toThrow('não está mais ativo no catálogo')
  const ready = await save({ id: order.id, items: order.items, status: 'ready' })
  expect(await charge(ready, 80, { discount: 0 })).toMatchObject({ total: 80 })
  // The stock was set to 0 and the sale still takes its battery, so it goes to -1 instead of
  // blocking the payment.
  expect(reader(shop).value(`SELECT stock FROM products WHERE id = ${battery}`)).toBe(-1)
})

test('the parts of a repair for nothing leave the stock with the device, once, and come back if it goes on', async () => {
  const stock = () => reader(shop).value(`SELECT stock FROM products WHERE id = ${battery}`)
  const free = { items: [{ ...part(), quantity: 2, unitPrice: 0 }] }
  const { id } = await save({ ...free, status: 'ready' })
  expect(stock()).toBe(5)
  // The first delivery takes two, 5 to 3. The second save of the delivered order must not take
  // them again.
  for (const diagnosis of ['Garantia', 'Bateria com defeito']) {
    await save({ ...free, id, status: 'delivered', diagnosis })
    expect(stock()).toBe(3)
  }
  // One battery instead of two: the difference goes back, 3 to 4.
  await save({ items: [{ ...part(), unitPrice: 0 }], id, status: 'delivered' })
  expect(stock()).toBe(4)
  // Now priced and no longer delivered, the order gives back the last one, 4 to 5. From here the
  // sale takes it, and the delivery after that takes nothing more.
  const order = await save({ items: [part()], id, status: 'ready' })
  expect(stock()).toBe(5)
  await charge(order, 80, { discount: 0 })
  await save({ ...order, id, status: 'delivered' })
  expect(stock()).toBe(4)
})

test('whoever counts the shelf before such a device is fetched reads the same afterwards', async () => {
  shop.login(ritaPin)
  const free = { items: [{ ...part(), quantity: 2, unitPrice: 0 }] }
  const { id } = await save({ ...free, status: 'ready' })
  // Two of the five lie in the repaired device, so the count of 3 has already left them out. The
  // delivery must not subtract them once more.
  await shop.invoke('products:save', { id: battery, data: { stock: 3 } })
  await save({ ...free, id, status: 'delivered' })
  await ask('orders:list')
  expect(reader(shop).value(`SELECT stock FROM products WHERE id = ${battery}`)).toBe(3)
})

test('what an older version had noted of a device that was fetched for nothing is not put back', async () => {
  const { id } = await save({ items: [{ ...part(), unitPrice: 0 }], status: 'delivered' })
  // Puts in the note by hand, for the one battery that the delivery has already taken, 5 to 4.
  // Once settled, it must not turn into a fifth battery when the orders are listed.
  shop.db.exec(`INSERT INTO stock_counted_away (document, product_id, quantity) VALUES ('os:${id}', ${battery}, 1)`)
  settleOldFreeParts(shop.db)
  await ask('orders:list')
  expect(reader(shop).value(`SELECT stock FROM products WHERE id = ${battery}`)).toBe(4)
})
