import { afterEach, expect, test, vi } from 'vitest'
import { julianaPin, openShop, type Shop } from '../../tests/shop'
import * as combos from '../catalog/combos'
import { assertChannelRight } from './channel-rights'
import { Failure } from './failure'
import { registerChannels } from './registration'
import { state } from './state'
import { trustedRendererUrl } from './trusted-page'

let shop: Shop | null = null
afterEach(() => {
  shop?.close()
  shop = null
  vi.restoreAllMocks()
})

test('only the main window’s own page is answered', async () => {
  const sell = vi.fn(() => 'sold')
  shop = await openShop({ channels: [{ 'test:sell': sell }] })
  const { window, desktop } = shop
  const strangers = [
    { topFrame: false },
    { window: null },
    { window: desktop.open({ area: {}, bridge: '' }) },
    { address: 'https://example.com/index.html' },
    { address: `${window.address.split('#')[0]}?next=1` },
  ]
  for (const stranger of strangers)
    await expect(desktop.request('test:sell', {}, { window, ...stranger })).rejects.toThrow(
      'Comando recusado: origem não autorizada.',
    )
  expect(sell).not.toHaveBeenCalled()
  expect(await desktop.request('test:sell', {}, { window })).toBe('sold')
})

test.each([
  ['the page at a route', 'file:///app/page/index.html#/pdv', true],
  ['another file', 'file:///app/page/other.html', false],
  ['a query', 'file:///app/page/index.html?a=1', false],
  ['another scheme', 'http://app/page/index.html', false],
  ['a name in the address', 'https://rita@localhost:5173/', false],
  ['no address', '', false],
])('in an installed program, %s is trusted: %s → %s', (_, address, trusted) => {
  const options = { entryFile: '/app/page/index.html', devUrl: 'http://localhost:5173/', packaged: true }
  expect(trustedRendererUrl(address, options)).toBe(trusted)
  // A page under work replaces the installed one.
  expect(trustedRendererUrl(address, { ...options, packaged: false })).toBe(false)
  expect(trustedRendererUrl('http://localhost:5173/?x=1#/pdv', { ...options, packaged: false })).toBe(true)
})

test('a sale runs once for its request, and tells the checkout what is missing', async () => {
  let sales = 0
  const create = vi.fn(async ({ short }: { short?: boolean }) => {
    await new Promise(resolve => setTimeout(resolve, 5))
    if (short) throw new Failure('PAYMENT_BALANCE_REMAINING', 'Pagamento incompleto.', { checkout: { remaining: 5 } })
    return { id: ++sales }
  })
  shop = await openShop({ channels: [{ 'sales:create': create }], login: julianaPin })
  const { desktop } = shop
  const sell = (payload: object) => desktop.request('sales:create', payload)

  const twice = await Promise.all([sell({ requestId: 'a' }), sell({ requestId: 'a' })])
  expect(twice).toEqual([{ id: 1 }, { id: 1 }])
  const first = sell({ requestId: 'b' })
  await expect(sell({ requestId: 'b', changed: true })).rejects.toThrow('Esta venda ainda está sendo gravada.')
  expect(await first).toEqual({ id: 2 })

  expect(await sell({ short: true, checkoutDiagnostics: true })).toEqual({
    checkoutFailure: { message: 'Pagamento incompleto.', code: 'PAYMENT_BALANCE_REMAINING', details: { remaining: 5 } },
  })
  await expect(sell({ short: true, checkoutDiagnostics: 'true' })).rejects.toThrow('Pagamento incompleto.')
})

test('a combo that cannot be recomputed never turns a stored payment into a failure', async () => {
  vi.spyOn(combos, 'refreshLinkedCombos').mockImplementation(() => {
    throw new Error('database is locked')
  })
  shop = await openShop({ channels: [{ 'test:now': () => 'paid', 'test:later': async () => 'paid' }] })
  expect(await shop.desktop.request('test:now')).toBe('paid')
  expect(await shop.desktop.request('test:later')).toBe('paid')
})

test('a name offered twice stops the start', async () => {
  shop = await openShop()
  expect(() => registerChannels([{ 'x:y': () => 1 }, { 'x:y': () => 2 }], [])).toThrow('"x:y" is offered twice')
})

const finance = 'Seu funcionário não tem permissão para esta operação financeira.'
const debts = 'Seu funcionário não tem permissão para alterar estas dívidas.'
const accounts = 'Sem permissão para alterar contas.'
test.each([
  ['finance:list', {}, 'finance', finance],
  ['finance:batch-payment', {}, 'finance_settle', finance],
  ['finance:set-status', { status: 'paid' }, 'finance_settle', finance],
  ['finance:set-status', {}, 'finance_cancel', finance],
  ['finance:bulk-update', { action: 'cancel' }, 'finance_cancel', finance],
  ['finance:bulk-update', { action: 'due' }, 'finance_edit', finance],
  ['finance:link-customers', {}, 'finance_edit', finance],
  ['finance:spreadsheet:commit', {}, 'finance_import', finance],
  ['finance:accounts:export', {}, 'finance_export', finance],
  ['credit:customer-receive', {}, 'finance_settle', debts],
  ['credit:bulk-update', {}, 'finance_edit', debts],
  ['credit:bulk-delete', {}, 'finance_cancel', debts],
  ['db:update', { table: 'accounts' }, 'finance_edit', accounts],
  ['db:remove', { table: 'accounts' }, 'finance_cancel', accounts],
])('%s with %o needs "%s"', async (channel, payload, right, refusal) => {
  shop = await openShop()
  const ask = () => assertChannelRight(channel, payload)
  expect(ask).toThrow(refusal)
  const juliana = shop.login(julianaPin)
  state.currentOperator = { ...juliana, permissions: ['sell', 'finance_scoped', 'products'] }
  expect(ask).toThrow(refusal)
  state.currentOperator = { ...juliana, permissions: ['finance_scoped', right] }
  expect(ask).not.toThrow()
  expect(() => assertChannelRight('db:update', { table: 'products' })).not.toThrow()
})
