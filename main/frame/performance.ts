/*
 * Times each request from its start to the end of its synchronous part and to its settled answer,
 * and folds both into one row per channel. The same calls stamp the last interaction and the last
 * answer, which busy and justAnswered compare with the clock. Once started, a timer hands the
 * longest event loop stall to report, which joins it with the slow rows and then empties both for
 * the next minute.
 */
import { type IntervalHistogram, monitorEventLoopDelay } from 'node:perf_hooks'
import { appendRuntimeLog } from './runtime-log'

export type TimingRow = { channel: string; count: number; slow: number; maxMs: number; maxSyncMs: number }

const slowMs = 250
const mostChannels = 256
const busyMs = 2000
/** Until the page's next question, where it has one. */
const reactionMs = 2
const interactive = ['pos:', 'sales:create', 'operator:login', 'ui:activity']

/** How long requests take, by channel and never with what they carried, and whether somebody is at the till. */
export class InteractionPerformance {
  readonly #clock: () => number
  readonly #log: (line: string) => void
  readonly #rows = new Map<string, TimingRow>()
  #lastInteraction = Number.NEGATIVE_INFINITY
  #lastAnswer = Number.NEGATIVE_INFINITY
  #delay: IntervalHistogram | null = null
  #timer: NodeJS.Timeout | null = null

  constructor({
    clock = () => performance.now(),
    log = () => {},
  }: { clock?(): number; log?(line: string): void } = {}) {
    this.#clock = clock
    this.#log = log
  }

  run<Result>(channel: string, operation: () => Result): Result {
    if (interactive.some(start => channel.startsWith(start))) this.touch()
    const started = this.#clock()
    let result: Result
    try {
      result = operation()
    } catch (error) {
      this.#record(channel, started, this.#clock() - started)
      throw error
    }
    // Kept apart from the whole time, because this part blocks the main process while the rest of
    // a promise may only be waiting.
    const syncMs = this.#clock() - started
    const settled = () => this.#record(channel, started, syncMs)
    // An operation that returns its promise after 3 ms and settles after 400 ms counts as slow,
    // with maxSyncMs 3. The finally passes value or error on unchanged.
    if (result instanceof Promise) return result.finally(settled) as Result
    settled()
    return result
  }

  touch(): void {
    this.#lastInteraction = this.#clock()
  }

  /** While the operator is working, pictures and catalog checks wait. */
  busy(): boolean {
    return this.#clock() - this.#lastInteraction < busyMs
  }

  justAnswered(): boolean {
    return this.#clock() - this.#lastAnswer < reactionMs
  }

  snapshot(): TimingRow[] {
    return [...this.#rows.values()].map(row => ({
      ...row,
      maxMs: Math.round(row.maxMs),
      maxSyncMs: Math.round(row.maxSyncMs),
    }))
  }

  /** One line a minute in the runtime log, and only when something was slow. */
  start(): void {
    if (this.#timer) return
    this.#delay = monitorEventLoopDelay({ resolution: 50 })
    this.#delay.enable()
    // The histogram measures in nanoseconds, hence the division by 1e6.
    this.#timer = setInterval(() => this.report((this.#delay?.max ?? 0) / 1e6), 60_000)
    this.#timer.unref()
  }

  close(): void {
    if (this.#timer) clearInterval(this.#timer)
    this.#timer = null
    this.#delay?.disable()
  }

  report(longestStallMs: number): void {
    const eventLoopMaxMs = Math.round(longestStallMs)
    const operations = this.snapshot()
      .filter(row => row.slow > 0)
      .sort((one, other) => other.maxSyncMs - one.maxSyncMs)
      .slice(0, 8)
    if (eventLoopMaxMs >= slowMs || operations.length)
      this.#log(`Desempenho local 515: ${JSON.stringify({ eventLoopMaxMs, operations })}`)
    // Emptied even when nothing was logged, so that a report covers just the time since the last
    // one.
    this.#rows.clear()
    this.#delay?.reset()
  }

  #record(channel: string, started: number, syncMs: number): void {
    this.#lastAnswer = this.#clock()
    const elapsed = this.#lastAnswer - started
    let row = this.#rows.get(channel)
    if (!row) {
      row = { channel, count: 0, slow: 0, maxMs: 0, maxSyncMs: 0 }
      this.#rows.set(channel, row)
      // A Map keeps the order of insertion: the 257th channel pushes out the one that was added
      // first, however often it is used.
      if (this.#rows.size > mostChannels) this.#rows.delete(this.#rows.keys().next().value!)
    }
    row.count += 1
    if (elapsed >= slowMs) row.slow += 1
    row.maxMs = Math.max(row.maxMs, elapsed)
    row.maxSyncMs = Math.max(row.maxSyncMs, syncMs)
  }
}

export const interactionPerformance = new InteractionPerformance({ log: appendRuntimeLog })
