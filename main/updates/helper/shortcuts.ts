import { existsSync, rmSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { basename, dirname, join } from 'node:path'
import { powershell } from '../../../desktop/system/windows-programs'
import { messageOf } from '../../frame/failure'
import { installerLooksValid } from '../files'
import { candidateRoots } from './installed'
import type { HelperPayload } from './payload'
import { runHidden } from './processes'
import script from './shortcuts.ps1?raw'

type Places = Pick<HelperPayload, 'installRoot' | 'installedExe' | 'exeName'>

/**
 * Points the program's shortcuts at what stays when versions change: the launcher beside the versions, else the
 * installer's own program, and the version itself only where there is neither. False when nothing was found.
 */
export async function repairStableShortcuts(
  { installRoot, installedExe, exeName }: Places,
  tell: (text: string) => void,
  run = runHidden,
): Promise<boolean> {
  if (process.platform !== 'win32') return false
  const name = basename(installedExe) || exeName
  for (const root of candidateRoots({ installRoot, installedExe })) {
    const updater = join(root, 'Update.exe')
    const target = [join(root, name), updater, installedExe].find(installerLooksValid)
    if (!target) continue
    const args = target.toLowerCase() === updater.toLowerCase() ? `--processStart "${name}"` : ''
    const recreated = existsSync(updater) && (await recreate(updater))
    try {
      await writeLinks({
        QUORVO_STABLE_LAUNCHER: target,
        QUORVO_SHORTCUT_ARGUMENTS: args,
        QUORVO_INSTALL_ROOT: root,
        QUORVO_INSTALLED_DIR: dirname(installedExe),
        QUORVO_INSTALLED_EXE: installedExe,
      })
      tell(`Atalhos estáveis confirmados via ${target}${args && ` ${args}`}; recuperação via ${installedExe}.`)
    } catch (error) {
      tell(`Falha ao fixar os atalhos estáveis: ${messageOf(error)}`)
      if (!recreated) throw error
    }
    return true
  }
  tell('Nenhum lançador estável ou executável instalado foi encontrado para reparar os atalhos.')
  return false

  async function recreate(updater: string): Promise<boolean> {
    try {
      // The shop waits for its program: a shortcut is not worth more than a minute.
      const late = 'Update.exe não respondeu a tempo.'
      const code = await run(updater, [`--createShortcut=${name}`], { limitMs: 60_000, late })
      if (code > 0) throw new Error(`Update.exe retornou ${code} ao reparar o atalho.`)
      return true
    } catch (error) {
      tell(`O Squirrel não recriou o atalho sozinho: ${messageOf(error)}`)
      return false
    }
  }

  async function writeLinks(env: Record<string, string>): Promise<void> {
    const file = join(tmpdir(), `quorvo-shortcuts-${process.pid}-${Date.now()}.ps1`)
    try {
      writeFileSync(file, script.replace(/\r?\n/g, '\r\n'), { flag: 'wx' })
      const args = ['-NoProfile', '-NonInteractive', '-ExecutionPolicy', 'Bypass', '-File', file]
      const late = 'O Windows demorou demais para recriar os atalhos.'
      const code = await run(powershell(), args, { limitMs: 25_000, late, env })
      if (code !== 0) throw new Error(`PowerShell retornou ${code} ao recriar os atalhos.`)
    } finally {
      rmSync(file, { force: true })
    }
  }
}
