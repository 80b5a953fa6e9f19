import { expect, test } from 'vitest'
import type { Place } from '../later'
import { bestPlace, placeSettings } from './place'

const nowhere: Place = { address: 'Rua A', number: '', city: 'Santos', latitude: 0, longitude: 0 }
const onMap: Place = { address: 'Rua B', lat: '-23.9', lng: -46.3 }

test('a place on the map goes before the first one, and what it does not know stays', () => {
  expect(bestPlace([nowhere, onMap])).toBe(onMap)
  expect(placeSettings(onMap)).toEqual({
    settings: { company_address: 'Rua B', company_latitude: '-23.9', company_longitude: '-46.3' },
    located: true,
  })
  expect(placeSettings(bestPlace([nowhere])!)).toEqual({
    settings: { company_address: 'Rua A', company_city: 'Santos' },
    located: false,
  })
})
