import { expect, test } from 'vitest'
import { activeFilters, asksForOthers, columnOf, firstQuery, type ListQuery, sortOfColumn } from './query'

test('only another question empties what is marked', () => {
  expect(
    [{ page: 2 }, { sort: 'name_asc' }, { pageSize: 50 }].some(change => asksForOthers(change as Partial<ListQuery>)),
  ).toBe(false)
  expect(
    [{ search: 'a' }, { debt: 'all' }, { minDays: '' }].every(change => asksForOthers(change as Partial<ListQuery>)),
  ).toBe(true)
})

test('the filters that are set say what they do, and each can be taken away', () => {
  const words = (change: Partial<ListQuery>) => activeFilters({ ...firstQuery, ...change }).map(filter => filter.words)
  expect(words({})).toEqual([])
  expect(words({ debt: 'booklet_overdue', segment: '60', status: 'inactive' })).toEqual([
    'Carnê atrasado',
    '60+ dias',
    'Somente inativos',
  ])
  // Without a number nothing is filtered yet.
  expect(words({ segment: 'custom' })).toEqual([])
  expect(words({ segment: 'custom', minDays: '10' })).toEqual(['10+ dias'])
  expect(words({ segment: 'custom', minDays: '10', maxDays: '20' })).toEqual(['10 a 20 dias'])
  // Days of an earlier choice are kept for the next time, and hide nobody meanwhile.
  expect(words({ segment: 'all', minDays: '10' })).toEqual([])
  expect(activeFilters({ ...firstQuery, segment: 'custom', maxDays: '0' })).toEqual([
    { words: 'Até 0 dias', without: { segment: 'all', minDays: '', maxDays: '' } },
  ])
})

test('the head of a column goes through its orders', () => {
  expect(columnOf('recent')).toEqual({ key: 'purchase', descending: true })
  expect(sortOfColumn('purchase', 'recent')).toBe('oldest_purchase')
  expect(columnOf('oldest_purchase')).toEqual({ key: 'purchase', descending: false })
  expect(sortOfColumn('purchase', 'oldest_purchase')).toBe('recent')
  expect(sortOfColumn('debt', 'debt_desc')).toBe('debt_desc')
  expect(columnOf('spent_desc')).toBeUndefined()
})
