import { expect, test } from 'vitest'
import { PdvDatabase } from './connection'
import { eachRow } from './each-row'

test('rows are handed over one by one, within one another too, and a failure ends it', () => {
  const db = new PdvDatabase(':memory:')
  const from = "FROM json_each('[3,4]') WHERE value > @least ORDER BY value"
  const seen: number[] = []
  const inner = () => eachRow(new PdvDatabase(':memory:'), '7', '', {}, (seven: number) => seen.push(seven))
  eachRow(db, 'value, value * 2', from, { least: 0 }, (value: number, twice: number) => {
    seen.push(value, twice)
    if (value === 3) inner()
  })
  expect(seen).toEqual([3, 6, 7, 4, 8])
  const fail = () => {
    throw new Error('Basta.')
  }
  expect(() => eachRow(db, 'value', from, { least: 3 }, fail)).toThrow('Basta.')
  eachRow(db, 'value', from, { least: 4 }, fail)
  db.close()
})
