/*
 * Checks how loosely written vehicle data is brought into one form: the kind, the year found in a
 * text, the one-line label and the whole record. The functions work on plain values, so no shop is
 * opened.
 */
import { expect, test } from 'vitest'
import { normalizeVehicle, normalizeVehicleType, vehicleLabel, yearIn } from './vehicle'

test('a kind of vehicle is known by its names; the rest are cars', () => {
  // 'constructor' has to end as a car: names are compared with the written lists and not looked up
  // as keys of an object, which would inherit that one.
  expect([' motos ', 'MOTO', 'Caminhões', 'truck', 'constructor', '', null].map(normalizeVehicleType)).toEqual([
    'motorcycle',
    'motorcycle',
    'truck',
    'truck',
    'car',
    'car',
    'car',
  ])
})

test.each([
  ['uno 2012', 2012],
  ['2014 Gasolina', 2014],
  ['uno 12', 0],
  ['32000 Gasolina', 0],
])('"%s" names the year %i', (text, year) => expect(yearIn(text)).toBe(year))

const uno = { make: 'Fiat', model: 'Uno', version: 'Way', engine: '1.0' }

test.each([
  { years: { year_start: 2010, year_end: 2014 }, label: 'Fiat • Uno • Way • 2010–2014 • 1.0' },
  { years: { year_start: 2012, year_end: 2012 }, label: 'Fiat • Uno • Way • 2012 • 1.0' },
  { years: { yearStart: 2012 }, label: 'Fiat • Uno • Way • 2012 • 1.0' },
  { years: { year_start: 0, year_end: 0 }, label: 'Fiat • Uno • Way • todos os anos • 1.0' },
])('its years stand in its line: $label', ({ years, label }) => {
  expect(vehicleLabel({ ...uno, ...years })).toBe(label)
})

test('a stored row and a typed form become the same record', () => {
  const typed = { make: 'Fiat', model: 'Uno', yearStart: 2015, yearEnd: 2010, chassisStart: '9bd', features: 'abs' }
  // The end may not lie before the start, so 2010 is raised to 2015; 'abs' is no JSON and becomes
  // an empty list.
  expect(normalizeVehicle(typed)).toMatchObject({
    yearStart: 2015,
    yearEnd: 2015,
    chassisStart: '9BD',
    featuresJson: '[]',
  })
  const stored = { make: 'Fiat', model: 'Uno', year: 2012, features_json: '["abs"]', active: 0 }
  expect(normalizeVehicle(stored)).toMatchObject({ yearStart: 2012, yearEnd: 2012, featuresJson: '["abs"]', active: 0 })
})
