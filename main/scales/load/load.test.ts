/*
 * Drives the scale load through its channels in a shop opened anew for each test, with real files
 * below the shop's own root. The helpers build on each other: choose picks the folder, exported
 * adds a reviewed export, and automatic then turns on the following of the catalog. The tests call
 * refreshScaleLoad directly instead of waiting for a timer. Results are read from the file, the
 * stored configuration and the pushed notices.
 */
import { existsSync, readdirSync, readFileSync, rmSync, statSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { afterEach, beforeEach, expect, test } from 'vitest'
import { julianaPin, openShop, ritaPin, type Shop } from '../../../tests/shop'
import { beginTenantRuntimeTransition } from '../../database/companies/switch'
import { accountStorageKey, setSetting } from '../../frame/settings'
import { stockProduct } from '../../sale/sale-fixtures'
import { refreshScaleLoad } from './background'
import { privateIp } from './network'

let shop: Shop
let bread: number
let chosen: string
beforeEach(async () => {
  // Without a tenant_id openCompany throws, and the channels that need a company would fail.
  shop = await openShop({ login: ritaPin, settings: { tenant_id: 'padaria' } })
  bread = stockProduct({ name: 'Pão Francês', unit: 'KG', price: 14.9, scale_code: '1' })
  chosen = join(shop.desktop.root, 'integração')
})
afterEach(() => shop.close())

const terms = { department: 1, validityDays: '0' }
const folder = () => join(chosen, `Quorvo-${accountStorageKey()}`)
const file = () => join(folder(), 'ITENSMGV.TXT')
/**
 * Department, unit and PLU take the first nine characters, then six digits hold the cents:
 * "001490" is 14.9.
 */
const priceInFile = () => Number(readFileSync(file(), 'ascii').slice(9, 15)) / 100
const setPrice = (price: number) => shop.db.prepare('UPDATE products SET price = ? WHERE id = ?').run(price, bread)
const reviewed = async () => (await shop.invoke('scale:catalog-preview', terms)).reviewHash
const status = () => shop.invoke('scale:catalog-status')

async function choose() {
  // Queued before the call, since configure asks for the folder while it runs.
  shop.desktop.answers.push(chosen)
  return shop.invoke('scale:catalog-configure', { ...terms, chooseFolder: true })
}

async function exported() {
  await choose()
  return shop.invoke('scale:catalog-export', { reviewHash: await reviewed() })
}

async function automatic() {
  await exported()
  // Needs the folder that exported chose: choosing one stores automatic as false, and turning it
  // on without one is refused.
  await shop.invoke('scale:catalog-configure', { ...terms, automatic: true, reviewHash: await reviewed() })
}

test('only what was reviewed is written', async () => {
  // No validity has been stored yet, so it is still empty and the catalog refuses the terms before
  // a folder is asked for.
  await expect(shop.invoke('scale:catalog-configure', { department: 1, chooseFolder: true })).rejects.toThrow(
    'validade',
  )
  // No answer is queued here, so the dialog counts as cancelled and the stored configuration stays
  // as it was.
  expect(await shop.invoke('scale:catalog-configure', { ...terms, chooseFolder: true })).toMatchObject({
    cancelled: true,
    folder: '',
  })
  expect(await choose()).toMatchObject({ folder: folder(), lastExport: null, automatic: false })
  const reviewHash = await reviewed()
  // The price is part of the record, so the hash from before no longer fits.
  setPrice(15.9)
  await expect(shop.invoke('scale:catalog-export', { reviewHash })).rejects.toThrow('Os dados mudaram')
  // Somebody at the page cannot pass for the program's own timer.
  const asTimer = { automatic: true } as object
  await expect(shop.invoke('scale:catalog-export', asTimer)).rejects.toThrow('Os dados mudaram')
  expect(existsSync(file())).toBe(false)

  expect(await shop.invoke('scale:catalog-export', { reviewHash: await reviewed() })).toMatchObject({
    file: file(),
    count: 1,
    lastError: '',
    deliveredToScale: false,
  })
  expect(priceInFile()).toBe(15.9)
  expect(readdirSync(folder())).toEqual(['ITENSMGV.TXT'])
})

test('the file follows the catalog, and whoever changed nothing writes nothing', async () => {
  await automatic()
  setPrice(16.5)
  await refreshScaleLoad()
  expect(priceInFile()).toBe(16.5)
  const settings = join(shop.desktop.folder('userData'), 'scale-catalog518')
  // A file that was replaced would show another inode, even with the same content.
  const written = () => [file(), join(settings, readdirSync(settings)[0]!)].map(path => statSync(path).ino)
  const before = written()
  await refreshScaleLoad()
  expect(written()).toEqual(before)
  // The program of the scale takes the file away when it has it.
  rmSync(file())
  // The catalog still has the hash stored last, and an automatic write ends there, before it looks
  // at the folder.
  await refreshScaleLoad()
  expect(existsSync(file())).toBe(false)
})

test('a product that stops the load leaves the old file whole and is told once, and again after a start', async () => {
  await automatic()
  // LT is neither KG nor UN: one refused product is enough to stop the whole load.
  const milk = stockProduct({ name: 'Leite', unit: 'LT', price: 9, scale_code: '2' })
  const notices = () => shop.pushes.filter(({ channel }) => channel === 'notification:center').map(one => one.payload)
  await refreshScaleLoad()
  await refreshScaleLoad()
  expect(notices()).toEqual([
    expect.objectContaining({
      message: expect.stringMatching(/somente produtos em KG ou UN\..* preservada sem alterações\.$/),
      route: expect.stringMatching(/^\/equipamentos\b/),
    }),
  ])
  expect([priceInFile(), (await status()).lastError]).toEqual([14.9, expect.stringContaining('KG ou UN')])

  // The same trouble must be told a second time after this, although its error is already stored.
  beginTenantRuntimeTransition()
  shop.login(ritaPin)
  await refreshScaleLoad()
  expect(notices()).toHaveLength(2)
  shop.db.prepare("UPDATE products SET unit = 'UN' WHERE id = ?").run(milk)
  await refreshScaleLoad()
  expect(await status()).toMatchObject({ lastError: '', lastCount: 2 })
})

test('another company has a load of its own', async () => {
  await automatic()
  // Not awaited: configure must still hold the company it started with while the company changes
  // under it.
  const choosing = choose()
  beginTenantRuntimeTransition()
  shop.login(ritaPin)
  await expect(choosing).rejects.toThrow('A empresa mudou')

  const own = join(shop.desktop.folder('userData'), 'scale-catalog518')
  const settings = readFileSync(join(own, `${accountStorageKey()}.json`))
  setSetting('tenant_id', 'outra')
  expect(await status()).toMatchObject({ folder: '', automatic: false, validityDays: '' })
  // As it comes back with the wrong backup.
  writeFileSync(join(own, `${accountStorageKey()}.json`), settings)
  // Without a new price the hash would equal the stored one, and write would return before it
  // compares the folders.
  setPrice(1)
  await refreshScaleLoad()
  expect((await status()).lastError).toBe('Selecione novamente a pasta desta empresa.')
  setSetting('tenant_id', '')
  await expect(status()).rejects.toThrow('Entre na empresa')
})

test('a folder that takes no file is told in a sentence', async () => {
  await choose()
  // mkdir cannot make the company's folder below a plain file, so the export fails; the folder
  // then does not exist, which is what open complains of.
  writeFileSync(chosen, 'a file where the folder was')
  await expect(shop.invoke('scale:catalog-export', { reviewHash: await reviewed() })).rejects.toThrow(
    'A pasta de integração não recebeu o arquivo',
  )
  await expect(shop.invoke('scale:catalog-open')).rejects.toThrow('Gere o arquivo antes')
})

test('only the owner sets it up, and the maker’s page opens where it is known', async () => {
  await expect(shop.invoke('scale:urano-download')).rejects.toThrow('não está configurado')
  setSetting('scale_load_program_url', 'https://example.com/programa')
  await shop.invoke('scale:urano-download')
  expect(shop.desktop.opened).toEqual(['https://example.com/programa'])
  shop.login(julianaPin)
  await expect(status()).rejects.toThrow(
    'Somente o proprietário ou um administrador pode configurar a integração da balança.',
  )
})

test('the network test reaches nobody outside the shop', async () => {
  // 172.16 and 172.31 are the ends of their range, and the other list holds the neighbours on both
  // sides. Leading zeros pass; a trailing blank does not.
  const inside = ['10.0.0.5', '172.16.0.1', '172.31.255.255', '192.168.001.010']
  const outside = ['172.15.0.1', '172.32.0.1', '127.0.0.1', '192.168.1', '192.168.1.256', '8.8.8.8', '10.0.0.1 ', '']
  expect(inside.filter(privateIp)).toEqual(inside)
  expect(outside.filter(privateIp)).toEqual([])
  await expect(shop.invoke('scale:network-test', { host: '127.0.0.1' })).rejects.toThrow('Informe o IP local')
  await expect(shop.invoke('scale:network-test', { host: '10.0.0.5', port: 70_000 })).rejects.toThrow('uma porta')
})
