import { writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { setTimeout as pause } from 'node:timers/promises'
import type { Db } from '../../../main/database/connection'
import type { Line } from '../../program/line'
import type { Bystander } from '../bystander'
import { heading, note } from '../figures'
import { barcodeOf, nameOf, size } from '../goods'
import { longestTurn } from './busy'
import { type Computer, openTill, until } from './computer'

type Place = { env: NodeJS.ProcessEnv; folder: string }

/**
 * Two computers of the large shop, each with a program of its own, and the cloud between them. The floor of a wait is
 * what the system itself makes somebody wait who works in short turns.
 */
export async function measureSync(line: Line, other: Bystander, db: Db, { env, folder }: Place): Promise<void> {
  heading('Several computers: the large shop is the Host, and a new till joins it')
  const host: Computer = { line, other, db }
  const sent = line.invoke('sync:now', { forceFull: true })
  await noteWait('Longest wait at the Host while it sends all it has', host, sent)

  const { tenantId } = await line.invoke('operator:first-admin-status')
  const { accounts } = await line.invoke('auth:saved-accounts')
  const { email } = accounts.find(account => account.tenantId === tenantId)!
  const { till, firstCopyMs, end } = await openTill(env, join(folder, 'till'), email)
  try {
    note({ name: `The first copy, ${size.products} products`, ms: firstCopyMs, limit: { ms: 90_000 } })
    await measureSales(host, till)
    await measureChangedProducts(host, till, folder)
    await measureWholeCopy(till)
    await measureSearchForChanges(host, till)
  } finally {
    end()
  }
}

async function noteWait(name: string, { other }: Computer, work: Promise<unknown>): Promise<void> {
  const [ms, floor] = await Promise.all([other.longestWait(work), longestTurn(work), work])
  note({ name, ms, floor, limit: { ms: 50 } })
}

/** From the receipt at one computer to the stock that another one's screen shows. */
async function measureSales(host: Computer, till: Computer): Promise<void> {
  const times: number[] = []
  for (let run = 0; run < 10; run++) {
    const [here, there] = run % 2 ? [host, till] : [till, host]
    const query = barcodeOf(1000 + run)
    const shown = async ({ line }: Computer) => (await line.invoke('pos:product-find', { query }))!
    const { id, price } = await shown(here)
    const { stock } = await shown(there)
    await here.line.invoke('sales:create', {
      requestId: `sync-${Date.now()}-${run}`,
      items: [{ id, quantity: 1 }],
      printAfterSale: false,
      payments: [{ methodCode: 'cash', amount: price }],
    })
    const begun = performance.now()
    while ((await shown(there)).stock === stock) {
      if (performance.now() - begun > 60_000) throw new Error('A sale has not reached the other computer within 60 s.')
      await pause(20)
    }
    times.push(performance.now() - begun)
    await pause(300 * (run % 4))
  }
  note({ name: 'A sale on another computer’s screen, slowest of ten', ms: Math.max(...times), limit: { ms: 3000 } })
}

/** The Host gives new prices to as many products at once. */
async function measureChangedProducts(host: Computer, till: Computer, folder: string): Promise<void> {
  const price = 123.45
  const filePath = join(folder, 'precos.csv')
  const rows = Array.from({ length: 5400 }, (_, at) => `${nameOf(at)};${barcodeOf(at)};123,45`)
  writeFileSync(filePath, `Nome do produto;Código de barras;Preço de venda\n${rows.join('\n')}\n`)
  const { updated: changed } = await host.line.invoke('products:import-commit', {
    filePath,
    selection: { mode: 'all' },
    options: { lookupMissingImages: false },
  })
  const begun = performance.now()
  const codes = host.db.prepare<[number], string>('SELECT barcode FROM products WHERE price = ? AND id % 50 = 0')
  const some = codes.pluck().all(price)
  // Found by their codes, some of them stand for all: whoever counts through the catalog meanwhile measures himself.
  const there = `SELECT count(*) = ${some.length} FROM products WHERE COALESCE(deleted_at, '') = '' AND active = 1
    AND barcode COLLATE NOCASE IN (${some.map(code => `'${code}'`)}) AND price = ${price}`
  const arrived = until(till, `(${there})`, 120)
  await Promise.all([
    noteWait(`Longest wait at a till while ${changed} changed products arrive`, till, arrived),
    noteWait('Longest wait at the Host, which sends them', host, arrived),
  ])
  note({ name: 'Until all of them are there', ms: performance.now() - begun })
}

/** As after a change of Host: the till's copy is another one, and every second customer differs. */
async function measureWholeCopy(till: Computer): Promise<void> {
  till.db.exec(`UPDATE customers SET notes = 'de antes' WHERE id % 2;
    UPDATE settings SET value = '999999999' WHERE key = 'host_master_revision'`)
  const arrived = until(till, "(SELECT value < 999999999 FROM settings WHERE key = 'host_master_revision')", 90)
  await noteWait(`Longest wait at a till while ${size.customers} customers arrive`, till, arrived)
}

/** Every few seconds the Host looks whether people, prices or rules changed; now and then somebody did change one. */
async function measureSearchForChanges(host: Computer, till: Computer): Promise<void> {
  const work = async () => {
    for (let run = 0; run < 4; run++) {
      await host.line.invoke('db:update', { table: 'customers', id: 5 + run, data: { notes: `Visita ${run}` } })
      await pause(4000)
    }
  }
  const over = work()
  await Promise.all([
    noteWait('Longest wait at the Host while it looks for changes', host, over),
    noteWait('Longest wait at the till meanwhile', till, over),
  ])
}
