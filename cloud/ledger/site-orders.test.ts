/*
 * Checks across a restart that marketplace orders delivered earlier leave the stock alone, and
 * that one delivered afterwards lowers it once. The first cloud writes its state to a file in a
 * temporary folder, the test edits that file, and a second cloud starts from it.
 */
import { mkdtempSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { afterEach, beforeEach, expect, test } from 'vitest'
import { twoComputers } from '../computer'
import { changeOrder } from '../routes/store/store'
import { startCloud } from '../server'
import { readState, writeState } from '../state-file'

let folder: string
beforeEach(() => {
  folder = mkdtempSync(join(tmpdir(), 'cloud-'))
})
afterEach(() => rmSync(folder, { recursive: true, force: true }))

test('what marketplaces delivered before their goods left the stock never does; what is on its way leaves it once', async () => {
  const stateFile = join(folder, 'state.json')
  const { cloud, company, host } = await twoComputers({ stateFile, https: false })
  cloud.openStore(company)
  const [catalogKey, barcode] = ['a'.repeat(64), '7891000100103']
  const product = { name: 'Cola', stock: 10, barcode, variants: [] }
  await host.post('/api/sync/catalog/push', { products: [{ catalogKey, baseRevision: 0, product }] })
  const items = [{ name: 'Cola', price: 8, barcode }]
  const statuses = ['delivered', 'out_for_delivery']
  for (const status of statuses) cloud.orderOnline(company, { source: 'ifood', paid: true, items, fields: { status } })
  await cloud.close()
  const before = readState(stateFile)
  // Without this list the file looks like one from before it was kept, so the second start has to
  // work out which orders were already delivered.
  delete before.companies[0]!.store!.neverTaken
  writeState(stateFile, before)

  const later = await startCloud({ stateFile, https: false })
  // The second cloud has a state of its own, so `company` from the first no longer tells anything.
  const known = later.state.companies[0]!
  for (const status of ['delivered', 'completed'])
    for (const order of known.store!.orders) changeOrder(known, order, { status })
  // Both orders pass through both statuses, yet only the one that was on its way takes its single
  // piece: 10 - 1 = 9.
  expect(known.catalog.get(catalogKey)!.product.stock).toBe(9)
  await later.close()
})
