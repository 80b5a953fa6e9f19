import { execFileSync, spawn } from 'node:child_process'
import { once } from 'node:events'
import { cpSync, existsSync, mkdirSync, readdirSync, rmSync } from 'node:fs'
import { availableParallelism, loadavg } from 'node:os'
import { dirname, join, resolve } from 'node:path'
import { PdvDatabase } from '../../main/database/connection'
import { openLine, startBuilt } from '../program/line'
import { heading, note, summary } from './figures'
import { measureAccess, measureBackground, measureImport, measureSales, measureSearches } from './requests'
import { measureScreen, measureWindow } from './screen'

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
  cpSync(folder, kept, { recursive: true })
}

rmSync(folder, { recursive: true, force: true })
if (existsSync(kept)) cpSync(kept, folder, { recursive: true })
else await fillShop()

console.log(`${availableParallelism()} processors, load ${loadavg()[0]!.toFixed(1)}`)
heading('Opening the database')
const opened = execFileSync(process.execPath, [built('opening')], { env: { ...process.env, ...env }, encoding: 'utf8' })
note({ name: 'A company with 200,000 sales', ...JSON.parse(opened.trim().split('\n').at(-1)!), limit: { ms: 300 } })

const cloud = await startCloud()
await measureWindow(env, folder)
const main = await startBuilt('main', [], env)
try {
  const line = await openLine(main.address)
  await measureAccess(line)
  const companies = join(folder, 'QuorvoOnline', 'companies')
  const { tenantId } = await line.invoke('operator:first-admin-status')
  const paths = readdirSync(companies).map(name => join(companies, name, 'quorvo.db'))
  const db = paths
    .map(path => new PdvDatabase(path))
    .find(one => one.prepare("SELECT 1 FROM settings WHERE key = 'tenant_id' AND value = ?").get(tenantId))!
  await line.invoke('cash:open', { openingAmount: 100 })
  await measureSearches(line, db)
  await measureSales(line, db)
  await measureScreen(main.address)
  await measureBackground(line, 20)
  await measureImport(line, await openLine(main.address), folder)
  summary()
} finally {
  main.process.kill()
  cloud.process.kill()
}
await once(main.process, 'exit')
rmSync(folder, { recursive: true, force: true })
process.exit(0)
