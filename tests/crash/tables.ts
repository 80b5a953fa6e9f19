/*
 * Goes through one visit undisturbed, to learn how long each step takes and what it changes in the
 * books, then repeats the steps and kills the program in the midst of each. After a kill the books
 * must equal the picture from before it, or that picture plus the step's whole effect. The step is
 * then asked again, and exactly one effect must be there. Steps keep the order of the names,
 * because a part and the rest can only be paid on what was ordered.
 */
import type { SavedTab } from '../../main/tables/types'
import { ownerPin as pin } from '../example-shop/record'
import { startBuilt } from '../program/line'
import { basket } from './basket'
import { change, differences, type Picture, picture, plus } from './picture'
import { databaseOf, killWithin, makeShop, startAndLogIn } from './shop'

const part = 10
const names = ['ordered', 'paid in part', 'charged'] as const
type Step = (typeof names)[number]

/**
 * Kills the program while a table's order is stored, while one of its guests pays a part, and while the rest is charged: each
 * is there once or not at all, and the same asked again, as a till does that never heard an answer, doubles nothing.
 */
export async function killWhileServingTables(folder: string, kills: number, complain: (fault: string) => void) {
  const cloud = await startBuilt('cloud', ['--port', '0'], {})
  // The cloud is needed only to make the shop, and goes even if that fails.
  const env = await makeShop(folder, cloud.address).finally(() => cloud.process.kill())
  // Each kill replaces both. The steps read the line when they are called, so a repeated request
  // reaches the new program.
  let { main, line } = await startAndLogIn(env, pin)
  const db = databaseOf(folder)
  const count = (sql: string) => Number(db.prepare<[], number>(sql).pluck().get())
  const outcomes = { before: 0, after: 0 }
  try {
    await line.invoke('cash:open', { openingAmount: 100 })
    await line.invoke('delivery:tables:list', {})
    const tableId = count("SELECT id FROM restaurant_tables WHERE code = '7'")
    const methodId = count("SELECT id FROM payment_methods WHERE code = 'cash'")
    const dish = basket(db).items[1]!
    const price = count(`SELECT price * 100 FROM products WHERE id = ${dish.id}`) / 100
    // At least two parts' worth, so that something is left to charge: at a price of 7 it is 3
    // pieces, 21 in all, and 11 remain after the part.
    const quantity = Math.ceil((2 * part) / price)

    let guests = 0
    /** What the till asks of each step, the same however often it asks. */
    const seat = (): Record<Step, () => Promise<unknown>> => {
      const requestId = `guests-${guests++}`
      // Made once for each visit, not for each call: a repeat sends the revision and the time of
      // the first try.
      const till = {
        expectedRevision: count(`SELECT content_revision FROM restaurant_tables WHERE id = ${tableId}`),
        knownTableItemIds: [],
        items: [{ productId: dish.id, quantity, lineKey: requestId, addedAt: new Date().toISOString() }],
      }
      return {
        ordered: (): Promise<SavedTab> => line.invoke('delivery:table:send-preparation', { tableId, ...till }),
        'paid in part': () =>
          line.invoke('delivery:table:partial-pay', { tableId, methodId, amount: part, externalPaymentId: requestId }),
        charged: () =>
          line.invoke('sales:create', {
            ...{ requestId, tableId, items: [], printAfterSale: false },
            payments: [{ methodCode: 'cash', amount: quantity * price - part }],
          }),
      }
    }

    const effect = {} as Record<Step, Picture>
    const usual = {} as Record<Step, number>
    const first = seat()
    for (const step of names) {
      // The picture is taken before the clock starts, so that only the step itself is timed.
      const [before, begun] = [picture(db), performance.now()]
      await first[step]()
      usual[step] = performance.now() - begun
      effect[step] = change(before, picture(db))
    }

    let now = seat()
    for (let kill = 0; kill < kills; kill++) {
      const step = names[kill % names.length]!
      // Kills 0, 1 and 2 work on one visit, and kill 3 begins the next.
      if (step === 'ordered') now = seat()
      const before = picture(db)
      const answered = await killWithin(main, now[step], usual[step])
      ;({ main, line } = await startAndLogIn(env, pin))

      const done = differences(picture(db), before) !== ''
      outcomes[done ? 'after' : 'before']++
      // Moves the next kill of this step towards the moment of storing: 20 becomes 17 if the step
      // was stored, and 23 if not.
      usual[step] *= done ? 0.85 : 1.15
      const fault = (what: string) => complain(`table ${kill}, ${step}: ${what}`)
      // The other way round is no fault: a step may be stored though its answer never came.
      if (answered && !done) fault('was answered and is gone')
      const broken = differences(picture(db), plus(before, effect[step], done ? 1 : 0))
      if (broken) fault(`left something unfinished: ${broken}`)
      // Asked even if it is there already. The next step also needs this one done.
      await now[step]()
      const doubled = differences(picture(db), plus(before, effect[step]))
      if (doubled) {
        fault(`is not there exactly once after it was asked for again: ${doubled}`)
        break
      }
    }
  } finally {
    db.close()
    main.process.kill('SIGKILL')
  }
  return outcomes
}
