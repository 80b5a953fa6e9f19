import { expect, test } from 'vitest'
import { safeRoutePath } from './safe-route'

test.each([
  ['/vendas?de=2026-03-01', true],
  ['/', true],
  ['/vendas#x', false],
  ['//vendas', false],
  ['/vendas\\x', false],
  ['/vendas?a\nb', false],
  ['/categorias', false],
  ['vendas', false],
  [undefined, false],
])('%s opens: %s', (path, opens) => {
  expect(safeRoutePath(path)).toBe(opens ? path : undefined)
})

test('an endless path opens nothing', () => {
  expect(safeRoutePath('/vendas?'.padEnd(2500, 'a'))).toHaveLength(2500)
  expect(safeRoutePath('/vendas?'.padEnd(2501, 'a'))).toBeUndefined()
})
