/*
 * Checks that refused socket upgrades with reset connections cause no uncaught exception and leave
 * the server answering.
 */
import { once } from 'node:events'
import { connect } from 'node:net'
import { afterEach, expect, test, vi } from 'vitest'
import { RequestServer } from './requests'

/**
 * Port 0 lets the system pick a free one, so the origin is read only after `listen`.
 */
const server = new RequestServer({ version: '1', servesPage: false, port: 0 })
afterEach(() => server.close())

test('whoever knocks without the secret and resets the connection disturbs nobody', async () => {
  const disturbed = vi.fn()
  process.prependListener('uncaughtException', disturbed)
  await server.listen()
  const { host, port } = new URL(server.origin)
  // Even knocks reset right after connecting, odd ones after reading the 403, so the refusal meets
  // both timings.
  for (let knock = 0; knock < 20; knock++) {
    const socket = connect({ port: Number(port), host: '127.0.0.1', allowHalfOpen: true })
    socket.on('error', () => {})
    socket.write(`GET /x/socket HTTP/1.1\r\nHost: ${host}\r\nConnection: Upgrade\r\nUpgrade: websocket\r\n\r\n`)
    // Half of them wait for the refusal first.
    if (knock % 2) expect(String((await once(socket, 'data'))[0])).toContain('403')
    else await once(socket, 'connect')
    socket.resetAndDestroy()
    await once(socket, 'close')
  }
  // With `servesPage` false a living server answers 404.
  const probe = await fetch(server.origin)
  process.off('uncaughtException', disturbed)
  expect([probe.status, disturbed.mock.calls]).toEqual([404, []])
})
