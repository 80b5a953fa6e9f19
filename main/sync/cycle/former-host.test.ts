/*
 * Plays through the move of the Host role to another computer while guests sit at tables of both.
 * The setup leaves an open bill on each; `moveHost` then changes the role in the cloud and lets
 * the new Host exchange. The tests answer the owner's question about the former Host's tables with
 * yes or no, keep the former Host away for a while, or cut the line, and then compare the bills in
 * the cloud with what each computer can still collect. The order of the exchanges matters, because
 * the cloud knows only what was sent to it.
 */
import { afterEach, beforeEach, expect, test } from 'vitest'
import { listOf } from '../../../common/fields'
import type { SaleResult } from '../../../common/selling/sale'
import { type Company, type Computer, openCompany } from '../../../tests/company'
import { ritaPin } from '../../../tests/shop'

const modules = async () => ({
  ...(await import('../../frame/settings')),
  ...(await import('../../sale/sale-fixtures')),
})
type Till = Computer<Awaited<ReturnType<typeof modules>>>

let company: Company<Awaited<ReturnType<typeof modules>>>
let former: Till
let next: Till

/**
 * The same product may have another number on each computer, so the id is read from the database
 * of the till that will use it. `tableOf` does the same for tables.
 */
const productId = ({ db }: Till, name: string) =>
  db.prepare('SELECT id FROM products WHERE name = ?').pluck().get(name) as number
const tableOf = ({ db }: Till, code: string) =>
  db.prepare('SELECT id FROM restaurant_tables WHERE code = ?').pluck().get(code) as number
const serve = async (till: Till, code: string, dish: string, quantity: number) => {
  await till.invoke('delivery:tables:list', {})
  const items = [{ productId: productId(till, dish), name: dish, quantity }]
  await till.invoke('delivery:table:send-preparation', { tableId: tableOf(till, code), items })
}
/** What the phones and the next Host read of the tables. */
const billsInCloud = () =>
  listOf(company.account.master.snapshot?.restaurantTables)
    .filter(({ remainingCents }) => Number(remainingCents) > 0)
    .map(({ code, remainingCents }) => [code, remainingCents])

/** On a Friday evening guests sit at the Host's tables; two of them have paid a part. */
beforeEach(async () => {
  company = await openCompany({ modules })
  ;[former, next] = company.computers as [Till, Till]
  // Numbers of their own: a row is found by what it is.
  next.modules.stockProduct({ name: 'Sobra', price: 1 })
  for (const till of company.computers) till.login(ritaPin)
  for (const [name, price] of Object.entries({ Pizza: 60, Chope: 10 }))
    await former.invoke('products:save', { data: { name, price, stock: 50 } })
  await former.invoke('cash:open', { openingAmount: 0 })
  // Three at 60 make 180. The 60 paid below leave 120, which are the 12000 cents expected later.
  await serve(former, '2', 'Pizza', 3)
  const cash = former.db.prepare("SELECT id FROM payment_methods WHERE code = 'cash'").pluck().get() as number
  await former.invoke('delivery:table:partial-pay', { tableId: tableOf(former, '2'), amount: 60, methodId: cash })
  await former.invoke('purchase-list:add', { productId: productId(former, 'Chope'), quantity: 48, note: 'Gelado' })
  // The next computer needs this exchange before it can serve: `productId` looks for Chope in its
  // own database, and the product was saved at the former one.
  for (const till of [former, next]) await till.exchange({ forceFull: true })
  next.login(ritaPin)
  await next.invoke('cash:open', { openingAmount: 0 })
  // Two at 10 make 20 on a table with the same code. With the former Host's 120 the cloud must
  // show 14000 cents, without them 2000.
  await serve(next, '2', 'Chope', 2)
})
afterEach(() => company.close())

async function moveHost(): Promise<void> {
  // This changes the role only in the cloud; the computer takes it over in the exchange that
  // follows.
  company.cloud.moveHost(company.account, next.modules.getSetting('cloud_device_id'))
  await next.exchange({ forceFull: true })
  next.login(ritaPin)
}

test('when the Host dies, its guests pay at the new one what is left, once an owner has said that it won’t return', async () => {
  former.stop()
  await moveHost()
  const { groups } = await next.invoke('purchase-list:get')
  expect(groups.flatMap(({ items }) => items)).toMatchObject([
    { product_name: 'Chope', requested_quantity: 48, note: 'Gelado' },
  ])
  // The last copy stays until then: another computer may have to take over tonight.
  expect(billsInCloud()).toEqual([['2', 12000]])
  await next.exchange()

  const question = await next.invoke('owner:question')
  expect(question?.text).toMatch(/ainda tinha 1 mesa aberta, com R\$\s120,00 a receber/)
  expect(await next.invoke('owner:answer', { id: question!.id, yes: true })).toBeNull()
  await next.exchange()
  // Whoever was served here meanwhile sits at the same table.
  expect(billsInCloud()).toEqual([['2', 14000]])

  // No new items, only the payment of what is open: 120 from the former Host and 20 from here. The
  // total is 200 because it also holds the 60 that were paid before the move.
  const sale = { tableId: tableOf(next, '2'), items: [], payments: [next.modules.cash(140)], printAfterSale: false }
  const { total } = (await next.invoke('sales:create', sale)) as SaleResult
  expect(total).toBe(200)
  await next.exchange()
  expect(billsInCloud()).toEqual([])
  // Of 50 each, 2 Chope and 3 Pizza were served. A takeover that booked the goods a second time
  // would show less.
  const left = next.db.prepare('SELECT name, stock FROM products WHERE active = 1 ORDER BY name').raw().all()
  expect(left).toEqual([
    ['Chope', 48],
    ['Pizza', 47],
  ])
})

test('a former Host that lives on serves its tables to the end, and the new one tells of its own', async () => {
  await moveHost()
  const { id } = (await next.invoke('owner:question'))!
  // With a no the former Host keeps its bill, and the cloud shows just the 20 of the new one.
  await next.invoke('owner:answer', { id, yes: false })
  for (const one of [next, former]) await one.exchange()
  former.login(ritaPin)
  expect(billsInCloud()).toEqual([['2', 2000]])
  // The 120 close the table; the total of 180 includes the part paid in the setup.
  const sale = { tableId: tableOf(former, '2'), items: [], payments: [former.modules.cash(120)], printAfterSale: false }
  expect(await former.invoke('sales:create', sale)).toMatchObject({ total: 180 })
})

test('a Host that comes back after all finds its guests gone to the new one, but for what that one never heard of', async () => {
  former.offline(true)
  // Served without a network, so the new Host can't learn of this table when it takes over.
  await serve(former, '3', 'Chope', 1)
  await moveHost()
  await next.invoke('owner:answer', { id: 'former-host', yes: true })
  await next.exchange()
  former.offline(false)
  for (let turn = 0; turn < 2; turn++) await former.exchange()
  former.login(ritaPin)
  // Table 2 has gone to the new Host, so only the one Chope at table 3 may still be open here.
  // Collecting for table 2 once more has to fail, or its guests would pay twice.
  const open = former.db.prepare("SELECT code, total FROM restaurant_tables WHERE status <> 'available'").all()
  expect(open).toEqual([{ code: '3', total: 10 }])
  const sale = { tableId: tableOf(former, '2'), items: [], payments: [former.modules.cash(120)], printAfterSale: false }
  await expect(former.invoke('sales:create', sale)).rejects.toThrow()
})

test('a line that breaks while the new Host takes over brings no table a second time', async () => {
  former.stop()
  // The role has already moved in the cloud when this request is cut, so the new Host is left in
  // the middle of its takeover until `mend` is called.
  const mend = company.cloud.when('/api/sync/host-bootstrap544', { as: 'cut' })
  await expect(moveHost()).rejects.toThrow('Não foi possível alcançar')
  // `moveHost` threw in its exchange and didn't reach its own login.
  next.login(ritaPin)
  await next.invoke('owner:answer', { id: 'former-host', yes: true })
  mend()
  await next.exchange({ forceFull: true })
  // The repeated exchange must neither ask again nor add the table again: 120 and 20 make 140,
  // while a second copy would make 260.
  expect(await next.invoke('owner:question')).toBeNull()
  expect(billsInCloud()).toEqual([['2', 14000]])
})
