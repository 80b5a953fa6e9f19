/*
 * Checks what a start makes of the marker that the last run left. Each test writes a marker into
 * the update folder, calls the settling functions directly and compares the marker afterwards, the
 * state and the last push. The clock stands at a fixed noon and the program runs as 7.2.0, so the
 * age of an attempt and the order of versions are known.
 */
import { existsSync, readdirSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { afterEach, beforeEach, expect, test } from 'vitest'
import { openShop, type Shop } from '../../../tests/shop'
import { autoUpdateDirectory } from '../files'
import type { PendingUpdateMarker, UpdateState } from '../records'
import { pendingUpdatePath, readPendingUpdate, writePendingUpdate } from './marker'
import { finalizePendingUpdateState, reconcilePendingUpdateOnStartup } from './startup'
import { setUpdateState, untouched, updateState } from './state'

const noon = Date.parse('2026-03-02T12:00:00Z')
const minutesAgo = (minutes: number) => new Date(noon - minutes * 60_000).toISOString()

let shop: Shop
let installerPath: string
beforeEach(async () => {
  shop = await openShop({ desktop: { version: '7.2.0' }, at: noon })
  setUpdateState(untouched)
  installerPath = join(autoUpdateDirectory(), 'QuorvoOnline-Setup-7.3.0-x64-0.exe')
  // Filled so that it passes for a complete installer; the first row of the table relies on it to
  // come out as 'ready'. It has to lie in the update folder, or readPendingUpdate would reject the
  // marker.
  writeFileSync(installerPath, Buffer.alloc(102_400, 'MZ'))
})
afterEach(() => shop.close())

/**
 * A phase of undefined means that the marker must be gone after the start.
 */
type Found = [what: string, marker: PendingUpdateMarker, phase: string | undefined, told: Partial<UpdateState>]

const gone = { installerPath: '' }

// Nine and eleven minutes lie on either side of the ten-minute limit. At nine the attempt counts
// as broken off by the reopening, at eleven the installer counts as having ended without success.
test.each<Found>([
  ['a version that is ready', { phase: 'STAGED' }, 'STAGED', { status: 'ready', progress: 100 }],
  [
    'a version whose file is gone',
    { phase: 'staged', ...gone },
    'failed',
    { status: 'error', error: 'O pacote preparado não foi encontrado ou ficou incompleto.' },
  ],
  [
    'the old version in the middle of an installation',
    { phase: 'installing', installStartedAt: minutesAgo(9) },
    'failed',
    { status: 'error', error: 'O Windows reabriu a versão 7.2.0 antes de confirmar a instalação 7.3.0.' },
  ],
  [
    'the old version after an installation',
    { phase: 'installing', installStartedAt: minutesAgo(11) },
    'failed',
    { status: 'error', error: 'O instalador terminou, mas o Windows ainda abriu a versão 7.2.0.', progress: 100 },
  ],
  ['a failure whose file is still good', { phase: 'failed', lastError: 'x' }, 'staged', { status: 'ready', error: '' }],
  [
    'a failure without its file',
    { phase: 'failed', lastError: 'x', ...gone },
    'failed',
    { status: 'error', error: 'x' },
  ],
  [
    'an installed version that is gone',
    { phase: 'ready_to_switch', installedExe: '/nowhere.exe' },
    'failed',
    { status: 'error', error: 'A pasta da nova versão preparada não foi encontrada.' },
  ],
  ['the version that was installed', { phase: 'installing', targetVersion: '7.2.0' }, undefined, { status: 'current' }],
  ['an attempt that was stopped', { phase: 'cancelled' }, undefined, { status: 'idle', availableVersion: '' }],
  ['a record without a version', { phase: 'staged', targetVersion: '' }, undefined, { status: 'idle' }],
])('a start finds %s', (_, marker, phase, told) => {
  // The row comes last, so it can replace the version or empty the path.
  writePendingUpdate({ targetVersion: '7.3.0', installerPath, ...marker })
  reconcilePendingUpdateOnStartup()
  expect(readPendingUpdate()?.phase).toBe(phase)
  expect(updateState()).toMatchObject(told)
  expect(shop.pushes.at(-1)).toMatchObject({ channel: 'app:update-state', payload: told })
})

test('when the new version runs, nothing of its installation is left', () => {
  // A running 7.2.0 counts as having reached 7.2.0-beta, so the installation is complete.
  writePendingUpdate({ phase: 'installed', targetVersion: '7.2.0-beta', previousVersion: '7.1.0', installerPath })
  expect(finalizePendingUpdateState()).toMatchObject({ completed: true })
  expect(updateState()).toMatchObject({ status: 'current', relation: 'equal', currentVersion: '7.2.0' })
  expect(readdirSync(autoUpdateDirectory())).toEqual([])
})

test('what the helper program notes in the same file stays, however it writes it', () => {
  // The byte order mark is skipped, the text "42" becomes a number, the number 7 becomes a text,
  // and the unknown field stays.
  writeFileSync(pendingUpdatePath(), '\uFEFF{"phase":"installing","helperPid":"42","targetVersion":7,"own":"x"}')
  expect(writePendingUpdate({ lastError: '' })).toMatchObject({ phase: 'installing', helperPid: 42, own: 'x' })
  // The running 7.2.0 is not older than '7', so the update counts as done.
  expect(reconcilePendingUpdateOnStartup()).toMatchObject({ completed: true, targetVersion: '7' })
})

test.each([
  [
    'a file of another folder',
    (path: string) => JSON.stringify({ phase: 'staged', targetVersion: '9.0.0', installerPath: path }),
  ],
  ['half a record', () => '{"phase":"sta'],
  ['a list', () => '[]'],
])('%s is no update, and nothing is removed for it', (_, content) => {
  const own = join(shop.desktop.folder('userData'), 'company.db')
  writeFileSync(pendingUpdatePath(), content(own))
  expect(reconcilePendingUpdateOnStartup()).toEqual({ ok: true, pending: false })
  // A marker that is rejected gives no paths to remove, so the database it named stays where it
  // is.
  expect(existsSync(own)).toBe(true)
})
