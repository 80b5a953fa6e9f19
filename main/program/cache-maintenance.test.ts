/*
 * Runs the cache maintenance in a test shop, partly through its channels and partly by direct
 * calls. Each test gets its own source folder and shop, and the page's entry file is pointed into
 * that folder because the clean-up of builds derives the source tree from it. The tests age files
 * and settings to decide what is due, then look at the disk, the status and the pushes.
 */
import { existsSync, mkdirSync, mkdtempSync, rmSync, statSync, utimesSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { afterEach, beforeEach, expect, test } from 'vitest'
import { julianaPin, openShop, ritaPin, type Shop } from '../../tests/shop'
import { getSetting, setSetting } from '../frame/settings'
import { page } from '../frame/trusted-page'
import { removeOldCompilationArtifacts, runCacheMaintenance } from './cache-maintenance'

const entryFile = page.entryFile
let shop: Shop
let source: string
beforeEach(async () => {
  source = mkdtempSync(join(tmpdir(), 'source-'))
  // Two levels above the entry file's folder lies `source`, which the clean-up takes as the
  // program's home. It has no package.json at first, so a full run in the other tests removes no
  // builds.
  page.entryFile = join(source, 'build', 'page', 'index.html')
  shop = await openShop({ login: ritaPin })
})
afterEach(async () => {
  await shop.close()
  page.entryFile = entryFile
  rmSync(source, { recursive: true })
})

function file(folder: Parameters<Shop['desktop']['folder']>[0], name: string, daysOld: number, size = 100): string {
  const path = join(shop.desktop.folder(folder), name)
  writeFileSync(path, Buffer.alloc(size))
  // utimes counts in seconds, hence 86,400 for a day.
  const at = Date.now() / 1000 - daysOld * 86_400
  utimesSync(path, at, at)
  return path
}

test('old temporary files and large logs go; everything else stays', async () => {
  const gone = [file('temp', 'QUORVO-print.tmp', 8)]
  const kept = [file('temp', 'quorvo-now.tmp', 1), file('temp', 'other-app.tmp', 30), file('resources', 'resources', 9)]
  const log = file('userData', 'auto-update.log', 0, 2 * 1024 * 1024 + 1)
  const status = await shop.invoke('maintenance:cache-clean')
  expect(gone.some(path => existsSync(path))).toBe(false)
  expect(kept.every(path => existsSync(path))).toBe(true)
  expect(statSync(log).size).toBe(393_216)
  // Two files: the temporary one and the log, which counts although it is only shortened.
  expect(status).toMatchObject({ lastRemovedFiles: 2, lastWarning: '', enabled: true })
  expect(shop.pushes.at(-1)).toEqual({ channel: 'maintenance:cache-status-changed', payload: status })
})

test('old builds go from the program’s own source tree, never the running one', async () => {
  const old = join(source, 'out')
  const running = join(source, 'dist')
  for (const folder of [old, running]) {
    mkdirSync(join(folder, 'page'), { recursive: true })
    // Dated one second into 1970, long past the age of one day. This has to follow the mkdir, as a
    // new entry inside would renew the folder's date.
    utimesSync(folder, 1, 1)
  }
  page.entryFile = join(running, 'page', 'index.html')
  expect(await removeOldCompilationArtifacts()).toMatchObject({ removedFiles: 0 })
  writeFileSync(join(source, 'package.json'), '{}')
  expect(await removeOldCompilationArtifacts()).toMatchObject({ removedFiles: 1 })
  expect([old, running].map(path => existsSync(path))).toEqual([false, true])
})

test('the weekly run waits its week and the switch can stop it', async () => {
  const day = 86_400_000
  const lastRun = new Date(Date.now() - 3 * day).toISOString()
  setSetting('cache_cleanup_last_at', lastRun)
  await runCacheMaintenance()
  expect(getSetting('cache_cleanup_last_at')).toBe(lastRun)
  await shop.invoke('maintenance:cache-enabled', { enabled: false })
  setSetting('cache_cleanup_last_at', '')
  expect((await runCacheMaintenance()).lastRunAt).toBe('')
  // Without a payload the channel switches the weekly run on: only an explicit false switches it
  // off.
  await shop.invoke('maintenance:cache-enabled')
  expect((await runCacheMaintenance()).lastRunAt).not.toBe('')
})

test('a cashier can look but not clean', async () => {
  shop.login(julianaPin)
  expect((await shop.invoke('maintenance:cache-status')).running).toBe(false)
  await expect(shop.invoke('maintenance:cache-clean')).rejects.toThrow('Sem permissão para executar a limpeza')
})
