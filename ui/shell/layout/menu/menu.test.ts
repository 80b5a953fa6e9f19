import { expect, test } from 'vitest'
import { mainMenu, searchMenuRows } from './menu'

test.each([
  ['relatorios DELIVERY', ['/delivery-relatorios']],
  ['carnê', ['/fiados']],
  ['  comissão   vendedor ', ['/vendedores']],
  ['pdv-pet', ['/pdv-petshop']],
  ['ajuda', ['/suporte', '/tutoriais']],
  ['vendas xyz', []],
])('the search "%s" finds %j', (query, routes) => {
  expect(searchMenuRows(mainMenu, query).map(({ route }) => route)).toEqual(routes)
})

test('an empty search keeps the whole menu', () => {
  expect(searchMenuRows(mainMenu, ' ')).toEqual(mainMenu)
})
