import { once } from 'node:events'
import { dirname, join } from 'node:path'
import { Worker } from 'node:worker_threads'
import { type Line, openLine } from '../program/line'

/** Somebody else at the program, who wants small things while it works on something large. */
export type Bystander = Line & {
  /** Of all that they ask for until the work is done, in milliseconds. */
  longestWait(work: Promise<unknown>): Promise<number>
}

/** Who measures holds himself up, now and then for longer than the program does: waits are taken in a thread of their own. */
export async function openBystander(address: string): Promise<Bystander> {
  const thread = new Worker(join(dirname(process.argv[1]!), 'bystander.js'), { workerData: address })
  thread.unref()
  await once(thread, 'message')
  const longestWait = async (work: Promise<unknown>) => {
    thread.postMessage('begin')
    const longest = once(thread, 'message')
    await work.catch(() => {})
    thread.postMessage('end')
    return (await longest)[0]
  }
  return Object.assign(await openLine(address), { longestWait })
}
