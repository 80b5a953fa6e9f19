import { afterEach, expect, test } from 'vitest'
import { openShop, type Shop } from '../../../tests/shop'
import { collectManifests, fetchUpdateManifest } from './discover'
import { normalizeUpdateManifest } from './normalize'
import { compareVersions } from './versions'

let shop: Shop | undefined
afterEach(async () => {
  await shop?.close()
  shop = undefined
})

test.each([
  ['7.2.0-beta', '7.2.0', 0],
  ['7.10.0', '7.9.9', 1],
  ['7.1', '7.1.0', 0],
  ['', '0.0.1', -1],
])('%s against %s', (one, other, order) => {
  expect(compareVersions(one, other)).toBe(order)
})

test('an answer is read whichever names it gives its fields', () => {
  const shared = 'https://drive.google.com/file/d/a1_B-2/view?usp=sharing'
  const direct = 'https://drive.usercontent.google.com/download?id=a1_B-2&export=download&confirm=t'
  expect(
    normalizeUpdateManifest(
      {
        update: { latestVersion: ' 7.3.0 ', download_url: '/setup.exe', checksum: 'ABC', file_size: '12' },
        arch: 'X64',
      },
      'https://cloud.test/',
    ),
  ).toMatchObject({ version: '7.3.0', installerUrl: '/setup.exe', sha256: 'abc', fileSize: 12, architecture: 'x64' })
  expect(normalizeUpdateManifest({ version: '1.0.0', public_url: shared }, '').installerUrl).toBe(direct)
  expect(normalizeUpdateManifest({ enabled: false, fileSize: -3, version: {} }, '')).toMatchObject({
    ...{ enabled: false, fileSize: 0, version: '' },
  })
  expect(normalizeUpdateManifest(['no', 'record'], 'here')).toMatchObject({
    version: '',
    enabled: true,
    source: 'here',
  })
})

test('what does not fit this computer is refused with its reason, in the order of the addresses', async () => {
  const setup = { installerUrl: '/setup.exe' }
  const answers: Record<string, object> = {
    old: { ...setup, version: '7.1.0' },
    other: { ...setup, version: '7.1.0', architecture: 'arm64' },
    odd: { ...setup, version: '9' },
    empty: { version: '7.1.0' },
    off: { version: '7.3.0', enabled: false },
  }
  const on = (architecture: string) =>
    collectManifests(Object.keys(answers), async name => answers[name], normalizeUpdateManifest, architecture)
  const { manifests, errors } = await on('x64')
  expect(manifests.map(({ source }) => source)).toEqual(['old', 'off'])
  expect(errors).toEqual([
    'other: Arquitetura incompatível',
    'odd: Manifesto sem versão/instalador',
    'empty: Manifesto sem versão/instalador',
  ])
  expect((await on('ia32')).manifests).toEqual([])
})

test('the newest answer of the cloud wins, and an address that fails delays nobody', async () => {
  shop = await openShop({ cloud: true })
  const { cloud } = shop
  cloud.publishRelease('2.0.0')
  expect(await fetchUpdateManifest()).toMatchObject({ version: '2.0.0', source: expect.stringContaining('/api/') })

  cloud.when('/api/update/check', { status: 404 })
  expect(await fetchUpdateManifest()).toMatchObject({ source: expect.stringContaining('/version.json') })

  cloud.when('/version.json', { body: { notes: 'x'.repeat(1024 * 1024) }, status: 200 })
  await expect(fetchUpdateManifest()).rejects.toThrow(
    /^Não foi possível consultar a atualização\. .*check.*: HTTP 404 \| .*index.php.*: HTTP 404 \| .*version.json.*: A resposta é grande demais/,
  )
})
