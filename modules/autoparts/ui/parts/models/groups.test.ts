/*
 * Checks how catalog rows are grouped into models and how an answer is narrowed to the years of
 * one model.
 */
import { expect, test } from 'vitest'
import type { ListedVehicle } from '../../../main/records'
import { modelGroups, yearsOf } from './groups'

const car = (id: number, more: object = {}) =>
  ({
    id,
    vehicle_type: 'car',
    make: 'Fiat',
    model: 'Uno',
    version: '',
    source: 'fipe',
    year_start: 0,
    ...more,
  }) as ListedVehicle

test('the years of a model stand together, versions typed by hand apart', () => {
  const groups = modelGroups([
    car(1),
    car(2, { make: 'FIAT', year_start: 2012, version: 'Flex' }),
    car(3, { source: 'manual', version: '1.0' }),
    car(4, { source: 'manual', version: '1.6', year_start: 2010 }),
  ])
  // "FIAT" folds to "Fiat" and a fipe version stays out of the key, so 1 and 2 share a group whose
  // base is the yearless 1.
  expect(groups.map(({ base, rows, hasYears }) => [base.id, rows.length, hasYears])).toEqual([
    [1, 2, true],
    [3, 1, false],
    [4, 1, true],
  ])
})

test('an answer about a model may hold others', () => {
  const rows = [car(1), car(2, { year_start: 2012 }), car(3, { year_start: 2012, model: 'Uno Way' })]
  // Row 1 drops out for having no year, row 3 for its model.
  expect(yearsOf(car(1), rows).map(({ id }) => id)).toEqual([2])
})
