import { mkdtempSync, readFileSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { memoryDesktop } from '../../../desktop/memory/desktop'
import type { MemoryMachine } from '../../../desktop/memory/machine'
import { state } from '../../frame/state'
import { repairWindowsInstall } from './install-repair'

const app = 'C:\\Users\\Ana\\AppData\\Local\\QuorvoOnline\\app-1.0.6'
const platform = process.platform
let root: string
let machine: MemoryMachine

beforeEach(() => {
  root = mkdtempSync(join(tmpdir(), 'repair-'))
  const pair = memoryDesktop({ packaged: true, root })
  machine = pair.machine
  const { folder } = pair.desktop
  pair.desktop.folder = name => (name === 'executable' ? `${app}\\QuorvoOnline.exe` : folder.call(pair.desktop, name))
  Object.assign(state, pair)
  Object.defineProperty(process, 'platform', { value: 'win32' })
  vi.stubEnv('ProgramData', 'C:\\ProgramData')
  vi.stubEnv('USERNAME', 'Ana')
  vi.stubEnv('QUORVO_FORCE_INSTALL_REPAIR', '1')
})
afterEach(() => {
  Object.defineProperty(process, 'platform', { value: platform })
  vi.unstubAllEnvs()
  rmSync(root, { recursive: true })
})

const log = () => readFileSync(join(state.desktop.folder('userData'), 'install-repair.log'), 'utf8')

test('runs only when support asks for it', () => {
  vi.stubEnv('QUORVO_FORCE_INSTALL_REPAIR', '')
  expect(repairWindowsInstall()).toEqual({ ok: true, skipped: true, reason: 'manual_only' })
  expect(machine.calls).toEqual([])
})

test('hands the folders over as data and never its own as an old one', () => {
  machine.answer = () => ({ output: 'encerrando PID 7: x\r\nremovido: y\r\n' })
  expect(repairWindowsInstall('teste')).toEqual({ ok: true, details: 'encerrando PID 7: x | removido: y' })
  const [call] = machine.calls
  expect(JSON.parse(Buffer.from(call!.env.QUORVO_REPAIR_PAYLOAD!, 'base64').toString())).toEqual({
    currentPid: process.pid,
    currentAppDirectory: app,
    currentInstallRoot: 'C:\\Users\\Ana\\AppData\\Local\\QuorvoOnline',
    legacyRoots: ['C:\\ProgramData\\Ana\\QuorvoOnline'],
  })
  expect(call!.args.join(' ')).not.toContain('Ana')
  expect(log()).toMatch(/Z Reparo de instalacao \(teste\) concluido: encerrando PID 7: x \| removido: y\.\n$/)
})

test.each([
  [
    'old processes that stay',
    { code: 5, output: 'processos antigos ainda abertos: 7' },
    'processos antigos ainda abertos: 7',
  ],
  ['a missing PowerShell', new Error('spawn ENOENT'), 'spawn ENOENT'],
])('%s are only noted', (_, answer, error) => {
  machine.answer = () => answer
  expect(repairWindowsInstall()).toEqual({ ok: false, error })
  expect(log()).toContain(`incompleto: ${error}`)
})
