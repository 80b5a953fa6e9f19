import type { BatchPaymentRequest } from '../../common/finance/payment'
import { roundCurrency } from '../../common/money'
import { ownerPin as pin } from '../example-shop/record'
import { type Line, startBuilt } from '../program/line'
import { basket, priced } from './basket'
import { change, differences, picture, plus } from './picture'
import { databaseOf, killWithin, makeShop, startAndLogIn } from './shop'

type Request = { requestId?: string }
type Way = {
  /** Where a payment is kept under the id of its request. */
  kept: string
  /** What the customer owes, as the screen would pay it. */
  choose(line: Line, customerId: number): Promise<Request>
  pay(line: Line, customerId: number, request: Request): Promise<{ createdAt: string }>
}

/** Everything at once, and a little more than that. */
export const wholeDebt: Way = {
  kept: 'customer_debt_receipts458',
  async choose(line, customerId) {
    const quote = await line.invoke('credit:customer-debt-preview', { customerId })
    const amount = roundCurrency(quote.total + 5)
    return { planHash: quote.planHash, amount, excessDisposition: 'store_credit' } as Request
  },
  pay: (line, customerId, request) =>
    line.invoke('credit:customer-receive', { customerId, pin, paymentMethod: 'Dinheiro', ...request }),
}

/** The same debts, ticked in the ledger. */
export const ledgerSelection: Way = {
  kept: 'finance_payment_batches',
  async choose(line, customerId) {
    const { rows, totals } = await line.invoke('finance:list', { customerId, status: 'open', selection: true })
    const expected = Object.fromEntries(rows.map(({ id, remaining }) => [id, remaining]))
    return { ids: rows.map(({ id }) => id), expected, amount: totals.remaining } as Request
  },
  pay: (line, _, request) =>
    line.invoke('finance:batch-payment', { pin, paymentMethod: 'Dinheiro', ...request } as BatchPaymentRequest),
}

/**
 * Kills the program while it spreads one amount over all that a customer owes: two purchases, one of them in a booklet,
 * a debt from another day and an old note. The money is there once or not at all, and confirming again changes nothing.
 */
export async function killWhileReceiving(
  folder: string,
  kills: number,
  way: Way,
  complain: (fault: string) => void,
): Promise<{ before: number; after: number }> {
  const cloud = await startBuilt('cloud', ['--port', '0'], {})
  const env = await makeShop(folder, cloud.address).finally(() => cloud.process.kill())
  let { main, line } = await startAndLogIn(env, pin)
  const db = databaseOf(folder)
  const stored = db.prepare<[string], number>(`SELECT count(*) FROM ${way.kept} WHERE request_id = ?`).pluck()
  const outcomes = { before: 0, after: 0 }
  try {
    await line.invoke('cash:open', { openingAmount: 100 })
    const payload = basket(db)
    const customerId = payload.customerId!
    const total = await priced(line, payload)
    let payments = 0
    const receive = (request: Request) =>
      way.pay(line, customerId, { requestId: `debt-before-${payments++}`, ...request })

    const owe = async (line: Line): Promise<Request> => {
      for (const generateBooklet of [false, true])
        await line.invoke('sales:create', {
          ...payload,
          payments: [{ methodCode: 'credit_store', amount: total }],
          creditTerms: { adminPin: pin, installments: 3, generateBooklet, bookletProvider: 'manual' },
        })
      const debt = { pin, customerId, amount: 25.5, installments: 2, firstDueDate: '2020-01-10', note: 'Do caderno' }
      await line.invoke('credit:manual-create', debt)
      const note = { type: 'receivable', description: 'Conta antiga', amount: 12, due_date: '2019-12-01' }
      await line.invoke('db:insert', { table: 'accounts', data: { ...note, customer_id: customerId } })
      return way.choose(line, customerId)
    }

    // The example's own debts go first, so that each round is like the one before.
    await receive(await owe(line))
    const debt = await owe(line)
    const owed = picture(db)
    const begun = performance.now()
    await receive(debt)
    let usual = performance.now() - begun
    const one = change(owed, picture(db))

    for (let kill = 0; kill < kills; kill++) {
      const request = { ...(await owe(line)), requestId: `debt-to-receive-${kill}` }
      const before = picture(db)
      const answered = await killWithin(main, () => receive(request), usual)
      ;({ main, line } = await startAndLogIn(env, pin))

      const there = stored.get(request.requestId)!
      outcomes[there ? 'after' : 'before']++
      usual *= there ? 0.85 : 1.15
      const fault = (what: string) => complain(`${request.requestId}: ${what}`)
      if (answered && !there) fault('was answered and is gone')
      const broken = differences(picture(db), plus(before, one, there))
      if (broken) fault(`left something unfinished: ${broken}`)

      const askedAgain = new Date().toISOString()
      const again = await receive(request)
      if (again.createdAt < askedAgain !== there > 0) fault('was not recognised when it was confirmed again')
      const doubled = differences(picture(db), plus(before, one))
      if (doubled) {
        fault(`is not there exactly once after it was confirmed again: ${doubled}`)
        break
      }
    }
  } finally {
    db.close()
    main.process.kill('SIGKILL')
  }
  return outcomes
}
