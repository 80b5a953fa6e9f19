/*
 * Checks what stands between a request of the page and its handler: the sender's address and
 * window, the shape of the payload, the rights of the operator and the wording of a failure. Most
 * tests open a shop with small channels of their own and ask through its desktop, so that a
 * request takes the same way as in the program. The table of rights calls assertChannelRight
 * directly and swaps the operator in the shared state between calls.
 */
import { readFileSync } from 'node:fs'
import { afterEach, expect, test, vi } from 'vitest'
import { julianaPin, openShop, type Shop } from '../../tests/shop'
import { byAnybody } from '../access/guards'
import * as combos from '../catalog/combos'
import { assertChannelRight } from './channel-rights'
import { Failure } from './failure'
import { registerChannels } from './registration'
import { runtimeLogPath } from './runtime-log'
import { state } from './state'
import { trustedRendererUrl } from './trusted-page'

let shop: Shop | null = null
// The address tests open no shop, so there may be nothing to close, and a shop already closed must
// not be closed again.
afterEach(() => {
  shop?.close()
  shop = null
  vi.restoreAllMocks()
})

test('only the main window’s own page is answered', async () => {
  const sell = vi.fn(() => 'sold')
  shop = await openShop({ channels: { 'test:sell': sell } })
  const { window, desktop } = shop
  // Each entry changes one trait of a sender that would otherwise be answered, as the last request
  // of this test shows.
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
  // Under work a query is accepted, while the installed page is refused with one.
  expect(trustedRendererUrl('http://localhost:5173/?x=1#/pdv', { ...options, packaged: false })).toBe(true)
})

test('a failure that is not meant for the operator arrives as a sentence, and support finds the rest', async () => {
  const disk = () => Object.assign(new Error('ENOSPC: no space left on device, write'), { code: 'ENOSPC' })
  // Async, so that these failures arrive as a rejected promise and pass through answered. The
  // handler of test:table throws at once and takes the catch in offer instead.
  const refuse = (error: () => unknown) => async () => {
    throw error()
  }
  shop = await openShop({
    channels: {
      'test:shape': (record: { lines: { id: number }[] }) => record.lines[0]!.id,
      'test:disk': refuse(disk),
      'test:table': () => state.db.exec('SELECT * FROM nowhere'),
      'test:refusal': refuse(() => new Failure('SALE_STOCK_BLOCKED', 'Sem estoque.')),
      'test:price': ({ price }: { price: number }) => price,
    },
  })
  const { desktop } = shop
  const unexpected = 'Não foi possível concluir esta operação. Confira os dados e tente de novo.'
  // Undefined and null become an empty record, whose missing lines make the handler throw. The
  // list and the text are refused before it, and the empty lines fail at the first element. The
  // operator reads the same sentence for all five.
  for (const wrong of [undefined, null, [], 'texto', { lines: [] }])
    await expect(desktop.request('test:shape', wrong)).rejects.toThrow(unexpected)
  await expect(desktop.request('test:table')).rejects.toThrow(unexpected)
  await expect(desktop.request('test:disk')).rejects.toThrow('O disco deste computador está cheio.')
  await expect(desktop.request('test:refusal')).rejects.toThrow('Sem estoque.')
  expect(readFileSync(runtimeLogPath(), 'utf8')).toMatch(/test:table: SqliteError: no such table: nowhere/)

  // Thirteen digits come back unchanged; the check on numbers refuses only the size of the next
  // one.
  expect(await desktop.request('test:price', { price: 7891234567895 })).toBe(7891234567895)
  await expect(desktop.request('test:price', { price: 1e308 })).rejects.toThrow('grande demais')
})

test('a combo that cannot be recomputed never turns a stored payment into a failure', async () => {
  vi.spyOn(combos, 'refreshLinkedCombos').mockImplementation(() => {
    throw new Error('database is locked')
  })
  // One handler answers at once and one with a promise, because the followers are brought up to
  // date in a different place for each. Both places lie inside a try that turns an error into a
  // refusal, so an error escaping there would deny a payment that is already stored.
  shop = await openShop({ channels: { 'test:now': () => 'paid', 'test:later': async () => 'paid' } })
  expect(await shop.desktop.request('test:now')).toBe('paid')
  expect(await shop.desktop.request('test:later')).toBe('paid')
})

test('a name offered twice stops the start', async () => {
  shop = await openShop()
  // The names are collected within one call, across its groups, so the clash has to lie between
  // two groups of the same call. The shop is opened first because offering a channel needs the
  // desktop in the state.
  expect(() => registerChannels([byAnybody({ 'x:y': () => 1 }), byAnybody({ 'x:y': () => 2 })], [])).toThrow(
    '"x:y" is offered twice',
  )
})

const finance = 'Seu funcionário não tem permissão para esta operação financeira.'
const debts = 'Seu funcionário não tem permissão para alterar estas dívidas.'
const accounts = 'Sem permissão para alterar contas.'
// The payload can decide the right: finance:set-status needs finance_settle for paid and
// finance_cancel without a status.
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
  ['db:page', { table: 'accounts' }, 'finance', 'Sem permissão para ver contas.'],
  ['db:update', { table: 'accounts' }, 'finance_edit', accounts],
  ['db:remove', { table: 'accounts' }, 'finance_cancel', accounts],
])('%s with %o needs "%s"', async (channel, payload, right, refusal) => {
  shop = await openShop()
  const ask = () => assertChannelRight(channel, payload)
  // Nobody is logged in yet, and the refusal is the same as for an operator without the right.
  expect(ask).toThrow(refusal)
  const juliana = shop.login(julianaPin)
  // A scoped view of finance opens none of these channels by itself.
  state.currentOperator = { ...juliana, permissions: ['sell', 'finance_scoped', 'products'] }
  expect(ask).toThrow(refusal)
  state.currentOperator = { ...juliana, permissions: ['finance_scoped', right] }
  expect(ask).not.toThrow()
  // In the row of finance:list the operator holds no finance_edit here and may still update
  // products: db:update is judged by its table.
  expect(() => assertChannelRight('db:update', { table: 'products' })).not.toThrow()
})
