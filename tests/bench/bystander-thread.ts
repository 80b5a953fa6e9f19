import { setTimeout as pause } from 'node:timers/promises'
import { parentPort, workerData } from 'node:worker_threads'
import { openLine } from '../program/line'

/* Asks for small things, one after the other, from "begin" to "end", and answers how long the longest took. */

const line = await openLine(workerData)
let asking = false
parentPort!.on('message', async word => {
  asking = word === 'begin'
  if (!asking) return
  let longest = 0
  while (asking) {
    const begun = performance.now()
    await line.invoke('cash:quick-status')
    longest = Math.max(longest, performance.now() - begun)
    await pause(5)
  }
  parentPort!.postMessage(longest)
})
parentPort!.postMessage('ready')
