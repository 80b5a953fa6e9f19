/*
 * Starts the whole program on a real browser without a screen, kills its page processes and
 * expects the window to load again at the same hash. The folder made for each test holds the
 * browser's script, its configuration and the page. The kill comes after the hash is set and after
 * the listener for the crash is in place; the database is closed once the program has ended with
 * code 0.
 */
import { execFileSync } from 'node:child_process'
import { mkdtempSync, rmSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { openDesktop } from '../../desktop/browser/desktop'
import { findBrowser } from '../../desktop/browser/find'
import { state } from '../frame/state'
import { startProgram } from './start/startup'

const browser = findBrowser()
let folder: string
beforeEach(() => {
  folder = mkdtempSync(join(tmpdir(), 'crash-'))
})
afterEach(() => {
  vi.unstubAllEnvs()
  vi.restoreAllMocks()
  // The retries give browser processes that are still ending time to let go of the folder.
  rmSync(folder, { recursive: true, force: true, maxRetries: 20, retryDelay: 100 })
})

/** The page processes of the browser that this test started, and of no other on this computer. */
function ownPages(): number[] {
  // The `=` after each column name leaves out the header, so the rows hold processes alone.
  const rows = execFileSync('ps', ['-eo', 'pid=,ppid=,args='], { encoding: 'utf8' })
    .split('\n')
    .map(row => /^\s*(\d+)\s+(\d+)\s+(.*)$/.exec(row))
    .filter(row => row !== null)
    .map(([, pid, parent, args]) => ({ pid: Number(pid), parent: Number(parent), args: args! }))
  const parents = new Map(rows.map(row => [row.pid, row.parent]))
  // Climbs from parent to parent: true on reaching this test's process, false when a parent is 0
  // or not in the table.
  const mine = (pid: number | undefined): boolean => !!pid && (pid === process.pid || mine(parents.get(pid)))
  return rows.filter(row => row.args.includes('--type=renderer') && mine(row.pid)).map(row => row.pid)
}

test.runIf(browser && process.platform === 'linux')('a page that really crashes comes back where it was', async () => {
  // The browser without a screen, which takes its commands all the same.
  const headless = join(folder, 'browser')
  // `exec` puts the browser in the shell's place, so the process that was started is the browser
  // itself.
  writeFileSync(headless, `#!/bin/sh\nexec "${browser}" --headless=new "$@"\n`, { mode: 0o755 })
  vi.stubEnv('QUORVO_BROWSER', headless)
  vi.stubEnv('WAYLAND_DISPLAY', 'none')
  vi.stubEnv('XDG_CONFIG_HOME', folder)
  // Handlers that the start would hang on the process are dropped, for here that process is the
  // test runner's.
  vi.spyOn(process, 'on').mockReturnThis()
  const entryFile = join(folder, 'index.html')
  writeFileSync(entryFile, '<!doctype html><script>quorvo.invoke("renderer:startup-ready")</script>')

  const end = vi.fn()
  await startProgram({ ...openDesktop({ version: '1.0.6', packaged: false, resources: folder, end }), entryFile })
  const window = state.mainWindow!
  await vi.waitFor(async () => expect(await window.run('location.protocol')).toBe('file:'), 30_000)
  await window.run('location.hash = "/pdv"')

  // Listens before the kill, or the event could pass unheard.
  const crashed = new Promise<void>(resolve => window.on('pageGone', () => resolve()))
  for (const pid of ownPages()) process.kill(pid, 'SIGKILL')
  await crashed
  await new Promise<void>(resolve => window.on('loaded', resolve))
  expect(await window.run('location.hash')).toBe('#/pdv')

  state.desktop.quit()
  await vi.waitFor(() => expect(end).toHaveBeenCalledWith(0), 30_000)
  state.db.close()
})
