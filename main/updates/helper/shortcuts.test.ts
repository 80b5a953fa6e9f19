import { mkdtempSync, readFileSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { afterEach, beforeEach, expect, test } from 'vitest'
import { writeProgram } from './helper-fixtures'
import type { Hidden } from './processes'
import { repairStableShortcuts } from './shortcuts'

let root: string
const platform = process.platform
beforeEach(() => {
  root = mkdtempSync(join(tmpdir(), 'shortcuts-'))
  Object.defineProperty(process, 'platform', { value: 'win32' })
})
afterEach(() => {
  Object.defineProperty(process, 'platform', { value: platform })
  rmSync(root, { recursive: true, force: true })
})

const name = 'QuorvoOnline.exe'

/** What was run, with the exit codes that a test gives the installer's program and the script. */
async function repair(there: string[], codes = { updater: 0, script: 0 }) {
  const installedExe = join(root, 'app-2.0.0', name)
  for (const file of there) writeProgram(join(root, file), '')
  const told: string[] = []
  const ran: { args: string[]; env?: Record<string, string>; script: string }[] = []
  const run = async (program: string, args: string[], { env }: Hidden) => {
    const isScript = program.endsWith('powershell.exe')
    ran.push({ args, env, script: isScript ? readFileSync(args.at(-1)!, 'utf8') : '' })
    return isScript ? codes.script : codes.updater
  }
  const places = { installRoot: root, installedExe, exeName: name }
  const repaired = await repairStableShortcuts(places, text => told.push(text), run)
  return { repaired, told, ran, target: ran.at(-1)?.env?.QUORVO_STABLE_LAUNCHER?.slice(root.length + 1) }
}

test.each([
  [['Update.exe', name, `app-2.0.0/${name}`], name, ''],
  [['Update.exe', `app-2.0.0/${name}`], 'Update.exe', `--processStart "${name}"`],
  [[`app-2.0.0/${name}`], `app-2.0.0/${name}`, ''],
])('with %j the shortcuts open %s', async (there, target, args) => {
  const { ran, told, ...result } = await repair(there)
  expect(result).toEqual({ repaired: true, target })
  expect(ran.map(({ args: [first] }) => first)).toEqual([
    ...(there.includes('Update.exe') ? [`--createShortcut=${name}`] : []),
    '-NoProfile',
  ])
  // Names of folders are people's own: they never become part of what is carried out.
  expect(ran.at(-1)!.env).toMatchObject({ QUORVO_SHORTCUT_ARGUMENTS: args, QUORVO_INSTALL_ROOT: root })
  expect(ran.at(-1)!.script).toMatch(/^# .*\r\n/)
  expect(ran.at(-1)!.script).not.toContain(root)
  expect(told.at(-1)).toContain('Atalhos estáveis confirmados via ')
})

test('a script that fails ends the update only when the installer did not help either', async () => {
  const there = ['Update.exe', `app-2.0.0/${name}`]
  const { repaired, told } = await repair(there, { updater: 0, script: 1 })
  expect([repaired, told]).toEqual([
    true,
    ['Falha ao fixar os atalhos estáveis: PowerShell retornou 1 ao recriar os atalhos.'],
  ])
  const reason = 'PowerShell retornou 1 ao recriar os atalhos.'
  await expect(repair(there, { updater: 3, script: 1 })).rejects.toThrow(reason)
  rmSync(root, { recursive: true })
  expect((await repair([])).repaired).toBe(false)
})
