/*
 * Checks which quote stays beside the list when answers arrive late, bring newer data or belong to
 * another question.
 */
import { expect, test } from 'vitest'
import type { Quote } from '../editor/draft'
import { chosenAfter } from './chosen'

/**
 * The cast is enough because only the id and the time are read. Times are compared as text, so
 * they need the same format.
 */
const quote = (id: number, at = '10:00') => ({ id, updated_at: at }) as Quote

test('the quote beside the list changes only with a newer one, or with another question', () => {
  const [saved, other] = [quote(1, '10:05'), quote(2)]
  expect(chosenAfter(undefined, [other], true)).toBeUndefined()
  // The older copy in the list loses, and the very same object comes back.
  expect(chosenAfter(saved, [quote(1, '10:00'), other], false)).toBe(saved)
  expect(chosenAfter(saved, [quote(1, '10:09'), other], false)).toEqual(quote(1, '10:09'))
  // Saved as "approved" under the filter "drafts": the next press is still meant for it.
  expect(chosenAfter(saved, [other], false)).toBe(saved)
  expect(chosenAfter(saved, [other], true)).toBe(other)
  expect(chosenAfter(saved, [], true)).toBeUndefined()
})
