import { createHash } from 'node:crypto'
import { createServer } from 'node:net'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { Worker } from 'node:worker_threads'

const retryMs = 50
const untilEarlierRunEndsMs = 10_000
const answerMs = 5000

// A start that is not the first has nothing else to do: it waits until the running program has its arguments. The answer
// comes in a thread of its own.
const MESSENGER = `
const { state, name, args } = require('node:worker_threads').workerData
const settle = value => { Atomics.compareExchange(state, 0, 0, value); Atomics.notify(state, 0) }
const socket = require('node:net').connect(name, () => socket.write(JSON.stringify(args) + '\\n'))
socket.on('data', () => { settle(1); socket.end() })
// Where the name is a file, it outlives its process.
socket.on('error', ({ code }) => { if (code === 'ECONNREFUSED' && name[0] === '/') require('node:fs').rmSync(name, { force: true }) })
socket.on('close', () => settle(2))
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
  const begun = Date.now()
  const waited = () => Date.now() - begun
  while (!holdName(name, secondStart)) {
    const isLeaving = startedAgain && waited() < untilEarlierRunEndsMs
    if (!isLeaving && handOver(name, args)) return false
    if (waited() > (startedAgain ? untilEarlierRunEndsMs : 0) + answerMs) return false
    Atomics.wait(new Int32Array(new SharedArrayBuffer(4)), 0, 0, retryMs)
  }
  return true
}

/** The system itself keeps the name for one process and frees it when that process ends, however it ends. */
function holdName(name: string, secondStart: (args: string[]) => void): boolean {
  const server = createServer(socket => {
    let text = ''
    socket
      .setEncoding('utf8')
      .on('error', () => {})
      .on('data', part => {
        text += part
        if (!text.endsWith('\n')) return
        socket.end('ok')
        let args: string[]
        try {
          args = JSON.parse(text)
        } catch {
          return // Any program of this computer can write here.
        }
        secondStart(args)
      })
  })
  server.on('error', () => {})
  // It is known at once whether the name was free; only the event comes later. The window waits for this.
  const { listening } = server.listen(name).unref()
  return listening
}

/** False when nobody was there to take them: the earlier run has just ended. */
function handOver(name: string, args: string[]): boolean {
  const state = new Int32Array(new SharedArrayBuffer(4))
  const messenger = new Worker(MESSENGER, { eval: true, workerData: { state, name, args } })
  messenger.on('error', () => {})
  messenger.unref()
  Atomics.wait(state, 0, 0, answerMs)
  messenger.terminate()
  return state[0] === 1
}
