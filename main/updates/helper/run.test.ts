/*
 * Runs finishUpdate against real files and child processes: a sleeping process plays the old
 * program, and shell scripts from the fixtures play the installer and the versions. Each case
 * builds its own installation, changes the payload or the marker, and then reads back the marker,
 * the receipt and the list of opened versions. The cases run concurrently and share just the root
 * folder and the list of children, which are cleared at the end.
 */
import { type ChildProcess, spawn } from 'node:child_process'
import { appendFileSync, mkdtempSync, rmSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { afterAll, expect, test, vi } from 'vitest'
import { installation } from './helper-fixtures'
import type { HelperPayload } from './payload'
import { finishUpdate } from './run'

const root = mkdtempSync(join(tmpdir(), 'helper-'))
const children: ChildProcess[] = []
afterAll(() => {
  for (const child of children) child.kill()
  rmSync(root, { recursive: true, force: true })
})

/** The old program; it closes when it has heard of the receipt, as it was told to. */
function oldProgram(seconds = 60): number {
  const child = spawn('sleep', [String(seconds)], { stdio: 'ignore' })
  children.push(child)
  return child.pid!
}

const folder = () => mkdtempSync(join(root, 'shop-'))
/**
 * Appearing is shorter than the 650 ms between two looks, so a version that stays away is looked
 * for twice: at 0 ms and at about 650 ms, past the 300. Closing outlasts the old programs that end
 * after 1 or 2 seconds.
 */
const limits = { installer: 3000, appearing: 300, closing: 2500 }

test.concurrent('a new version is installed while the old one closes, and opened afterwards', async () => {
  const { payload, marker, receipt, opened, log } = installation(folder())
  payload.parentPid = oldProgram(1)
  await finishUpdate(payload, limits)

  const { attemptId, parentPid, targetVersion } = payload
  const answer = { attemptId, parentPid, targetVersion, helperPid: process.pid, lastError: '' }
  // The receipt is written once, before the installer runs, so it keeps this phase while the
  // marker goes on to installed.
  expect(receipt()).toEqual({ ...answer, phase: 'awaiting_app_exit' })
  expect(marker()).toMatchObject({ phase: 'installed', releaseId: 'r7', helperParentPid: parentPid, lastError: '' })
  // The helper returns as soon as the program is spawned, so its line may come a little later.
  await vi.waitFor(() => expect(opened()).toEqual(['app-2.0.0 --quorvo-updated']))
  expect(log()).toMatch(/^\S+Z Auxiliar próprio iniciado .*\r\n(.*\r\n)+.*reabrindo a versão 2\.0\.0 em .*\r\n$/)
})

test.concurrent('a version that is installed already is only opened', async () => {
  const { payload, marker, receipt, opened } = installation(folder())
  // The 1.0.6 program serves as the prepared version here, which is why that folder shows up as
  // opened.
  const switching = { ...payload, switchOnly: true, installedExe: payload.fallbackExe, parentPid: oldProgram(1) }
  await finishUpdate(switching, limits)
  expect([receipt().phase, marker().phase]).toEqual(['ready_to_switch', 'installed'])
  await vi.waitFor(() => expect(opened()).toEqual(['app-1.0.6 --quorvo-updated']))
})

test.concurrent.each([
  ['fails', 'exit 5', 'O instalador retornou o código 5.'],
  ['hangs', 'exec sleep 9', 'O instalador não respondeu dentro de quatro minutos.'],
  ['brings nothing', 'rm -r "$NEW"', 'A versão 2.0.0 não apareceu nas pastas de instalação dentro do prazo.'],
  ['brings no program', 'chmod 644 "$NEW"/*', 'A versão nova foi instalada, mas não pôde ser reaberta.'],
])('an installer that %s: the old version is opened again, also when it closes late', async (_, installer, reason) => {
  const { payload, marker, opened, log } = installation(folder(), installer)
  // The installer with exit 5 fails while this process still lives, so recovery has to wait for it
  // before it opens the old version.
  payload.parentPid = oldProgram(2)
  await finishUpdate(payload, limits)
  expect(marker()).toMatchObject({ phase: 'failed', automaticRetryBlocked: true, lastError: reason })
  await vi.waitFor(() => expect(opened()).toEqual(['app-1.0.6 --quorvo-update-recovery']))
  expect(log()).toContain('A versão anterior foi reaberta automaticamente após a falha.')
})

test.concurrent.each<[string, (payload: HelperPayload) => void, RegExp]>([
  [
    'another file of the same size',
    payload => (payload.expectedSha256 = payload.expectedSha256.replace(/./g, '0')),
    /^O SHA-256 do instalador não confere\. A instalação foi bloqueada\.$/,
  ],
  ['no hash', payload => (payload.expectedSha256 = ''), /^O SHA-256 do instalador não confere/],
  [
    'a file that grew',
    payload => appendFileSync(payload.installerPath, '#'),
    /^O tamanho do instalador mudou antes da execução\. Esperado=(\d+); atual=\d+\.$/,
  ],
  ['no file', payload => rmSync(payload.installerPath), /^O instalador preparado não foi encontrado\.$/],
  [
    'half a program to switch to',
    payload => {
      payload.switchOnly = true
      payload.installedExe = join(payload.installRoot, 'half.exe')
      // The two letters are right, but 2 bytes are far below the 102400 that a program needs.
      writeFileSync(payload.installedExe, 'MZ')
    },
    /^A nova versão preparada não foi encontrada ou está incompleta\.$/,
  ],
])('%s is never run, and the old version stays open', async (_, change, reason) => {
  const { payload, marker, receipt, opened, log } = installation(folder())
  // Sixty seconds outlast the test, so recovery finds the old program running and opens nothing.
  payload.parentPid = oldProgram()
  change(payload)
  await finishUpdate(payload, limits)
  expect(marker()).toMatchObject({ phase: 'failed', lastError: expect.stringMatching(reason) })
  // Reading the receipt throws because it was never written: the checks come before it.
  expect(receipt).toThrow()
  expect(opened()).toEqual([])
  expect(log()).toContain('O PDV permaneceu aberto')
})

test.concurrent.each([
  { phase: 'failed', attemptId: 'this one', lastError: 'demorou' },
  { phase: 'staged', attemptId: 'this one' },
  { phase: 'awaiting_app_exit', attemptId: 'a later one' },
])('an attempt that the program gave up changes nothing any more: %o', async noted => {
  const { payload, marker, receipt, opened } = installation(folder())
  payload.parentPid = oldProgram()
  writeFileSync(payload.markerPath, JSON.stringify(noted))
  await finishUpdate(payload, limits)
  // Not even updatedAt is added, as the helper stops before its first write.
  expect(marker()).toEqual(noted)
  expect(receipt).toThrow()
  expect(opened()).toEqual([])
})
