/*
 * Checks the report, its exported sheet and the search of the overview against a depot opened anew
 * for each test. The first test makes one delivered, one waiting and one cancelled order, then
 * compares their sums by driver and way of paying with the lines of the file. The second makes a
 * single order and counts how often various searches find it.
 */
import { readFileSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { afterEach, beforeEach, expect, test } from 'vitest'
import { ritaPin } from '../../../../tests/shop'
import { type Depot, openDepot } from '../delivery-fixtures'
import type { DeliveryOverview, DeliveryReport } from '../records'

let depot: Depot
beforeEach(async () => {
  depot = await openDepot()
})
afterEach(() => depot.shop.close())

test('a period’s orders by driver and by way of paying, on the page and in a sheet', async () => {
  const { shop, gas, water, order, leave, bring, ask, driver } = depot
  // Has to come before the order leaves, because dispatch copies the name onto the route and the
  // report reads it there.
  shop.db.exec("UPDATE gas_drivers522 SET name = '=João'")
  // Already August in London, still July in Brazil.
  shop.clock.set('2026-08-01T01:00:00Z')
  // The totals are 11500 with the fee of 500, then 1500 and 3000. The cancelled 3000 stays out of
  // orderedCents, which leaves 13000.
  const paid = await order([{ productId: gas, quantity: 1 }], { deliveryFee: 5 })
  const open = await order([{ productId: water, quantity: 1 }], { methodCode: 'pix_manual' })
  const gone = await order([{ productId: water, quantity: 2 }])
  await leave(paid)
  await bring(paid, { methodCode: 'debit_manual' })
  await ask('cancel', { id: gone.id, version: gone.version, reason: 'Desistiu', pin: ritaPin })
  shop.login(ritaPin)
  const july = { start: '2026-07-31', end: '2026-07-31' }
  const report = await ask<DeliveryReport>('report', july)
  expect(report).toMatchObject({
    summary: { orders: 3, waiting: 1, delivered: 1, cancelled: 1, orderedCents: 13_000, cancelledCents: 3000 },
    byDriver: [
      { id: 0, name: 'Sem entregador', orders: 1, pendingCents: 1500 },
      { id: driver, name: '=João', orders: 1, delivered: 1, paidCents: 11_500 },
    ],
    byPayment: [
      { code: 'pix_manual', pendingCents: 1500, paidCents: 0 },
      { code: 'debit_manual', pendingCents: 0, paidCents: 11_500 },
    ],
  })
  // The latest comes first, and the cancelled order is listed although the sums leave it out.
  expect(report.rows.map(({ id }) => id)).toEqual([gone.id, open.id, paid.id])
  // Three hours before 01:00 UTC it is 22:00 of the day before, so nothing belongs to August.
  expect(await ask('report', { start: '2026-08-01', end: '2026-08-01' })).toMatchObject({ rows: [] })
  // The first period ends before it starts, the second ends on a day that no calendar has.
  for (const period of [
    { start: '2026-08-01', end: '2026-07-31' },
    { start: '2026-02-01', end: '2026-02-31' },
  ])
    await expect(ask('report', period)).rejects.toThrow('Confira o período')

  const path = join(tmpdir(), `entregas-${process.pid}.csv`)
  shop.desktop.chooseTarget = async () => path
  // The waiting order has no driver and drops out here, so one line is left under the header.
  expect(await ask('export', { ...july, driverId: driver })).toEqual({ ok: true })
  // The apostrophe keeps "=João" from being read as a formula. The empty last entry comes from the
  // line break that ends the sheet.
  expect(readFileSync(path, 'utf8').split('\r\n')).toEqual([
    '\uFEFF"Pedido";"Criado em";"Situação";"Entregador";"Placa";"Pagamento";"Recebimento";"Total R$";"Taxa R$";"Venda"',
    `"G1";"31/07/2026, 22:00";"Entregue";"'=João";"ABC1D23";"Maquininha • Débito";"Recebido";"115,00";"5,00";"1"`,
    '',
  ])
  rmSync(path)
})

test('an order is found by name, number, place and the number on its ticket, and by no word of its record', async () => {
  const { water, order, ask } = depot
  await order([{ productId: water, quantity: 1 }], { notes: 'Tocar duas vezes' })
  const found = async (search: string) => (await ask<DeliveryOverview>('overview', { search })).total
  // The last two must find nothing: one is a key of the customer's JSON, the other would match
  // everything in a LIKE.
  const searches = ['souza', '(11) 98765', 'g000001', 'rua das flores', 'DUAS VEZES', 'neighborhood', '%']
  expect(await Promise.all(searches.map(found))).toEqual([1, 1, 1, 1, 1, 0, 0])
  await expect(ask('overview', { status: 'lost' })).rejects.toThrow('Situação inválida.')
})
