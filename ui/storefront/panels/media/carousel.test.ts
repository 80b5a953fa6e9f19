/*
 * Checks the carousel's pure functions: telling films from photos by address, moving and changing
 * items, and choosing what the store shows.
 */
import { expect, test } from 'vitest'
import { movedMedia, shownMedia, typedAddress, withMedia } from './carousel'

// Letter case and the query don't matter, and only the last ending counts.
test.each([
  ['https://loja.example/video/Festa.MP4?v=2', 'video'],
  ['https://loja.example/festa.mp4.jpg', 'image'],
])('%s is a %s', (url, kind) => expect(typedAddress(url)).toEqual({ url, kind }))

test('what was moved is numbered anew, and what was removed stays away', () => {
  const list = [{ id: 'a' }, { url: 'without an id' }, { id: 'c' }]
  expect(movedMedia(list, 2, 1)).toEqual([
    { id: 'a', sortOrder: 0 },
    { id: 'c', sortOrder: 1 },
    { url: 'without an id', sortOrder: 2 },
  ])
  // There is no place -1, so the list comes back without new numbers.
  expect(movedMedia(list, 0, -1)).toEqual(list)
  // The second item has no id and is found by its index, 1.
  expect(withMedia(list, '1', { title: 'Festa' })[1]).toEqual({ url: 'without an id', title: 'Festa' })
  expect(withMedia(list, 'gone', { url: 'x' })).toEqual(list)
})

test('the carousel shows what is visible, belongs to no product and has an address', () => {
  // 'first' has no sortOrder and counts as 0, before 1 and 2.
  const catalogMedia = [
    { url: 'third', sortOrder: 2 },
    { url: 'first' },
    { url: 'hidden', active: false },
    { url: 'of a product', productId: 3 },
    { url: '' },
    { url: 'second', sortOrder: 1 },
  ]
  const shown = (config: object) => shownMedia({ catalogMedia, ...config }).map(({ url }) => url)
  expect(shown({ catalog_video_enabled: '1' })).toEqual(['first', 'second', 'third'])
  expect(shown({ catalog_video_enabled: 0 })).toEqual([])
})
