/*
 * Plays a Host and a till of one company and follows the stock of a kit and its parts. The till
 * sells the kit as a single product, the Host swaps it for the parts when it has read the sale,
 * and the exchange brings that back to the till. stock() fails unless both computers agree, so its
 * expectations hold for the two.
 */
import { afterEach, beforeEach, expect, test } from 'vitest'
import { type Company, openCompany } from '../../../tests/company'
import { julianaPin, ritaPin } from '../../../tests/shop'

const modules = async () => ({
  ...(await import('../../sale/sale-fixtures')),
  ...(await import('../../frame/settings')),
  ...(await import('./recovery')),
})
let company: Company<Awaited<ReturnType<typeof modules>>>
type AComputer = (typeof company.computers)[number]

let [host, till]: AComputer[] = []
/**
 * Ids of the Host's database; the till may number its products otherwise, which is why idAtTill
 * goes by name.
 */
let [kit, pads, disc] = [0, 0, 0]

/** A brake kit: one set of pads for 30, and two discs for 50 each. */
beforeEach(async () => {
  company = await openCompany({ computers: 2, modules })
  ;[host, till] = company.computers as [AComputer, AComputer]
  host.login(ritaPin)
  till.login(julianaPin)
  const good = (name: string, more: object) => host!.modules.stockProduct({ name, ...more })
  pads = idOf(good('Pastilha', { cost: 30, stock: 20 }))
  disc = idOf(good('Disco', { cost: 50, stock: 20 }))
  kit = idOf(good('Kit de freio', { cost: 0, price: 300, stock: 0 }))
  await makeOf({ [pads]: 1, [disc]: 2 })
  await everybody()
  await till.invoke('cash:open', { openingAmount: 100 })
})
afterEach(() => company.close())

const idOf = (made: unknown): number => (typeof made === 'number' ? made : (made as { id: number }).id)

const makeOf = (parts: Record<number, number>) =>
  host!.invoke('autoparts:relations:save', {
    productId: kit,
    relationType: 'kit_component',
    relations: Object.entries(parts).map(([id, quantity]) => ({ relatedProductId: Number(id), quantity })),
    mode: 'replace',
  })

/** Each tells and hears everything, the Host what the others sold as well. */
async function everybody(): Promise<void> {
  // The order counts: the till's sale must be at the cloud before the Host reads the history, and
  // the Host must send its movements before the till's second exchange can fetch them.
  await till!.exchange()
  host!.modules.forgetHostHistory()
  await host!.modules.syncHostHistory544()
  await host!.exchange()
  await till!.exchange()
}

const names = ['Kit de freio', 'Pastilha', 'Disco']
const stockAt = ({ db }: AComputer) =>
  names.map(name => db.prepare('SELECT stock FROM products WHERE name = ?').pluck().get(name))
/** The kit, the pads and the discs, as every computer has them. */
function stock(): unknown[] {
  expect(stockAt(till!)).toEqual(stockAt(host!))
  return stockAt(host!)
}

const idAtTill = () => till!.db.prepare("SELECT id FROM products WHERE name = 'Kit de freio'").pluck().get() as number
async function sell(quantity: number): Promise<number> {
  const sale = { items: [{ id: idAtTill(), quantity }], payments: [till!.modules.cash(300 * quantity)] }
  await till!.invoke('sales:create', sale)
  return till!.db.prepare('SELECT max(id) FROM sales').pluck().get() as number
}
const cancel = (saleId: number) => till!.invoke('sales:cancel', { saleId, reason: 'Cliente desistiu', pin: ritaPin })

test('a kit that another till sells takes its parts, and gives them back when the sale is cancelled', async () => {
  const sale = await sell(2)
  // Two kits at 30 + 2 × 50 = 130 each, though the kit itself is stocked at cost 0.
  expect(till!.db.prepare('SELECT product_cost_total FROM sales').pluck().get()).toBe(260)
  await everybody()
  // The sale takes the kit's shelf to -2 and the Host adds 2; pads go from 20 to 18 and discs from
  // 20 to 16.
  expect(stock()).toEqual([0, 18, 16])
  await everybody()
  expect(stock()).toEqual([0, 18, 16])

  // Made of less from now on: what was sold was what it was then.
  await makeOf({ [pads]: 1 })
  // The movements on record are undone, not the list of today, so the 4 discs return as well.
  await cancel(sale)
  await everybody()
  expect(stock()).toEqual([0, 20, 20])
  expect(await sell(1)).toBeGreaterThan(sale)
  await everybody()
  expect(stock()).toEqual([0, 19, 20])
})

test('a history that is read anew moves nothing twice, nor does an older copy of the database', async () => {
  await sell(1)
  await everybody()
  host!.modules.setSettings({ host_history_cursor544: '' })
  await everybody()
  expect(stock()).toEqual([0, 19, 18])

  // The record of the movements goes, but not their effect on the stock, so the Host swaps once
  // more and would end at 1, 18 and 16. The sale is older than database_restored_at, which makes
  // the Host read the stock anew, and 0, 19 and 18 stand again.
  host!.db.exec(`DELETE FROM stock_adjustments WHERE sync_key LIKE 'kit-sale:%'`)
  host!.modules.setSettings({ host_history_cursor544: '', database_restored_at: new Date().toISOString() })
  await everybody()
  await everybody()
  expect(stock()).toEqual([0, 19, 18])
})

test('what was sold before it became a kit came from its own shelf', async () => {
  // The kit now dates from after the sale, so nothing is swapped: its shelf stays at -1 and the
  // parts at 20.
  host!.db.exec("UPDATE autoparts_product_relations SET created_at = '2999-01-01'")
  await sell(1)
  await everybody()
  expect(stock()).toEqual([-1, 20, 20])
})
