/*
 * Checks the toggling of restore choices by a run of presses, where each press starts from what
 * the one before left.
 */
import { expect, test } from 'vitest'
import { toggleRestoreChoice } from './restore-choice'

test('the whole copy and the barcodes go alone, parts go together', () => {
  let chosen = ['full']
  const press = (value: string) => {
    chosen = toggleRestoreChoice(chosen, value)
    return chosen
  }
  expect(press('customers')).toEqual(['customers'])
  expect(press('sales')).toEqual(['customers', 'sales'])
  expect(press('barcodes')).toEqual(['barcodes'])
  // The barcodes leave as soon as a part is pressed.
  expect(press('finance')).toEqual(['finance'])
  expect(press('finance')).toEqual([])
  expect(press('full')).toEqual(['full'])
})
