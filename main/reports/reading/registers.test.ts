import { afterEach, beforeEach, expect, test } from 'vitest'
import { type Company, openCompany } from '../../../tests/company'
import { julianaPin, ritaPin } from '../../../tests/shop'
import { businessDate } from '../../frame/clock'

const modules = async () => ({
  ...(await import('../../sale/sale-fixtures')),
  ...(await import('../../sync/history/recovery')),
})
let company: Company<Awaited<ReturnType<typeof modules>>>
type AComputer = (typeof company.computers)[number]
let host: AComputer
let till: AComputer
/** The Host has sold for 10, the till for 30 and then for 50, of which a half came back. */
beforeEach(async () => {
  company = await openCompany({ modules })
  ;[host, till] = company.computers as [AComputer, AComputer]
  host.login(ritaPin)
  till.login(julianaPin)
  host.modules.stockProduct({ name: 'Café', price: 10, cost: 4 })
  for (const computer of company.computers) {
    await computer.exchange()
    await computer.invoke('cash:open', { openingAmount: 100 })
  }
  await sell(host, 1)
  await sell(till, 3)
  await till.exchange()
  await host.exchange()
  await host.modules.syncHostHistory544()
})
afterEach(() => company.close())

async function sell({ db, invoke, modules: { cash } }: AComputer, quantity: number) {
  const id = db.prepare("SELECT id FROM products WHERE name = 'Café'").pluck().get() as number
  return invoke('sales:create', { items: [{ id, quantity }], payments: [cash(quantity * 10)] })
}

const today = { dateFrom: businessDate(), dateTo: businessDate() }
const soldIn = async (computer: AComputer, cashDevices: string[] = []) => {
  const { summary, dataScopeLabel } = await computer.invoke('reports:run', { type: 'sales', ...today, cashDevices })
  return [dataScopeLabel, summary.find(({ type }) => type === 'money')?.value]
}

test('the register that a report is narrowed to is the one that was chosen, by whichever of its names', async () => {
  const overview = await host.invoke('reports:studio-overview', today)
  expect(overview).toMatchObject({ cloudManaged: true, summary: { revenue: 40 }, reportReach: 'Este caixa' })
  const [own, other] = overview.cashOptions.map(({ value }) => value)
  expect(await soldIn(host)).toEqual(['Este caixa', 10])
  for (const name of [own!, host.db.prepare('SELECT device_fingerprint FROM cash_sessions').pluck().get() as string]) {
    expect(await soldIn(host, [name])).toEqual(['Este caixa', 10])
    const { rows } = await host.invoke('reports:products-sold', { ...today, cashDevices: [name] })
    expect(rows).toMatchObject([{ revenue: 10 }])
    expect(await host.invoke('sales:recent', { device: name })).toMatchObject({ total: 1 })
  }
  await expect(soldIn(host, [other!])).rejects.toThrow('só o que foi vendido neste computador')
  till.login(ritaPin)
  expect(await soldIn(till)).toEqual(['Este caixa', 30])
})

test('the Host sets what all registers sold against the company’s bills, a till its own against none', async () => {
  await host.invoke('finance:save', { type: 'payable', description: 'Aluguel', amount: 12, due_date: today.dateTo })
  const [id] = host.db.prepare('SELECT id FROM accounts').pluck().all() as number[]
  await host.invoke('finance:payment', { id: id!, amount: 12, pin: ritaPin, paymentMethod: 'Pix' })
  const figures = async (computer: AComputer) => {
    const { summary, payments, sales, bestMonths, dataScopeLabel } = await computer.invoke('finance:dashboard')
    const { sale_count, gross_sales, real_net_profit } = summary
    const shown = [payments[0]!.amount, sales.reduce((sum, { final_total }) => sum + final_total, 0), bestMonths[0]!.gross]
    return [dataScopeLabel, sale_count, gross_sales, real_net_profit, ...shown]
  }
  expect(await figures(host)).toEqual(['Todos os caixas', 2, 40, 24 - 12, 40, 40, 40])
  await host.exchange({ forceFull: true })
  await till.exchange()
  till.login(ritaPin)
  expect(till.db.prepare('SELECT count(*) FROM accounts').pluck().get()).toBe(1)
  expect(await figures(till)).toEqual(['Este caixa', 1, 30, 18, 30, 30, 30])
})
