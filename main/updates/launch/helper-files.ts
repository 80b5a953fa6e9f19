import { copyFileSync, existsSync } from 'node:fs'
import { homedir } from 'node:os'
import { delimiter, join } from 'node:path'
import { powershell, windowsFolder } from '../../../desktop/system/windows-programs'
import type { Child } from '../../../desktop/types'
import { state } from '../../frame/state'
import { autoUpdateDirectory } from '../files'

let shipped = ''

/** Where the helper program and its scripts lie: beside the program's own code. */
export function useUpdateHelper(folder: string): void {
  shipped = folder
}

export const helperProgram = (): string => join(shipped, 'update-helper.js')

/** A version as part of a file's name. */
export const versionTag = (version = ''): string => version.replace(/[^\w.-]/g, '-')

/** The scripts go on while the installer may take away the folder that they came from. */
export function createUpdateInstallCloseHelper({ targetVersion }: { targetVersion?: string }) {
  const [helper, launcher] = ['update-installer.ps1', 'update-launcher.ps1'].map(name => join(shipped, name))
  if (!existsSync(helper!) || !existsSync(helperProgram()))
    throw new Error('O auxiliar independente de atualização não foi encontrado no pacote do QuorvoOnline.')
  if (!existsSync(launcher!))
    throw new Error('O lançador independente de atualização não foi encontrado no pacote do QuorvoOnline.')
  const tag = versionTag(targetVersion)
  const helperPath = join(autoUpdateDirectory(), `install-and-reopen-${tag}.ps1`)
  const launcherPath = join(autoUpdateDirectory(), `launch-independent-update-${tag}.ps1`)
  copyFileSync(helper!, helperPath)
  copyFileSync(launcher!, launcherPath)
  return { helperPath, launcherPath }
}

export function spawnWindowsUpdateHelper(launcherPath: string, helperPath: string, payloadPath: string): Child {
  if (!existsSync(launcherPath))
    throw new Error('O lançador independente da atualização não foi encontrado no pacote do QuorvoOnline.')
  const options = ['-NoLogo', '-NoProfile', '-NonInteractive', '-ExecutionPolicy', 'Bypass', '-WindowStyle', 'Hidden']
  const files = ['-File', launcherPath, '-HelperPath', helperPath, '-PayloadPath', payloadPath]
  const env = { PSModulePath: windowsPowerShellModulePath() }
  return state.machine.start(powershell(), [...options, ...files], { env, mute: true })
}

/** Another PowerShell, from which the program may have been started, names modules that this one cannot load. */
function windowsPowerShellModulePath(): string {
  return [
    join(windowsFolder(), 'System32', 'WindowsPowerShell', 'v1.0', 'Modules'),
    join(process.env.ProgramFiles || 'C:\\Program Files', 'WindowsPowerShell', 'Modules'),
    join(homedir(), 'Documents', 'WindowsPowerShell', 'Modules'),
  ]
    .filter(folder => existsSync(folder))
    .join(delimiter)
}
