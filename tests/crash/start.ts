import { mkdtempSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { roundCurrency } from '../../common/money'
import type { SaleResult } from '../../common/selling/sale'
import { startBuilt } from '../program/line'
import { basket, priced } from './basket'
import { killWhileMovingGoods } from './branches'
import { killWhileCancelling } from './cancel'
import { killWhileCopying } from './copies'
import { killWhileReceiving, ledgerSelection, wholeDebt } from './debt'
import { killWhileDelivering } from './delivery'
import { killWhileEnteringInvoices } from './invoices'
import { killWhileIssuing } from './notes'
import { killWhileOrdering } from './orders'
import { change, differences, picture, plus } from './picture'
import { killWhileUsingPlans } from './plans'
import { killWhileRepairing } from './repairs'
import { killWhileRestoring } from './restores'
import { killWhileReturning } from './returns'
import { killWhileLoadingScale } from './scale-load'
import { databaseOf, killWithin, makeShop, startAndLogIn } from './shop'
import { killWhileServingTables } from './tables'
import { killInWorkshop } from './workshop'

/* Kills the program at random moments of a sale and looks at what is left: a sale is there whole and once, or not at
   all. Several shops at a time, because most of it is waiting for the program to start again. Others are killed while they
   do whatever else must be whole, each in a file of its own. */

const kills = Number(process.argv[2]) || 200
const shops = 4
const folder = mkdtempSync(join(tmpdir(), 'quorvo-crash-'))
const counts = { answered: 0, stored: 0, lost: 0, repeated: 0 }
const faults: string[] = []
let left = kills

async function killInShop(shop: number): Promise<void> {
  const data = join(folder, String(shop))
  // It works without its cloud, and what is tried here is the shop.
  const cloud = await startBuilt('cloud', ['--port', '0'], {})
  const env = await makeShop(data, cloud.address).finally(() => cloud.process.kill())
  let { main, line } = await startAndLogIn(env)
  const db = databaseOf(data)
  const stored = db.prepare('SELECT count(*) FROM sales WHERE request_id = ?').pluck()
  try {
    await line.invoke('cash:open', { openingAmount: 100 })
    const payload = basket(db)
    payload.payments = [
      { methodCode: 'debit_manual', amount: 10 },
      { methodCode: 'cash', amount: roundCurrency((await priced(line, payload)) - 10), receivedAmount: 200 },
    ]
    const start = picture(db)
    await line.invoke('sales:create', { ...payload, requestId: 'first' })
    const one = change(start, picture(db))
    const operator = (await line.invoke('operator:current'))!.id
    let sales = 1
    let usual = 20

    // Behind the first fault every figure is wrong.
    while (left > 0 && !faults.length) {
      left--
      const tabId = `sale-${shop}-${left}`
      const sale = { ...payload, requestId: `pos-${operator}-${tabId}-x` }
      const complain = (what: string) => faults.push(`${sale.requestId}: ${what}`)
      const answered = await killWithin(main, () => line.invoke('sales:create', sale), usual)
      ;({ main, line } = await startAndLogIn(env))

      const there = Number(stored.get(sale.requestId))
      counts[answered ? 'answered' : there ? 'stored' : 'lost']++
      // How long a sale takes depends on the computer and on what else it does.
      usual *= answered ? 0.85 : there ? 1 : 1.15
      if (answered && !there) complain('was answered and is gone')
      sales += there
      const broken = differences(picture(db), plus(start, one, sales))
      if (broken) complain(`left something unfinished: ${broken}`)
      const known = await line.invoke('pos:tab-sales', { tabIds: [tabId] })
      if (known.length !== there) complain('is not recognised by its tab')

      const again = (await line.invoke('sales:create', sale)) as SaleResult
      sales += 1 - there
      counts.repeated++
      if (Boolean(again.idempotentReplay) !== there > 0) complain('was not recognised when it was confirmed again')
      const doubled = differences(picture(db), plus(start, one, sales))
      if (doubled) complain(`is not there exactly once after it was confirmed again: ${doubled}`)
    }
    const health = db.pragma('integrity_check', { simple: true })
    if (health !== 'ok') faults.push(`The database is damaged: ${health}`)
  } finally {
    db.close()
    main.process.kill('SIGKILL')
  }
}

const begun = Date.now()
const stopped = (error: Error) => {
  left = 0
  faults.push(`A shop stopped: ${error.stack}`)
}
const complain = (fault: string) => faults.push(fault)
const fewer = Math.ceil(kills / 5)
const [notes, cancelled, returned] = await Promise.all([
  killWhileIssuing(folder, fewer, complain).catch(stopped),
  killWhileCancelling(folder, fewer, complain).catch(stopped),
  killWhileReturning(folder, fewer, complain).catch(stopped),
  ...Array.from({ length: shops }, (_, shop) => killInShop(shop).catch(stopped)),
])
// Among the others these would only wait for the processor.
const [
  delivered,
  entered,
  served,
  loaded,
  copied,
  restored,
  ordered,
  repaired,
  bathed,
  worked,
  moved,
  paid,
  ...received
] = await Promise.all([
  killWhileDelivering(join(folder, 'deliveries'), fewer, complain).catch(stopped),
  killWhileEnteringInvoices(join(folder, 'invoices'), fewer, complain).catch(stopped),
  killWhileServingTables(join(folder, 'tables'), fewer, complain).catch(stopped),
  killWhileLoadingScale(join(folder, 'scale'), fewer, complain).catch(stopped),
  killWhileCopying(join(folder, 'copies'), fewer, complain).catch(stopped),
  killWhileRestoring(join(folder, 'restores'), Math.ceil(fewer / 2), complain).catch(stopped),
  killWhileOrdering(join(folder, 'orders'), fewer, complain).catch(stopped),
  killWhileRepairing(join(folder, 'repairs'), fewer, complain).catch(stopped),
  killWhileUsingPlans(join(folder, 'plans'), fewer, complain).catch(stopped),
  killInWorkshop(join(folder, 'workshop'), fewer, complain).catch(stopped),
  killWhileMovingGoods(join(folder, 'branches'), Math.ceil(fewer / 2), complain).catch(stopped),
  killWhileReceiving(join(folder, 'ledger'), fewer, ledgerSelection, complain).catch(stopped),
  ...Array.from({ length: shops }, (_, shop) =>
    killWhileReceiving(join(folder, `debts-${shop}`), Math.ceil(kills / shops), wholeDebt, complain).catch(stopped),
  ),
])
rmSync(folder, { recursive: true, force: true, maxRetries: 5 })

const { answered, stored, lost, repeated } = counts
console.log(`${answered + stored + lost} kills within a sale, ${Math.round((Date.now() - begun) / 1000)} s
${answered} sales were answered: each must be there once
${stored} were not answered, but stored: each must be whole
${lost} were not stored: nothing of them may be left
${repeated} were confirmed again: none may be there twice`)
if (notes)
  console.log(`${fewer} kills while a note was issued: ${notes.before} before the cloud had it, ${notes.within} before its answer,
${notes.after} after it; each sale must have exactly one`)
if (cancelled)
  console.log(
    `${fewer} kills while a sale was cancelled: ${cancelled.before} were whole, ${cancelled.after} wholly cancelled`,
  )
if (returned)
  console.log(
    `${2 * fewer} kills while goods came back or their return was cancelled: ${returned.before} times nothing, ${returned.after} times all of it`,
  )
if (delivered)
  console.log(`${fewer} kills during a delivery: ${delivered.before} were not received, ${delivered.after} whole`)
if (entered)
  console.log(
    `${fewer} kills while an invoice was entered, corrected or taken back: ${entered.before} times nothing, ${entered.after} times all of it`,
  )
if (served)
  console.log(
    `${fewer} kills while a table was served, paid in part or charged: ${served.before} times nothing, ${served.after} times all of it`,
  )
if (loaded)
  console.log(
    `${fewer} kills while the file of a label scale was written: ${loaded.before} times the old one is there, ${loaded.after} times the new one`,
  )
if (copied)
  console.log(
    `${fewer} kills while the day's copy was made: ${copied.before} times the earlier one is there, ${copied.after} times the new one`,
  )
if (restored)
  console.log(
    `${restored.before + restored.after} kills while a copy or a part of it was put back: ${restored.before} times the shop is as before, ${restored.after} times restored`,
  )
if (ordered)
  console.log(
    `${2 * fewer} kills while an order was saved and while its money was booked: ${ordered.saved} were saved, ${ordered.received} booked`,
  )
if (repaired)
  console.log(
    `${2 * fewer} kills while a device was taken in and while it was charged: ${repaired.saved} were taken in, ${repaired.charged} charged`,
  )
if (bathed)
  console.log(
    `${2 * fewer} kills while a plan paid a bath and while its sale was cancelled: ${bathed.sold} were sold, ${bathed.cancelled} cancelled`,
  )
if (worked)
  console.log(
    `${2 * fewer} kills while a car was checked in and while a part came back: ${worked.saved} were checked in, ${worked.returned} back`,
  )
if (moved)
  console.log(
    `${2 * Math.ceil(fewer / 2)} kills while goods left for a branch and arrived there: ${moved.dispatch} times they had left, ${moved.receive} times arrived`,
  )
if (paid)
  console.log(
    `${fewer} kills while the same was paid in the ledger: ${paid.before} were not booked, ${paid.after} whole`,
  )
const there = received.reduce((sum, outcome) => sum + (outcome?.after ?? 0), 0)
const missing = received.reduce((sum, outcome) => sum + (outcome?.before ?? 0), 0)
console.log(
  `${there + missing} kills while a customer's whole debt was received: ${missing} were not booked, ${there} whole`,
)
console.log(faults.length ? `${faults.length} faults:\n${faults.join('\n')}` : 'No faults.')
process.exit(faults.length ? 1 : 0)
