import { copyFileSync, rmSync } from 'node:fs'
import { afterEach, beforeEach, expect, test } from 'vitest'
import { listOf } from '../../../../common/fields'
import { type Company, type Computer, openCompany } from '../../../../tests/company'
import { ritaPin } from '../../../../tests/shop'

const modules = async () => ({
  ...(await import('../../../sale/sale-fixtures')),
  ...(await import('../../../stock/movement')),
  ...(await import('../../../frame/settings')),
})
type Till = Computer<Awaited<ReturnType<typeof modules>>>

let company: Company<Awaited<ReturnType<typeof modules>>>
let computers: Till[]
afterEach(() => company.close())

const exchange = async () => {
  for (const computer of [...computers, ...computers]) await computer.exchange()
}
const stocks = () => computers.map(({ db }) => db.prepare('SELECT stock FROM products').pluck().get())
const productIn = ({ db }: Till) => db.prepare('SELECT id FROM products').pluck().get() as number
const sell = (till: Till, quantity = 1) =>
  till.invoke('sales:create', {
    items: [{ id: productIn(till), quantity }],
    payments: [till.modules.cash(10 * quantity)],
  })
const receive = (till: Till, quantity: number) =>
  till.modules.moveGoods(productIn(till), quantity, {
    reason: 'Entrada de mercadoria',
    stamp: new Date().toISOString(),
  })

beforeEach(async () => {
  company = await openCompany({ modules })
  computers = company.computers
  for (const computer of computers) computer.login(ritaPin)
  await computers[0]!.invoke('products:save', { data: { name: 'Arroz', price: 10, stock: 100 } })
  await exchange()
  for (const computer of computers) await computer.invoke('cash:open', { openingAmount: 100 })
})

test.each([
  ['the Host', 0],
  ['a till', 1],
])('on %s whose disk was put back as it was last week, whatever is sold or comes in moves the stock', async (_, at) => {
  const till = computers[at]!
  await sell(till)
  receive(till, 5)
  await exchange()
  const file = till.state.databasePath
  till.db.pragma('wal_checkpoint(TRUNCATE)')
  copyFileSync(file, `${file}.image`)

  receive(till, 20)
  for (let sale = 0; sale < 3; sale++) await sell(till)
  await exchange()
  expect(stocks()).toEqual([121, 121])

  till.stop()
  for (const side of ['-wal', '-shm']) rmSync(file + side, { force: true })
  copyFileSync(`${file}.image`, file)
  await till.start()
  till.login(ritaPin)
  receive(till, 7)
  for (let sale = 0; sale < 5; sale++) await sell(till, 2)
  await exchange()
  expect(stocks()).toEqual([118, 118])
})

test('what an older version told of a sale keeps its key, and what the sale is corrected to gets another one', async () => {
  const till = computers[1]!
  await sell(till, 3)
  till.db.exec('UPDATE sale_items SET keyed_by_sale = 0')
  const tellAgain = async () => {
    till.db.exec('UPDATE sales SET synced_at = NULL')
    await exchange()
    return [...company.account.sales.values()].flatMap(({ record }) => listOf(record.items).map(item => item.itemKey))
  }
  const register = till.modules.getSetting('device_fingerprint')
  expect(await tellAgain()).toEqual([`sale-item:${register}:1`])
  expect(await tellAgain()).toEqual([`sale-item:${register}:1`])

  const items = [{ productId: productIn(till), quantity: 2, unitPrice: 10 }]
  await till.invoke('sales:update-items', { saleId: 1, items, pin: ritaPin, reason: 'Quantidade errada' })
  const uuid = till.db.prepare('SELECT sync_uuid FROM sales').pluck().get()
  expect(await tellAgain()).toEqual([`sale-item:${uuid}:2`])
  expect(stocks()).toEqual([98, 98])
})
