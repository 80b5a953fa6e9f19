/*
 * Checks the access rules through tables of cases, from the menu itself to the three answers for a
 * path that is not in it: where to go, what notice to show, and why a button is closed. Each case
 * builds a place from an account, an operator and a device. The menu is computed from that same
 * place and handed on, so the answers are tested against the rows that person would see.
 */
import { expect, test } from 'vitest'
import { ROLE_DEFAULT_PERMISSIONS } from '../../../common/people/roles'
import { type Place, redirectFrom, refusalAt, visibleMenu, whyClosed } from './access'
import { mainMenu } from './menu/menu'
import { verticalOf } from './vertical'

/**
 * Every menu route counts as having a screen, so a row that is missing is missing because of the
 * place.
 */
const everything = new Set(mainMenu.map(({ route }) => route))
const owner = { role: 'owner', permissions: ['*'] }
const manager = { role: 'manager', permissions: [...ROLE_DEFAULT_PERMISSIONS.manager] }
const cashier = { role: 'cashier', permissions: [...ROLE_DEFAULT_PERMISSIONS.cashier] }
const host = { managed: true, isHost: true }
/**
 * Managed without being the Host is what makes a till lose the routes that the Host keeps.
 */
const terminal = { managed: true, isHost: false }

/**
 * By default an owner sits at the Host with tables switched on, so a case names only what differs.
 */
const at = (account: object, operator = owner, deviceRole = host, tables = true): Place => ({
  operator,
  deviceRole,
  vertical: verticalOf(account, tables),
})
const restaurant = { features: ['restaurant_mode'] }
const routes = (place: Place) => visibleMenu(place, everything).map(({ route }) => route)

// Each row gives a name, a place, routes that must be there and routes that must not.
test.each([
  [
    'auto parts',
    at({ businessModule: 'autopecas' }),
    ['/pdv-autopecas', '/autopecas'],
    ['/pdv', '/comandas', '/devolucoes'],
  ],
  [
    'a pet shop',
    at({ businessModule: 'petshop' }),
    ['/pdv-petshop', '/petshop'],
    ['/pdv', '/autopecas', '/entregas-gas'],
  ],
  ['a gas depot', at({ businessModule: 'gas' }), ['/entregas-gas', '/relatorios-entregas', '/pdv'], ['/comandas']],
  ['a restaurant', at(restaurant), ['/comandas', '/pdv'], ['/petshop']],
  ['a restaurant without tables', at(restaurant, owner, host, false), ['/pdv'], ['/comandas']],
  ['only a kitchen', at({ features: { restaurant_kitchen: true } }), ['/pdv'], ['/comandas']],
  [
    'a terminal',
    at({}, owner, terminal),
    ['/pdv', '/vendas', '/configuracoes'],
    ['/produtos', '/fiscal', '/usuarios', '/retaguarda'],
  ],
  [
    'a cashier',
    at({}, cashier),
    ['/pdv', '/caixa', '/clientes', '/suporte'],
    ['/', '/produtos', '/relatorios', '/configuracoes'],
  ],
])('the menu of %s', (_, place, there, absent) => {
  // Extra rows and another order pass here; only a missing route fails.
  expect(routes(place)).toEqual(expect.arrayContaining(there))
  for (const route of absent) expect(routes(place)).not.toContain(route)
})

// The sales screen is tried first, then the start page, then the first row of the menu. The
// kitchen worker without permissions has neither of the first two and so lands on the first row,
// /lembretes.
test.each([
  ['who may not', '/produtos', at({}, owner, terminal), '/pdv'],
  ['who may', '/vendas', at({}, cashier), undefined],
  ['a path without a menu row', '/venda-rapida', at({}, cashier), undefined],
  ['who takes goods back in a pet shop', '/devolucoes', at({ businessModule: 'petshop' }), undefined],
  ['who may not there', '/devolucoes', at({ businessModule: 'petshop' }, cashier), '/pdv-petshop'],
  ['who may next to nothing', '/', at({}, { role: 'kitchen', permissions: [] }), '/lembretes'],
])('%s is sent on from %s', (_, path, place, target) => {
  expect(redirectFrom(path, place, visibleMenu(place, everything))).toBe(target)
})

// The gates look at the path and the place, never at the menu. A path without a gate, such as
// /pdv, gives no notice. The title carries the index of the case because paths repeat.
test.each([
  ['/fiscal', at({}, owner, terminal), 'Configuração fiscal exclusiva do Host'],
  ['/fiscal', at({}, manager), 'Configuração fiscal exclusiva do Host'],
  ['/fiscal', at({}), undefined],
  ['/relatorios', at({}, manager), undefined],
  ['/relatorios', at({}, cashier), 'Relatórios disponíveis somente para administrador ou gerente'],
  ['/consumos', at({}, manager), 'Consumo interno disponível somente para a administração'],
  ['/pdv', at({}, cashier), undefined],
])('%s %#', (path, place, notice) => {
  expect(refusalAt(path, place)).toBe(notice)
})

// The order of the reasons matters: a cashier without the restaurant mode reads about the plan,
// not about rights, and a restaurant with its tables off reads about the settings. Returns give no
// reason to an owner, as they open by address although the menu lacks them.
test.each([
  ['/fiados', at({}, cashier), 'A tela “Fiados / convênio” não está liberada para este funcionário'],
  ['/comandas', at({ businessModule: 'autopecas' }), 'A tela “Mesas / comandas” não faz parte do plano desta empresa'],
  ['/comandas', at({}, cashier), 'A tela “Mesas / comandas” não faz parte do plano desta empresa'],
  ['/comandas', at(restaurant, owner, host, false), 'A tela “Mesas / comandas” está desligada em Configurações'],
  ['/devolucoes', at({ businessModule: 'autopecas' }), undefined],
  ['/clientes', at({}, cashier), undefined],
])('who pressed a button to %s reads why it is closed', (path, place, words) => {
  expect(whyClosed(path, place, visibleMenu(place, everything))).toBe(words)
})
