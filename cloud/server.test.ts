/*
 * Runs the local cloud as a real server and speaks to it over HTTP and HTTPS, as a program would.
 * The hooks give each test a fresh cloud on a free port and an empty folder, so accounts, played
 * behaviours and recorded calls don't leak from one test into the next. Tests reach the service
 * through plain `fetch`, through `computer` for a named device, or through the cloud's own
 * methods, which set up what a request alone could not.
 */
import { execFile } from 'node:child_process'
import { mkdtempSync, readFileSync, rmSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { promisify } from 'node:util'
import { afterEach, beforeEach, expect, test } from 'vitest'
import { accountStatusRoute } from '../common/cloud-routes'
import type { Behaviour } from './behaviours'
import { computer } from './computer'
import { companyRoutes, openRoutes } from './routes/all'
import { type Cloud, startCloud } from './server'
import type { Json } from './state'

let cloud: Cloud
let folder: string
beforeEach(async () => {
  folder = mkdtempSync(join(tmpdir(), 'cloud-'))
  cloud = await startCloud()
})
afterEach(async () => {
  await cloud.close()
  rmSync(folder, { recursive: true })
})

/**
 * `fetch` resolves on a 4xx or 5xx too, so callers must look at `status` themselves.
 */
const post = (route: string, body: Json) => fetch(cloud.url + route, { method: 'POST', body: JSON.stringify(body) })

const registration = {
  companyName: 'Padaria Sol',
  email: 'Sol@exemplo.test',
  password: 'pao-quente',
  phone: '18999990000',
  acceptTerms: true,
}

test('a company registers once, logs in, and its token opens its own record until the logout', async () => {
  const registered = (await (await post('/api/auth/register', registration)).json()) as Json
  expect(registered).toMatchObject({ accountCreated: true, user: { tenantName: 'Padaria Sol' } })
  // The second, identical registration meets the account that the first one made.
  expect((await post('/api/auth/register', registration)).status).toBe(409)
  expect((await post('/api/auth/login', { email: 'sol@exemplo.test', password: 'errada' })).status).toBe(401)

  const login = (await (await post('/api/auth/login', registration)).json()) as { token: string; user: Json }
  expect(login.user).toEqual(registered.user)
  const till = computer(cloud, login.token, 'till')
  // A valid token is not enough: the computer must be registered as a device first. That is why
  // the same call fails here and passes after the next request.
  await expect(till.post(accountStatusRoute)).rejects.toMatchObject({ body: { code: 'DEVICE_NOT_AUTHORIZED' } })
  await till.post('/api/devices/register', { name: 'Balcão' })
  expect(await till.post(accountStatusRoute)).toMatchObject({ active: true, tenantId: login.user.tenantId })

  await till.post('/api/auth/logout')
  // The code tells an ended session from the unregistered device above.
  await expect(till.post(accountStatusRoute)).rejects.toMatchObject({ status: 401, body: { code: 'TOKEN_REVOKED' } })
})

test('a maintenance link opens one session', async () => {
  const company = cloud.addCompany({ name: 'Padaria Sol' })
  const link = { token: cloud.openMaintenance(company) }
  const session = await (await post('/api/auth/maintenance', link)).json()
  expect(session).toMatchObject({ token: expect.any(String), user: { tenantId: company.tenantId } })
  // The first use spent the link, so the same token is refused now.
  expect((await post('/api/auth/maintenance', link)).status).toBe(401)
})

test('no route breaks on an empty request', async () => {
  // One session serves the whole loop, so a company route gets as far as its handler instead of
  // stopping at the 401.
  const headers = { authorization: `Bearer ${cloud.openSession(cloud.addCompany())}` }
  for (const route of Object.keys({ ...openRoutes, ...companyRoutes })) {
    const [method, path = ''] = route.split(' ')
    // A logout would end the session that the remaining routes still need.
    if (path.endsWith('/logout')) continue
    // Only the first parameter becomes "1". A later one would go out as ":name", which the
    // router's `[^/]+` accepts just as well.
    const response = await fetch(cloud.url + path.replace(/:\w+/, '1'), { method, headers })
    // 503 is said on purpose: there is nothing to tell yet.
    const isAnswer = (status: number) => (status < 500 || status === 503) && status !== 404
    // The route stands in the compared pair so that a failure names the one that broke. 404 is no
    // answer here, because it is also what an unknown route gets.
    expect([route, response.status]).toEqual([route, expect.toSatisfy(isAnswer)])
    expect(await response.json()).toEqual(expect.anything())
  }
})

test('both forms of an address ask the same route, and calls are kept without the token', async () => {
  const company = cloud.addCompany()
  const headers = { authorization: `Bearer ${cloud.openSession(company)}` }
  await fetch(`${cloud.url}/api/sync/device-role?fingerprint=a`, { headers })
  // The server puts "/api" before the `route` parameter and takes it out of the query, so both
  // requests are recorded with the same route and query and differ in `form` alone.
  const direct = await fetch(`${cloud.url}/api/index.php?route=%2Fsync%2Fdevice-role&fingerprint=a`, { headers })
  expect(await direct.json()).toMatchObject({ tenantId: company.tenantId, deviceRole: { isHost: true } })

  const asked = { method: 'GET', route: '/api/sync/device-role', query: { fingerprint: 'a' } }
  // An array must match in length too, so this also proves that exactly two calls were recorded,
  // oldest first.
  expect(cloud.calls).toMatchObject([
    { ...asked, form: 'rewrite' },
    { ...asked, form: 'direct' },
  ])
  expect(JSON.stringify(cloud.calls)).not.toContain('Bearer')
  expect((await fetch(`${cloud.url}/api/no/such/route`, { headers })).status).toBe(404)
})

test.each<[string, Behaviour, unknown]>([
  ['fails', { status: 503, body: { code: 'DB_CONNECTION_LIMIT' } }, [503, '{"code":"DB_CONNECTION_LIMIT"}']],
  ['answers a page', { as: 'html' }, [200, expect.stringMatching(/^</)]],
  ['answers rubbish', { as: 'rubbish' }, [200, 'ok=tru']],
  ['cuts the connection', { as: 'cut' }, 'broken'],
  ['breaks off in its answer', { as: 'half' }, 'broken'],
  ['lays a field over the answer', { fields: { ok: false } }, [200, expect.stringContaining('"ok":false')]],
])('a route that %s does so once', async (_, behaviour, outcome) => {
  // A dropped connection may show in `fetch` or only while the body is read, so both stand inside
  // the try and end as 'broken'.
  const ask = async () => {
    try {
      const response = await fetch(`${cloud.url}/api/health`)
      return [response.status, await response.text()]
    } catch {
      return 'broken'
    }
  }
  // The second `ask` shows that the rule was used up by the first and that the route answers
  // normally again.
  cloud.when('/api/health', { ...behaviour, once: true })
  expect(await ask()).toEqual(outcome)
  expect(await ask()).toEqual([200, expect.stringContaining('"ok":true')])
})

test('a route can be unknown in one form of its address, and late, until that is undone', async () => {
  // The rule holds for the "rewrite" form alone, so the same route asked through index.php still
  // answers 200. It stays until `known` is called.
  const known = cloud.when('/api/health', { status: 404, form: 'rewrite' })
  expect((await fetch(`${cloud.url}/api/health`)).status).toBe(404)
  expect((await fetch(`${cloud.url}/api/index.php?route=%2Fhealth`)).status).toBe(200)
  known()
  const inTime = cloud.when('/api/health', { late: 60_000 })
  // The client gives up after 50 ms, so the test doesn't sit out the minute.
  await expect(fetch(`${cloud.url}/api/health`, { signal: AbortSignal.timeout(50) })).rejects.toThrow()
  inTime()
  expect((await fetch(`${cloud.url}/api/health`)).status).toBe(200)
})

test('a program that trusts the certificate speaks HTTPS, and no other does', async () => {
  const file = join(folder, 'cloud.pem')
  writeFileSync(file, cloud.certificate)
  // A refusal is printed rather than thrown, so the child ends normally in both cases and its
  // output tells them apart.
  const ask = `fetch('${cloud.secureUrl}/api/health').then(r => r.json()).then(a => console.log(a.ok), () => console.log('refused'))`
  // Node reads NODE_EXTRA_CA_CERTS only when a process starts, hence a child for each case. The
  // given `env` replaces the inherited one, so the second run can't pick up a certificate from
  // outside.
  const run = async (env: Record<string, string>) =>
    (await promisify(execFile)(process.execPath, ['-e', ask], { env })).stdout.trim()
  expect(await run({ NODE_EXTRA_CA_CERTS: file })).toBe('true')
  expect(await run({})).toBe('refused')
})

test('the state outlives a restart, and holds neither password nor token', async () => {
  const stateFile = join(folder, 'state.json')
  const first = await startCloud({ stateFile, https: false })
  const company = first.addCompany({ email: 'a@exemplo.test', password: 'segredo-longo' })
  const token = first.openSession(company)
  await computer(first, token, 'till').post('/api/devices/register', { name: 'Balcão' })
  // Closing writes the state as its last step, so it must be awaited before the second start reads
  // the file.
  await first.close()

  const second = await startCloud({ stateFile, https: false })
  // The old token still opens the session, because sessions are kept under the token's hash, which
  // outlives the restart.
  const role = await computer(second, token, 'till').get('/api/sync/device-role')
  expect(role).toMatchObject({ deviceRole: { hostName: 'Balcão', hostAssignedAt: company.hostAssignedAt } })
  await second.close()
  // Read after the second close, so the check covers a state that was written, loaded and written
  // again.
  const kept = readFileSync(stateFile, 'utf8')
  expect(kept).not.toContain('segredo-longo')
  expect(kept).not.toContain(token)
})
