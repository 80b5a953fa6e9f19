import { createServer } from 'node:http'
import type { AddressInfo } from 'node:net'
import { pipeline, Readable } from 'node:stream'
import { createGzip } from 'node:zlib'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { openShop, type Shop } from '../../tests/shop'
import { beginTenantRuntimeTransition } from '../database/companies/switch'
import { getSetting, setSetting } from '../frame/settings'
import { cloudEndpointCandidates } from './addresses'
import { isAhead } from './ahead'
import { cloudProtectionGate, createProtectionGate, isBotProtection } from './bot-protection'
import { forgetCloudAnswers, isCloudSilent } from './memory'
import { serverRequest } from './request'
import { createCloudSlots } from './slots'
import { cloudFetch, cloudRequestHeaders } from './transport'

let shop: Shop
let cloud: Shop['cloud']

beforeEach(async () => {
  shop = await openShop({ cloud: true })
  cloud = shop.cloud
})
afterEach(async () => {
  cloudProtectionGate.reset()
  await shop.close()
})

const asked = () => cloud.calls.map(({ route, form }) => `${form} ${route}`)
const post = (route: string, options = {}) => serverRequest(route, { method: 'POST', body: {}, ...options })

test('a server that does not rewrite addresses is asked in the other form, from then on first', async () => {
  cloud.when('/api/branding', { form: 'rewrite', status: 404, body: { error: 'Not found' } })
  expect(await serverRequest('/api/branding')).toMatchObject({ ok: true })
  expect(getSetting('api_route_mode')).toBe('direct')
  await serverRequest('/api/branding?x=1&y=2')
  expect(asked()).toEqual(['rewrite /api/branding', 'direct /api/branding', 'direct /api/branding'])
  expect(cloud.calls.at(-1)?.query).toEqual({ x: '1', y: '2' })
  expect(cloudEndpointCandidates('https://a', '/api/sync/push', 'direct-only')).toEqual([
    'https://a/api/index.php?route=%2Fsync%2Fpush',
  ])
})

test.each([
  [
    'a refusal with its details',
    { status: 500, body: { error: 'Falhou', detail: 'disco cheio', requestId: 'r1', code: 'X' } },
    { message: 'Falhou Detalhe: disco cheio Código r1.', code: 'X', status: 500 },
  ],
  [
    'a limit without a word',
    { status: 429, body: {}, headers: { 'retry-after': '30' } },
    {
      message: 'O servidor limitou a quantidade de pedidos desta empresa. Tente de novo em 30 segundo(s) (HTTP 429)',
    },
  ],
  ['a web page', { as: 'html' }, { message: 'O servidor devolveu HTML no lugar da API.' }],
  ['rubbish', { as: 'rubbish' }, { message: 'Resposta inválida do servidor.' }],
  ['silence', { late: 2000 }, { code: 'SERVER_TIMEOUT' }],
  ['half an answer', { as: 'half' }, { code: 'SERVER_NETWORK_ERROR' }],
] as const)('%s fails with its own message', async (_, behaviour, failure) => {
  cloud.when('/api/branding', behaviour)
  await expect(serverRequest('/api/branding', { timeout: 200 })).rejects.toMatchObject(failure)
})

test.each([
  ['a change', 'POST', 200, ['rewrite', 'direct']],
  ['a change', 'POST', 504, ['rewrite']],
  ['a question', 'GET', 504, ['rewrite', 'direct']],
])('%s (%s) that got a web page with status %i was asked in these forms: %o', async (_, method, status, forms) => {
  cloud.when('/api/fiscal/issue', { as: 'html', status })
  const detail = status === 504 && method === 'POST' ? / Detalhe: HTTP 504$/ : /HTML/
  await expect(serverRequest('/api/fiscal/issue', { method, body: {} })).rejects.toThrow(detail)
  expect(cloud.calls.map(({ form }) => form)).toEqual(forms)
})

test('an address without a scheme is mended, and without one nothing is asked', async () => {
  setSetting('api_url', 'loja.exemplo.test/api/')
  const fetch = vi.spyOn(shop.desktop, 'fetch').mockResolvedValue(new Response('{"ok":true}'))
  await serverRequest('/api/plans')
  expect(fetch.mock.calls[0]?.[0]).toBe('https://loja.exemplo.test/api/plans')
  expect(getSetting('api_url')).toBe('https://loja.exemplo.test')
  setSetting('api_url', '')
  await expect(serverRequest('/api/health')).rejects.toMatchObject({ code: 'SERVER_NOT_CONFIGURED' })
  expect(fetch).toHaveBeenCalledOnce()
})

test('the same question is asked once, answered from memory, and asked again when it must be fresh', async () => {
  await Promise.all([serverRequest('/api/branding'), serverRequest('/api/branding')])
  await serverRequest('/api/branding')
  expect(cloud.calls).toHaveLength(1)
  await serverRequest('/api/branding', { cacheTtl: 0 })
  expect(cloud.calls).toHaveLength(2)
})

test('after the clock was set back no old answer passes for a new one', async () => {
  await serverRequest('/api/branding')
  vi.useFakeTimers({ toFake: ['Date'], now: Date.now() - 3_600_000 })
  try {
    await serverRequest('/api/branding', { cacheTtl: 0 })
  } finally {
    vi.useRealTimers()
  }
  expect(cloud.calls).toHaveLength(2)
})

test('a time of the cloud is from the future when its own clock says so, not when this computer is days behind', async () => {
  const days = (count: number) => new Date(Date.now() + count * 86_400_000)
  cloud.when('/api/branding', { status: 200, body: { ok: true }, headers: { date: days(10).toUTCString() } })
  await serverRequest('/api/branding')
  expect([10, 12].map(count => isAhead(days(count).toISOString()))).toEqual([false, true])
})

test('an answer from before a change is never given to whoever asks after it', async () => {
  const ask = () => serverRequest('/api/branding')
  const before = cloud.when('/api/branding', { late: 100, status: 200, body: { name: 'old' } })
  const old = ask()
  await vi.waitFor(() => expect(cloud.calls).toHaveLength(1))
  before()
  forgetCloudAnswers()
  cloud.when('/api/branding', { late: 300, status: 200, body: { name: 'new' } })
  const next = ask()
  expect(await old).toEqual({ name: 'old' })
  expect(await Promise.all([ask(), next])).toEqual([{ name: 'new' }, { name: 'new' }])
})

test('a busy cloud leaves the last answer on the screen and makes ordinary requests wait', async () => {
  await serverRequest('/api/branding')
  const calm = cloud.when('/api/branding', {
    status: 503,
    body: { code: 'DB_CONNECTION_LIMIT', error: 'max_user_connections' },
    headers: { 'retry-after': '1' },
  })
  expect(await serverRequest('/api/branding', { cacheTtl: 0 })).toMatchObject({ ok: true, stale: true })
  const fresh = serverRequest('/api/branding', { cacheTtl: 0, requireFresh: true, priority: 'realtime' })
  await expect(fresh).rejects.toMatchObject({ connectionLimited: true, retryAfterMs: 1000 })
  calm()
  const started = performance.now()
  await serverRequest('/api/branding', { cacheTtl: 0 })
  expect(performance.now() - started).toBeGreaterThan(500)
})

test('writes arrive one after another in their order, also after a failure; urgent ones pass them', async () => {
  cloud.when('/api/fiscal/one', { late: 150, status: 500, body: {} })
  const failing = expect(post('/api/fiscal/one')).rejects.toThrow('HTTP 500')
  const second = post('/api/sync/diagnostic')
  await post('/api/branding', { priority: 'realtime' })
  await Promise.all([failing, second])
  const routes = cloud.calls.map(({ route }) => route)
  expect(routes.at(-1)).toBe('/api/sync/diagnostic')
  expect(routes.toSorted()).toEqual(['/api/branding', '/api/fiscal/one', '/api/sync/diagnostic'])
})

test("a write that waits is never sent with another company's token", async () => {
  cloud.when('/api/branding', { late: 100 })
  const first = expect(post('/api/branding')).rejects.toMatchObject({ code: 'ACCOUNT_SWITCHED' })
  const waiting = expect(post('/api/sync/diagnostic')).rejects.toMatchObject({ code: 'ACCOUNT_SWITCHED' })
  await vi.waitFor(() => expect(cloud.calls).toHaveLength(1))
  beginTenantRuntimeTransition('other')
  await Promise.all([first, waiting])
  expect(cloud.calls).toHaveLength(1)
})

test('one place is always left for who is urgent', async () => {
  const slots = createCloudSlots()
  const [first] = await Promise.all([slots.acquire(), slots.acquire()])
  const order: string[] = []
  slots.acquire().then(() => order.push('ordinary'))
  await slots.acquire(true)
  slots.acquire(true).then(() => order.push('urgent'))
  first()
  first()
  await vi.waitFor(() => expect(order).toEqual(['urgent']))
  expect(slots.snapshot()).toEqual({ active: 3, background: 1, waiting: 1 })
})

test('what is thought about for long holds nobody up, and its silence says nothing about the cloud', async () => {
  cloud.when('/api/assistant469.php', { late: 3000 })
  const thinking = Array.from({ length: 3 }, () =>
    post('/api/assistant469.php', { apart: true, timeout: 400, retries: 0 }),
  )
  const failed = Promise.allSettled(thinking)
  const asked = Date.now()
  await Promise.all([post('/api/sync/diagnostic'), post('/api/sync/diagnostic'), serverRequest('/api/branding')])
  expect(Date.now() - asked).toBeLessThan(350)
  expect((await failed).map(({ status }) => status)).toEqual(['rejected', 'rejected', 'rejected'])
  expect(isCloudSilent()).toBe(false)
})

test.each<[number, Record<string, unknown>, string, boolean]>([
  [403, { code: 'CLOUD_BOT_PROTECTION' }, '', true],
  [403, { code: 'FORBIDDEN', error: 'bot protection' }, '', false],
  [200, {}, '<html>Imunify360</html>', true],
  [404, {}, '<html>Imunify360</html>', false],
  [200, { ok: true, name: 'Robot' }, '{"ok":true,"name":"Robot"}', false],
])('status %i with %o and text %j: the provider in the way is %s', (status, body, text, expected) => {
  expect(isBotProtection(status, body, text)).toBe(expected)
})

test('a shorter pause never shortens a longer one', () => {
  let at = 0
  const gate = createProtectionGate(() => at)
  gate.block(240_000)
  gate.block(30_000)
  at = 239_999
  expect(() => gate.check()).toThrow('O provedor de hospedagem está verificando')
  at = 240_000
  gate.check()
})

test('the token goes only where somebody must be signed in, and only over a safe connection', async () => {
  expect(cloudRequestHeaders('/api/branding', 'key').authorization).toBe('Bearer key')
  expect(cloudRequestHeaders('/api/auth/login?x=1', 'key', { Authorization: 'y' })).not.toHaveProperty('authorization')
  for (const address of ['http://loja.exemplo.test/api', 'https://eu:senha@loja.exemplo.test/api'])
    await expect(cloudFetch(address, { timeout: 100 })).rejects.toThrow('O Cloud exige uma conexão HTTPS segura.')
})

test.each(['identity', 'gzip'])(
  'an answer without an end (%s) is given up, and its connection with it',
  async coding => {
    const ended = vi.fn()
    const zeros = Buffer.alloc(1024 * 1024)
    const endless = createServer((_, response) => {
      response.writeHead(200, { 'content-encoding': coding }).on('close', ended)
      const source = Readable.from(
        (function* () {
          while (true) yield zeros
        })(),
      )
      if (coding === 'gzip') pipeline(source, createGzip({ level: 1 }), response, () => {})
      else pipeline(source, response, () => {})
    })
    await new Promise<void>(done => endless.listen(0, '127.0.0.1', done))
    setSetting('api_url', `http://127.0.0.1:${(endless.address() as AddressInfo).port}`)
    await expect(serverRequest('/api/branding', { retries: 2 })).rejects.toMatchObject({
      code: 'SERVER_ANSWER_TOO_LARGE',
    })
    await vi.waitFor(() => expect(ended).toHaveBeenCalledOnce())
    endless.close()
  },
)
