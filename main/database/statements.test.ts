/*
 * Checks that a cached statement, which one caller switched to single values or arrays, answers
 * the next caller with row objects again.
 */
import { expect, test } from 'vitest'
import { PdvDatabase } from './connection'
import { statement } from './statements'

test('who asks for a row gets one, although somebody asked the same text for its value', () => {
  const db = new PdvDatabase(':memory:')
  const ask = () => statement(db, 'SELECT ? AS name')
  expect(ask().pluck().get('Ana')).toBe('Ana')
  expect(ask().get('Ana')).toEqual({ name: 'Ana' })
  expect(ask().raw().get('Ana')).toEqual(['Ana'])
  expect(ask().get('Ana')).toEqual({ name: 'Ana' })
  db.close()
})
