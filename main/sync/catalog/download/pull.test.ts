/*
 * Runs whole pulls of a till against the test shop's cloud. The tests fill the cloud's catalog
 * through publish, bend the answers of one route, and then look at what the till has stored. They
 * cover paging, resuming, the removal of what the Host lacks, damaged answers and a change of
 * company during a request.
 */
import { afterEach, beforeEach, expect, test } from 'vitest'
import type { Fields } from '../../../../common/fields'
import { openShop, type Shop } from '../../../../tests/shop'
import { getSetting, setSetting } from '../../../frame/settings'
import { state } from '../../../frame/state'
import { stockProduct } from '../../../sale/sale-fixtures'
import { catalogRow, here, keyOf } from './catalog-fixtures'
import { pullSharedCatalogChanges } from './pull'

let shop: Shop
beforeEach(async () => {
  shop = await openShop({ cloud: true, settings: { device_role: 'terminal', inventory_rebase535_checked: '1' } })
})
afterEach(() => shop.close())

const route = '/api/sync/catalog/pull'
const names = (count: number, from = 0) => Array.from({ length: count }, (_, at) => `Produto ${from + at}`)

/** What the Host has sent to the cloud. */
function publish(rows: Fields[]): void {
  const company = shop.cloud.state.companies[0]!
  for (const row of rows) {
    // The new revision overrides the one that catalogRow was given, which is why the tests pass 0.
    // Publishing a product again replaces it under its key and makes it newer.
    const revision = ++company.catalogRevision
    company.catalog.set(String(row.catalogKey), {
      photos: [],
      ...row,
      revision,
      stockRevision: revision,
    } as never)
  }
}

test('a new till gets the catalog page by page and goes on where the line was cut', async () => {
  // A terminal asks for 500 at a time, so 1200 products take pages of 500, 500 and 200.
  publish(names(1200).map(name => catalogRow(name, 0)))
  setSetting('initial_master_sync_completed', '0')
  const undo = shop.cloud.when(route, { as: 'half' })
  await expect(pullSharedCatalogChanges()).rejects.toThrow()
  undo()
  // The second pull waits for the first and then begins at revision 1200. Its one page is the
  // empty answer.
  const [first, second] = await Promise.all([pullSharedCatalogChanges({ forceFull: true }), pullSharedCatalogChanges()])
  expect(first).toMatchObject({ applied: 1200, pages: 3, complete: true, currentRevision: 1200, activeCount: 1200 })
  expect(second).toMatchObject({ applied: 0, pages: 1, currentRevision: 1200 })
  const told = shop.pushes.flatMap(({ channel, payload }) =>
    channel === 'sync:login-state' ? [(payload as { message: string }).message] : [],
  )
  expect(told).toContain('Baixando produtos do Host: 500 de 1200...')
  expect(told).toContain('Catalogo do Host recebido: 1200 de 1200.')
})

test('what the Host does not have leaves the till, with its codes', async () => {
  publish([...names(3).map(name => catalogRow(name, 0)), catalogRow('Café', 0, { barcode: '789' })])
  stockProduct({ name: 'Pó', barcode: '789', cloud_sync_key: keyOf('another company'), cloud_revision: 900 })
  stockProduct({ name: 'Sobra' })
  await pullSharedCatalogChanges()
  // Three products from the cloud plus the two local ones. Café is missing because Pó holds its
  // barcode.
  expect(here('name')).toHaveLength(5)
  expect(getSetting('catalog_conflict_warning')).toContain('789')
  // The one applied product is Café, which gets its turn once Pó has left and 789 is free.
  expect(await pullSharedCatalogChanges({ forceFull: true })).toMatchObject({ removedLocalExtras: 2, applied: 1 })
  expect(here('name', 'barcode')).toEqual([
    { name: 'Café', barcode: '789' },
    ...names(3).map(name => ({ name, barcode: null })),
  ])
  expect(getSetting('catalog_conflict_warning')).toBe('')
})

/**
 * Some of these answers can't be read at all. Others look valid but leave products out, and must
 * not pass for a complete catalog.
 */
const badAnswers: [name: string, behaviour: Parameters<Shop['cloud']['when']>[1]][] = [
  ['without its products', { fields: { rows: undefined } }],
  ['with half of them', { fields: { rows: [catalogRow('Produto 0', 1)], hasMore: false } }],
  ['with none', { fields: { rows: [], hasMore: false } }],
  [
    'with keys of another length',
    { fields: { rows: names(3).map(name => ({ ...catalogRow(name, 1), catalogKey: 'abc' })) } },
  ],
  ['that is beyond all revisions', { fields: { nextSince: 9e12 } }],
  ['that is a web page', { as: 'html' }],
  ['that ends in the middle', { as: 'half' }],
]
test.each(badAnswers)('an answer %s takes nothing from a till', async (_, behaviour) => {
  publish(names(3).map(name => catalogRow(name, 0)))
  await pullSharedCatalogChanges({ forceFull: true })
  const before = here('name', 'price', 'stock', 'active')
  const undo = shop.cloud.when(route, behaviour)
  // Whether the pull fails or accepts the answer doesn't matter here; only what the till has
  // afterwards counts.
  await pullSharedCatalogChanges({ forceFull: true }).catch(() => {})
  expect(here('name', 'price', 'stock', 'active')).toEqual(before)
  undo()
  // This product gets revision 4. If a bad answer had carried the cursor beyond it, say to 9e12,
  // it would not arrive any more.
  publish([catalogRow('Produto 1', 0, { price: 12 })])
  await pullSharedCatalogChanges()
  expect(here('price')).toContainEqual({ price: 12 })
})

test('an answer that arrives after a change of company is nobody’s', async () => {
  publish([catalogRow('Arroz', 0)])
  shop.cloud.when(route, { late: 40 })
  // The expectations are attached at once, so neither rejection is left unhandled. The first pull
  // is waiting for its answer when the company changes; the second is still waiting for its turn
  // and fails before it asks.
  const [pull, next] = [pullSharedCatalogChanges(), pullSharedCatalogChanges()].map(pulled =>
    expect(pulled).rejects.toThrow(),
  )
  await new Promise(resolve => setTimeout(resolve, 20))
  state.tenantRuntimeEpoch++
  await Promise.all([pull, next])
  expect(here('name')).toEqual([])
})
