/*
 * Plays a company of two computers, a Host and a till, against a simulated cloud and follows
 * photos from the Host's files to the till's. An exchange synchronises the Host first and the till
 * after it, so one exchange can carry a change all the way. Between exchanges the tests replace or
 * delete files, hold back or spoil answers, kill the till or move the clock. They then compare the
 * bytes on both computers, and the number of pushes shows whether anything was sent needlessly.
 */
import { mkdirSync, readdirSync, readFileSync, rmSync, writeFileSync } from 'node:fs'
import { dirname, join } from 'node:path'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { type Company, type Computer, openCompany } from '../../../../tests/company'
import { sha256, webp } from '../../../../tests/photo-shop'
import { julianaPin, ritaPin } from '../../../../tests/shop'

/**
 * The imports run when this is called, not when the test file loads. Several of these modules keep
 * state at module level, such as the audit's round, so loading them belongs to opening a computer.
 */
const modules = async () => ({
  ...(await import('../../../access/till/presence')),
  ...(await import('../../../database/companies/active-account')),
  ...(await import('../../../frame/performance')),
  ...(await import('../../../frame/settings')),
  ...(await import('../../../sale/sale-fixtures')),
  ...(await import('../upload/sync')),
  ...(await import('../upload/waiting')),
  ...(await import('./audit')),
  ...(await import('./pending-uploads')),
  ...(await import('./repair')),
})
type Modules = Awaited<ReturnType<typeof modules>>
type Till = Computer<Modules>
let company: Company<Modules>
let host: Till
let till: Till
beforeEach(async () => {
  company = await openCompany({ computers: 2, modules })
  ;[host, till] = company.computers as [Till, Till]
  host.login(ritaPin)
  till.login(julianaPin)
  // Photo work stops as soon as a computer counts as busy, so without this mock passes could be
  // deferred and the tests would depend on timing.
  for (const { modules } of company.computers) vi.spyOn(modules.interactionPerformance, 'busy').mockReturnValue(false)
})
afterEach(() => company.close())

/** Nobody touches it. */
const quiet = ({ modules }: Till) => vi.spyOn(modules.interactionPerformance, 'busy').mockReturnValue(false)
/** A picture in the Host's own folder. */
function picture(name: string, bytes: Uint8Array): string {
  const folder = host.modules.tenantAssetDirectory('product-images')
  mkdirSync(folder, { recursive: true })
  // Writing under a name already used replaces the bytes while the product's stored path stays the
  // same; the tests use this to swap a photo behind the catalog's back.
  writeFileSync(join(folder, name), bytes)
  return join(folder, name)
}
const add = (name: string, image_path: string) => host.modules.stockProduct({ name, image_path, cloud_stock_force: 1 })
/**
 * A name without a row gives undefined despite the cast, and undefined also differs from an empty
 * path.
 */
const pathOf = ({ db }: Till, name: string, table = 'products') =>
  db.prepare<[string], string>(`SELECT image_path FROM ${table} WHERE name = ?`).pluck().get(name) as string
const shown = (computer: Till, name: string, table?: string) => readFileSync(pathOf(computer, name, table))
const exchange = async () => {
  // The order matters: the till can take only what the Host has already pushed.
  for (const computer of [host, till]) expect(await computer.modules.syncSharedCatalog()).toMatchObject({ ok: true })
}
const pushes = () => company.cloud.calls.filter(({ route }) => route === '/api/sync/catalog/push').length

test('every computer shows the Host’s photos, also one that was replaced in its file', async () => {
  const colours = host.desktop.pictureFrom(Buffer.alloc(30 * 20 * 4, 200), 30, 20).png()
  const id = add('Arroz', picture('arroz.webp', webp(20, 10)))
  add('Feijão', picture('feijao.png', colours))
  host.modules.stockVariant({ product_id: id, name: '5 kg', image_path: picture('5kg.webp', webp(7, 7)) })
  await exchange()
  expect(shown(till, 'Arroz')).toEqual(webp(20, 10))
  expect(shown(till, '5 kg', 'product_variants')).toEqual(webp(7, 7))
  // Just the width is compared, because this photo began as a PNG and need not arrive byte for
  // byte.
  expect((await till.desktop.picture(shown(till, 'Feijão'))).width).toBe(30)

  const before = pushes()
  // Signatures and addresses still agree with what was confirmed, so the audit marks no product
  // and the next exchange has nothing to push.
  expect(await host.modules.auditPhotos()).toBe(0)
  expect(host.modules.sharedCatalogPendingUploadCount()).toBe(0)
  await exchange()
  expect(pushes()).toBe(before)

  picture('arroz.webp', webp(21, 11))
  picture('5kg.webp', webp(8, 8))
  // Zero can mean merely that a round ended, since the audit then gets an empty list. The extra
  // call after the loop starts on the products again.
  while (await host.modules.auditPhotos());
  await host.modules.auditPhotos()
  // Two photos changed, but the count is of products, and the variant belongs to Arroz.
  expect(host.modules.sharedCatalogPendingUploadCount()).toBe(1)
  await exchange()
  expect(shown(till, 'Arroz')).toEqual(webp(21, 11))
  expect(shown(till, '5 kg', 'product_variants')).toEqual(webp(8, 8))
  // The Host keeps its own file and does not switch to a copy named by its hash.
  expect(pathOf(host, 'Arroz')).toContain('arroz.webp')
})

test('a photo that cannot come holds up neither its product nor the other photos', async () => {
  // The height follows the length of the name, which gives each product a different photo and
  // hash. Arroz has five letters, so its photo is webp(9, 5), the one spoilt below.
  for (const name of ['Arroz', 'Feijão', 'Café']) add(name, picture(`${name}.webp`, webp(9, name.length)))
  await host.modules.syncSharedCatalog()
  const { files } = company.cloud.state
  const lost = sha256(webp(9, 5))
  const kept = files.get(lost)!
  files.set(lost, { type: 'text/html', base64: 'PGh0bWw+' })
  await till.modules.syncSharedCatalog()
  expect(['Arroz', 'Feijão', 'Café'].map(name => pathOf(till, name) !== '')).toEqual([false, true, true])
  expect(till.modules.getSetting('background_catalog_image_repair_pending')).toBe('1')

  files.set(lost, kept)
  // Now two photos are missing at the till: Arroz, which never came, and Café, whose file is gone.
  // That makes the two repaired images expected at the end.
  rmSync(pathOf(till, 'Café'))
  till.modules.updatePresence({ isSelling: true })
  // With a sale under way the pass returns before it looks at its first photo, hence zero
  // repaired.
  expect(await till.modules.repairSharedCatalogImages()).toMatchObject({ repaired: 0, deferred: true })
  till.modules.updatePresence({ isSelling: false })
  till.modules.scheduleCatalogImageRepair()
  await vi.waitFor(() => expect(till.modules.getSetting('background_catalog_image_repair_pending')).toBe('0'))
  for (const name of ['Arroz', 'Café']) expect(shown(till, name)).toEqual(shown(host, name))
  expect(till.pushes.at(-1)).toMatchObject({ channel: 'sync:data-updated', payload: { repairedImages: 2 } })
})

test('an exchange does not wait for slow photos; they arrive after it', async () => {
  add('Arroz', picture('arroz.webp', webp()))
  await host.modules.syncSharedCatalog()
  const { fetch } = till.desktop
  let answer = () => {}
  const late = new Promise<void>(done => {
    answer = done
  })
  till.desktop.fetch = async (address, request) => {
    // Only requests for photo files are held back; the rest of the exchange goes through, so it
    // can finish while the photo is still on its way.
    if (String(address).includes('/files/')) await late
    return fetch(address, request)
  }
  await till.modules.syncSharedCatalog()
  expect(pathOf(till, 'Arroz')).toBe('')
  answer()
  await vi.waitFor(() => expect(pathOf(till, 'Arroz')).not.toBe(''))
  // One file, named by its content, also shows that no partial download stayed beside it.
  expect(readdirSync(dirname(pathOf(till, 'Arroz')))).toEqual([`${sha256(webp())}.webp`])
})

test('a photo that arrives after its company was left is not stored', async () => {
  add('Arroz', picture('arroz.webp', webp()))
  await host.modules.syncSharedCatalog()
  const { fetch } = till.desktop
  till.desktop.fetch = (address, request) => {
    // The token changes at the moment the photo is requested, so the download starts under one
    // account and its answer arrives under another.
    if (String(address).includes('/files/')) till.modules.setSetting('auth_token', 'de outra empresa')
    return fetch(address, request)
  }
  await expect(till.modules.syncSharedCatalog()).resolves.toMatchObject({ ok: false })
  expect(pathOf(till, 'Arroz')).toBe('')
})

test('photos agree after a lost answer and after a kill among them, and none is sent twice', async () => {
  const names = ['Arroz', 'Feijão', 'Café', 'Sal']
  for (const name of names) add(name, picture(`${name}.webp`, webp(9, name.length)))
  // The cloud takes this push but its answer gets lost, so the Host cannot know that its photos
  // arrived.
  company.cloud.when('/api/sync/catalog/push', { as: 'lost', once: true })
  await host.modules.syncSharedCatalog()
  const killed = till.modules.syncSharedCatalog()
  // The row may not exist yet and would give undefined, so the check is for a truthy path. Polling
  // each millisecond lets the kill fall as soon as possible after the first photo, while others
  // may still be missing.
  await vi.waitFor(() => expect(pathOf(till, 'Arroz')).toBeTruthy(), { interval: 1 })
  // The interrupted exchange might never settle, so it is not awaited alone.
  await Promise.race([killed, till.kill()])
  // The mock is set again on the modules that the till has after the kill.
  quiet(till)
  await exchange()
  for (const name of names) expect(shown(till, name)).toEqual(shown(host, name))
  const before = pushes()
  expect(await host.modules.auditPhotos()).toBe(0)
  await exchange()
  expect(pushes()).toBe(before)
})

test('a Host that lost a variant’s photo gets it back and still takes what the cloud’s panel changes', async () => {
  const id = add('Camiseta', '')
  host.modules.stockVariant({ product_id: id, name: 'M', image_path: picture('m.webp', webp()) })
  await exchange()
  rmSync(pathOf(host, 'M', 'product_variants'))
  // The Host finds no file at the stored path and downloads the cloud's copy. Storing it under a
  // new path also clears the product's payload hash, so the product has news to send; the next
  // exchange gives it the chance before the panel changes the price.
  await exchange()
  expect(shown(host, 'M', 'product_variants')).toEqual(webp())
  await exchange()
  const [catalogKey] = company.account.catalog.keys()
  company.cloud.changeInPanel(company.account, { catalogKey, price: 12 })
  await exchange()
  // A product stuck waiting for upload could miss the panel's price, so the 12 shows that it
  // settled.
  expect(host.db.prepare('SELECT price FROM products WHERE id = ?').pluck().get(id)).toBe(12)
})

test('a file that is no picture sends its product once, which still follows the cloud’s panel', async () => {
  const id = add('Arroz', picture('arroz.png', Buffer.from('não é uma foto, só um texto')))
  await exchange()
  await exchange()
  // Two exchanges, one push: the unusable file must not keep its product waiting and sent again
  // each time.
  expect([pushes(), host.modules.catalogWaitsForUpload()]).toEqual([1, false])
  const [catalogKey] = company.account.catalog.keys()
  company.cloud.changeInPanel(company.account, { catalogKey, price: 12 })
  await exchange()
  expect(host.db.prepare('SELECT price FROM products WHERE id = ?').pluck().get(id)).toBe(12)

  // The path stays the same, but size and times of the file change and with them its signature. No
  // audit is called here, so the exchange has to notice by itself.
  picture('arroz.png', host.desktop.pictureFrom(Buffer.alloc(30 * 20 * 4, 200), 30, 20).png())
  await exchange()
  expect((await till.desktop.picture(shown(till, 'Arroz'))).width).toBe(30)
})

test('photos are fetched and looked through though the clock was set back', async () => {
  add('Arroz', picture('arroz.webp', webp()))
  await exchange()
  const look = () => {
    till.modules.scheduleCatalogImageRepair()
    host.modules.auditHostCatalogImages()
  }
  look()
  // To the end of its round.
  for (let piece = 0; piece < 2; piece++) await host.modules.auditPhotos()
  rmSync(pathOf(till, 'Arroz'))
  picture('arroz.webp', webp(30, 40))
  // The earlier look noted a start that now lies an hour in the future. A plain comparison of
  // elapsed time would hold both tasks back until the clock caught up. Only Date is faked, so
  // timers and waitFor keep running.
  vi.useFakeTimers({ toFake: ['Date'], now: Date.now() - 3_600_000 })
  try {
    look()
    // The till gets the old photo back, because the Host's new one of 30 by 40 has not been
    // pushed; the Host merely marks its product as waiting.
    await vi.waitFor(() => expect(shown(till, 'Arroz')).toEqual(webp()))
    await vi.waitFor(() => expect(host.modules.sharedCatalogPendingUploadCount()).toBe(1))
  } finally {
    vi.useRealTimers()
  }
})
