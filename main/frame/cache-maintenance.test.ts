/*
 * Exercises the cache cleaning against a real temporary shop, partly through the channels the page
 * uses and partly by calling runCacheMaintenance directly. Files are given an age by setting their
 * timestamps back, and the weekly schedule is steered through the stored time of the last run.
 * Each test gets a shop of its own, so settings and files don't leak from one to the next.
 */
import { existsSync, mkdirSync, statSync, utimesSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { afterEach, beforeEach, expect, test } from 'vitest'
import { julianaPin, openShop, ritaPin, type Shop } from '../../tests/shop'
import { runCacheMaintenance } from './cache-maintenance'
import { getSetting, setSetting } from './settings'

let shop: Shop
beforeEach(async () => {
  // The first test cleans under this login; the last one switches to a cashier, who is refused.
  shop = await openShop({ login: ritaPin })
})
afterEach(() => shop.close())

function file(folder: Parameters<Shop['desktop']['folder']>[0], name: string, daysOld: number, size = 100): string {
  const path = join(shop.desktop.folder(folder), name)
  writeFileSync(path, Buffer.alloc(size))
  // utimesSync takes seconds, not milliseconds, hence the division; a day is 86,400 of them.
  const at = Date.now() / 1000 - daysOld * 86_400
  utimesSync(path, at, at)
  return path
}

test('old temporary files, large logs and left-over builds go; everything else stays', async () => {
  // The capitals show that the name's prefix is matched without regard to case.
  const gone = [file('temp', 'QUORVO-print.tmp', 8)]
  // One is too young at a day old, one bears another program's name despite its 30 days, and one
  // is an old file in the resources folder that is no left-over build.
  const kept = [file('temp', 'quorvo-now.tmp', 1), file('temp', 'other-app.tmp', 30), file('resources', 'resources', 9)]
  // One byte over 2 MiB and of today, so its size alone brings it into the cleaning.
  const log = file('userData', 'auto-update.log', 0, 2 * 1024 * 1024 + 1)
  const build = join(shop.desktop.folder('resources'), 'dist')
  mkdirSync(build)
  // One second after the start of 1970, which makes the folder old by any limit. It has to come
  // after mkdirSync, which stamps the present time.
  utimesSync(build, 1, 1)

  const status = await shop.invoke('maintenance:cache-clean')
  expect([...gone, build].some(path => existsSync(path))).toBe(false)
  expect(kept.every(path => existsSync(path))).toBe(true)
  // The log is shortened to 384 KiB rather than deleted.
  expect(statSync(log).size).toBe(393_216)
  expect(status).toMatchObject({ lastRemovedFiles: 3, lastWarning: '', enabled: true })
  expect(shop.pushes.at(-1)).toEqual({ channel: 'maintenance:cache-status-changed', payload: status })
})

test('the weekly run waits its week and the switch can stop it', async () => {
  const day = 86_400_000
  const lastRun = new Date(Date.now() - 3 * day).toISOString()
  setSetting('cache_cleanup_last_at', lastRun)
  await runCacheMaintenance()
  // Three days are less than the week, so the stored time must come back untouched; a run would
  // have replaced it.
  expect(getSetting('cache_cleanup_last_at')).toBe(lastRun)
  await shop.invoke('maintenance:cache-enabled', { enabled: false })
  // With no last run stored, the week can't be what holds the run back: only the switch is left to
  // explain the empty time below.
  setSetting('cache_cleanup_last_at', '')
  expect((await runCacheMaintenance()).lastRunAt).toBe('')
  // Without a payload the switch goes back on, and the run that was due now happens.
  await shop.invoke('maintenance:cache-enabled')
  expect((await runCacheMaintenance()).lastRunAt).not.toBe('')
})

test('a cashier can look but not clean', async () => {
  shop.login(julianaPin)
  expect((await shop.invoke('maintenance:cache-status')).running).toBe(false)
  await expect(shop.invoke('maintenance:cache-clean')).rejects.toThrow('Sem permissão para executar a limpeza')
})
