/*
 * Runs startProgram against a desktop held in memory, with a temporary folder as the computer's
 * disk and a fake clock that moves only when a test advances it. The tests read the outcome from
 * what that desktop recorded: dialogs, windows and how the program ended. Program state lives in
 * modules and outlasts a test, so afterEach has to reset it.
 */
import { existsSync, mkdtempSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { type MemoryDesktop, memoryDesktop } from '../../../desktop/memory/desktop'
import type { MemoryWindow } from '../../../desktop/memory/window'
import { noteRecovery, untoldRecovery } from '../../database/files/last-recovery'
import type { RecoveryResult } from '../../database/files/recovery'
import { opening } from '../../database/open'
import { state } from '../../frame/state'
import { timers } from '../timers'
import { reportUncaught, startProgram } from './startup'
// Read before the first test, which would else wait for it.
import './open-shop'

let root: string
let desktop: MemoryDesktop
/**
 * The shared desktop stands after the spread and so wins over the fresh machine's own; a test that
 * reassigns it starts the program on the new one.
 */
const start = () => startProgram({ ...memoryMachine(), desktop, entryFile: '/app/page/index.html' })
const memoryMachine = () => memoryDesktop({ root })

beforeEach(() => {
  vi.useFakeTimers()
  // Otherwise startProgram would hang its handlers for uncaught faults on the process that runs
  // the tests.
  vi.spyOn(process, 'on').mockReturnThis()
  vi.spyOn(console, 'error').mockImplementation(() => {})
  vi.spyOn(console, 'log').mockImplementation(() => {})
  root = mkdtempSync(join(tmpdir(), 'start-'))
  desktop = memoryMachine().desktop
})
afterEach(() => {
  vi.restoreAllMocks()
  vi.useRealTimers()
  // The database is closed before its folder is deleted, because Windows refuses to remove an open
  // file.
  if (state.databaseOpen) state.db.close()
  state.useDatabase(null)
  opening.recovery = null
  timers.length = 0
  rmSync(root, { recursive: true })
})

test('an empty computer starts into a window; a task that fails is tried again', async () => {
  const run = vi.fn(async () => {
    throw new Error('sem rede')
  })
  timers.push({ name: 'Pedidos', firstMs: 1000, everyMs: 5000, run })
  await start()
  expect(desktop.prepared).toMatchObject({ name: 'QuorvoOnline', userData: join(root, 'appData', 'QuorvoOnline') })
  expect(await desktop.request('app:resume-state')).toEqual({ route: '/', screen: 'login', cashOpen: false })
  // Runs fall at 1000, 6000 and 11,000 ms: two failures have not ended the rounds.
  await vi.advanceTimersByTimeAsync(11_000)
  expect(run).toHaveBeenCalledTimes(3)
  expect(desktop.dialogs).toEqual([])
})

test('a second start touches nothing and ends', async () => {
  desktop.lockFree = false
  await start()
  expect(desktop.ended).toEqual({ code: 0, startAgain: false })
  expect(desktop.windows()).toEqual([])
  expect(existsSync(join(root, 'appData', 'QuorvoOnline', 'active-account.json'))).toBe(false)
  expect(state.databaseOpen).toBe(false)
})

test.each(['open', 'folder'] as const)('a start that fails says why and ends: %s', async step => {
  vi.spyOn(desktop, step).mockImplementation(() => {
    throw new Error('Nenhum navegador foi encontrado.')
  })
  await start()
  expect(desktop.dialogs).toMatchObject([
    {
      options: { title: 'QuorvoOnline — não foi possível abrir', detail: expect.stringContaining('Nenhum navegador') },
    },
  ])
  expect(desktop.ended).toEqual({ code: 0, startAgain: false })
})

test('a recovered database is told once there is a window', async () => {
  await start()
  // The program was ended while it repaired the database, and starts again.
  noteRecovery(desktop.folder('userData'), {
    sourceLabel: 'backup local validado',
    sourceModifiedAt: '2026-03-04T15:00:00Z',
    missingSales: { from: '2026-03-04T15:00:00Z', to: '2026-03-05T01:30:00Z', count: null },
  } as RecoveryResult)
  const other = memoryMachine().desktop
  desktop = other
  await start()
  const window = state.mainWindow as MemoryWindow
  // Hidden before the clock moves: the notice must wait until the window can be seen, not merely
  // exist.
  window.change({ visible: false })
  await vi.advanceTimersByTimeAsync(1200)
  expect(other.dialogs).toEqual([])
  window.show()
  await vi.advanceTimersByTimeAsync(1200)
  // The shop's clock is three hours behind: 15:00Z reads 12:00, and 01:30Z on the 5th reads 22:30
  // on the 4th.
  expect(other.dialogs).toMatchObject([
    {
      options: {
        detail: expect.stringMatching(
          /^Foi usada uma cópia íntegra \(backup local validado\), de 04\/03\/2026,? 12:00\. FALTAM as vendas feitas entre 04\/03\/2026,? 12:00 e 04\/03\/2026,? 22:30\./,
        ),
      },
    },
  ])
  expect(untoldRecovery(desktop.folder('userData'))).toBeNull()
})

test('a fault asks the person once, and only they start the program again', async () => {
  await start()
  // Not awaited: asking is set before the dialog is awaited, so the second fault finds it set and
  // opens no dialog.
  const first = reportUncaught(new Error('falha'))
  await reportUncaught(new Error('outra'))
  await first
  expect([desktop.dialogs.length, desktop.ended]).toEqual([1, null])
  // Answer 1 is 'Reabrir agora'. This fault may ask again because the finally block has cleared
  // asking.
  desktop.answers.push(1)
  await reportUncaught('falha')
  expect(desktop.ended).toEqual({ code: 1, startAgain: true })
})

test('a console that nobody reads any more is no fault', async () => {
  await start()
  // An emitter with no 'error' listener throws on emit. startProgram put one on each stream, whose
  // own on is not mocked.
  for (const output of [process.stdout, process.stderr])
    expect(() => output.emit('error', new Error('write EPIPE'))).not.toThrow()
})
