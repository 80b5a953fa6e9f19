import { afterEach, expect, test, vi } from 'vitest'
import { julianaPin, openShop, type Shop } from '../../tests/shop'
import { Failure } from '../frame/failure'
import { oncePerRequest } from './create-once'

let shop: Shop
afterEach(() => shop?.close())

test('a sale runs once for its request, and tells the checkout what is missing', async () => {
  let sales = 0
  const create = vi.fn(async ({ short }: { short?: boolean }) => {
    await new Promise(resolve => setTimeout(resolve, 5))
    if (short) throw new Failure('PAYMENT_BALANCE_REMAINING', 'Pagamento incompleto.', { checkout: { remaining: 5 } })
    return { id: ++sales }
  })
  shop = await openShop({ login: julianaPin })
  const sell = oncePerRequest(create as never) as (payload: object) => Promise<unknown>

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
