/*
 * Drives a company of three computers through a random day of sales, receipts, code swaps,
 * repricing, counts, troubled exchanges and kills, then demands that they agree. The steps are
 * drawn from a generator seeded per test, while a map of expected stock is kept beside the real
 * databases. After the last step all computers exchange for four rounds in which a failure is no
 * longer tolerated. Only then are the books compared with the map, with each other and with the
 * cloud's catalog, and the log of steps goes into the failure message.
 */
import { afterEach, expect, test } from 'vitest'
import { type Company, openCompany } from '../../../../tests/company'
import { julianaPin, ritaPin } from '../../../../tests/shop'

const modules = async () => ({
  ...(await import('../../../sale/sale-fixtures')),
  ...(await import('../../../stock/movement')),
  ...(await import('../../../frame/clock')),
})
let company: Company<Awaited<ReturnType<typeof modules>>>
afterEach(() => company?.close())
/**
 * Ids stay out, because a product's number differs from computer to computer. Stock is rounded to
 * six places so that float residue is no difference, and the sizes become one text ordered by
 * name, such as M:48:camM P:50:camP.
 */
const look = (c: any) =>
  Object.fromEntries(
    c.db
      .prepare(
        "SELECT name, round(stock, 6) AS stock, price, barcode, sku, (SELECT group_concat(v.name || ':' || CAST(round(v.stock) AS INTEGER) || ':' || COALESCE(v.barcode, ''), ' ') FROM (SELECT * FROM product_variants WHERE product_id = products.id ORDER BY name) v) AS sizes FROM products WHERE COALESCE(deleted_at,'')='' ORDER BY name",
      )
      .all()
      .map(({ name, ...rest }: any) => [name, rest]),
  )
/**
 * FROM=7 with COUNT=3 runs days 7, 8 and 9; without them it is days 1 to 5.
 */
const from = Number(process.env.FROM ?? 1),
  count = Number(process.env.COUNT ?? 5),
  trace = process.env.TRACE
test.each(Array.from({ length: count }, (_, i) => from + i))(
  'day %i',
  async seed => {
    let s = (seed * 2654435761) % 2 ** 32
    // Gives numbers from 0 up to but not including 1, so pick(12) yields 0 to 11. The same seed
    // draws the same sequence.
    const random = () => {
      s = (s + 0x6d2b79f5) | 0
      let t = Math.imul(s ^ (s >>> 15), 1 | s)
      t = (t + Math.imul(t ^ (t >>> 7), 61 | t)) ^ t
      return ((t ^ (t >>> 14)) >>> 0) / 4294967296
    }
    const pick = (n: number) => Math.floor(random() * n)
    const log: string[] = []
    company = await openCompany({ computers: 3, modules })
    const all = company.computers as any[]
    const [host] = all
    const expected = new Map<string, number>()
    const add = (k: string, n: number) => expected.set(k, (expected.get(k) ?? 0) + n)
    const enter = (c: any, at: number) => c.login(at ? julianaPin : ritaPin)
    all.forEach(enter)
    for (let i = 0; i < 4; i++) {
      host.modules.stockProduct({ name: `P${i}`, barcode: `10${i}`, sku: `s${i}`, stock: 100, cloud_stock_force: 1 })
      add(`P${i}`, 100)
    }
    const shirt = host.modules.stockProduct({ name: 'Camisa', sku: 'cam', stock: 100, cloud_stock_force: 1 })
    for (const name of ['P', 'M']) {
      host.modules.stockVariant({ product_id: shirt, name, price: 10, stock: 50, barcode: `cam${name}` })
      add(`Camisa ${name}`, 50)
    }
    await host.exchange()
    // The host has to exchange first: the tills take their whole copy from what it has sent.
    for (const till of all.slice(1)) await till.exchange({ forceFull: true })
    for (const c of all) await c.invoke('cash:open', { openingAmount: 100 })
    // The number of the next product. A new one takes its name before the increment and its codes
    // after it: the first is P4 with barcode 105 and sku s5, which still collides with none of 100
    // to 103.
    let made = 4
    const counted = new Set<string>()
    const idOf = (c: any, name: string) =>
      c.db.prepare("SELECT id FROM products WHERE name = ? AND COALESCE(deleted_at,'')=''").pluck().get(name)
    for (let step = 0; step < Number(process.env.STEPS ?? 25); step++) {
      const at = pick(3),
        c = all[at],
        what = pick(12)
      const note = (t: string) => log.push(`${step} c${at} ${t}`)
      if (what < 4) {
        const name = pick(4) ? `P${pick(made)}` : 'Camisa'
        const id = idOf(c, name)
        // A product the host has just made may not have reached this till yet; then the step
        // passes without a sale.
        if (!id) continue
        const size = name === 'Camisa' ? ['P', 'M'][pick(2)]! : ''
        const variant_id = size
          ? c.db.prepare('SELECT id FROM product_variants WHERE product_id = ? AND name = ?').pluck().get(id, size)
          : undefined
        const quantity = 1 + pick(3)
        const price = 10
        note(`sells ${quantity} ${name} ${size}`)
        // The price comes from the selling computer's own database, since a new one from the host
        // may not have arrived and the payment must match the sale made here.
        const price1 = c.db.prepare('SELECT price FROM products WHERE id = ?').pluck().get(id)
        if (!c.state.currentOperator) enter(c, at)
        await c.invoke('sales:create', {
          requestId: `${seed}-${step}`,
          items: [{ id, variant_id, quantity }],
          payments: [c.modules.cash((size ? price : price1) * quantity)],
        })
        add(size ? `Camisa ${size}` : name, -quantity)
      } else if (what === 4) {
        const name = `P${pick(made)}`,
          n = 1 + pick(9)
        log.push(`${step} host receives ${n} ${name}`)
        host.db.transaction(() =>
          host.modules.moveGoods(idOf(host, name), n, { reason: 'Entrada de estoque', stamp: host.modules.now() }),
        )()
        add(name, n)
      } else if (what === 5) {
        const [a, b] = [pick(made), pick(made)]
        if (a === b) continue
        const [x, y] = [idOf(host, `P${a}`), idOf(host, `P${b}`)]
        const row = (id: number) => host.db.prepare('SELECT * FROM products WHERE id = ?').get(id)
        const [p, q] = [row(x), row(y)]
        log.push(`${step} host exchanges codes of P${a} P${b}`)
        if (!host.state.currentOperator) enter(host, 0)
        // Codes are unique, so the first product lets go of its own before the second takes them.
        // With 100/s0 and 101/s1, P0 goes to an empty barcode and tmp, P1 takes 100/s0, and P0
        // then takes 101/s1.
        await host.invoke('products:save', { id: x, data: { barcode: '', sku: 'tmp' } })
        if (!host.state.currentOperator) enter(host, 0)
        await host.invoke('products:save', { id: y, data: { barcode: p.barcode ?? '', sku: p.sku } })
        if (!host.state.currentOperator) enter(host, 0)
        await host.invoke('products:save', { id: x, data: { barcode: q.barcode ?? '', sku: q.sku } })
      } else if (what === 6) {
        const name = `P${made++}`
        log.push(`${step} host makes ${name}`)
        host.modules.stockProduct({ name, barcode: `10${made}`, sku: `s${made}`, stock: 20, cloud_stock_force: 1 })
        add(name, 20)
      } else if (what === 7) {
        const name = `P${pick(made)}`
        log.push(`${step} host reprices ${name}`)
        if (!host.state.currentOperator) enter(host, 0)
        await host.invoke('products:save', { id: idOf(host, name), data: { price: 10 + pick(5) } })
      } else if (what === 11) {
        const name = `P${pick(made)}`,
          n = 50 + pick(50)
        log.push(`${step} host counts ${name} ${n}`)
        if (!host.state.currentOperator) enter(host, 0)
        await host.invoke('products:save', { id: idOf(host, name), data: { stock: n } })
        // A count sets the stock outright, so the sum of movements no longer foretells it: sales
        // still on their way may fall before or after it. The product leaves the model for good,
        // but the computers must still agree on it.
        counted.add(name)
      } else if (what === 8) {
        const as = ['lost', 'half', 'cut'][pick(3)]
        const route = ['/api/sync/push', '/api/sync/catalog/pull', '/api/sync/catalog/push'][pick(3)]!
        note(`trouble ${as} ${route}`)
        const undo = company.cloud.when(route, { as, once: true } as never)
        await c.exchange().catch((e: Error) => note('failed ' + e.message))
        undo()
      } else if (what === 9) {
        note('killed')
        // The exchange is deliberately not awaited, so that the kill after 0 to 59 ms can land in
        // its middle; its rejection is swallowed. Where it lands depends on real time, so a seed
        // need not repeat exactly.
        c.exchange().catch(() => {})
        await new Promise(r => setTimeout(r, pick(60)))
        await c.kill()
        enter(c, at)
      } else {
        note('exchanges')
        await c.exchange().catch((e: Error) => note('failed ' + e.message))
      }
    }
    // One round is not enough: the host goes first in each, so what a till sends in the first
    // round can reach it in the second at the earliest.
    for (let round = 0; round < 4; round++)
      for (const c of all)
        await c.exchange().catch((e: Error) => {
          throw new Error(
            e.message +
              '\n' +
              log.join('\n') +
              JSON.stringify(
                [
                  c.name,
                  c.db
                    .prepare("SELECT key, value FROM settings WHERE key LIKE 'catalog%' OR key LIKE 'host_cat%'")
                    .all(),
                  c.db
                    .prepare('SELECT name, barcode, sku, cloud_revision, cloud_stock_force, stock FROM products')
                    .all(),
                  c.db.prepare('SELECT message FROM catalog_sync_conflicts').all(),
                ],
                null,
                1,
              ),
          )
        })
    const books = all.map(look)
    const model = Object.fromEntries([...expected].filter(([k]) => !k.startsWith('Camisa') && !counted.has(k)))
    const told = () =>
      log.join('\n') +
      '\n' +
      JSON.stringify([...company.account.catalog.values()].map((r: any) => [r.product.name, r.product.stock]))
    for (const [at, book] of books.entries()) {
      expect(
        Object.fromEntries(
          Object.entries(book)
            .filter(([k]) => k !== 'Camisa' && !counted.has(k))
            .map(([k, v]: any) => [k, v.stock]),
        ),
        `c${at} stock\n${told()}`,
      ).toEqual(model)
      // Compares price, codes and sizes as well, and includes the counted products and the shirt,
      // which the stock check above leaves out.
      expect(book, `c${at}\n${told()}`).toEqual(books[0])
    }
    for (const row of company.account.catalog.values() as any)
      expect([row.product.name, row.product.stock], told()).toEqual([
        row.product.name,
        books[0]![row.product.name]?.stock,
      ])
    expect(books[0]!.Camisa.sizes, told()).toBe(`M:${expected.get('Camisa M')}:camM P:${expected.get('Camisa P')}:camP`)
    if (trace) console.log(told())
  },
  60000,
)
