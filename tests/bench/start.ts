import { execFileSync, spawn } from 'node:child_process'
import { once } from 'node:events'
import { cpSync, existsSync, mkdirSync, readFileSync, rmSync } from 'node:fs'
import { availableParallelism, loadavg } from 'node:os'
import { dirname, join, resolve } from 'node:path'
import { setTimeout as pause } from 'node:timers/promises'
import { ownerPin } from '../example-shop/record'
import { type Line, openLine, startBuilt } from '../program/line'
import { measureAutoparts } from './autoparts'
import { measureBackups } from './backups'
import { measureBranches } from './branches'
import { openBystander } from './bystander'
import { measureCosts } from './costs'
import { measureCredit } from './credit'
import { measureCustomers } from './customers'
import { databaseOf } from './database'
import { heading, note, summary } from './figures'
import { measureFinance } from './finance'
import { measureGas } from './gas'
import { measureIncomingInvoices } from './incoming-invoices'
import { measureInvoices } from './invoices'
import { measureNetSales } from './net-sales'
import { measureNotes } from './notes'
import { measureOldOrders } from './online-orders'
import { measureOnlineStore } from './online-store'
import { measureOwed } from './owed'
import { measurePets } from './pets'
import { measurePrinting } from './printing'
import { measureQuietHour } from './quiet-hour'
import { measureRepairs } from './repairs'
import { measureReports } from './reports'
import { measureAccess, measureBackground, measureImport, measureSales, measureSearches } from './requests'
import { measureReturns } from './returns'
import { measureSalesList } from './sales-list'
import { measureScaleLoad } from './scale-load'
import { measureScreen, measureWindow } from './screen'
import { measureShelfLabels } from './shelf-labels'
import { measureShoppingList } from './shopping-list'
import { measureSync } from './sync/measure'
import { measureTables } from './tables'
import { measureTakingBack } from './taking-back'
import { measureTasks } from './tasks'
import { measureScaleLabels } from './weighed-goods'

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
function measureOpening(): void {
  heading('Opening the database')
  const answer = execFileSync(process.execPath, [built('opening')], {
    env: { ...process.env, ...env },
    encoding: 'utf8',
  })
  const { opening, refresh, reminders } = JSON.parse(answer.trim().split('\n').at(-1)!)
  note({ name: 'A company with 200,000 sales', ...opening, limit: { ms: 300 } })
  note({ name: 'Store credit with nothing new', ...refresh, limit: { ratio: 3 } })
  const { queued, turn, again, floor } = reminders
  note({ name: `Longest wait while ${queued} reminders are queued`, ms: turn, limit: { ms: 50 } })
  note({ name: 'Looking for more of them', ms: again, floor, limit: { ratio: 3 } })
}

/** Everything, or only what was named: `npm run bench -- sales screen`. */
const wanted = process.argv.slice(2)
const asked = (...parts: string[]) => !wanted.length || parts.some(part => wanted.includes(part))

// Before there is a cloud: what it says of this shop's number would end the reminders.
if (asked('opening')) measureOpening()
const cloud = await startCloud()
const children = [cloud.process]

/** A part is measured in a shop that has nothing left to do for the one before it, nor is about to begin with it. */
async function nothingWaits(line: Line): Promise<void> {
  let calm = 0
  for (const end = Date.now() + 300_000; Date.now() < end; await pause(200)) {
    const { lastSuccessAt, running, ...waiting } = await line.invoke('sync:background-status')
    const { pendingSales, pendingStockMovements, pendingReasons = [] } = waiting
    const busy = !lastSuccessAt || running || pendingSales || pendingStockMovements || pendingReasons.length
    calm = busy ? 0 : calm + 1
    if (calm === 5) return
  }
  console.log('The exchange with the cloud is not done with what was measured before.')
}

try {
  if (asked('window')) await measureWindow(env, folder)
  if (asked('quiet-hour')) await measureQuietHour(env, folder)

  const main = await startBuilt('main', [], env)
  children.push(main.process)
  const line = await openLine(main.address)
  const other = await openBystander(main.address)
  await line.invoke('operator:login', { pin: ownerPin })
  if (asked('access')) await measureAccess(line)
  const db = await databaseOf(line, folder)
  await line.invoke('cash:open', { openingAmount: 100 })
  // Otherwise the program makes the day's copy beside something that is measured.
  await line.invoke('backup:create', { cloud: false })

  const parts: [names: string, measure: () => Promise<void>][] = [
    ['searches', () => measureSearches(line, db)],
    ['scale-labels', () => measureScaleLabels(line)],
    ['scale-load', () => measureScaleLoad(line, other, db)],
    ['shelf-labels', () => measureShelfLabels(line, other)],
    ['sales', () => measureSales(line, db)],
    ['sales-list', () => measureSalesList(line, db)],
    ['taking-back', () => measureTakingBack(line, db)],
    ['tables', () => measureTables(line, db)],
    ['online-orders', () => measureOldOrders(line, other, db, env.QUORVO_CLOUD_URL)],
    ['online-store', () => measureOnlineStore(line, other, db, env.QUORVO_CLOUD_URL)],
    ['returns', () => measureReturns(line, db)],
    ['returns', () => measureNetSales(line, db)],
    ['shopping-list', () => measureShoppingList(line, db)],
    ['notes', () => measureNotes(line)],
    ['tasks', () => measureTasks(line, db)],
    ['gas', () => measureGas(line, other, db)],
    ['repairs', () => measureRepairs(line, other, db)],
    ['autoparts', () => measureAutoparts(line, other, db)],
    ['pets', () => measurePets(line, other, db)],
    ['credit', () => measureCredit(line, db)],
    ['owed', () => measureOwed(line, db)],
    ['printing screen', () => measurePrinting(line, other, db)],
    ['screen', () => measureScreen(main.address, cloud.process)],
    ['backups', () => measureBackups(line, other, db)],
    ['background', () => measureBackground(other, 20)],
    ['customers', () => measureCustomers(line, db)],
    ['invoices', () => measureInvoices(line, db)],
    ['incoming-invoices', () => measureIncomingInvoices(line, other)],
    ['finance', () => measureFinance(line, db)],
    ['finance', () => measureCosts(line, db)],
    ['reports', () => measureReports(line, other, db)],
    ['sync', () => measureSync(line, other, db, { env, folder })],
    ['import', () => measureImport(line, other, folder)],
    ['branches', () => measureBranches(line, db, folder)],
  ]
  for (const [names, measure] of parts) {
    if (!asked(...names.split(' '))) continue
    await nothingWaits(line)
    await measure()
  }
  summary()
} catch (error) {
  // A page is told no more than that something failed, and the next run begins with an empty folder.
  const log = join(folder, 'QuorvoOnline', 'runtime-recovery.log')
  if (existsSync(log)) console.log(readFileSync(log, 'utf8').slice(-5000))
  throw error
} finally {
  for (const child of children) child.kill('SIGKILL')
}
await removeFolder(60)
process.exit(0)

/** The browser that drew the papers ends a little later than the program, and writes until then. */
async function removeFolder(tries: number): Promise<void> {
  try {
    rmSync(folder, { recursive: true, force: true })
  } catch (error) {
    if (!tries) throw error
    await pause(500)
    await removeFolder(tries - 1)
  }
}
