import { copyFileSync, existsSync, readFileSync, rmSync, writeFileSync } from 'node:fs'
import { basename, dirname, join } from 'node:path'
import { powershell } from '../../../desktop/system/windows-programs'
import { byOperator } from '../../access/guards'
import { messageOf } from '../../frame/failure'
import { state } from '../../frame/state'
import { autoUpdateDirectory, installerLooksValid, updateLog } from '../../updates/files'
import { legacyWindowsPdvInstallRoots } from '../start/install-repair'
import { cachedTenantShortcutIcon, isInstalledOnWindows, refreshTenantDesktopIcon } from './company-icon'
import { shortcutScript } from './shortcut-script'

export type ShortcutResult =
  | {
      ok: true
      method: 'stable-launcher' | 'squirrel-process-start'
      target: string
      arguments: string
      recovery: string
    }
  | { ok: false; skipped: true; reason?: 'stable_launcher_not_found' }
  | { ok: false; error: string }

/**
 * Makes the program's shortcuts start what an update leaves in place, under the company's icon. The answer comes at once;
 * the repair goes on by itself.
 */
export function ensureStartMenuShortcut(): ShortcutResult {
  if (!isInstalledOnWindows()) return { ok: false, skipped: true }
  try {
    const program = state.desktop.folder('executable')
    const name = basename(program)
    const folder = dirname(program)
    const versioned = /^app-/i.test(basename(folder))
    const root = versioned ? dirname(folder) : folder
    const icon = cachedTenantShortcutIcon() || ownIcon(root) || program
    const updater = join(root, 'Update.exe')
    const target = [join(root, name), updater, program].find(installerLooksValid)
    if (!versioned || !target) return { ok: false, skipped: true, reason: 'stable_launcher_not_found' }

    const throughUpdater = target.toLowerCase() === updater.toLowerCase()
    const started = throughUpdater ? `--processStart "${name}"` : ''
    if (existsSync(updater))
      state.machine
        .start(updater, [`--createShortcut=${name}`], { detached: true })
        .on('failed', reason => updateLog(`Atalho do Menu Iniciar: ${reason}`))
    repair({
      QUORVO_SHORTCUT_TARGET: target,
      QUORVO_SHORTCUT_ARGUMENTS: started,
      QUORVO_INSTALL_ROOT: root,
      QUORVO_LEGACY_ROOTS: legacyWindowsPdvInstallRoots().join(';'),
      QUORVO_ICON_FILE: icon,
      QUORVO_EXE_NAME: name,
    })
    const method = throughUpdater ? 'squirrel-process-start' : 'stable-launcher'
    return { ok: true, method, target, arguments: started, recovery: target }
  } catch (error) {
    updateLog(`Atalho do Menu Iniciar: ${messageOf(error)}`)
    return { ok: false, error: messageOf(error) }
  }
}

/** The program's own icon in a place that does not change with its version. */
function ownIcon(root: string): string {
  const source = join(state.desktop.folder('resources'), 'app-icon.ico')
  if (!existsSync(source)) return ''
  const copy = join(root, 'QuorvoOnline.ico')
  try {
    if (!existsSync(copy) || !readFileSync(copy).equals(readFileSync(source))) copyFileSync(source, copy)
    return copy
  } catch (error) {
    updateLog(`Ícone estável do atalho: ${messageOf(error)}`)
    return ''
  }
}

async function repair(paths: Record<string, string>): Promise<void> {
  const { QUORVO_SHORTCUT_TARGET: target, QUORVO_SHORTCUT_ARGUMENTS: started } = paths
  let script = ''
  try {
    script = join(autoUpdateDirectory(), `repair-shortcuts-${process.pid}-${Date.now()}.ps1`)
    writeFileSync(script, shortcutScript)
    const flags = ['-NoProfile', '-NonInteractive', '-ExecutionPolicy', 'Bypass', '-WindowStyle', 'Hidden', '-File']
    const { code, errors } = await state.machine.run(powershell(), [...flags, script], { env: paths })
    if (code !== 0)
      throw new Error(Buffer.from(errors).toString('utf8').trim() || `O PowerShell terminou com o código ${code}.`)
    updateLog(
      `Atalhos estáveis confirmados para ${state.desktop.version} via ${target}${started && ` ${started}`}; atalhos renomeados e recuperação usam o mesmo lançador estável.`,
    )
  } catch (error) {
    updateLog(`Reparo dos atalhos estáveis: ${messageOf(error)}`)
  }
  try {
    rmSync(script, { force: true })
  } catch {
    // It holds nothing but the rules; the next one does not need its place.
  }
}

/** After a change of the company's look. Who changed it does not wait for the desktop. */
export async function followBranding(): Promise<void> {
  try {
    await refreshTenantDesktopIcon()
    ensureStartMenuShortcut()
  } catch (error) {
    updateLog(`Ícone da empresa: ${messageOf(error)}`)
  }
}

/** At a start the shortcuts are put right even when the icon could not be made. */
export async function prepareDesktop(): Promise<void> {
  try {
    await refreshTenantDesktopIcon()
  } catch (error) {
    updateLog(`Ícone da empresa: ${messageOf(error)}`)
  }
  ensureStartMenuShortcut()
}

export const shortcutChannels = byOperator({ 'app:shortcut:ensure': () => ensureStartMenuShortcut() })
