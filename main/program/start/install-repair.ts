import { appendFileSync, existsSync, mkdirSync } from 'node:fs'
import { join, win32 } from 'node:path'
import { powershell } from '../../../desktop/system/windows-programs'
import { messageOf } from '../../frame/failure'
import { state } from '../../frame/state'
import { repairScript } from './install-repair-script'

export type RepairResult =
  { ok: true; skipped: true; reason: string } | { ok: true; details: string } | { ok: false; error: string }

/** Where installations for the whole computer once lay; this user's own folder there, and no other. */
export function legacyWindowsPdvInstallRoots(): string[] {
  const programData = (process.env.ProgramData ?? '').trim()
  const user = (process.env.USERNAME ?? '').trim()
  if (process.platform !== 'win32' || !programData || !user) return []
  return [win32.resolve(programData, user, 'QuorvoOnline')]
}

/** Ends older versions that still run and removes the old installation. Only when support asks for it. */
export function repairWindowsInstall(reason = 'early-startup'): RepairResult {
  const skipped = (why: string): RepairResult => ({ ok: true, skipped: true, reason: why })
  if (process.platform !== 'win32' || !state.desktop.packaged) return skipped('not_packaged_windows')
  if ((process.env.QUORVO_FORCE_INSTALL_REPAIR ?? '').trim() !== '1') return skipped('manual_only')

  const currentAppDirectory = win32.dirname(state.desktop.folder('executable'))
  const currentInstallRoot = win32.dirname(currentAppDirectory)
  if (!/^app-/i.test(win32.basename(currentAppDirectory))) return skipped('not_squirrel_app_directory')

  const own = [currentAppDirectory, currentInstallRoot].map(path => path.toLowerCase())
  const legacyRoots = legacyWindowsPdvInstallRoots().filter(root => !own.includes(root.toLowerCase()))
  if (!legacyRoots.length && !existsSync(currentInstallRoot)) return skipped('no_roots')

  const payload = { currentPid: process.pid, currentAppDirectory, currentInstallRoot, legacyRoots }
  const { code, text } = runScript(payload)
  if (code === 0) {
    appendEarlyInstallRepairLog(`Reparo de instalacao (${reason}) concluido${text && `: ${text}`}.`)
    return { ok: true, details: text }
  }
  appendEarlyInstallRepairLog(`Reparo de instalacao (${reason}) incompleto: ${text}`)
  return { ok: false, error: text }
}

function runScript(payload: object): { code: number; text: string } {
  const oneLine = (text: string) => text.trim().replace(/\r?\n/g, ' | ')
  try {
    const { code, output } = state.machine.runNow(
      powershell(),
      ['-NoProfile', '-NonInteractive', '-ExecutionPolicy', 'Bypass', '-Command', repairScript],
      { env: { QUORVO_REPAIR_PAYLOAD: Buffer.from(JSON.stringify(payload)).toString('base64') }, limitMs: 45_000 },
    )
    const text = oneLine(Buffer.from(output).toString('utf8'))
    return { code, text: text || (code === 0 ? '' : `O PowerShell terminou com o código ${code}.`) }
  } catch (error) {
    return { code: -1, text: oneLine(messageOf(error)) }
  }
}

function appendEarlyInstallRepairLog(text: string): void {
  try {
    const folder = state.desktop.folder('userData')
    mkdirSync(folder, { recursive: true })
    appendFileSync(join(folder, 'install-repair.log'), `${new Date().toISOString()} ${text}\n`)
  } catch {
    // A start must not fail for its own diary.
  }
}
