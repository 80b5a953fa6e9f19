import { createServer, type Server } from 'node:http'
import { createServer as createSecureServer } from 'node:https'
import { type AddressInfo, connect } from 'node:net'
import { setTimeout as pause } from 'node:timers/promises'
import { gzipSync } from 'node:zlib'
import { afterAll, beforeAll, expect, test } from 'vitest'
import { Network } from './network'

// Good for this computer alone, and for a hundred years.
const key = `-----BEGIN PRIVATE KEY-----
MIGHAgEAMBMGByqGSM49AgEGCCqGSM49AwEHBG0wawIBAQQgHy9Ru+cjwGZYJtj0
D6W6SJpC+A/euvbPf5kIQckNidahRANCAARku+yNljAO/J48IRqO5PahljROfiQN
s/LMERmRtb/l0NFHiDdsvMG5iiuXGoXAQtTa9+bSEkDynA7yxeb1HzaU
-----END PRIVATE KEY-----`
const certificate = `-----BEGIN CERTIFICATE-----
MIIBnDCCAUGgAwIBAgIUCu1ZBT2Z4wd2cJi2oIWY58JiBP8wCgYIKoZIzj0EAwIw
FDESMBAGA1UEAwwJbG9jYWxob3N0MCAXDTI2MTIzMTA2NTMxMFoYDzIxMjYxMjA3
MDY1MzEwWjAUMRIwEAYDVQQDDAlsb2NhbGhvc3QwWTATBgcqhkjOPQIBBggqhkjO
PQMBBwNCAARku+yNljAO/J48IRqO5PahljROfiQNs/LMERmRtb/l0NFHiDdsvMG5
iiuXGoXAQtTa9+bSEkDynA7yxeb1HzaUo28wbTAdBgNVHQ4EFgQU2z+seqNjeDQk
KMR43JbM7HfyJh8wHwYDVR0jBBgwFoAU2z+seqNjeDQkKMR43JbM7HfyJh8wDwYD
VR0TAQH/BAUwAwEB/zAaBgNVHREEEzARgglsb2NhbGhvc3SHBH8AAAEwCgYIKoZI
zj0EAwIDSQAwRgIhALpLsfHUlJzGrATOVEJchh+JUDyliK4aC9+kChzLF+VWAiEA
59xIdprt6C6fhVESNcDOMBjUStxZsCNgF2i9csMwITc=
-----END CERTIFICATE-----`
const servers: Server[] = []
const tunnels: string[] = []
const answered = new Set<unknown>()
const address = (server: Server) => (server.address() as AddressInfo).port
let secure: string
let proxy: string

beforeAll(async () => {
  const cloud = createSecureServer({ cert: certificate, key }, (request, response) => {
    if (request.url === '/moved') return response.writeHead(302, { location: '/', 'set-cookie': 'a=1' }).end()
    if (request.url === '/late') return
    if (request.url === '/brief') {
      // It hangs up soon after its answer, and then hears nothing more.
      if (answered.has(request.socket)) return request.socket.destroy()
      answered.add(request.socket)
      return response.writeHead(204, { connection: 'keep-alive', 'keep-alive': 'timeout=2' }).end()
    }
    if (request.url === '/odd') return response.writeHead(999).end()
    const parts: Buffer[] = []
    request
      .on('data', part => parts.push(part))
      .on('end', () => {
        const { cookie = null, 'content-type': type = null } = request.headers
        response.writeHead(200, { 'content-encoding': 'gzip' })
        response.end(
          gzipSync(JSON.stringify({ method: request.method, cookie, type, body: Buffer.concat(parts).toString() })),
        )
      })
  })
  const middle = createServer().on('connect', (request, socket) => {
    tunnels.push(request.url ?? '')
    const line = connect(address(cloud), '127.0.0.1', () => {
      socket.write('HTTP/1.1 200 OK\r\n\r\n')
      line.pipe(socket).pipe(line)
    })
    line.on('error', () => socket.destroy())
    socket.on('error', () => line.destroy())
  })
  servers.push(cloud, middle)
  await Promise.all(servers.map(server => new Promise<void>(done => server.listen(0, '127.0.0.1', done))))
  secure = `https://localhost:${address(cloud)}`
  proxy = `http://127.0.0.1:${address(middle)}`
})
afterAll(() => {
  for (const server of servers) {
    server.closeAllConnections()
    server.close()
  }
})

const direct = { proxy: async () => null, roots: async () => [] }

test('a request: unpacked answer, no cookies, no redirect followed, the caller can stop it', async () => {
  const network = new Network(direct, [certificate])
  const moved = await network.fetch(`${secure}/moved`, {})
  expect([moved.status, moved.headers.get('location')]).toEqual([302, '/'])
  const answer = await network.fetch(secure, {
    method: 'POST',
    body: new URLSearchParams({ a: 'é' }),
    headers: { cookie: 'a=1' },
  })
  expect(await answer.json()).toEqual({
    method: 'POST',
    cookie: null,
    type: 'application/x-www-form-urlencoded;charset=UTF-8',
    body: 'a=%C3%A9',
  })
  const long = 'açaí '.repeat(60_000)
  const echo = await network.fetch(secure, { method: 'POST', body: Buffer.from(long) })
  expect((await echo.json()).body === long).toBe(true)
  await expect(network.fetch(`${secure}/late`, { signal: AbortSignal.timeout(50) })).rejects.toThrow(/timeout|aborted/i)
  await expect(new Network(direct).fetch(secure, {})).rejects.toThrow(/certificate/i)
  // Some sites answer scripts with a status that does not exist.
  await expect(network.fetch(`${secure}/odd`, {})).rejects.toThrow(/status/i)
})

test('a program that was busy sends nothing on a connection that the other end may be closing', async () => {
  const network = new Network(direct, [certificate])
  expect((await network.fetch(`${secure}/brief`, {})).status).toBe(204)
  await pause(30)
  const busyUntil = performance.now() + 1100
  while (performance.now() < busyUntil);
  expect((await network.fetch(`${secure}/brief`, {})).status).toBe(204)
})

test('a connection that stood idle beside a busy one is not used any more either', async () => {
  const network = new Network(direct, [certificate])
  const ask = async (path: string) => (await network.fetch(`${secure}${path}`, {})).text()
  await Promise.all([ask('/brief'), ask('/brief')])
  await ask('/')
  await pause(1100)
  await Promise.all([ask('/'), ask('/brief')])
})

test('through the system’s proxy, where the certificate still decides', async () => {
  const surface = { ...direct, proxy: async () => proxy }
  const answer = await new Network(surface, [certificate])
    .fetch('https://cloud.example/', {})
    .catch(error => error.code)
  expect([answer, tunnels]).toEqual(['ERR_TLS_CERT_ALTNAME_INVALID', ['cloud.example:443']])
})
