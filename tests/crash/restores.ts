import { spawn } from 'node:child_process'
import { once } from 'node:events'
import { existsSync, readdirSync } from 'node:fs'
import { dirname, join } from 'node:path'
import { setTimeout as pause } from 'node:timers/promises'
import type { SalePayload } from '../../common/selling/sale'
import { startBuilt } from '../program/line'
import { basket, priced } from './basket'
import { differences, type Picture, picture } from './picture'
import { databaseOf, makeShop, type Running, startAndLogIn } from './shop'

const pin = '2580'
const wholeYear = { startDate: '2000-01-01', endDate: '2099-12-31' }

/**
 * While a copy is put in place of everything, and while deleted sales are fetched from one: afterwards the shop is what it
 * was before, or wholly restored.
 */
export async function killWhileRestoring(folder: string, kills: number, complain: (fault: string) => void) {
  const cloud = await startBuilt('cloud', ['--port', '0'], {})
  const env = await makeShop(folder, cloud.address).finally(() => cloud.process.kill())
  const outcomes = { before: 0, after: 0 }
  let running = await startAndLogIn(env, pin)

  /** A file that the day's own copy never takes the place of. */
  const copy = () => running.line.invoke('backup:create', { type: 'antes-limpeza-x', cloud: false })
  /** What is there after a kill, or what of it is neither. */
  function look(name: string, before: Picture, after: Picture): boolean {
    const found = pictureOf(folder)
    const isRestored = !differences(found, after)
    if (!isRestored && differences(found, before))
      complain(`${name} left a mixture: ${differences(found, before)}; or, restored, ${differences(found, after)}`)
    outcomes[isRestored ? 'after' : 'before']++
    return isRestored
  }

  try {
    const sale = await cashSale(running, folder)
    const yesterday = await copy()
    const then = pictureOf(folder)
    let usual = 2500
    let putting = 100
    for (let kill = 1; kill <= kills / 2; kill++) {
      await running.line.invoke('sales:create', { ...sale, requestId: `restore-${kill}` })
      const today = pictureOf(folder)
      const asked = running.line.invoke('backup:restore', { pin, backupId: yesterday.fileName })
      const answered = await endWithin(running, asked, usual)
      usual *= answered ? 0.85 : 1.15
      const waits = () => existsSync(join(folder, 'QuorvoOnline', 'pending-database-restore.json'))
      const isPrepared = waits()
      if (answered && !isPrepared) complain(`Restore ${kill} was answered and is not prepared`)
      if (isPrepared) {
        await endStart(env, join(folder, 'QuorvoOnline', 'companies'), Math.random() * 2 * putting)
        putting *= waits() ? 1.2 : 0.8
      }
      running = await startAndLogIn(env, pin)
      const isRestored = look(`Restore ${kill}`, today, then)
      if (isPrepared !== isRestored)
        complain(`Restore ${kill} was ${isPrepared ? '' : 'not '}prepared, and the opposite happened`)
    }
    await running.line.invoke('cash:close', { closingAmount: 0, authorizationPin: pin })

    const { fileName } = await copy()
    const whole = pictureOf(folder)
    usual = 2500
    let isWhole = true
    let gone = whole
    for (let kill = 1; kill <= kills / 2; kill++) {
      if (isWhole) {
        const cleanup = { action: 'sales_period', confirmation: 'APAGAR VENDAS', pin, ...wholeYear } as const
        await running.line.invoke('data:cleanup-execute', cleanup)
        gone = pictureOf(folder)
      }
      const asked = running.line.invoke('backup:restore', { pin, backupId: fileName, groups: ['sales'] })
      const answered = await endWithin(running, asked, usual)
      usual *= answered ? 0.85 : 1.15
      running = await startAndLogIn(env, pin)
      isWhole = look(`Fetching the sales ${kill}`, gone, whole)
      if (answered && !isWhole) complain(`Fetching the sales ${kill} was answered and they are not there`)
    }
  } finally {
    running.main.process.kill('SIGKILL')
  }
  return outcomes
}

function pictureOf(folder: string): Picture {
  const db = databaseOf(folder)
  try {
    if (db.pragma('quick_check', { simple: true }) !== 'ok') throw new Error('The database is damaged.')
    return picture(db)
  } finally {
    db.close()
  }
}

async function cashSale({ line }: Running, folder: string): Promise<SalePayload> {
  const db = databaseOf(folder)
  const payload = basket(db)
  db.close()
  await line.invoke('cash:open', { openingAmount: 100 })
  return { ...payload, payments: [{ methodCode: 'cash', amount: await priced(line, payload), receivedAmount: 500 }] }
}

async function end({ main }: Running): Promise<void> {
  main.process.kill('SIGKILL')
  if (main.process.signalCode === null) await once(main.process, 'exit')
}

/** Kills the program after a moment, or with its answer: a little later it would start itself again. */
async function endWithin(running: Running, asked: Promise<unknown>, usual: number): Promise<boolean> {
  const answer = asked.then(
    () => true,
    () => false,
  )
  const answered = await Promise.race([answer, pause((0.1 + Math.random()) * usual, false)])
  await end(running)
  return answered
}

/** Ends the next start while it puts the copy in place: some time after it wrote its first file beside the database. */
async function endStart(env: NodeJS.ProcessEnv, companies: string, ms: number): Promise<void> {
  const files = () => readdirSync(companies, { recursive: true }).join()
  const before = files()
  const main = join(dirname(process.argv[1]!), 'main.js')
  const starting = spawn(process.execPath, [main], { env: { ...process.env, ...env }, stdio: 'ignore' })
  while (files() === before && starting.exitCode === null) await pause(1)
  await pause(ms)
  starting.kill('SIGKILL')
  if (starting.signalCode === null && starting.exitCode === null) await once(starting, 'exit')
}
