/*
 * Sells the same goods with a bath paid from a prepaid plan and then cancels that sale, killing
 * the program once in each of the two steps of a round. One undisturbed sale and its cancellation
 * come first and give the waiting times and the expected changes. After each kill the figures must
 * show the step whole or not at all. It is then asked for again, must stand there exactly once,
 * and the plan's balance must agree with its movements.
 */
import type { SalePayload } from '../../common/selling/sale'
import { ownerPin as pin } from '../example-shop/record'
import { type Line, startBuilt } from '../program/line'
import { basket, priced } from './basket'
import { change, differences, type Picture, picture, plus } from './picture'
import { databaseOf, killWithin, makeShop, startAndLogIn } from './shop'

/**
 * Kills the program in sales of which a prepaid plan pays a bath, and while such a sale is cancelled. Each is whole or not
 * there, and the plan's balance is what its movements sum up to.
 */
export async function killWhileUsingPlans(folder: string, kills: number, complain: (fault: string) => void) {
  const cloud = await startBuilt('cloud', ['--port', '0'], {})
  const env = await makeShop(folder, cloud.address).finally(() => cloud.process.kill())
  let { main, line } = await startAndLogIn(env, pin)
  const db = databaseOf(folder)
  const outcomes = { sold: 0, cancelled: 0 }
  const saleOf = db.prepare<[string], { id: number; status: string }>(
    'SELECT id, status FROM sales WHERE request_id = ?',
  )
  // Use is booked as a negative movement, so the sum is turned round to compare with the credits
  // used: a movement of -2 stands against 2 used, and after the cancellation both are back at 0.
  const balance = db.prepare<[], [used: number, moved: number]>(
    `SELECT credits_used, (SELECT -SUM(credits) FROM petshop_credit_ledger WHERE contract_id = c.id)
     FROM petshop_plan_contracts c`,
  )
  try {
    await line.invoke('cash:open', { openingAmount: 100 })
    const sale = await bathOnPlan(line, basket(db))
    const sell = (requestId: string) => line.invoke('sales:create', { ...sale, requestId })
    const cancel = (requestId: string) =>
      line.invoke('sales:cancel', { saleId: saleOf.get(requestId)!.id, reason: 'O cliente devolveu tudo', pin })

    const usual = { sell: 0, cancel: 0 }
    // Both steps run under the same request id, so the cancellation finds the sale that was timed
    // just before it. The two calls must therefore keep their order.
    const timed = async (step: keyof typeof usual, ask: (requestId: string) => Promise<unknown>): Promise<Picture> => {
      const [before, begun] = [picture(db), performance.now()]
      await ask('first')
      usual[step] = performance.now() - begun
      return change(before, picture(db))
    }
    const sold = await timed('sell', sell)
    const takenBack = await timed('cancel', cancel)

    for (let kill = 0; kill < kills; kill++) {
      const requestId = `bath-${kill}`
      const fault = (what: string) => complain(`${requestId}: ${what}`)
      // Each entry holds the step's name, its request, the change it must make and the test
      // whether it is done. The test for the cancellation relies on the sale being there, which
      // the repeated request of the first step sees to.
      const steps = [
        ['sell', sell, sold, () => saleOf.get(requestId) !== undefined],
        ['cancel', cancel, takenBack, () => saleOf.get(requestId)!.status === 'cancelled'],
      ] as const
      for (const [step, ask, one, isDone] of steps) {
        const before = picture(db)
        const answered = await killWithin(main, () => ask(requestId), usual[step])
        ;({ main, line } = await startAndLogIn(env, pin))
        const done = isDone()
        usual[step] *= done ? 0.85 : 1.15
        if (done) outcomes[step === 'sell' ? 'sold' : 'cancelled']++
        if (answered && !done) fault(`${step} was answered and is gone`)
        const broken = differences(picture(db), plus(before, one, done ? 1 : 0))
        if (broken) fault(`${step} left something unfinished: ${broken}`)
        // Asked again even when the step was done, as a repetition must change nothing. The
        // picture from before the kill plus one change is expected in both cases.
        await ask(requestId)
        const doubled = differences(picture(db), plus(before, one))
        if (doubled) return fault(`${step} is not done exactly once in the end: ${doubled}`)
        const [used, moved] = balance.raw().get()!
        // The figures could be right in sum while the plan and its list of movements disagree, so
        // the two are also compared with each other. The run ends at the first disagreement.
        if (used !== moved) return fault(`the plan says ${used}, its movements ${moved}`)
      }
    }
  } finally {
    db.close()
    main.process.kill('SIGKILL')
  }
  return outcomes
}

/** The usual goods and a bath beside them, which takes two credits of the customer's plan. */
async function bathOnPlan(line: Line, goods: SalePayload): Promise<SalePayload> {
  // The plan, the pet and the sale must all name the same customer, so the one from the basket is
  // used throughout.
  const customerId = goods.customerId!
  const service = { name: 'Banho', price: 80, product_type: 'service' }
  const bath = (await line.invoke('products:save', { data: service })) as { id: number }
  const { pet } = await line.invoke('petshop:pet:save', { customerId, name: 'Rex', species: 'Cachorro' })
  const plan = await line.invoke('petshop:plan:save', { name: 'Banhos', creditsTotal: 10_000 })
  const contract = await line.invoke('petshop:plan-contract:save', { planId: plan.id, customerId })
  // The lineKey must equal the line_key of the bath among the items, as it ties the pet and the
  // plan to that line.
  const choice = { productId: bath.id, lineKey: 'bath', petId: pet.id, planContractId: contract.id, creditsUsed: 2 }
  // The discount of 80 takes away the whole price of the bath, so the cash to pay is the price of
  // the other goods alone: goods of 50 would make 130 with the bath and 50 after the discount.
  return {
    ...goods,
    items: [...goods.items, { id: bath.id, quantity: 1, line_key: 'bath' }],
    discount: 80,
    petshopPlanCreditDiscount: 80,
    petshopContext: { customerId, items: [choice] },
    payments: [{ methodCode: 'cash', amount: await priced(line, goods), receivedAmount: 200 }],
  }
}
