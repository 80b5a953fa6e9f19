/*
 * Links the two companies by an invitation that the other accepts, then times what they do
 * together: searching and copying products, sending and receiving transfers, and reading lists
 * that have grown long. The line is in one company at a time, so it has to enter the branch before
 * the branch can accept or receive, and a delivery ends back in the shop. The mass of transfers is
 * written straight into the databases and deleted again at the end.
 */
import { randomUUID } from 'node:crypto'
import { join } from 'node:path'
import { type Db, PdvDatabase } from '../../main/database/connection'
import type { TransferDetail } from '../../modules/branches/main/transfers/detail'
import { ean13, ownerPin } from '../example-shop/record'
import type { Line } from '../program/line'
import { databaseOf } from './database'
import { heading, median, note, time } from './figures'

const transfers = 2000
const deliveries = 5
const batches = 10
const wide = 200
const usual = 50

/** The two companies of the large shop become a main shop and its branch. */
export async function measureBranches(line: Line, db: Db, folder: string): Promise<void> {
  heading(`Two companies, ${transfers} transfers of ${usual} lines between them`)
  const ask = <Answer>(action: string, payload: object = {}) =>
    line.invoke(`branches:${action}` as 'branches:detail', payload as never) as Promise<unknown> as Promise<Answer>
  const enter = async (tenantId: string) => {
    await line.invoke('auth:switch-saved', { tenantId })
    await line.invoke('operator:login', { pin: ownerPin })
  }
  const { tenantId: shop, accounts } = await line.invoke('branches:overview')
  const branch = accounts.find(({ tenantId }) => tenantId !== shop)!.tenantId
  const { id: link } = await ask<{ id: string }>('invite', { tenantId: branch })
  await enter(branch)
  await ask('accept', { id: link, pin: ownerPin })
  // Has to come while the line is in the branch, as databaseOf finds the database of the company
  // that is open just now.
  const there = await databaseOf(line, folder)
  // The timing adds one warm run to the ten, so eleven batches of 25 are taken: 275 products.
  const fresh = addGoods(there, 25 * (batches + 1))
  await enter(shop)

  const words = ['c', 'ca', 'caf', 'café', 'café s', 'café se', 'café ser', 'café 1', 'café 12', 'café 120']
  await ask('search', { tenantId: branch, search: 'a' })
  const typed = await time(20, run => ask('search', { tenantId: branch, search: words[run % words.length] }))
  note({ name: 'branches:search in the other company, typed', ms: typed, limit: { ms: 50 } })
  // Taking the ids out of the list gives each run 25 products that have not been copied yet.
  const copied = await time(batches, () =>
    ask('copyBatch534', { source: branch, kind: 'products', ids: fresh.splice(0, 25) }),
  )
  note({ name: 'branches:copyBatch534, 25 new products', ms: copied, limit: { ms: 50 } })

  // At most six deliveries take one of each product, the five of 200 lines and the later one of
  // 50, so a stock of 50 is enough.
  const goods = db
    .prepare<[], number>(
      `SELECT id FROM products WHERE active = 1 AND product_type = 'product' AND unit = 'UN' AND stock >= 50
         AND recipe_enabled <> 1 AND fraction_sale_enabled <> 1 AND id NOT IN (SELECT product_id FROM product_variants)
       LIMIT ${wide}`,
    )
    .pluck()
    .all()
  const moving: Record<'dispatch' | 'receive', number[]> = { dispatch: [], receive: [] }
  // Only the step itself is timed; changing companies lies outside.
  const move = async (step: keyof typeof moving, id: string) => {
    const begun = performance.now()
    await ask(step, { id, confirmed: true })
    moving[step].push(performance.now() - begun)
  }
  const deliver = async (lines: number): Promise<string> => {
    const { id } = await ask<TransferDetail>('create', {
      kind: 'transfer',
      other: branch,
      requestId: randomUUID(),
      lines: goods.slice(0, lines).map(productId => ({ productId, quantity: 1 })),
    })
    await move('dispatch', id)
    await enter(branch)
    await move('receive', id)
    await enter(shop)
    return id
  }
  for (let run = 0; run < deliveries; run++) await deliver(wide)
  note({ name: `branches:dispatch, ${wide} lines`, ms: median(moving.dispatch), limit: { ms: 200 } })
  note({ name: `branches:receive, ${wide} lines`, ms: median(moving.receive), limit: { ms: 200 } })

  const hub = new PdvDatabase(join(folder, 'QuorvoOnline', 'branches-514.sqlite'))
  // Its times also land in moving, but the medians above have been noted by then.
  const original = await deliver(usual)
  multiply(hub, 'transfers', original)
  for (const company of [db, there]) multiply(company, 'branch_events514', original)
  note({ name: 'branches:overview', ms: await time(20, () => ask('overview')), limit: { ms: 50 } })
  const page = await time(20, run => ask('history', { page: 1 + run }))
  note({ name: 'branches:history', ms: page, limit: { ms: 50 } })
  const searched = await time(20, run => ask('history', { search: words[run % words.length] }))
  note({ name: 'branches:history, searched', ms: searched, limit: { ms: 200 } })
  const owed = await time(20, run => ask('finance', { tenantId: branch, search: words[run % words.length] }))
  note({ name: 'branches:finance', ms: owed, limit: { ms: 200 } })
  hub.exec('DELETE FROM transfers')
  for (const company of [db, there]) company.exec('DELETE FROM branch_events514')
  hub.close()
  there.close()
}

/** Goods that only one of the two companies has. */
function addGoods(db: Db, count: number): number[] {
  const add = db.prepare<[string, string], number>(
    `INSERT INTO products (name, barcode, category, price, cost, stock, created_at, updated_at)
     VALUES (?, ?, 'Setor 1', 9, 5, 10, '', '') RETURNING id`,
  )
  // The number is filled up to twelve digits before it goes to ean13: 7 gives 789900000007.
  const goods = Array.from({ length: count }, (_, n) => [
    `Só na filial ${n}`,
    ean13(`7899${String(n).padStart(8, '0')}`),
  ])
  return db.transaction(() => goods.map(([name, barcode]) => add.pluck().get(name!, barcode!)!))()
}

/** Makes as many of a transfer, or of what a company has written down of it, as the years bring. */
function multiply(db: Db, table: 'transfers' | 'branch_events514', original: string): void {
  const columns = db.pragma(`table_info(${table})`) as { name: string }[]
  // SQL for the columns that must differ; the others are copied as they are. Copy 3 of X gets the
  // id X-3, and an event whose id goes on behind X keeps that ending. Copy 48 is dated two days
  // ago.
  const values: Record<string, string> = {
    id: "replace(id, @original, @original || '-' || n)",
    created_at: "strftime('%Y-%m-%dT%H:%M:%fZ', 'now', -n || ' hours')",
  }
  // The columns come in the order of the table, which an INSERT without a list of names needs, and
  // the array turns into text with commas between. LIKE finds the transfer itself, or the events
  // whose ids begin with its id, and each row found yields 2,000 more.
  db.prepare(
    `WITH RECURSIVE numbers (n) AS (SELECT 1 UNION ALL SELECT n + 1 FROM numbers WHERE n < ${transfers})
     INSERT INTO ${table} SELECT ${columns.map(({ name }) => values[name] ?? name)} FROM ${table}, numbers
     WHERE id LIKE @original || '%'`,
  ).run({ original })
}
