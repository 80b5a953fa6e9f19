import { mkdirSync, readdirSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { openShop, type Shop } from '../../tests/shop'
import { autoUpdateDirectory } from './files'
import { cleanupOldInstalledPdvVersions } from './old-versions'
import { writePendingUpdate } from './state/marker'

const legacy = vi.hoisted(() => ({ roots: [] as string[] }))
vi.mock('../program/start/install-repair', async original => ({
  ...(await original<object>()),
  legacyWindowsPdvInstallRoots: () => legacy.roots,
}))

let shop: Shop
let home: string
beforeEach(async () => {
  shop = await openShop({ desktop: { version: '7.2.0' } })
  home = join(shop.desktop.root, 'programs')
  const { folder } = shop.desktop
  vi.spyOn(shop.desktop, 'folder').mockImplementation(name =>
    name === 'executable' ? join(home, 'app-7.2.0', 'QuorvoOnline.exe') : folder.call(shop.desktop, name),
  )
  vi.stubEnv('LOCALAPPDATA', join(shop.desktop.root, 'local'))
  vi.stubEnv('ProgramData', join(shop.desktop.root, 'everybody'))
  vi.stubEnv('USERNAME', 'Rita')
  vi.spyOn(process, 'platform', 'get').mockReturnValue('win32')
})
afterEach(async () => {
  vi.restoreAllMocks()
  vi.unstubAllEnvs()
  legacy.roots = []
  await shop.close()
})

function fill(folder: string, names: string[]): void {
  for (const name of names) {
    mkdirSync(join(folder, name), { recursive: true })
    writeFileSync(join(folder, name, 'QuorvoOnline.exe'), 'MZ')
  }
}

test('older versions go; what runs, what is on its way and what is no version stays', async () => {
  fill(home, ['app-7.0.1', 'app-7.1.0-beta', 'app-7.1.5', 'app-7.2.0', 'app-7.3.0', 'app-old', 'Dados'])
  const setup = (version: string) => join(autoUpdateDirectory(), `QuorvoOnline-Setup-${version}-x64-0a1b.exe`)
  for (const version of ['7.1.0', '7.1.5', '7.2.0', '7.3.0']) writeFileSync(setup(version), 'MZ')
  writePendingUpdate({ phase: 'staged', targetVersion: '7.1.5', installerPath: setup('7.1.5') })

  expect(await cleanupOldInstalledPdvVersions()).toMatchObject({ ok: true, removedCount: 4, freedBytes: 4 })
  expect(readdirSync(home).sort()).toEqual(['Dados', 'app-7.1.5', 'app-7.2.0', 'app-7.3.0', 'app-old'])
  const setups = readdirSync(autoUpdateDirectory()).filter(name => name.endsWith('.exe'))
  expect(setups).toHaveLength(2)
})

test('of the installations for everybody only this person’s own goes', async () => {
  const everybody = join(shop.desktop.root, 'everybody')
  legacy.roots = ['Rita', 'Juliana'].map(user => join(everybody, user, 'QuorvoOnline'))
  for (const root of legacy.roots) fill(root, ['bin'])
  expect(await cleanupOldInstalledPdvVersions()).toMatchObject({
    ok: false,
    removed: [{ path: legacy.roots[0] }],
    warnings: [`${legacy.roots[1]}: raiz legada recusada pela validacao de seguranca`],
  })
  expect(readdirSync(join(everybody, 'Rita'))).toEqual([])
  expect(readdirSync(join(everybody, 'Juliana'))).toEqual(['QuorvoOnline'])
})
