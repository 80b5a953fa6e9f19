import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { rendererApi } from './client'

type Answer = (channel: string, payload: unknown) => unknown
let answer: Answer
let sent: string[]
let push: (payload: never) => void
// The client asks for any operation by its name; those of other subsystems are tried here before they exist.
const invoke = rendererApi.invoke as (channel: string, payload?: unknown) => Promise<unknown>

beforeEach(() => {
  sent = []
  answer = () => ({})
  vi.stubGlobal('window', {
    quorvo: {
      invoke: async (channel: string, payload: unknown) => {
        sent.push(channel)
        return answer(channel, payload)
      },
      on: (_: string, listener: typeof push) => {
        push = listener
        return () => {}
      },
    },
  })
})
afterEach(() => vi.unstubAllGlobals())

test('equal reads on their way share one request until something changes', async () => {
  const read = () => invoke('db:page', { table: 'products', page: 1 })
  await Promise.all([read(), read(), invoke('db:page', { page: 1, table: 'products' })])
  expect(sent).toEqual(['db:page', 'db:page'])

  sent = []
  await Promise.all([read(), invoke('db:update', {}), read()])
  expect(sent.sort()).toEqual(['db:page', 'db:page', 'db:update'])

  sent = []
  rendererApi.on('catalog:updated', () => {})
  const first = read()
  push({} as never)
  await Promise.all([first, read()])
  expect(sent).toHaveLength(2)

  answer = () => {
    throw new Error('offline')
  }
  await expect(read()).rejects.toThrow('offline')
  answer = () => 'back'
  expect(await read()).toBe('back')
})

test.each([
  ["Error invoking remote method 'sales:cancel': Error: Venda não encontrada.", 'Venda não encontrada.'],
  ['Sem permissão.', 'Sem permissão.'],
  ["Error invoking remote method 'x:y': Error: ", 'Não foi possível concluir a operação.'],
  ['', 'Não foi possível concluir a operação.'],
])('"%s" reads "%s"', async (text, message) => {
  answer = () => {
    throw new Error(text)
  }
  await expect(invoke('x:y')).rejects.toThrow(new Error(message))
})

test('an incomplete payment fails with what the checkout needs; other results pass as they are', async () => {
  const checkoutFailure = { message: 'Falta R$ 5,00.', code: 'PAYMENT_BALANCE_REMAINING', details: { remaining: 5 } }
  answer = () => ({ checkoutFailure })
  await expect(invoke('sales:create', {})).rejects.toMatchObject({
    message: 'Falta R$ 5,00.',
    code: 'PAYMENT_BALANCE_REMAINING',
    checkout: { remaining: 5 },
  })
  expect(await invoke('quotes:charge', {})).toEqual({ checkoutFailure })
})

test('a PIN that is missing or wrong fails with the field that asks for it', async () => {
  answer = () => ({ fieldRefusal: { message: 'PIN incorreto.', field: 'refundAdminPin' } })
  await expect(invoke('returns:create', {})).rejects.toMatchObject({
    message: 'PIN incorreto.',
    asks: 'refundAdminPin',
  })
})

test('outside the program the page gets harmless answers', async () => {
  vi.stubGlobal('window', {})
  expect(await invoke('db:list', { table: 'products' })).toEqual([])
  expect(await invoke('cash:status')).toBeNull()
  expect(await invoke('products:save', {})).toEqual({ ok: true })
})

// Never run: the type checker reads it.
void typesOfTheRoad
async function typesOfTheRoad() {
  const { ok }: { ok: true } = await rendererApi.invoke('external:open', { url: 'https://example.com' })
  await rendererApi.invoke('app:info')
  // @ts-expect-error a wrong payload
  await rendererApi.invoke('external:open', { url: 5 })
  // @ts-expect-error an unknown operation
  await rendererApi.invoke('external:close')
  // @ts-expect-error a wrong use of the result
  const text: string = await rendererApi.invoke('settings:business-clock')
  // @ts-expect-error a push that nobody sends
  rendererApi.on('catalog:update', () => {})
  return [ok, text]
}
