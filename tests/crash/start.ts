import { mkdtempSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import type { CheckoutRefusal, SalePayload, SaleResult } from '../../common/selling/sale'
import type { PdvDatabase } from '../../main/database/connection'
import { startBuilt } from '../program/line'
import { killWhileIssuing } from './notes'
import { databaseOf, killWithin, makeShop, startAndLogIn } from './shop'

/* Kills the program at random moments of a sale and looks at what is left: a sale is there whole and once, or not at
   all. Several shops at a time, because most of it is waiting for the program to start again. One more is killed while
   it has notes issued. */

const kills = Number(process.argv[2]) || 200
const shops = 4
const folder = mkdtempSync(join(tmpdir(), 'quorvo-crash-'))
const counts = { answered: 0, stored: 0, lost: 0, repeated: 0 }
const faults: string[] = []
let left = kills

/** All that a sale changes, as figures that grow or shrink by the same amount with each equal sale. */
type Picture = Record<string, number>

function picture(db: PdvDatabase): Picture {
  const rows = db
    .prepare<[], { name: string; figure: number }>(
      `SELECT 'sales' AS name, count(*) AS figure FROM sales
       UNION ALL SELECT 'sales total', COALESCE(sum(total), 0) FROM sales
       UNION ALL SELECT 'items', count(*) FROM sale_items
       UNION ALL SELECT 'items total', COALESCE(sum(total), 0) FROM sale_items
       UNION ALL SELECT 'payments', count(*) FROM sale_payments
       UNION ALL SELECT 'paid', COALESCE(sum(amount), 0) FROM sale_payments
       UNION ALL SELECT 'components', count(*) FROM sale_item_recipe_usage
       UNION ALL SELECT 'movements', count(*) FROM stock_adjustments
       UNION ALL SELECT 'notes', count(*) FROM audit_logs WHERE action = 'sale.created'
       UNION ALL SELECT 'purchases of ' || id, purchase_count FROM customers
       UNION ALL SELECT 'stock of variant ' || id, stock FROM product_variants
       -- An opened package counts by what is left in it. What a combo's parts allow is no stock of its own.
       UNION ALL SELECT 'stock of ' || id, stock - stock_in_use / 1000.0 FROM products WHERE recipe_enabled = 0`,
    )
    .all()
  return Object.fromEntries(rows.map(({ name, figure }) => [name, figure]))
}

const same = (a = 0, b = 0) => Math.abs(a - b) < 0.000001

function differences(found: Picture, expected: Picture): string {
  const names = Object.keys({ ...found, ...expected }).filter(name => !same(found[name], expected[name]))
  return names.map(name => `${name}: ${found[name]} instead of ${expected[name]}`).join(', ')
}

const after = (start: Picture, one: Picture, sales: number): Picture =>
  Object.fromEntries(Object.entries(start).map(([name, figure]) => [name, figure + sales * (one[name]! - figure)]))

/** A basket with goods of several kinds, bought by a customer who pays in two ways. */
function basket(db: PdvDatabase): SalePayload {
  const id = (table: string, name: string) =>
    db.prepare<[string], number>(`SELECT id FROM ${table} WHERE name LIKE ?`).pluck().get(`${name}%`)!
  return {
    checkoutDiagnostics: true,
    printAfterSale: false,
    items: [
      { id: id('products', 'Pão Francês'), quantity: 0.35 },
      { id: id('products', 'Leite'), quantity: 12 },
      { id: id('products', 'Misto Quente'), quantity: 2 },
      { id: id('products', 'Camiseta'), variant_id: id('product_variants', 'Azul M'), quantity: 1 },
    ],
    customerId: id('customers', 'Antônio'),
    payments: [{ methodCode: 'cash', amount: 1 }],
  }
}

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
    const { checkoutFailure } = (await line.invoke('sales:create', payload)) as CheckoutRefusal
    const { total } = checkoutFailure.details
    payload.payments = [
      { methodCode: 'debit_manual', amount: 10 },
      { methodCode: 'cash', amount: Math.round((total - 10) * 100) / 100, receivedAmount: 200 },
    ]
    const start = picture(db)
    await line.invoke('sales:create', { ...payload, requestId: 'first' })
    const one = picture(db)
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
      const broken = differences(picture(db), after(start, one, sales))
      if (broken) complain(`left something unfinished: ${broken}`)
      const known = await line.invoke('pos:tab-sales', { tabIds: [tabId] })
      if (known.length !== there) complain('is not recognised by its tab')

      const again = (await line.invoke('sales:create', sale)) as SaleResult
      sales += 1 - there
      counts.repeated++
      if (Boolean(again.idempotentReplay) !== there > 0) complain('was not recognised when it was confirmed again')
      const doubled = differences(picture(db), after(start, one, sales))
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
const noteKills = Math.ceil(kills / 5)
const [notes] = await Promise.all([
  killWhileIssuing(folder, noteKills, fault => faults.push(fault)).catch(stopped),
  ...Array.from({ length: shops }, (_, shop) => killInShop(shop).catch(stopped)),
])
rmSync(folder, { recursive: true, force: true, maxRetries: 5 })

const { answered, stored, lost, repeated } = counts
console.log(`${answered + stored + lost} kills within a sale, ${Math.round((Date.now() - begun) / 1000)} s
${answered} sales were answered: each must be there once
${stored} were not answered, but stored: each must be whole
${lost} were not stored: nothing of them may be left
${repeated} were confirmed again: none may be there twice`)
if (notes)
  console.log(`${noteKills} kills while a note was issued: ${notes.before} before the cloud had it, ${notes.within} before its answer,
${notes.after} after it; each sale must have exactly one`)
console.log(faults.length ? `${faults.length} faults:\n${faults.join('\n')}` : 'No faults.')
process.exit(faults.length ? 1 : 0)
