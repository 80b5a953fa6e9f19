/*
 * Runs the bridge's text as a function over a made-up window and socket, and checks that a request
 * refused because the line closed does not go out on a later line.
 */
import { afterEach, expect, test, vi } from 'vitest'
import bridge from './bridge.js?raw'

afterEach(() => {
  vi.useRealTimers()
})

type Line = { readyState: number; send(text: string): void; onopen(): void; onclose(): void }
type Page = { quorvo: { invoke(channel: string, payload?: unknown): Promise<unknown> } }

test('a request that was reported as failed is never sent later', async () => {
  vi.useFakeTimers()
  const lines: Line[] = []
  const sent: string[] = []
  class Socket {
    static OPEN = 1
    readyState = 0
    send = (text: string) => sent.push(text)
    constructor() {
      lines.push(this as unknown as Line)
    }
  }
  const page = {} as Page
  // startBridge returns at once when window and top differ, so this page has to be its own top.
  Object.assign(page, { top: page })
  const start = new Function('window', 'location', 'WebSocket', 'addEventListener', `${bridge}; return startBridge`)
  const settings = { page: 'file:///shop.html', socket: 'ws://shop', version: '1', shell: true, swallowed: [] }
  start(page, { href: 'file:///shop.html#/pdv' }, Socket, () => {})(settings)

  lines[0]!.onclose()
  const early = page.quorvo.invoke('cash:movement').catch(String)
  vi.advanceTimersByTime(500)
  lines[1]!.onclose()
  expect(await early).toContain('A ligação com o programa foi interrompida.')
  vi.advanceTimersByTime(500)
  lines[2]!.readyState = 1
  lines[2]!.onopen()
  page.quorvo.invoke('cash:status')
  // The id is 2 because the failed request took 1. Had it stayed queued, onopen would have sent it
  // ahead of this one.
  expect(sent).toEqual(['["request",2,"cash:status"]'])
})
