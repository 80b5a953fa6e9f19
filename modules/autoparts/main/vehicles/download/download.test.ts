/*
 * Runs the catalog downloads through the shop's channels against one test server that plays both
 * the company's cloud and the public price table. `openHost` prepares such a shop, `runWhole`
 * starts a full run and waits for its end, and `count` looks at the active rows directly. The
 * tests then change single answers with `cloud.when` and check what is stored, reported or
 * refused.
 */
import { expect, test, vi } from 'vitest'
import { setSetting } from '../../../../../main/frame/settings'
import { state } from '../../../../../main/frame/state'
import { openTill } from '../../../../../main/sale/sale-fixtures'
import { ritaPin, type Shop } from '../../../../../tests/shop'
import { modelYear } from './years'

test.each([
  ['2014 Gasolina', { year: 2014, fuel: 'Gasolina' }],
  ['2011 (Flex)', { year: 2011, fuel: 'Flex' }],
  ['32000 Gasolina', null],
])('"%s" names its year, or none', (label, year) => expect(modelYear(label)).toEqual(year))

async function openHost(): Promise<Shop> {
  const shop = await openTill({ cloud: true, login: ritaPin, at: undefined })
  // Both sources sit at one address and differ only by path, so a test can let `/api/...` fail
  // while `/fipe/...` still answers.
  setSetting('vehicle_price_table_url', shop.cloud.url)
  return shop
}

const count = ({ db }: Shop, condition: string) =>
  db.prepare(`SELECT count(*) FROM autoparts_vehicles WHERE active = 1 AND ${condition}`).pluck().get()

async function runWhole(shop: Shop) {
  await shop.invoke('autoparts:catalog:download', { vehicleType: 'car' })
  // The download channel answers while the run still goes on. The expectation inside throws as
  // long as the state is `running`, which makes `waitFor` ask again 50 ms later, for 20 seconds at
  // most.
  return vi.waitFor(
    async () => {
      const run = await shop.invoke('autoparts:catalog:progress')
      expect(run?.state).not.toBe('running')
      return run!
    },
    { timeout: 20_000, interval: 50 },
  )
}

test('a whole catalog ends, though one model has no year and another one always fails', async () => {
  const shop = await openHost()
  // At the usual batch size of 8 the ten models take two batches, 8 and then 2. The two without
  // years count as processed and as missing but no longer as remaining, which is how the run can
  // end.
  expect(await runWhole(shop)).toMatchObject({ state: 'done', processed: 10, remaining: 0, missing: 2, error: '' })
  expect(count(shop, "source_year_id = ''")).toBe(10)
  expect(count(shop, 'year_start > 2026')).toBe(0)

  // What the shop wrote itself stays, and a second run asks only for what is missing.
  shop.db.prepare("UPDATE autoparts_vehicles SET engine = '1.0 8V' WHERE year_start = 2012").run()
  // Syncing the models forgets which ones were asked in vain, so those two are asked again; the
  // other eight have a stored year and are passed over.
  expect(await runWhole(shop)).toMatchObject({ state: 'done', processed: 2, missing: 2 })
  expect(count(shop, "engine = '1.0 8V'")).toBe(1)
})

test('without the cloud the public table answers; without both a sentence does, and the next run goes on', async () => {
  const shop = await openHost()
  shop.cloud.when('/api/autoparts/catalog', { status: 503 })
  expect(await shop.invoke('autoparts:catalog:sync', { vehicleType: 'car' })).toMatchObject({
    source: 'fipe',
    modelCount: 10,
  })
  // The 503 from above still holds, so with this list of makes spoilt no source is left.
  shop.cloud.when('/fipe/api/v1/carros/marcas', { as: 'half' })
  await expect(shop.invoke('autoparts:catalog:sync', {})).rejects.toThrow(
    /^Não foi possível sincronizar carros agora\./,
  )
  // The failed attempt changes the status alone: 10 is the count of the good sync before it.
  expect((await shop.invoke('autoparts:summary')).sync).toMatchObject([{ status: 'error', model_count: 10 }])
  await expect(shop.invoke('autoparts:catalog:sync', { vehicleType: 'moto' })).rejects.toThrow(
    'O catálogo de moto não está selecionado para esta empresa.',
  )
  // Where nothing comes at all, a run that went on would ask for ever.
  shop.cloud.when('*', { as: 'cut' })
  // Both models of this batch fail without any HTTP status, so the batch throws the first failure
  // instead of reporting progress.
  await expect(shop.invoke('autoparts:catalog:sync-years-batch', { limit: 2 })).rejects.toThrow(/^Não foi possível/)
})

test('another company gets nothing of what was asked for before', async () => {
  const shop = await openHost()
  shop.cloud.when('/api/autoparts/catalog', { late: 100 })
  const download = shop.invoke('autoparts:catalog:sync', {})
  // The answer is held back for 100 ms, so the epoch moves on while the download waits, and the
  // context it took at the start no longer fits.
  state.tenantRuntimeEpoch++
  await expect(download).rejects.toThrow(/^A empresa foi trocada/)
  expect(count(shop, 'TRUE')).toBe(0)
})

test('a choice made without a network is newer than the one in the cloud', async () => {
  const shop = await openHost()
  await shop.invoke('autoparts:catalog-preferences:save', { vehicleTypes: ['car'] })
  // Only one request is cut: the save has to keep the choice locally, and later calls reach the
  // cloud again. "caminhão" and "truck" are the same kind and come back as one label.
  shop.cloud.when('/api/autoparts/preferences', { as: 'cut', once: true })
  const saved = await shop.invoke('autoparts:catalog-preferences:save', { vehicleTypes: ['caminhão', 'truck', 'car'] })
  expect(saved).toMatchObject({ ok: true, cloudSynced: false, labels: ['Caminhão', 'Carro'] })
  expect(saved.warning).toMatch(/será reenviada ao Cloud/)
  expect(await shop.invoke('autoparts:catalog-preferences:get')).toMatchObject({
    cloudSynced: true,
    vehicleTypes: ['truck', 'car'],
  })
  // Another computer learns it from the cloud.
  setSetting('autoparts_vehicle_types_json', '["motorcycle"]')
  expect(await shop.invoke('autoparts:catalog-preferences:get')).toMatchObject({ vehicleTypes: ['truck', 'car'] })
})
