/*
 * Checks which statuses one may choose, by which number an order is addressed, and how a change
 * runs from the request to the reread. Client and notices are mocked, so runOrderAction itself
 * runs for real against prepared answers. Only the last test fakes the timers, and it puts the
 * real ones back when it ends.
 */
import { expect, onTestFinished, test, vi } from 'vitest'
import type { SaleDetailAnswer } from '../../../../main/sales-history/detail'
import { runOrderAction } from './change'
import { type OrderAction, orderChoices, orderNumberOf } from './order'

/**
 * vi.mock is lifted above the imports, so the functions its factories use have to be hoisted too,
 * or they would not exist yet.
 */
const invoke = vi.hoisted(() => vi.fn())
const told = vi.hoisted(() => vi.fn())
vi.mock('../../../shell/client', () => ({ rendererApi: { invoke } }))
// With tellsFailure at false, a change that succeeds goes on to tell its own message, which the
// last test expects.
vi.mock('../../../shell/kit/notices/notify', () => ({ notify: told, tellsFailure: () => false }))

const order = (sale: object, own?: object) =>
  ({ sale: { id: 'online:12', ...sale }, order: own }) as unknown as SaleDetailAnswer

test.each([
  ['created', 'Recebido'],
  ['paid', 'Pagamento aprovado'],
  ['refunded', 'Reembolsado'],
])('how it stands is among what one may choose: %s', (status, label) => {
  expect(new Map(orderChoices(status)).get(status)).toBe(label)
  expect(new Map(orderChoices('created')).get('paid')).toBe('Cobrar no caixa')
})

test('nobody chooses that a paid order waits for its money, unless that is how it stands', () => {
  const choices = (now: string, isHeld: boolean) => orderChoices(now, isHeld).map(([status]) => status)
  expect(choices('ready', true)).not.toContain('awaiting_payment')
  for (const shown of [choices('ready', false), choices('awaiting_payment', true)])
    expect(shown).toContain('awaiting_payment')
})

// Each case lacks the source before it: remote_id of the sale gives 9, the order's id gives 8, and
// 'online:12' without its prefix gives 12.
test('its number stands in the order, or in the name under which it is listed', () =>
  expect([order({ remote_id: 9 }), order({}, { id: 8 }), order({})].map(orderNumberOf)).toEqual([9, 8, 12]))

test('a change is asked for by that number; one that failed is told, and the stored order read', async () => {
  vi.useFakeTimers()
  onTestFinished(() => void vi.useRealTimers())
  const details = order({ status: 'created' })
  const refresh = vi.fn(async () => {})
  // The first call succeeds and the second fails, so the two runs below depend on their order.
  invoke.mockResolvedValueOnce({ ok: true }).mockRejectedValueOnce(new Error('Sem resposta.'))
  const run = async (action: OrderAction, operator: string, reason?: string) => {
    const done = runOrderAction({ details, refresh }, action, operator, reason)
    // A change waits 500 ms after a success and 200 ms after a failure before it rereads. Under
    // fake timers `done` would never settle unless they are run first.
    await vi.runAllTimersAsync()
    await done
  }
  await run('approve', '')
  expect(invoke).toHaveBeenCalledWith('storefront:order-action', { id: 12, action: 'approve', operator: 'PDV' })
  await run('cancel', 'Rita', 'Faltou produto')
  expect(told.mock.calls).toEqual([['Pedido aceito na hora. Sincronizando com o Cloud.'], ['Sem resposta.', 'error']])
  expect(refresh).toHaveBeenCalledTimes(2)
})
