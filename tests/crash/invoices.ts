/*
 * Takes one supplier invoice through a circle of four steps, entering, replacing, correcting and
 * removing it, and kills the program in one step per round. A first undisturbed circle measures
 * how long each step takes and what it changes in the shop's figures. After a kill the database
 * tells whether the step was done, the figures must fit that answer, and a step that was not done
 * is asked for again. Each step needs the state that the one before it leaves, so their order is
 * fixed.
 */
import { writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { nfeXml } from '../../cloud/supplier-invoice'
import { ownerPin as pin } from '../example-shop/record'
import { startBuilt } from '../program/line'
import { change, differences, type Picture, picture, plus } from './picture'
import { databaseOf, killWithin, makeShop, startAndLogIn } from './shop'

/**
 * Kills the program while a supplier's invoice is entered, while it is entered anew or its lines are corrected, and while it
 * is taken back: goods, bills and books have each step whole or not at all, and asking again ends where it would have.
 */
export async function killWhileEnteringInvoices(folder: string, kills: number, complain: (fault: string) => void) {
  const cloud = await startBuilt('cloud', ['--port', '0'], {})
  const env = await makeShop(folder, cloud.address).finally(() => cloud.process.kill())
  let { main, line } = await startAndLogIn(env, pin)
  const db = databaseOf(folder)
  // Only plain goods without sizes, recipes or sale by fraction, so that a product id and a
  // quantity are enough to place each line of the invoice.
  const goods = db
    .prepare<[], { id: number; name: string }>(
      `SELECT id, name FROM products WHERE active = 1 AND recipe_enabled = 0 AND fraction_sale_enabled = 0
         AND product_type = 'product' AND id NOT IN (SELECT product_id FROM product_variants) ORDER BY id`,
    )
    .all()
  const filePath = join(folder, 'nota.xml')
  writeFileSync(filePath, nfeXml({ number: '987', lines: goods.map(({ name }) => ({ name, quantity: 6, price: 5 })) }))
  // Gives no row while the invoice is not there. The quantity tells the steps apart: 6 once
  // entered, 8 once replaced and 7 once corrected.
  const stored = db.prepare<[], { id: number; quantity: number }>(
    `SELECT i.id, (SELECT max(quantity) FROM purchase_items WHERE purchase_id = i.purchase_id) AS quantity
     FROM purchase_invoices i WHERE number = '987'`,
  )
  const lines = db.prepare<[], number>(
    `SELECT id FROM purchase_items WHERE purchase_id = (SELECT purchase_id FROM purchase_invoices WHERE number = '987')`,
  )
  // The index ties each override to the line of the same position in the file, as both are made
  // from goods in the same order. The file says 6 throughout; the override is what brings in 8.
  const enter = (quantity: number, replaceExisting = false) =>
    line.invoke('fiscal:purchase:import', {
      filePath,
      replaceExisting,
      updateFiscalData: false,
      itemOverrides: goods.map(({ id: productId }, index) => ({ index, productId, quantity })),
    })
  const steps = {
    entered: { ask: () => enter(6), isDone: () => !!stored.get() },
    replaced: { ask: () => enter(8, true), isDone: () => stored.get()!.quantity === 8 },
    corrected: {
      ask: () =>
        line.invoke('fiscal:purchase:stock:apply-all', {
          id: stored.get()!.id,
          items: (lines.pluck().all() as number[]).map(itemId => ({ itemId, quantity: 7 })),
        }),
      isDone: () => stored.get()!.quantity === 7,
    },
    removed: {
      ask: () => line.invoke('fiscal:purchase:remove', { id: stored.get()!.id, pin, reason: 'Engano' }),
      isDone: () => !stored.get(),
    },
  }
  const names = ['entered', 'replaced', 'corrected', 'removed'] as const
  const effect = {} as Record<(typeof names)[number], Picture>
  const usual = { entered: 0, replaced: 0, corrected: 0, removed: 0 }
  const outcomes = { before: 0, after: 0 }
  try {
    for (const name of names) {
      // The picture is taken before the clock is read, so its own time does not count towards the
      // step.
      const [before, begun] = [picture(db), performance.now()]
      await steps[name].ask()
      usual[name] = performance.now() - begun
      effect[name] = change(before, picture(db))
    }
    for (let kill = 0; kill < kills; kill++) {
      // Goes round in the order of the circle: kill 5 falls on the second step again, and by then
      // kill 4 has entered the invoice anew.
      const name = names[kill % names.length]!
      const { ask, isDone } = steps[name]
      const before = picture(db)
      const answered = await killWithin(main, ask, usual[name])
      ;({ main, line } = await startAndLogIn(env, pin))

      const done = isDone()
      outcomes[done ? 'after' : 'before']++
      usual[name] *= done ? 0.85 : 1.15
      const fault = (what: string) => complain(`invoice ${kill}, ${name}: ${what}`)
      if (answered && !done) fault('was answered and is gone')
      const broken = differences(picture(db), plus(before, effect[name], done ? 1 : 0))
      if (broken) fault(`left something unfinished: ${broken}`)
      // Only a step that is not done is repeated. After a removal stored finds no row, so asking
      // again would fail on reading the id.
      if (!done) await ask()
      const wrong = differences(picture(db), plus(before, effect[name]))
      if (wrong) {
        fault(`did not end as it should when it was asked for again: ${wrong}`)
        // The next step would start from a wrong state and only report the same trouble again, so
        // the rounds end here with the counts so far.
        return outcomes
      }
    }
  } finally {
    db.close()
    main.process.kill('SIGKILL')
  }
  return outcomes
}
