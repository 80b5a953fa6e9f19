import { mkdirSync, readFileSync, rmSync, statSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { openShop, ritaPin, type Shop } from '../../../tests/shop'
import { getSetting, setSetting } from '../../frame/settings'
import { refreshTenantDesktopIcon } from './company-icon'
import { tenantShortcutRemoteImage } from './remote-logo'
import { ensureStartMenuShortcut } from './shortcuts'
import { tenantShortcutIcon } from './tenant-shortcut-icon'

let shop: Shop
let root: string
const platform = process.platform

/** The program as its installer leaves it: each version in a folder of its own, the launcher beside them. */
beforeEach(async () => {
  shop = await openShop({ desktop: { packaged: true }, login: ritaPin, settings: { tenant_id: 'loja-1' } })
  root = join(shop.desktop.folder('temp'), 'QuorvoOnline')
  mkdirSync(join(root, 'app-1.0.6'), { recursive: true })
  const { folder } = shop.desktop
  shop.desktop.folder = name =>
    name === 'executable' ? join(root, 'app-1.0.6', 'QuorvoOnline.exe') : folder.call(shop.desktop, name)
  Object.defineProperty(process, 'platform', { value: 'win32' })
})
afterEach(async () => {
  Object.defineProperty(process, 'platform', { value: platform })
  vi.unstubAllEnvs()
  rmSync(root, { recursive: true, force: true })
  await shop.close()
})

const program = (name: string) =>
  writeFileSync(join(root, name), Buffer.concat([Buffer.from('MZ'), Buffer.alloc(102_400)]))
const logo = (width: number, height: number) =>
  shop.desktop.pictureFrom(new Uint8Array(width * height * 4).fill(9), width, height).png()

test('a logo stands in the middle of a white icon, in seven sizes', async () => {
  const { ico } = await tenantShortcutIcon(shop.desktop, logo(400, 200))
  expect([...ico.subarray(0, 7)]).toEqual([0, 0, 1, 0, 7, 0, 16])
  expect(ico.readUInt32LE(18)).toBe(118)
  expect([...ico.subarray(102, 104)]).toEqual([0, 0])

  const third = 6 + 16 * 2
  const start = ico.readUInt32LE(third + 12)
  const icon = await shop.desktop.picture(ico.subarray(start, start + ico.readUInt32LE(third + 8)))
  const pixels = icon.bitmap()
  const coloured = Array.from({ length: 32 * 32 }, (_, at) => at).filter(at => pixels[at * 4] !== 255)
  const [first, last] = [coloured[0]!, coloured.at(-1)!]
  expect([first % 32, Math.floor(first / 32), last % 32, Math.floor(last / 32)]).toEqual([3, 9, 28, 21])
})

test('the company’s icon is made once, and another company never gets it', async () => {
  const path = join(shop.desktop.folder('temp'), 'logo.png')
  writeFileSync(path, logo(20, 20))
  setSetting('tenant_logo_path', path)
  const { iconFile } = await refreshTenantDesktopIcon()
  const made = statSync(iconFile!).mtimeMs
  expect(await refreshTenantDesktopIcon()).toEqual({ ok: true, iconFile })
  expect(statSync(iconFile!).mtimeMs).toBe(made)

  const late = refreshTenantDesktopIcon()
  setSetting('tenant_id', 'loja-2')
  expect(await late).toMatchObject({ reason: 'empresa-alterada' })
  setSetting('tenant_logo_path', '')
  expect(await refreshTenantDesktopIcon()).toMatchObject({ reason: 'sem-logo-da-empresa' })
  expect(getSetting('tenant_shortcut_icon_file')).toBe('')
})

test('a logo comes only from the company’s cloud, and only a small picture', async () => {
  setSetting('api_url', 'https://nuvem.example/api')
  const asked: string[] = []
  let answer = () => new Response(new Uint8Array(40), { headers: { 'content-type': 'image/png' } })
  shop.desktop.fetch = async address => {
    asked.push(address)
    return answer()
  }
  for (const address of [
    'http://nuvem.example/l.png',
    'https://outra.example/l.png',
    'https://ana@nuvem.example/l.png',
    'https://nuvem.example:8443/l.png',
  ])
    expect(await tenantShortcutRemoteImage(address)).toBeNull()
  expect(asked).toEqual([])
  expect(await tenantShortcutRemoteImage('https://nuvem.example/l.png')).toHaveLength(40)
  answer = () => new Response(new Uint8Array(5_242_881), { headers: { 'content-type': 'image/png' } })
  expect(await tenantShortcutRemoteImage('https://nuvem.example/l.png')).toBeNull()
  answer = () => new Response('<html>'.repeat(9), { headers: { 'content-type': 'text/html' } })
  expect(await tenantShortcutRemoteImage('https://nuvem.example/l.png')).toBeNull()
})

test('the shortcuts start what an update leaves in place', async () => {
  expect(ensureStartMenuShortcut()).toMatchObject({ skipped: true, reason: 'stable_launcher_not_found' })
  program('Update.exe')
  let script = ''
  shop.machine.answer = ({ args }) => {
    script = readFileSync(args.at(-1)!, 'utf8')
    return {}
  }
  const target = join(root, 'Update.exe')
  expect(await shop.invoke('app:shortcut:ensure')).toMatchObject({
    ok: true,
    method: 'squirrel-process-start',
    target,
    arguments: '--processStart "QuorvoOnline.exe"',
  })
  const [installer, repair] = shop.machine.calls
  expect(installer).toMatchObject({ program: target, args: ['--createShortcut=QuorvoOnline.exe'] })
  expect(repair!.env).toMatchObject({ QUORVO_SHORTCUT_TARGET: target, QUORVO_INSTALL_ROOT: root })
  expect(script).not.toContain(root)
  const log = () => readFileSync(join(shop.desktop.folder('userData'), 'auto-update.log'), 'utf8')
  await expect.poll(log).toContain('Atalhos estáveis confirmados')
  expect(() => statSync(repair!.args.at(-1)!)).toThrow()

  program('QuorvoOnline.exe')
  expect(ensureStartMenuShortcut()).toMatchObject({ method: 'stable-launcher', arguments: '' })
})
