/*
 * Checks that a found place yields settings only for the parts it knows, with coordinates turned
 * into text.
 */
import { expect, test } from 'vitest'
import { placeSettings } from './place'

test('what a found place does not know stays as it was written', () => {
  const place = { address: 'Rua B', number: '', neighborhood: '', city: 'Santos', state: 'SP', zip: '' }
  // toEqual would fail on an extra company_number of ''.
  expect(placeSettings({ ...place, label: '', latitude: -23.9, longitude: -46.3, coordinatesReady: true })).toEqual({
    company_address: 'Rua B',
    company_city: 'Santos',
    company_state: 'SP',
    company_latitude: '-23.9',
    company_longitude: '-46.3',
  })
})
