import { type ChildProcess, spawn } from 'node:child_process'
import { once } from 'node:events'
import { dirname, join } from 'node:path'
import WebSocket from 'ws'
import type { ChannelName, PayloadOf, ResultOf } from '../../main/program/channels'

export type Started = { process: ChildProcess; address: string; log(): string }

/**
 * Starts a built program, usually one that lies beside this one, and waits for the address that it names. It has no
 * screen unless given one.
 */
export async function startBuilt(
  name: string,
  args: string[],
  env: NodeJS.ProcessEnv,
  folder = dirname(process.argv[1]!),
): Promise<Started> {
  const { DISPLAY: _, WAYLAND_DISPLAY: __, ...surroundings } = process.env
  const file = join(folder, `${name}.js`)
  const child = spawn(process.execPath, ['--enable-source-maps', '--max-semi-space-size=4', file, ...args], {
    env: { ...surroundings, ...env },
    stdio: ['ignore', 'pipe', 'pipe'],
  })
  let written = ''
  const address = await new Promise<string>((found, fail) => {
    const read = (chunk: Buffer) => {
      written = (written + chunk).slice(-20_000)
      const [named] = /http:\/\/127\.0\.0\.1:\d+[\w/-]*/.exec(written) ?? []
      if (named) found(named)
    }
    child.stdout.on('data', read)
    child.stderr.on('data', read)
    child.once('exit', code => fail(new Error(`${name} ended with ${code}:\n${written}`)))
  })
  return { process: child, address, log: () => written }
}

export type Line = {
  invoke<C extends ChannelName>(channel: C, payload?: PayloadOf<C>): Promise<ResultOf<C>>
  /** What a person picks when the program asks for files. */
  files: { name: string; data: string }[]
  close(): void
}

/** Speaks for the page: its requests take the road that the page's own take, and no browser is needed. */
export async function openLine(address: string): Promise<Line> {
  const page = new URL(address.endsWith('/') ? address : `${address}/`)
  const socket = new WebSocket(`ws://${page.host}${page.pathname}socket`, { origin: page.origin })
  await once(socket, 'open')
  const waiting = new Map<number, { resolve(value: never): void; reject(error: Error): void }>()
  let last = 0
  socket.on('message', data => {
    const [kind, id, result] = JSON.parse(String(data))
    if (kind === 'do') return socket.send(JSON.stringify(['done', id, result === 'files' ? line.files : null]))
    if (kind !== 'answer' && kind !== 'failure') return
    const asked = waiting.get(id)
    waiting.delete(id)
    if (kind === 'answer') asked?.resolve(result as never)
    else asked?.reject(new Error(String(result).replace(/^Error invoking remote method '[^']*': (Error: )?/, '')))
  })
  socket.on('error', () => {})
  socket.on('close', () => {
    for (const { reject } of waiting.values()) reject(new Error('The program is gone.'))
  })
  const line: Line = {
    files: [],
    invoke: (channel, payload) =>
      new Promise((resolve, reject) => {
        waiting.set(++last, { resolve, reject })
        socket.send(JSON.stringify(['request', last, channel, payload]))
      }),
    close: () => socket.close(),
  }
  return line
}
