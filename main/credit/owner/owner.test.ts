/*
 * Plays a move of the Host from one computer to another while customers owe on store credit, with
 * two or three computers that share a cloud. Each test lets money, returns or cancellations happen
 * before or after a computer has heard of the move, then exchanges until the news has gone round.
 * It then compares what the ledgers say is owed. The order of the exchanges matters: who has news
 * goes first, and who should hear of it after.
 */
import { afterEach, beforeEach, expect, test } from 'vitest'
import { type Company, type Computer, openCompany } from '../../../tests/company'
import { ritaPin } from '../../../tests/shop'

/**
 * Loaded by a function that `openCompany` is given, so that each computer can have its own copies
 * and state.
 */
const modules = async () => ({
  ...(await import('../../frame/settings')),
  ...(await import('../../returns/money/money-fixtures')),
  ...(await import('../../sale/sale-fixtures')),
  ...(await import('../../sync/history/recovery')),
  ...(await import('../../sync/people/host-master')),
})
type Till = Computer<Awaited<ReturnType<typeof modules>>>

let company: Company<Awaited<ReturnType<typeof modules>>>
let former: Till
let next: Till
let ana: number

/** Ana owes the Host 80 for what she took, in two installments of 40; everybody knows. */
beforeEach(async () => {
  company = await openCompany({ computers: 2, modules })
  ;[former, next] = company.computers as [Till, Till]
  former.login(ritaPin)
  former.modules.stockProduct({ name: 'Café', price: 80 })
  const register = { openingAmount: 0, pin: ritaPin }
  await former.invoke('cash:open', register as never)
  const created = await former.invoke('sales:create', {
    items: [{ id: 1, quantity: 1 }],
    payments: [{ methodCode: 'credit_store', amount: 80 }],
    saveCustomer: true,
    customerName: 'Ana',
    creditTerms: { adminPin: ritaPin, installments: 2, dueDays: 30, interestPercent: 0 },
  } as never)
  expect(created).toBeTruthy()
  ana = former.db.prepare('SELECT id FROM customers').pluck().get() as number
  // The Host goes first, so that its sale is there when the other one asks for it.
  for (const till of [former, next]) await exchange(till)
})
afterEach(() => company.close())

/**
 * One full round for a computer: the exchange itself, then the Host's history from the start, with
 * the operator logged in before and after.
 */
async function exchange(till: Till) {
  till.login(ritaPin)
  await till.exchange()
  till.modules.forgetHostHistory()
  await till.modules.syncHostHistory544()
  till.login(ritaPin)
}
/**
 * This moves the role in the cloud alone. The computers go on as they were until their own next
 * exchange, and that gap is what most of the tests are about.
 */
const moveHost = () => company.cloud.moveHost(company.account, next.modules.getSetting('cloud_device_id'))
const pay = (till: Till, installmentId: number, amount?: number) =>
  till.invoke('credit:receive', { installmentId, amount, pin: ritaPin, paymentMethod: 'Dinheiro' } as never)
/**
 * Looks the customer up by name, because her number need not be the same on both computers.
 */
const settleAll = (till: Till) =>
  till.invoke('credit:customer-receive', {
    customerId: till.db.prepare("SELECT id FROM customers WHERE name = 'Ana'").pluck().get(),
    pin: ritaPin,
    paymentMethod: 'Dinheiro',
  } as never)
const at = "'2026-03-01T12:00:00.000Z'"
/** 25 that somebody typed. */
const biaOwes = `INSERT INTO customers (name, phone, created_at, updated_at) VALUES ('Bia', '', ${at}, ${at});
  INSERT INTO accounts (type, description, amount, due_date, customer_id, created_at, updated_at)
    SELECT 'receivable', 'Caderno', 25, '2026-04-01', id, ${at}, ${at} FROM customers WHERE name = 'Bia'`
function receiveOfBia(till: Till) {
  const customerId = till.db.prepare("SELECT id FROM customers WHERE name = 'Bia'").pluck().get()
  const asked = { customerId, amount: 10, pin: ritaPin, paymentMethod: 'Dinheiro' }
  return till.invoke('credit:customer-receive', asked as never)
}
/**
 * Counts the receivables of the ledger, which a computer has also for debts whose installments it
 * lacks. SUM over no rows is null, hence the 0.
 */
const owes = ({ db }: Till) =>
  db
    .prepare(
      `SELECT ROUND(SUM(amount - paid_amount), 2) FROM accounts
       WHERE type = 'receivable' AND status IN ('open', 'overdue') AND COALESCE(deleted_at, '') = ''`,
    )
    .pluck()
    .get() ?? 0
/**
 * The balance stored with the customer, compared with the ledger's sum so that the two cannot
 * drift apart unnoticed.
 */
const balance = ({ db }: Till) => db.prepare("SELECT credit_balance FROM customers WHERE name = 'Ana'").pluck().get()

test('the former Host takes no money for what is the new Host’s, and says so before anybody counts it', async () => {
  moveHost()
  await exchange(next)
  // It hears that it is the Host no longer before it has the new one's books.
  for (let turn = 0; turn < 2; turn++) {
    // The refusal has to hold in both rounds, the one in which it learns of the move and the one
    // after.
    await exchange(former)
    expect(former.role).toBe('terminal')
    const refusal = 'gerenciados pelo computador Host'
    const preview = await former.invoke('credit:customer-debt-preview', { customerId: ana } as never)
    expect(preview).toMatchObject({
      atHost: expect.stringContaining(refusal),
      rows: [{ fromHost: true }, { fromHost: true }],
    })
    // One installment and the whole debt are received by different calls, and both must refuse.
    await expect(pay(former, 1)).rejects.toThrow(refusal)
    await expect(settleAll(former)).rejects.toThrow(refusal)
  }
  // The new Host settles the full 80, though the sale was made at the other computer.
  expect(await settleAll(next)).toMatchObject({ fullySettled: true, amount: 80 })
  await exchange(next)
  await exchange(former)
  expect([owes(next), owes(former), balance(next), balance(former)]).toEqual([0, 0, 0, 0])
})

test('what the former Host received before it knew reaches the new one, once', async () => {
  // Offline, the former Host cannot hear of the move and goes on receiving as before.
  former.offline(true)
  moveHost()
  await exchange(next)
  // All of the first installment, and a quarter of the second, whose rest is put on another day.
  await pay(former, 2)
  const mistake = { creditSaleId: 1, installmentId: 2, status: 'open', reason: 'Engano', pin: ritaPin }
  // The payment of the second installment is taken back, so that its receipt must not lessen what
  // the new Host is owed.
  await former.invoke('credit:set-status', mistake as never)
  await pay(former, 1)
  await pay(former, 2, 10)
  former.offline(false)
  // 40 and 10 were received of the 80, which leaves 30. The further rounds bring the same receipts
  // again and must change nothing.
  for (let turn = 0; turn < 3; turn++) {
    await exchange(former)
    await exchange(next)
    expect(owes(next)).toBe(30)
  }
  await exchange(former)
  // Ledger and customer agree on the 30 at both computers.
  expect([owes(former), balance(next), balance(former)]).toEqual([30, 30, 30])
  expect(await settleAll(next)).toMatchObject({ amount: 30 })
  await exchange(next)
  await exchange(former)
  expect([owes(next), owes(former)]).toEqual([0, 0])
})

test('paid at both before they heard of each other, it is settled, and the rest is the customer’s', async () => {
  former.offline(true)
  moveHost()
  await exchange(next)
  await pay(former, 1)
  await settleAll(next)
  former.offline(false)
  // Two rounds each: the receipt goes to the new Host, and its answer comes back.
  for (const till of [former, next, former, next]) await exchange(till)
  expect([owes(next), owes(former)]).toEqual([0, 0])
  // The new Host had received the whole 80 when it heard of 40 more for the first installment.
  // Nothing is open there, so the 40 becomes store credit.
  expect(next.db.prepare('SELECT store_credit_balance FROM customers').pluck().all()).toEqual([40])
})

test('what a Host that never sold anything received for old debts is known at the next one at once', async () => {
  moveHost()
  await exchange(next)
  // The Host of the moment receives the 80 and loses the role before it can tell anybody.
  next.offline(true)
  await settleAll(next)
  company.cloud.moveHost(company.account, former.modules.getSetting('cloud_device_id'))
  next.offline(false)
  for (const till of [next, former, former, next]) await exchange(till)
  expect([owes(former), owes(next)]).toEqual([0, 0])
})

test('money for an old note is no sale, and goes with the first one', async () => {
  former.db.exec(biaOwes)
  await exchange(former)
  moveHost()
  await exchange(next)
  next.offline(true)
  await receiveOfBia(next)
  company.cloud.moveHost(company.account, former.modules.getSetting('cloud_device_id'))
  next.offline(false)
  for (const till of [next, former, next]) await exchange(till)
  // Still 80 of Ana and 25 of Bia: the 10 has not arrived, for no sale has carried it.
  expect(owes(former)).toBe(105)
  await next.invoke('cash:open', { openingAmount: 0, pin: ritaPin } as never)
  const items = [{ id: next.db.prepare('SELECT id FROM products').pluck().get(), quantity: 1 }]
  // A cash sale that has nothing to do with Bia is enough to take the news along, and it adds
  // nothing to what is owed.
  await next.invoke('sales:create', { items, payments: [{ methodCode: 'cash', amount: 80 }] } as never)
  for (const till of [next, former, former, next]) await exchange(till)
  // 105 less the 10 that Bia paid.
  expect([owes(former), owes(next)]).toEqual([95, 95])
})

test('an old note that was paid, and a sale that was cancelled, are not owed at the new Host', async () => {
  former.db.exec(biaOwes)
  for (const till of [former, next]) await exchange(till)
  former.offline(true)
  moveHost()
  await exchange(next)
  expect(owes(next)).toBe(105)
  await receiveOfBia(former)
  await former.invoke('sales:cancel', { saleId: 1, reason: 'Devolveu tudo', pin: ritaPin } as never)
  former.offline(false)
  for (const till of [former, next, former, next, former]) await exchange(till)
  // Ana's 80 is gone with the cancelled sale, and of Bia's 25 the 10 she paid is off.
  expect([owes(next), owes(former)]).toEqual([15, 15])
})

test('goods that came back where they were sold are owed at no other Host, and are again when that was a mistake', async () => {
  const third = (await company.join()) as Till
  await exchange(third)
  moveHost()
  // It still takes itself for the Host, and learns with this sale's news that it is none.
  const takeBack = (quantity: number) =>
    former.modules.takeBack(former as never, 1, { items: [{ saleItemId: 1, quantity }], creditDisposition: 'cash' })
  // The new Host takes over first, so the return that follows happens at a computer whose debts
  // are no longer its own.
  await exchange(next)
  const { return_id } = await takeBack(0.5)
  // Each computer has two turns, in mixed order, so that news passes through the Host and reaches
  // the others.
  const everybody = async () => {
    for (const till of [former, next, third, next, former, third]) await exchange(till)
    return company.computers.map(till => [owes(till), balance(till)])
  }
  // Half of what cost 80 came back, which leaves 40 in the ledger and with the customer at all
  // three.
  expect(await everybody()).toEqual(Array(3).fill([40, 40]))
  await takeBack(0.5)
  expect(await everybody()).toEqual(Array(3).fill([0, 0]))

  // Cancels the first of the two returns, while the second stands: 40 is owed again, not 80.
  await former.modules.cancelReturn(former as never, return_id)
  expect(await everybody()).toEqual(Array(3).fill([40, 40]))
  // The next Host reads all that was ever sold.
  company.cloud.moveHost(company.account, third.modules.getSetting('cloud_device_id'))
  await exchange(third)
  // The third computer goes through the whole history as Host. Returns that its copy already
  // contains must not be taken off a second time.
  expect(await everybody()).toEqual(Array(3).fill([40, 40]))
  expect(third.role).toBe('host')
})

test('other goods in the place of what the new Host is owed for are a sale of their own', async () => {
  moveHost()
  for (const till of [next, former]) await exchange(till)
  const reason = 'Produto errado'
  const correct = { saleId: 1, items: [{ productId: 1, quantity: 0.5, unitPrice: 0 }], pin: ritaPin, reason }
  // Correcting the items would change a debt that belongs to the new Host. The refusal points to
  // cancelling, which that Host can hear of.
  await expect(former.invoke('sales:update-items', correct)).rejects.toThrow('cancele a venda e refaça os itens')
  await former.invoke('sales:cancel', { saleId: 1, reason, pin: ritaPin })
  for (const till of [former, next, former]) await exchange(till)
  expect([owes(next), owes(former)]).toEqual([0, 0])
})

test('who is deleted at the Host still owes a till what that one gave on credit', async () => {
  next.modules.stockProduct({ name: 'Chá', price: 15 })
  await next.invoke('cash:open', { openingAmount: 0, pin: ritaPin } as never)
  await next.invoke('sales:create', {
    items: [{ id: next.db.prepare("SELECT id FROM products WHERE name = 'Chá'").pluck().get(), quantity: 1 }],
    payments: [{ methodCode: 'credit_store', amount: 15 }],
    customerId: next.db.prepare('SELECT id FROM customers').pluck().get(),
    creditTerms: { adminPin: ritaPin, installments: 1, interestPercent: 0 },
  } as never)
  // Ana is deleted at the Host while the 15 for the tea is owed at the till that sold it.
  await former.invoke('db:remove', { table: 'customers', id: ana, pin: ritaPin, reason: 'Cadastro repetido' })
  for (const till of [former, next]) await exchange(till)

  // Her 80 is gone at both computers. The 15 stays where it was given and never shows at the Host.
  expect([owes(former), owes(next)]).toEqual([0, 15])
  // The till has installments for its own sale, so it can still receive the money although the
  // customer was deleted elsewhere.
  await pay(next, next.db.prepare('SELECT id FROM credit_installments').pluck().get() as number)
  expect(owes(next)).toBe(0)
})
