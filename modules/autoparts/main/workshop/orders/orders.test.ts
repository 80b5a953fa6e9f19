/*
 * Takes work orders through their channels: saving, changing, finding, printing and refusing. Each
 * test gets a freshly opened shop with one customer and one car, at a fixed time. The long test
 * builds on itself, since its later searches and its print need the order as the earlier saves
 * left it.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import type { FieldRefusal } from '../../../../../common/field-refusal'
import type { Fields } from '../../../../../common/fields'
import { customers } from '../../../../../main/database/schema/customers'
import { insertRow } from '../../../../../main/database/write-row'
import { printConfiguredThermalDocument } from '../../../../../main/printing/pipeline/print'
import { julianaPin, openShop, ritaPin, type Shop } from '../../../../../tests/shop'
import type { OrdersPage } from './list'

// Only the call that prints is replaced; the rest of the module stays real. That way the finished
// HTML can be read from the mock's last call.
vi.mock('../../../../../main/printing/pipeline/print', async original => ({
  ...(await original<object>()),
  printConfiguredThermalDocument: vi.fn(),
}))
const print = vi.mocked(printConfiguredThermalDocument)

/**
 * The shop's clock stands at this moment, which is why the order number can be expected literally,
 * with 20261223 in it.
 */
const stamp = '2026-12-23T19:30:00.000Z'
let shop: Shop
let customer = 0
let uno = 0
beforeEach(async () => {
  shop = await openShop({ login: ritaPin, at: stamp })
  customer = insertRow(shop.db, customers, { name: 'Zuleica', created_at: stamp, updated_at: stamp })
  // Plate, mileage and the words for make, model and year are expected on the order later, though
  // the form sends only this car's id.
  uno = Number(
    shop.db
      .prepare(
        `INSERT INTO autoparts_customer_vehicles (customer_id, plate, make, model, model_year, mileage, created_at, updated_at)
         VALUES (?, 'ABC1D23', 'Fiat', 'Uno', 2012, 45000, ?, ?)`,
      )
      .run(customer, stamp, stamp).lastInsertRowid,
  )
})
afterEach(() => shop.close())

async function save(form: Fields) {
  const answer = (await shop.invoke('autoparts:work-orders:save', form)) as Partial<FieldRefusal> & {
    order: Fields & { id: number }
  }
  // A refused field is answered, not thrown. Throwing it here lets the tests expect both kinds of
  // refusal in the same way.
  if (answer.fieldRefusal) throw new Error(answer.fieldRefusal.message)
  return answer.order
}
const list = async (request: Fields) => (await shop.invoke('autoparts:work-orders:list', request)) as OrdersPage

/**
 * Three cases in one list: 1,5 × 33,33 = 49,995 is rounded to 50,00; a quantity of 0 counts as 1,
 * giving 60; the line with a blank description is dropped with its 900. Together that makes the
 * expected 110.
 */
const items = [
  { productId: null, description: 'Pastilha', quantity: '1,5', unitPrice: 33.33 },
  { type: 'service', description: 'Mão de obra', quantity: 0, unitPrice: 60 },
  { description: ' ', unitPrice: 900 },
]

test('a car is taken in, repaired and delivered; its plate finds it again, and its paper comes out later', async () => {
  const order = await save({ customerId: customer, customerVehicleId: uno, reportedIssue: 'Freio <alto>', items })
  expect(order).toMatchObject({
    order_number: 'OS-20261223-000001',
    customer_name: 'Zuleica',
    vehicle_description: 'Fiat • Uno • 2012',
    plate: 'ABC1D23',
    mileage: 45000,
    status: 'checkin',
    subtotal: 110,
    total: 110,
  })

  // The printer fails just once. The error must reach the caller, and the same order can still be
  // printed at the end of the test.
  print.mockRejectedValueOnce(new Error('A impressora não respondeu.'))
  await expect(shop.invoke('autoparts:work-orders:print', { id: order.id })).rejects.toThrow('não respondeu')

  // Only what was changed is sent: all the rest stays, and what was emptied is empty.
  const delivered = await save({ id: order.id, status: 'delivered', discount: 500, mileage: null, plate: 'abc-1d23' })
  // The discount of 500 is cut to the subtotal of 110, so the total stops at 0. The plate loses
  // its hyphen and is stored in capitals.
  expect(delivered).toMatchObject({
    reported_issue: 'Freio <alto>',
    items_json: order.items_json,
    discount: 110,
    total: 0,
    plate: 'ABC1D23',
  })
  // With both spellings sent, the camelCase one wins even when it is empty, so the issue is
  // cleared. Without the discount the total is 110 again.
  expect(await save({ id: order.id, reported_issue: 'Freio', reportedIssue: '', discount: 0 })).toMatchObject({
    reported_issue: '',
    total: 110,
  })
  await save({ id: order.id, reportedIssue: 'Freio <alto>' })

  await save({ customerName: 'João', vehicleDescription: 'CAMINHÃO', plate: 'XYZ9A88' })
  // The hyphen in the search does not matter either, and being delivered has taken the order off
  // the board.
  const found = await list({ query: 'abc-1d', onBoard: false, page: 1 })
  expect(found).toMatchObject({ total: 1, counts: { delivered: 1 }, rows: [{ id: order.id, vehicle_model: 'Uno' }] })
  // Found without its accent and in small letters.
  expect(await list({ query: 'caminhao', onBoard: true, page: 1 })).toMatchObject({ rows: [{ customer_name: 'João' }] })
  // A percent sign is searched for as itself; as a wildcard it would match both orders.
  expect(await list({ query: '%', page: 1 })).toMatchObject({ total: 0, rows: [] })

  await shop.invoke('autoparts:work-orders:print', { id: order.id })
  const html = print.mock.lastCall![0]
  expect(html).toContain('Freio &lt;alto&gt;')
  // The line shows the rounded amount beside the quantity and price it came from.
  expect(html).toMatch(/1\. Pastilha.*R\$\s50,00.*1,5 × R\$\s33,33/s)
})

// The ids 999 belong to no row. The last two quantities are a negative number and one far too
// large; both get the same refusal as a bad price would.
test.each([
  [{ customerName: ' ' }, 'Informe o cliente da ordem de serviço.'],
  [{ customerName: 'Ana', customerId: 999 }, 'Cliente não encontrado.'],
  [{ customerName: 'Ana', customerVehicleId: 999 }, 'Veículo do cliente não encontrado.'],
  [{ customerName: 'Ana', items: [{ description: 'Óleo', quantity: '-2' }] }, 'Confira a quantidade e o preço'],
  [{ customerName: 'Ana', items: [{ description: 'Óleo', quantity: '1e9' }] }, 'Confira a quantidade e o preço'],
  [{ customerName: 'Ana', id: 999 }, 'Ordem de serviço não encontrada.'],
])('%j is refused in words, and nothing is stored', async (form, message) => {
  await expect(save(form)).rejects.toThrow(message)
  // Counting afterwards shows that the refusal came before anything was written.
  expect(await list({ page: 1 })).toMatchObject({ total: 0 })
})

test('who only sells sees no orders', async () => {
  shop.login(julianaPin)
  await expect(list({ page: 1 })).rejects.toThrow('não tem permissão')
})
