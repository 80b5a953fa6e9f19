import { createHash } from 'node:crypto'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { Worker } from 'node:worker_threads'

// The system itself keeps this name for one process and frees it when that process ends, however it ends. It listens in a
// thread of its own, so that the start can wait for the answer and a busy program still answers.
const KEEPER = `
const { workerData, parentPort } = require('node:worker_threads')
const net = require('node:net')
const fs = require('node:fs')
const { state, name, args, until } = workerData
const settle = value => { Atomics.store(state, 0, value); Atomics.notify(state, 0) }
const take = () => {
  const server = net.createServer(socket => {
    let text = ''
    socket.setEncoding('utf8').on('error', () => {}).on('data', part => {
      text += part
      if (!text.endsWith('\\n')) return
      socket.end('ok')
      try { parentPort.postMessage(JSON.parse(text)) } catch {}
    })
  })
  server.on('error', error => error.code === 'EADDRINUSE' ? tell() : settle(3))
  server.listen(name, () => settle(1))
}
const tell = () => {
  if (Date.now() < until) return setTimeout(take, 50)
  const socket = net.connect(name, () => socket.write(JSON.stringify(args) + '\\n'))
  let told = false
  socket.on('data', () => { told = true; settle(2); socket.end() })
  // Where the name is a file, it outlives its process.
  socket.on('error', ({ code }) => { if (code === 'ECONNREFUSED' && name[0] === '/') fs.rmSync(name, { force: true }) })
  socket.on('close', () => { if (!told) setTimeout(take, 50) })
}
take()
`

/**
 * True for the only run of the program on this data folder. A later run hands over its arguments and gets false.
 * After a planned new start the earlier run is given a moment to end.
 */
export function takeLock(
  folder: string,
  args: string[],
  startedAgain: boolean,
  secondStart: (args: string[]) => void,
): boolean {
  const id = createHash('sha256').update(folder).digest('hex').slice(0, 32)
  const name =
    process.platform === 'win32'
      ? `\\\\.\\pipe\\quorvo-${id}`
      : process.platform === 'linux'
        ? `\0quorvo-${id}`
        : join(tmpdir(), `quorvo-${id}`)
  const state = new Int32Array(new SharedArrayBuffer(4))
  const keeper = new Worker(KEEPER, {
    eval: true,
    workerData: { state, name, args, until: startedAgain ? Date.now() + 10_000 : 0 },
  })
  keeper.on('message', secondStart)
  keeper.on('error', () => {})
  keeper.unref()
  Atomics.wait(state, 0, 0, startedAgain ? 15_000 : 5000)
  const taken = Atomics.load(state, 0) === 1
  if (!taken) keeper.terminate()
  return taken
}
