import { expect, test } from 'vitest'
import { startingTerms, usualTerms, withDefaults } from './terms'

test('a sale that could not be stored goes on from its terms, but for the PIN', () => {
  const agreed = { installments: 3, installmentDueDates: ['2026-02-01', '2026-03-10', '2026-04-02'], adminPin: '9999' }
  const again = startingTerms(usualTerms, false, agreed)
  expect(withDefaults(again, usualTerms, new Set(Object.keys(agreed)), false)).toMatchObject({
    installments: 3,
    installmentDueDates: agreed.installmentDueDates,
    adminPin: '',
  })
})
