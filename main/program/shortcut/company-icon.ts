import { existsSync, mkdirSync, statSync, writeFileSync } from 'node:fs'
import { join, resolve, sep } from 'node:path'
import { readLogo } from '../../company/logo-file'
import { deviceRoleState } from '../../computer/role'
import { tenantAssetDirectory } from '../../database/companies/active-account'
import { messageOf } from '../../frame/failure'
import { getSetting, type SettingKey, setSetting } from '../../frame/settings'
import { sha256 } from '../../frame/sha256'
import { state } from '../../frame/state'
import { updateLog } from '../../updates/files'
import { tenantShortcutRemoteImage } from './remote-logo'
import { tenantShortcutIcon } from './tenant-shortcut-icon'

const logoKeys = ['tenant_logo_path', 'tenant_logo_url', 'tenant_favicon_url'] as const

export const isInstalledOnWindows = (): boolean => process.platform === 'win32' && state.desktop.packaged

const setting = (key: SettingKey) => getSetting(key).trim()
const digest = (data: string | Uint8Array) => sha256(data).slice(0, 12)
const iconFolder = () => resolve(tenantAssetDirectory('branding', 'shortcut-icons'))
const isFile = (path: string) => statSync(path, { throwIfNoEntry: false })?.isFile() === true

/** The icon that was made for the connected company, as long as it is still there. */
export function cachedTenantShortcutIcon(): string {
  const company = setting('tenant_id')
  if (!company || setting('tenant_shortcut_icon_tenant') !== company || !logoKeys.some(setting)) return ''
  const path = resolve(setting('tenant_shortcut_icon_file') || sep)
  return path.startsWith(iconFolder() + sep) && isFile(path) ? path : ''
}

const showOnWindow = (icon: string) => {
  if (state.mainWindow && !state.mainWindow.destroyed()) state.mainWindow.icon(icon)
}

export type IconResult = {
  ok: boolean
  skipped?: true
  reason?: 'sem-logo-da-empresa' | 'empresa-alterada'
  iconFile?: string
  cached?: boolean
}

/** Gives the window the logo of the company that is connected. */
export async function refreshTenantDesktopIcon(): Promise<IconResult> {
  if (!isInstalledOnWindows() || !state.databaseOpen) return { ok: false, skipped: true }
  const company = setting('tenant_id')
  if (!company || !logoKeys.some(setting)) {
    setSetting('tenant_shortcut_icon_file', '')
    setSetting('tenant_shortcut_icon_tenant', '')
    const own = join(state.desktop.folder('resources'), 'app-icon.ico')
    if (existsSync(own)) showOnWindow(own)
    return { ok: false, skipped: true, reason: 'sem-logo-da-empresa' }
  }
  const isSameCompany = () => state.databaseOpen && setting('tenant_id') === company
  const source = localLogo() ?? (await remoteLogo())
  if (!isSameCompany()) return { ok: false, skipped: true, reason: 'empresa-alterada' }
  if (source) {
    try {
      const { ico } = await tenantShortcutIcon(state.desktop, source)
      if (!isSameCompany()) return { ok: false, skipped: true, reason: 'empresa-alterada' }
      const folder = iconFolder()
      const iconFile = join(folder, `tenant-${digest(company)}-${digest(source)}.ico`)
      mkdirSync(folder, { recursive: true })
      if (!existsSync(iconFile)) writeFileSync(iconFile, ico, { flag: 'wx' })
      setSetting('tenant_shortcut_icon_file', iconFile)
      setSetting('tenant_shortcut_icon_tenant', company)
      showOnWindow(iconFile)
      return { ok: true, iconFile }
    } catch (error) {
      updateLog(`Logo do atalho não pôde ser convertida: ${messageOf(error)}`)
    }
  }
  const cached = cachedTenantShortcutIcon()
  if (cached) showOnWindow(cached)
  return { ok: cached !== '', cached: cached !== '' }
}

/** A register shows what the Host chose, never a file that lies on it by chance. */
function localLogo(): Uint8Array | null {
  return deviceRoleState().role === 'terminal' ? null : readLogo(setting('tenant_logo_path'))
}

async function remoteLogo(): Promise<Uint8Array | null> {
  for (const address of [setting('tenant_logo_url'), setting('tenant_favicon_url')]) {
    try {
      const image = address && (await tenantShortcutRemoteImage(address))
      if (image) return image
    } catch (error) {
      updateLog(`Logo remota do atalho não disponível: ${messageOf(error)}`)
    }
  }
  return null
}
