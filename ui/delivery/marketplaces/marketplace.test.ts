/*
 * Checks the rules for marketplace orders: which steps a status allows, when two records are the
 * same order, how a command keeps its key, and what a shop's own courier must have. The renderer's
 * client is replaced by a mock, so commands go through the real `sendCommand` and only the call
 * beneath it is played.
 */
import { expect, test, vi } from 'vitest'
import { interruptedMessage } from '../../../common/unanswered'
import { sendCommand } from './ask'
import { isSame, soughtOf, stepsOf } from './marketplace'
import { dispatchFields, isWhole } from './order/own-courier'

/**
 * `vi.mock` is lifted above the imports, so the mock its factory uses must be hoisted as well.
 */
const invoke = vi.hoisted(() => vi.fn())
vi.mock('../../shell/client', () => ({ rendererApi: { invoke } }))

test.each([
  ['created', ['accept'], ['accept']],
  ['confirmed', ['prepare', 'ready'], ['ready', 'own-courier']],
  ['preparing', ['ready'], ['ready', 'own-courier']],
  ['ready', ['dispatch'], ['own-courier']],
  ['out_for_delivery', [], []],
  ['cancelled', [], []],
])('an order that is "%s" goes on by %j at iFood, by %j at 99Food', (status, ifood, food99) => {
  // The shop delivers here, which brings in the dispatch steps. The check after it hands delivery
  // to iFood, and then "dispatch" must not appear in any status.
  const steps = (provider: string) => stepsOf({ provider, status, deliveryBy: 'MERCHANT' })
  expect([steps('ifood'), steps('99food')]).toEqual([ifood, food99])
  expect(stepsOf({ provider: 'ifood', status, deliveryBy: 'IFOOD' })).not.toContain('dispatch')
})

test('an order of the list is found at its marketplace by number and total', () => {
  const row = { id: 7, order_source: 'ifood', order_number: '#4711', total_cents: 2590 }
  expect(soughtOf({ ...row, order_source: 'site' })).toBeUndefined()
  // The sought order carries no id, so number and total decide. Id 7 below equals the row's own id
  // and still must not match, because the total differs.
  const sought = soughtOf(row)!
  expect(isSame({ id: 90, number: '4711', totalCents: 2590 }, sought)).toBe(true)
  // The numbers begin anew every day.
  expect(isSame({ id: 7, number: '4711', totalCents: 900 }, sought)).toBe(false)
})

test('a step whose answer was lost is repeated with its key; any other has a new one', async () => {
  // The random quote changes with each call, which shows that the key hangs on id and action
  // alone.
  const keyOf = async (answer: object, id = 1) => {
    invoke.mockResolvedValueOnce(answer)
    await sendCommand({ id, action: 'request_driver', quoteId: Math.random() })
    return invoke.mock.lastCall?.[1].data.requestKey
  }
  const lost = await keyOf({ unanswered: true })
  expect(await keyOf({}, 2)).not.toBe(lost)
  invoke.mockRejectedValueOnce(new Error(interruptedMessage))
  await expect(sendCommand({ id: 1, action: 'request_driver' })).rejects.toThrow(interruptedMessage)
  // Two lost answers lie behind this call, one reported and one thrown, and the key is still the
  // first. This clear answer releases it, so the next call gets a new one.
  expect(await keyOf({ ok: true })).toBe(lost)
  expect(await keyOf({ ok: true })).not.toBe(lost)
})

test('the own courier: whole, and not back before he left', () => {
  const time = '2026-03-14T20:40'
  const courier = { firstName: ' Beto ', lastName: 'Lima', phone: '(18) 9999-0001', pickup: time, delivery: time }
  expect(isWhole(courier)).toBe(true)
  // Nine digits without an area code are too few. Equal pickup and delivery times pass, a delivery
  // one minute earlier does not.
  expect(isWhole({ ...courier, phone: '99999-0001' })).toBe(false)
  expect(isWhole({ ...courier, delivery: '2026-03-14T20:39' })).toBe(false)
  // The text names no zone and is read as local time; the division turns milliseconds into
  // seconds.
  const at = new Date(time).getTime() / 1000
  expect(dispatchFields(courier)).toMatchObject({
    courier_info: { courier_name: 'Beto Lima', courier_phone_code: '+55', courier_phone: '1899990001' },
    limit_time: { pickup_time: at, delivery_time: at },
  })
})
