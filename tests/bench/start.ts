import { execFileSync, spawn } from 'node:child_process'
import { once } from 'node:events'
import { cpSync, existsSync, mkdirSync, rmSync } from 'node:fs'
import { availableParallelism, loadavg } from 'node:os'
import { dirname, join, resolve } from 'node:path'
import { ownerPin } from '../example-shop/record'
import { openLine, startBuilt } from '../program/line'
import { measureCosts } from './costs'
import { measureCredit } from './credit'
import { measureCustomers } from './customers'
import { databaseOf } from './database'
import { heading, note, summary } from './figures'
import { measureFinance } from './finance'
import { measureIncomingInvoices } from './incoming-invoices'
import { measureInvoices } from './invoices'
import { measureNetSales } from './net-sales'
import { measureNotes } from './notes'
import { measureOwed } from './owed'
import { measurePrinting } from './printing'
import { measureReports } from './reports'
import { measureAccess, measureBackground, measureImport, measureSales, measureSearches } from './requests'
import { measureReturns } from './returns'
import { measureSalesList } from './sales-list'
import { measureScreen, measureWindow } from './screen'
import { measureShoppingList } from './shopping-list'
import { measureSync } from './sync/measure'
import { measureTakingBack } from './taking-back'

/* Measures the program on a large shop. Each figure stands beside the least that this computer needs for the same in the
   same run, so that a slow computer is told from slow work. */

const kept = resolve('data', 'bench', 'filled')
// The shop remembers where it lies, so it is always worked on in the same place.
const folder = resolve('data', 'bench', 'run')
const built = (name: string) => join(dirname(process.argv[1]!), `${name}.js`)
const port = 8870
const env = { XDG_CONFIG_HOME: folder, APPDATA: folder, QUORVO_CLOUD_URL: `http://127.0.0.1:${port}` }

const startCloud = () => startBuilt('cloud', ['--port', String(port), '--state', join(folder, 'cloud.json')], {})

async function fillShop(): Promise<void> {
  console.log('Making the large shop, once …')
  mkdirSync(folder, { recursive: true })
  const cloud = await startCloud()
  const filling = spawn(process.execPath, ['--enable-source-maps', built('large-shop')], {
    env: { ...process.env, ...env },
    stdio: 'inherit',
  })
  const [code] = await once(filling, 'exit')
  cloud.process.kill()
  await once(cloud.process, 'exit')
  if (code !== 0) process.exit(1)
  // Without the copy that the program keeps of a database which it opens for the first time.
  cpSync(folder, kept, { recursive: true, filter: file => !file.includes('before-update') })
}

rmSync(folder, { recursive: true, force: true })
if (existsSync(kept)) cpSync(kept, folder, { recursive: true })
else await fillShop()

console.log(`${availableParallelism()} processors, load ${loadavg()[0]!.toFixed(1)}`)
const cloud = await startCloud()
const children = [cloud.process]

function measureOpening(): void {
  heading('Opening the database')
  const answer = execFileSync(process.execPath, [built('opening')], {
    env: { ...process.env, ...env },
    encoding: 'utf8',
  })
  const { opening, refresh } = JSON.parse(answer.trim().split('\n').at(-1)!)
  note({ name: 'A company with 200,000 sales', ...opening, limit: { ms: 300 } })
  note({ name: 'Store credit with nothing new', ...refresh, limit: { ratio: 3 } })
}

/** Everything, or only what was named: `npm run bench -- sales screen`. */
const wanted = process.argv.slice(2)
const asked = (part: string) => !wanted.length || wanted.includes(part)
try {
  if (asked('opening')) measureOpening()
  if (asked('window')) await measureWindow(env, folder)

  const main = await startBuilt('main', [], env)
  children.push(main.process)
  const line = await openLine(main.address)
  await line.invoke('operator:login', { pin: ownerPin })
  if (asked('access')) await measureAccess(line)
  const db = await databaseOf(line, folder)
  await line.invoke('cash:open', { openingAmount: 100 })
  if (asked('searches')) await measureSearches(line, db)
  if (asked('sales')) await measureSales(line, db)
  if (asked('sales-list')) await measureSalesList(line, db)
  if (asked('taking-back')) await measureTakingBack(line, db)
  if (asked('returns')) await measureReturns(line, db)
  if (asked('returns')) await measureNetSales(line, db)
  if (asked('shopping-list')) await measureShoppingList(line, db)
  if (asked('notes')) await measureNotes(line)
  if (asked('credit')) await measureCredit(line, db)
  if (asked('owed')) await measureOwed(line, db)
  if (asked('printing') || asked('screen')) await measurePrinting(line, await openLine(main.address), db)
  if (asked('screen')) await measureScreen(main.address)
  if (asked('background')) await measureBackground(line, 20)
  if (asked('customers')) await measureCustomers(line, db)
  if (asked('invoices')) await measureInvoices(line, db)
  if (asked('incoming-invoices')) await measureIncomingInvoices(line, await openLine(main.address))
  if (asked('finance')) await measureFinance(line, db)
  if (asked('finance')) await measureCosts(line, db)
  if (asked('reports')) await measureReports(line, db)
  if (asked('sync')) await measureSync(line, db, { env, folder, address: main.address })
  if (asked('import')) await measureImport(line, await openLine(main.address), folder)
  summary()
} finally {
  for (const child of children) child.kill('SIGKILL')
}
rmSync(folder, { recursive: true, force: true, maxRetries: 5 })
process.exit(0)
