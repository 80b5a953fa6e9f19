/*
 * Follows an installer from the published manifest to a proven file in the update folder. Most
 * tests use the shop's simulated cloud; those that need a silent line, a hang-up, redirects or a
 * warning page start a small server of their own. Besides the error text they look at what is left
 * in the folder, and at whether the release is remembered as refused, since that separates a bad
 * file from a passing trouble.
 */
import { mkdirSync, readdirSync, readFileSync, symlinkSync, writeFileSync } from 'node:fs'
import { createServer, type RequestListener } from 'node:http'
import type { AddressInfo } from 'node:net'
import { join } from 'node:path'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { openShop, type Shop } from '../../../tests/shop'
import { assertRoom } from '../../frame/disk-room'
import { Failure } from '../../frame/failure'
import { sha256 } from '../../frame/sha256'
import { autoUpdateDirectory } from '../files'
import { fetchUpdateManifest } from '../manifest/discover'
import { normalizeUpdateManifest } from '../manifest/normalize'
import { updateState } from '../state/state'
import { download } from './download'
import { cacheFile } from './installer-files'
import { resolveInstallerResponse } from './open-installer'
import { prepareUpdateInstaller } from './prepare'
import { refusedInstaller } from './refused'
import { fetchSecure } from './secure-fetch'
import { googleDriveConfirmationUrl } from './warning-page'

// Spying keeps the real functions in place, so only the test of the full disk replaces one call.
vi.mock('../../frame/disk-room', { spy: true })

let shop: Shop
beforeEach(async () => {
  shop = await openShop({ cloud: true })
})
afterEach(() => shop.close())

const files = () => readdirSync(autoUpdateDirectory())

/** A server of the test's own, until the test ends. */
async function serve(answer: RequestListener): Promise<string> {
  // Port 0 lets the system pick a free one, so servers don't collide. At the end the connections
  // are cut as well, because one of these servers never finishes its answer and would otherwise
  // hold its connection open.
  const server = createServer(answer)
  await new Promise<void>(resolve => server.listen(0, '127.0.0.1', resolve))
  closing.push(() => server.close().closeAllConnections())
  return `http://127.0.0.1:${(server.address() as AddressInfo).port}`
}
/**
 * Declared below its use, which works because servers start only when tests run. Splicing empties
 * the list, so no server is closed twice.
 */
const closing: (() => void)[] = []
afterEach(() => {
  for (const close of closing.splice(0)) close()
})

test('a line that breaks costs another attempt; the installer is loaded once, and older ones go', async () => {
  const { installer } = shop.cloud.publishRelease('2.0.0')
  // One finished installer and one partial file, both older: the cleanup after a successful load
  // must recognise both endings.
  writeFileSync(join(autoUpdateDirectory(), 'QuorvoOnline-Setup-1.5.0-x64-abc.exe'), 'old')
  writeFileSync(join(autoUpdateDirectory(), 'QuorvoOnline-Setup-1.6.0-x64-abc.exe.part'), 'killed')
  shop.cloud.when(installer, { as: 'half', once: true })
  const manifest = await fetchUpdateManifest()

  const loaded = await prepareUpdateInstaller(manifest)
  expect(loaded).toMatchObject({ sha256: manifest.sha256, size: manifest.fileSize, reused: false })
  expect(sha256(readFileSync(loaded.target))).toBe(manifest.sha256)
  // A single name proves that both old files and the partial one of this load are gone. The twelve
  // figures are the start of the published hash.
  expect(files()).toEqual([expect.stringMatching(/^QuorvoOnline-Setup-2\.0\.0-\w+-[0-9a-f]{12}\.exe$/)])
  expect(updateState()).toMatchObject({ status: 'downloading', bytesTotal: manifest.fileSize })

  // The installer's address now answers with an error, so this can only succeed from the file
  // already on disk.
  shop.cloud.when(installer, { status: 500 })
  expect(await prepareUpdateInstaller(manifest)).toEqual({ ...loaded, reused: true })
})

// The first value spoils the release as published, the second what the server plays for it. In the
// last row the release is sound, but a web page comes in its place.
test.each([
  ['hash', {}, 'SHA-256 do instalador não confere. A atualização foi bloqueada por segurança.'],
  ['half', {}, 'O instalador recebido está incompleto ou tem tamanho incorreto.'],
  ['text', {}, 'O arquivo publicado não é um instalador EXE válido do Windows.'],
  [undefined, { as: 'html' }, /^O link retornou uma página em vez do instalador\./],
] as const)('a bad release (%s, %j) is refused at once, remembered, and leaves nothing', async (fault, played, why) => {
  const { installer } = shop.cloud.publishRelease('2.0.0', fault)
  shop.cloud.when(installer, played)
  const manifest = await fetchUpdateManifest()
  await expect(prepareUpdateInstaller(manifest)).rejects.toThrow(why)
  expect(files()).toEqual([])
  expect(refusedInstaller(manifest)).toMatch(why)
  // The memory belongs to the hash, not to the version: the same version published again with
  // other content gets its chance.
  expect(refusedInstaller({ ...manifest, sha256: '0'.repeat(64) })).toBe('')
})

// Both failures end the attempt without a retry, yet neither says anything about the content of
// the file. So nothing is noted, and a later run may ask again.
test.each([
  [{ status: 404 }, 'Download HTTP 404'],
  [{ status: 302, headers: { location: 'http://elsewhere.test/' } }, /^Atualização bloqueada: o endereço/],
])('a file that is not there yet (%j) is asked for again later', async (played, why) => {
  const { installer } = shop.cloud.publishRelease('2.1.0')
  shop.cloud.when(installer, played)
  const manifest = await fetchUpdateManifest()
  await expect(prepareUpdateInstaller(manifest)).rejects.toThrow(why)
  expect(refusedInstaller(manifest)).toBe('')
})

test('a silent line ends, and more than was published ends at the excess', async () => {
  // The repeated letters make the body begin with MZ, as Windows programs do.
  const body = Buffer.alloc(200_000, 'MZ')
  // The answer is begun and never ended, and it declares no length.
  const url = await serve((_, response) => void response.write(body))
  const target = join(autoUpdateDirectory(), 'setup.exe')
  const load = (fileSize: number) =>
    download({
      ...{ url, target, idleMs: 200 },
      manifest: normalizeUpdateManifest({ version: '2.0.0', sha256: sha256(body), fileSize }, url),
      resolveResponse: resolveInstallerResponse,
    })
  // With no size published, the end can't be known, so the load waits until 200 ms of silence stop
  // it. In the next case 199,999 bytes are published and 200,000 arrive, so the one byte too many
  // stops it without waiting for the silence.
  await expect(load(0)).rejects.toThrow('O download parou de responder. Confira a conexão e tente novamente.')
  await expect(load(body.length - 1)).rejects.toThrow('Tamanho do instalador não confere.')
  expect(files()).toEqual([])
})

test('on a full disk nothing is loaded, and the line is hung up', async () => {
  // The body is large so that it is unlikely to have been sent completely before the refusal; the
  // close then comes from the hang-up.
  const body = Buffer.alloc(30_000_000, 'MZ')
  const hungUp = vi.fn()
  const url = await serve((_, response) => void response.on('close', hungUp).end(body))
  // Only the first call fails. A second attempt would find room and succeed, so the rejection also
  // proves that a full disk isn't retried.
  vi.mocked(assertRoom).mockImplementationOnce(() => {
    throw new Failure('ENOSPC', 'O disco deste computador está cheio.')
  })
  const manifest = normalizeUpdateManifest({ version: '2.0.0', installerUrl: url, sha256: sha256(body) }, url)
  await expect(prepareUpdateInstaller(manifest)).rejects.toThrow('O disco deste computador está cheio.')
  await vi.waitFor(() => expect(hungUp).toHaveBeenCalledOnce())
  expect(files()).toEqual([])
})

test('five redirects are followed, not six, and never an address with a password', async () => {
  // The path counts the redirects left: /5 leads through /4 down to /0, which answers 200 after
  // five steps, while /6 would need six.
  const url = await serve(({ url: path }, response) => {
    const left = Number(path?.slice(1))
    response.writeHead(left ? 302 : 200, left ? { location: `/${left - 1}` } : {}).end()
  })
  expect((await fetchSecure(`${url}/5`)).status).toBe(200)
  await expect(fetchSecure(`${url}/6`)).rejects.toThrow('Redirecionamento inválido ou excessivo')
  // A password in the address, plain HTTP to another host, and a text that is no address: all
  // three get the same refusal.
  for (const address of [url.replace('//', '//rita:segredo@'), 'http://cloud.test/', 'nowhere'])
    await expect(fetchSecure(address)).rejects.toThrow('precisam usar HTTPS, sem credenciais na URL.')
})

test("the file service's warning page leads to the file", async () => {
  // Without a form on the page, the address is built from the file's id alone.
  expect(googleDriveConfirmationUrl('<p>Too large to scan</p>', 'a1')).toBe(
    'https://drive.usercontent.google.com/download?id=a1&export=download&confirm=t',
  )
  const body = Buffer.alloc(200_000, 'MZ')
  const url = await serve(({ url: path }, response) => {
    // The path shows how the form was read: its own a=1 stays, the nameless field is dropped, and
    // x&amp;y is first decoded to x&y and then written as x%26y. Any other path gets the page
    // again, so a wrong reading would end in a refusal.
    if (path === '/confirmed?a=1&id=a1&export=download&confirm=x%26y') return void response.end(body)
    response.setHeader('content-type', 'text/html')
    response.end(`<form id="download-form" action="${url}/confirmed?a=1">
      <input type="hidden" name="id" value="a1"><input type=hidden><input type="hidden" name="confirm" value="x&amp;y">`)
  })
  const manifest = { version: '2.0.0', installerUrl: `${url}/?id=a1`, sha256: sha256(body) }
  expect(await prepareUpdateInstaller(normalizeUpdateManifest(manifest, url))).toMatchObject({ size: body.length })
})

// Each false has its own reason: the file lies above the folder, in a folder within it, is itself
// a link, or doesn't exist. The link's target is a real file, so following it would wrongly give
// true.
test('only files of the folder itself are ever deleted', () => {
  const folder = autoUpdateDirectory()
  mkdirSync(join(folder, 'inner'))
  for (const name of ['setup.exe', '../outside.exe', 'inner/setup.exe']) writeFileSync(join(folder, name), '')
  symlinkSync(join(folder, '../outside.exe'), join(folder, 'link.exe'))
  expect(
    ['setup.exe', '../outside.exe', 'inner/setup.exe', 'link.exe', 'missing.exe'].map(name =>
      cacheFile(folder, join(folder, name)),
    ),
  ).toEqual([true, false, false, false, false])
  // A profile that was moved to a larger disk.
  symlinkSync(folder, `${folder}-moved`)
  // Here the link is the folder, not the file, and both sides are resolved before they are
  // compared.
  expect(cacheFile(`${folder}-moved`, join(`${folder}-moved`, 'setup.exe'))).toBe(true)
})
