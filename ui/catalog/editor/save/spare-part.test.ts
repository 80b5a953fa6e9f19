import { expect, test, vi } from 'vitest'
import { loadPartDetails, savePartDetails } from './spare-part'

const answer = {
  fitments: [
    { vehicle_id: 4, position: 'dianteira', features_json: '["abs"]' },
    { vehicle_id: 9, position: 'traseira' },
  ],
  relations: [{ related_product_id: 2, relation_type: 'similar' }],
  locations: [{ shelf: 'A1' }],
}

type Ask = typeof import('../../later').askLater
const asked = (answers: unknown) => vi.fn(async (_channel: string, _payload?: unknown) => answers)
const sent = (ask: ReturnType<typeof asked>) => ask.mock.calls

test('only the group that was changed is sent', async () => {
  const loaded = await loadPartDetails(7, asked(answer) as never as Ask)
  expect(loaded).toMatchObject({
    _autoparts_vehicle_ids: [4, 9],
    _autoparts_application: { position: 'dianteira', features: ['abs'], compatibilityStatus: 'confirmed' },
  })
  const nothing = asked({})
  expect(await savePartDetails(7, loaded, { ...loaded, name: 'Pastilha' }, {}, nothing as never as Ask)).toBe('')
  expect(nothing).not.toHaveBeenCalled()

  const shelves = asked({})
  await savePartDetails(7, loaded, { ...loaded, _autoparts_locations: [{ shelf: 'B2' }] }, {}, shelves as never as Ask)
  expect(sent(shelves)).toEqual([['autoparts:stock-locations:save', { productId: 7, locations: [{ shelf: 'B2' }] }]])

  const relations = asked({})
  await savePartDetails(7, loaded, { ...loaded, _autoparts_relations: [] }, {}, relations as never as Ask)
  expect(sent(relations)).toMatchObject([
    ['autoparts:relations:save', { relationType: 'similar', relatedProductIds: [], mode: 'replace' }],
  ])
})

test('details that did not come are left as they are', async () => {
  const lost = vi.fn().mockRejectedValue(new Error('sem resposta'))
  const loaded = await loadPartDetails(7, lost as never as Ask)
  const ask = asked({})
  const warning = await savePartDetails(
    7,
    loaded,
    { ...loaded, _autoparts_relations: [] },
    { name: 'X' },
    ask as never as Ask,
  )
  expect(warning).toContain('ficaram como estavam')
  expect(ask).not.toHaveBeenCalled()
})
