/*
 * Compares the number of distinct keys with the number of guides, and lists every path that
 * safeRoutePath refuses.
 */
import { expect, test } from 'vitest'
import { guides } from '../main/assistant/guide'
import { safeRoutePath } from '../ui/shell/safe-route'

test('each guide has a name of its own and leads to a screen that its button may open', () => {
  expect(new Set(guides.map(({ key }) => key)).size).toBe(guides.length)
  expect(guides.filter(({ path }) => !safeRoutePath(path))).toEqual([])
})
