import { afterAll, beforeAll, expect, test } from 'vitest'
import type { OperatorView } from '../common/people/operator'
import { rolePermissionPresets } from '../common/people/roles'
import { type Place, refusalAt, visibleMenu } from '../ui/shell/layout/access'
import { mainMenu } from '../ui/shell/layout/menu/menu'
import { verticalOf } from '../ui/shell/layout/vertical'
import { openShop, ritaPin, type Shop } from './shop'

let shop: Shop
beforeAll(async () => {
  shop = await openShop({ login: ritaPin })
  for (const [name, pin, role] of [
    ['Caio', '2580', 'cashier'],
    ['Marta', '3691', 'manager'],
  ] as const)
    await shop.invoke('operator:save', {
      name,
      pin,
      role,
      username: name.toLowerCase(),
      permissions: [...rolePermissionPresets[role]],
    })
})
afterAll(() => shop.close())

const routes = new Set(mainMenu.map(({ route }) => route))

function screensOf(operator: OperatorView): string[] {
  const place: Place = { operator, deviceRole: { managed: true, isHost: true }, vertical: verticalOf({}, true) }
  const open = visibleMenu(place, routes).filter(({ route }) => !refusalAt(route, place))
  const asked = ['/', '/pdv', '/caixa', '/clientes', '/relatorios', '/vendedores', '/usuarios', '/configuracoes']
  return asked.filter(path => open.some(({ route }) => route === path))
}

/** Whether the main process lets somebody, whatever their screen shows. */
const requests = {
  history: () => shop.invoke('team:history', {}),
  audit: () => shop.invoke('audit:list', { page: 1 }),
  vendors: () => shop.invoke('vendors:performance'),
  commission: () => shop.invoke('vendors:bulk-commission', { commissionPercent: 5 }),
  newVendor: () => shop.invoke('db:insert', { table: 'vendors', data: { name: 'Rui' } }),
  goal: () => shop.invoke('team:save', { month: '2026-03', key: 'user:caio', goal: { orders: 10 } }),
  ownRights: () => shop.invoke('operator:save', { id: 3, name: 'Caio', username: 'caio', permissions: ['sell'] }),
  deletion: () => shop.invoke('operator:delete', { id: 2, confirmed: true }),
  settings: () => shop.invoke('settings:save', { vendors_enabled: '1' }),
  segment: () => shop.invoke('business-segment:preset', { segment: 'bakery', apply: true }),
  operations: () => shop.invoke('operations:apply-preset', { template: 'bakery', replace: true }),
}

async function allowed(): Promise<string[]> {
  const open: string[] = []
  for (const [name, ask] of Object.entries(requests))
    await ask().then(
      () => open.push(name),
      () => {},
    )
  return open
}

test.each([
  ['the cashier', '2580', ['/pdv', '/caixa', '/clientes'], [], ['Caio']],
  [
    'the manager',
    '3691',
    ['/', '/pdv', '/caixa', '/clientes', '/relatorios'],
    ['history', 'audit'],
    ['Dona Rita', 'Juliana', 'Caio', 'Marta'],
  ],
  [
    'the owner',
    ritaPin,
    ['/', '/pdv', '/caixa', '/clientes', '/relatorios', '/vendedores', '/usuarios', '/configuracoes'],
    Object.keys(requests),
    // Juliana was deleted a moment ago, and sold nothing.
    ['Dona Rita', 'Caio', 'Marta', 'Rui'],
  ],
])('%s sees and may do exactly what the role says', async (_, pin, screens, operations, team) => {
  const operator = shop.login(pin)
  expect(screensOf(operator)).toEqual(screens)
  expect(await allowed()).toEqual(operations)
  expect((await shop.invoke('team:performance')).rows.map(({ name }) => name)).toEqual(team)
})
