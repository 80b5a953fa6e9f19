/*
 * Pins which calls a save of a spare part's details makes. The details are loaded through a fake
 * channel function, changes are spread over them, and savePartDetails gets both states; the
 * recorded calls show which groups went out and with what payload. A change outside the groups
 * must cause no call, and details that failed to load must not be overwritten.
 */
import { expect, test, vi } from 'vitest'
import type { Fields } from '../../../../common/fields'
import { loadPartDetails, partChanges, savePartDetails } from './spare-part'

const answer = {
  fitments: [
    { vehicle_id: 4, make: 'Fiat', model: 'Uno', position: 'front', features_json: '["abs"]' },
    { vehicle_id: 9, make: 'VW', model: 'Gol', position: 'rear' },
  ],
  relations: [{ related_product_id: 2, relation_type: 'similar' }],
  locations: [{ shelf: 'A1' }],
}

/**
 * Every channel gets the same answer, and the mock keeps the channel and payload of each call.
 */
const answering = (answers: unknown) => vi.fn(async (_channel: string, _payload: unknown) => answers)

/** What a save sends when these fields were changed in the form. */
async function sent(changes: Fields, loaded?: Fields) {
  // A case can hand in its own loaded details, as the one with the failed load does.
  const opened = loaded ?? { part_number: 'P1', price: 9, ...(await loadPartDetails(7, answering(answer))) }
  const ask = answering({})
  const told = await savePartDetails(7, opened, { ...opened, ...changes }, ask)
  return { told, calls: ask.mock.calls }
}

test('only the group that was changed is sent', async () => {
  expect((await sent({ price: 10, name: 'Pastilha' })).calls).toEqual([])
  expect((await sent({ _autoparts_locations: [{ shelf: 'B2' }] })).calls).toEqual([
    ['autoparts:stock-locations:save', { productId: 7, locations: [{ shelf: 'B2' }] }],
  ])
  // The part had one similar relation and now has one kit part. Relations are replaced type by
  // type, so the emptied type needs a call of its own, or the old relation would stay. The
  // related_name is not sent.
  const kit = { related_product_id: 5, relation_type: 'kit_component', quantity: 2, related_name: 'Disco' }
  expect((await sent({ _autoparts_relations: [kit] })).calls.map(([, payload]) => payload)).toEqual([
    { productId: 7, relationType: 'similar', relations: [], mode: 'replace' },
    {
      ...{ productId: 7, relationType: 'kit_component', mode: 'replace' },
      relations: [{ relatedProductId: 5, quantity: 2, notes: '' }],
    },
  ])
})

// The save replaces the technical fields together, so part_number goes along unchanged; price is
// not one of them.
test('one technical field takes all others along, or they would be emptied', async () => {
  const { calls } = await sent({ oem_code: '77' })
  expect(calls).toMatchObject([
    [
      'autoparts:product-metadata:save',
      { productId: 7, part_number: 'P1', oem_code: '77', warranty_months: undefined },
    ],
  ])
  expect(calls[0]![1]).not.toHaveProperty('price')
})

test('a third car leaves what is said of the others', async () => {
  const loaded = await loadPartDetails(7, answering(answer))
  expect(loaded).toMatchObject({ _autoparts_vehicle_names: { 4: 'Fiat • Uno • todos os anos' } })
  // The form shows the position of the first car, front, though car 9 has rear. The empty changed
  // list tells that nobody edited it, so the front in the payload is not meant for car 9.
  const added = { _autoparts_vehicle_ids: [4, 9, 11] }
  expect((await sent(added)).calls).toMatchObject([
    [
      'autoparts:fitments:save',
      {
        ...{ vehicleIds: [4, 9, 11], position: 'front', features: ['abs'] },
        opened: { vehicleIds: [4, 9], changed: [] },
      },
    ],
  ])
  const edited = {
    ...loaded,
    _autoparts_application: { ...(loaded._autoparts_application as object), position: 'left' },
  }
  expect(partChanges(loaded, edited)).toBe(1)
  // Once the position was edited, it is named in changed.
  expect((await sent(edited)).calls).toMatchObject([[expect.any(String), { opened: { changed: ['position'] } }]])
})

test('details that did not come are left as they are', async () => {
  // A failed load still resolves to a record. The emptied relations must then send nothing, as the
  // real ones were never seen, and the operator is told so.
  const loaded = await loadPartDetails(7, vi.fn().mockRejectedValue(new Error('sem resposta')))
  const { told, calls } = await sent({ _autoparts_relations: [], name: 'X' }, loaded)
  expect(told).toContain('ficaram como estavam')
  expect(calls).toEqual([])
})
