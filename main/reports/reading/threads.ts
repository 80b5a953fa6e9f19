import { setFlagsFromString } from 'node:v8'
import { Worker } from 'node:worker_threads'
import type { OperatorView } from '../../../common/people/operator'
import { messageOf } from '../../frame/failure'
import { appendRuntimeLog } from '../../frame/runtime-log'
import type { Question } from './reader'

export type Task = Question | { making: string; payload: unknown }
/** What a task knows of the till beside the database. */
export type Who = { currentOperator: OperatorView | null; activeCashSessionOverrideId: number | null }
export type Order = { id: number; who: Who; task: Task }
export type Reply = 'ready' | { id: number; bytes: Uint8Array } | { id: number; error: unknown; code: string }

type Waiting = { resolve(bytes: Uint8Array): void; reject(error: unknown): void }

/** The second one is for what is asked while the first computes a year. */
const mostThreads = 2
/** A year takes memory that the shop's computer may want for something else. */
const idleMs = 5 * 60_000

let program = ''
let threads: Thread[] = []

/** Where the threads' program lies. Without one everything is read in the main process. */
export function useThreads(file: string): void {
  program = file
}

export const haveThreads = (): boolean => program !== ''

/** Ahead of the first report, which would wait for it. */
export function warmThread(): void {
  if (program && !threads.length) threads.push(new Thread(program))
}

/** Gives a task to a thread that has nothing to do, or else to the one with the least. */
export function inThread(who: Who, task: Task): Promise<Uint8Array> {
  const free = threads.find(thread => !thread.waiting.size)
  if (!free && threads.length < mostThreads) threads.push(new Thread(program))
  const [least] = free ? [free] : threads.toSorted((one, other) => one.waiting.size - other.waiting.size)
  return least!.carryOut(who, task)
}

/** Nobody hears any more what was asked for. */
export function endThreads(reason: Error): void {
  for (const thread of threads.splice(0)) thread.end(reason)
}

class Thread {
  readonly waiting = new Map<number, Waiting>()
  readonly #worker: Worker
  readonly #idle: NodeJS.Timeout
  #ready = false
  #last = 0

  constructor(file: string) {
    // A year's lines are new for a moment and then gone: with the till's small room they would be moved about meanwhile.
    // That was set for the whole program, and would hold for threads whatever they ask for.
    setFlagsFromString('--max-semi-space-size=0')
    this.#worker = new Worker(file, { resourceLimits: { maxYoungGenerationSizeMb: 64 } })
    this.#worker.unref()
    this.#worker.on('message', (reply: Reply) => this.#settle(reply))
    this.#worker.on('error', error => this.#died(messageOf(error)))
    this.#worker.on('exit', code => this.#died(`código ${code}`))
    this.#idle = setTimeout(() => this.#rest(), idleMs).unref()
  }

  carryOut(who: Who, task: Task): Promise<Uint8Array> {
    const id = ++this.#last
    return new Promise((resolve, reject) => {
      this.#worker.postMessage({ id, who, task } satisfies Order)
      this.waiting.set(id, { resolve, reject })
    })
  }

  end(reason: Error): void {
    clearTimeout(this.#idle)
    const waiting = [...this.waiting.values()]
    this.waiting.clear()
    for (const { reject } of waiting) reject(reason)
    this.#worker.terminate()
  }

  #settle(reply: Reply): void {
    this.#ready = true
    this.#idle.refresh()
    if (reply === 'ready') return
    const asked = this.waiting.get(reply.id)
    this.waiting.delete(reply.id)
    if ('bytes' in reply) asked?.resolve(reply.bytes)
    // An error loses its code on the way.
    else asked?.reject(reply.code ? Object.assign(reply.error as Error, { code: reply.code }) : reply.error)
  }

  #rest(): void {
    if (this.waiting.size) this.#idle.refresh()
    else this.#leave()
  }

  /** The next question starts another one, unless this one never came to work. */
  #died(reason: string): void {
    if (!threads.includes(this)) return
    appendRuntimeLog(`Leitura de relatórios interrompida: ${reason}`)
    if (!this.#ready) program = ''
    this.#leave()
  }

  #leave(): void {
    threads = threads.filter(thread => thread !== this)
    this.end(new Error('A consulta foi interrompida. Tente de novo.'))
  }
}
