import { Worker } from 'node:worker_threads'

const BUSY = `
const { parentPort } = require('node:worker_threads')
let longest = 0
let isOver = false
parentPort.once('message', () => { isOver = true })
function turn() {
  const begun = performance.now()
  while (performance.now() - begun < 10);
  longest = Math.max(longest, performance.now() - begun)
  if (isOver) parentPort.postMessage(longest)
  else setImmediate(turn)
}
turn()
`

/**
 * How long the computer itself makes a program wait that works in turns of 10 ms: on a busy one each of them takes as long
 * as the system lets others go first.
 */
export async function longestTurn(until: Promise<unknown>): Promise<number> {
  const worker = new Worker(BUSY, { eval: true })
  await until.catch(() => {})
  const longest = new Promise<number>(resolve => worker.once('message', resolve))
  worker.postMessage('over')
  return longest.finally(() => worker.terminate())
}
