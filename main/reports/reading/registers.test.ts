/*
 * Sells at two computers of one company, lets them exchange what they know, and compares what the
 * reports say on each. The Host ends up with the sales of both registers, the till with its own
 * alone, and the label of a report's reach has to tell which was counted. The first test narrows
 * reports to a register, the second compares finance entries, and the third sets sales against
 * bills. Each starts from a sale of 10 and one of 30.
 */
import { afterEach, beforeEach, expect, test } from 'vitest'
import { type Company, openCompany } from '../../../tests/company'
import { julianaPin, ritaPin } from '../../../tests/shop'
import { businessDate } from '../../frame/clock'

const modules = async () => ({
  ...(await import('../../computer/register')),
  ...(await import('../../sale/sale-fixtures')),
  ...(await import('../../sync/history/recovery')),
})
let company: Company<Awaited<ReturnType<typeof modules>>>
type AComputer = (typeof company.computers)[number]
let host: AComputer
let till: AComputer
/** The Host has sold for 10, the till for 30. */
beforeEach(async () => {
  company = await openCompany({ modules })
  ;[host, till] = company.computers as [AComputer, AComputer]
  host.login(ritaPin)
  till.login(julianaPin)
  host.modules.stockProduct({ name: 'Café', price: 10, cost: 4 })
  // The Host is first in the list, so its product has been sent before the till exchanges; `sell`
  // looks it up in the till's own database.
  for (const computer of company.computers) {
    await computer.exchange()
    await computer.invoke('cash:open', { openingAmount: 100 })
  }
  await sell(host, 1)
  await sell(till, 3)
  // The till goes first: its sale has to be out before the Host can fetch it.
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
const ask = (computer: AComputer, type: string, cashDevices: string[] = []) =>
  computer.invoke('reports:run', { type, ...today, cashDevices })
/**
 * The reach a report states, and its revenue. Reports label that in three ways, and the first
 * matching line of the summary is taken.
 */
const soldIn = async (computer: AComputer, type: string, cashDevices?: string[]) => {
  const { summary, dataScopeLabel } = await ask(computer, type, cashDevices)
  const sold = ['Total vendido', 'Faturamento', 'Faturamento no pico']
  return [dataScopeLabel, summary.find(({ label }) => sold.includes(label))?.value]
}

test('a report says how far it reaches, and of a chosen register counts its sales, by whichever of its names', async () => {
  const overview = await host.invoke('reports:studio-overview', today)
  expect(overview).toMatchObject({ cloudManaged: true, summary: { revenue: 40 } })
  expect(overview.goals.store.map(({ actual }) => actual)).toEqual([40, 40, 40, 40])
  // The Host's own register is expected first; the totals of 10 and 30 below depend on that order.
  const [own, other] = overview.cashOptions.map(({ value }) => value) as [string, string]
  expect(new Set(overview.cashOptions.map(({ label }) => label)).size).toBe(2)
  // A second name for the same register: cash sessions keep the fingerprint, and a choice by
  // either name has to find the same 10.
  const fingerprint = host.db.prepare('SELECT device_fingerprint FROM cash_sessions').pluck().get() as string
  for (const type of ['sales', 'peak_hours', 'performance_compare']) {
    expect(await soldIn(host, type)).toEqual(['Todos os caixas', 40])
    for (const name of [own, fingerprint])
      expect(await soldIn(host, type, [name])).toEqual(['1 caixa(s) selecionado(s)', 10])
    expect(await soldIn(host, type, [other])).toEqual(['1 caixa(s) selecionado(s)', 30])
  }
  expect((await ask(host, 'operators')).rows).toMatchObject([
    { name: 'Juliana', sales_total: 30 },
    { name: 'Dona Rita', sales_total: 10 },
  ])
  // Choosing a register leaves the stated reach of this report as it was.
  expect((await ask(host, 'operators', [own])).dataScopeLabel).toBe('Todos os caixas')
  const uuid = till.db.prepare('SELECT sync_uuid FROM sales').pluck().get()
  // The till's sale is listed under its sync id, the Host's own under its row id. The profit is 3
  // × (10 − 4) = 18.
  expect((await ask(host, 'sales')).rows).toMatchObject([
    { id: `remote:${uuid}`, total_sold: 30, net_profit: 18, payment_label: 'Dinheiro' },
    { id: 1, total_sold: 10 },
  ])
  expect((await ask(host, 'performance_compare')).rows).toMatchObject([
    { group: 'Caixa', revenue: 30, name: `Caixa ${till.modules.ownRegister().code}` },
    { group: 'Caixa', revenue: 10, name: `Caixa ${host.modules.ownRegister().code}` },
    { group: 'Operador', name: 'Juliana' },
    { group: 'Operador', name: 'Dona Rita' },
  ])

  // What needs the lines of sales has them of this computer alone.
  for (const chosen of [[], [own], [fingerprint]])
    expect(await soldIn(host, 'best_sellers', chosen)).toEqual(['Este caixa', 10])
  await expect(soldIn(host, 'best_sellers', [other])).rejects.toThrow('só o que foi vendido neste computador')
  const products = await host.invoke('reports:products-sold', { ...today, cashDevices: [own] })
  expect(products).toMatchObject({ dataScopeLabel: 'Este caixa', rows: [{ revenue: 10 }] })
  expect(await host.invoke('sales:recent', { device: own })).toMatchObject({ total: 1 })
  till.login(ritaPin)
  expect(await soldIn(till, 'sales')).toEqual(['Este caixa', 30])
  // What came back is known to all.
  expect((await ask(till, 'returns')).dataScopeLabel).toBeUndefined()
})

test('of one ledger, Host and till tell one result', async () => {
  const [product] = host.db.prepare('SELECT id FROM products').pluck().all() as number[]
  // On credit: 2 × 10 = 20 in one installment, due today and without interest, so that a single
  // receipt can settle it.
  await host.invoke('sales:create', {
    items: [{ id: product!, quantity: 2 }],
    payments: [{ methodCode: 'credit_store', amount: 20 }],
    ...{ saveCustomer: true, customerName: 'Ana' },
    creditTerms: { adminPin: ritaPin, installments: 1, dueDays: 0, interestPercent: 0 },
  })
  const [installmentId] = host.db.prepare('SELECT id FROM credit_installments').pluck().all() as number[]
  await host.invoke('credit:receive', { installmentId: installmentId!, pin: ritaPin, paymentMethod: 'Pix' })
  for (const [type, amount] of [
    ['payable', 12],
    ['receivable', 5],
  ] as const) {
    const due = { type, description: 'Aluguel', amount, due_date: today.dateTo }
    const { id } = await host.invoke('finance:save', due)
    await host.invoke('finance:payment', { id: id!, amount, pin: ritaPin, paymentMethod: 'Pix' })
  }
  await host.exchange({ forceFull: true })
  await till.exchange()
  till.login(ritaPin)
  // Rows are cut down to description and amount paid and then sorted, so that neither ids nor
  // order of two databases decide the comparison.
  const result = async (computer: AComputer) => {
    const { summary, rows, dataScopeLabel } = await ask(computer, 'finance')
    return { summary, rows: rows.map(row => [row.description, row.paid_in_period]).sort(), dataScopeLabel }
  }
  // The two accounts alone make this balance, 5 − 12 = −7: neither the cash sales nor the
  // installment of 20 enter it.
  expect((await result(host)).summary.at(-1)).toMatchObject({ label: 'Saldo realizado', value: 5 - 12 })
  expect(await result(till)).toEqual(await result(host))
  // What went through the Host's books didn't go through this register.
  const { ledgerSummary } = await till.invoke('reports:studio-overview', today)
  // The 30 is the till's own sale; the Host's installment, its 5 received and its 12 paid are
  // absent.
  expect(ledgerSummary).toMatchObject({ totalIn: 30, totalOut: 0 })

  await till.invoke('finance:save', { type: 'payable', description: 'Gelo', amount: 3, due_date: today.dateTo })
  // Until now the till's label equalled the Host's. An entry of its own, not yet exchanged,
  // changes it.
  expect((await result(till)).dataScopeLabel).toBe('Este caixa, com os lançamentos do Host')
})

test('the Host sets what all registers sold against the company’s bills, a till its own against none', async () => {
  await host.invoke('finance:save', { type: 'payable', description: 'Aluguel', amount: 12, due_date: today.dateTo })
  const [id] = host.db.prepare('SELECT id FROM accounts').pluck().all() as number[]
  await host.invoke('finance:payment', { id: id!, amount: 12, pin: ritaPin, paymentMethod: 'Pix' })
  // The sales total is taken from four places, the summary, the payments, the list of sales and
  // the best month, and they have to agree.
  const figures = async (computer: AComputer) => {
    const { summary, payments, sales, bestMonths, dataScopeLabel } = await computer.invoke('finance:dashboard')
    const { sale_count, gross_sales, real_net_profit } = summary
    const shown = [
      payments[0]!.amount,
      sales.reduce((sum, { final_total }) => sum + final_total, 0),
      bestMonths[0]!.gross,
    ]
    return [dataScopeLabel, sale_count, gross_sales, real_net_profit, ...shown]
  }
  // Four pieces at 10 − 4 earn 24, and the paid bill of 12 comes off.
  expect(await figures(host)).toEqual(['Vendas de todos os caixas, custos deste', 2, 40, 24 - 12, 40, 40, 40])
  await host.exchange({ forceFull: true })
  await till.exchange()
  till.login(ritaPin)
  // The bill did reach the till, so the profit of 3 × 6 = 18 below shows that it is left out, not
  // that it is unknown there.
  expect(till.db.prepare('SELECT count(*) FROM accounts').pluck().get()).toBe(1)
  expect(await figures(till)).toEqual(['Este caixa', 1, 30, 18, 30, 30, 30])
})
