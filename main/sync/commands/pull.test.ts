import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import type { Fields } from '../../../common/fields'
import { leaveCommand } from '../../../tests/commands'
import { openShop, type Shop } from '../../../tests/shop'
import { setSetting } from '../../frame/settings'
import { state } from '../../frame/state'
import { remoteCommandHandlers } from './handlers'
import { pullAndApplyRemoteCommands } from './pull'

let shop: Shop
beforeEach(async () => {
  shop = await openShop({ cloud: true })
})
afterEach(() => shop.close())

const bill = { type: 'payable', description: 'Luz', amount: 90, dueDate: '2026-03-10' }
const bills = () => shop.db.prepare('SELECT count(*) FROM accounts').pluck().get()

test.each(['lost', 'half', 'html'] as const)(
  'a command whose answer is %s is done once, and never called failed',
  async as => {
    const command = leaveCommand(shop, 'account.upsert', bill)
    shop.cloud.when(`/api/sync/commands/${command.id}/ack`, { as, once: true })
    expect(await pullAndApplyRemoteCommands()).toMatchObject({ received: 1, applied: 1, failed: 0 })
    // Even where the cloud heard nothing, or forgot it.
    command.status = 'pending'
    expect(await pullAndApplyRemoteCommands()).toMatchObject({ received: 1, applied: 0, failed: 0 })
    expect(bills()).toBe(1)
    expect(command).toMatchObject({ status: 'applied', outcome: { accountId: 1, created: true } })
    expect(await pullAndApplyRemoteCommands()).toMatchObject({ ok: true, received: 0 })
  },
)

test('another command under a number that was used before is another command', async () => {
  const command = leaveCommand(shop, 'account.upsert', bill)
  const again = async (payload: Fields) => {
    Object.assign(command, { payload, status: 'pending' })
    await pullAndApplyRemoteCommands()
    return bills()
  }
  expect(await again(bill)).toBe(1)
  // Whoever keeps a record may hand its fields back in another order.
  expect(await again(Object.fromEntries(Object.entries(bill).reverse()))).toBe(1)
  expect(await again({ ...bill, description: 'Água' })).toBe(2)
})

test('who pulls at the same time shares one run', async () => {
  leaveCommand(shop, 'account.upsert', bill)
  await Promise.all([pullAndApplyRemoteCommands(), pullAndApplyRemoteCommands()])
  expect(bills()).toBe(1)
})

test('each command fails alone, and leaves nothing behind', async () => {
  const deep = { ...bill, description: 'x'.repeat(1_100_000) }
  const commands = [
    leaveCommand(shop, 'constructor', {}),
    leaveCommand(shop, 'account.upsert', '{"description":'),
    leaveCommand(shop, 'account.upsert', deep),
    leaveCommand(shop, 'account.upsert', { ...bill, installmentCount: 3, amount: 0.02 }),
    leaveCommand(shop, 'account.upsert', JSON.stringify(bill)),
  ]
  expect(await pullAndApplyRemoteCommands()).toMatchObject({ ok: true, received: 5, applied: 1, failed: 4 })
  expect(commands.map(({ outcome }) => outcome)).toEqual([
    'Comando remoto não reconhecido.',
    'Informe a descrição da conta.',
    'Comando remoto grande demais para este caixa.',
    'O valor não chega a um centavo em cada uma das 3 parcelas.',
    expect.objectContaining({ accountId: 1 }),
  ])
  expect(bills()).toBe(1)
  expect(shop.pushes).toContainEqual({
    channel: 'sync:data-updated',
    payload: expect.objectContaining({ source: 'remote-command', scopes: ['sales', 'catalog'] }),
  })
})

test('an answer of another company, or none at all, does nothing', async () => {
  const command = leaveCommand(shop, 'account.upsert', bill)
  shop.cloud.when('/api/sync/commands', { fields: { tenantId: 'another' }, once: true })
  expect(await pullAndApplyRemoteCommands()).toMatchObject({ ok: false, applied: 0, error: expect.any(String) })
  shop.cloud.when('/api/sync/commands', { fields: { rows: [null, 7, 'x'] }, once: true })
  expect(await pullAndApplyRemoteCommands()).toMatchObject({ ok: true, received: 0 })
  expect(command.status).toBe('pending')
  setSetting('auth_token', '')
  expect(await pullAndApplyRemoteCommands()).toEqual({
    ok: false,
    skipped: true,
    reason: 'not_authenticated',
    applied: 0,
  })
})

test('paper that fails leaves a command done; the program may die before it, and it comes out after all', async () => {
  const run = vi.fn(() => ({ orderId: 7 }))
  const afterwards = vi.fn((): Record<string, unknown> => {
    throw new Error('Impressora desligada')
  })
  remoteCommandHandlers['test.order'] = { run, afterwards }
  const command = leaveCommand(shop, 'test.order', {})
  expect(await pullAndApplyRemoteCommands()).toMatchObject({ applied: 1, failed: 0 })
  expect(command).toMatchObject({ status: 'applied', outcome: { orderId: 7, warning: 'Impressora desligada' } })

  shop.db.exec('UPDATE remote_commands_done SET result_json = \'{"orderId":7}\', finished_at = NULL')
  command.status = 'pending'
  afterwards.mockReturnValue({ ticketPrinted: true })
  await pullAndApplyRemoteCommands()
  expect(command.outcome).toEqual({ orderId: 7, ticketPrinted: true })
  command.status = 'pending'
  await pullAndApplyRemoteCommands()
  expect([run.mock.calls.length, afterwards.mock.calls.length]).toEqual([1, 2])
  delete remoteCommandHandlers['test.order']
})

test('when another company is opened, its books get nothing of the rest', async () => {
  const first = leaveCommand(shop, 'account.upsert', bill)
  leaveCommand(shop, 'account.upsert', bill)
  shop.cloud.when(`/api/sync/commands/${first.id}/ack`, { late: 50, once: true })
  const pull = pullAndApplyRemoteCommands()
  await vi.waitFor(() => expect(bills()).toBe(1))
  state.tenantRuntimeEpoch++
  expect(await pull).toMatchObject({ ok: false, applied: 0 })
  expect(bills()).toBe(1)
})
