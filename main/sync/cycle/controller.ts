/*
 * Repeats one asynchronous task on a single timer and tells a listener of its states. A request
 * notes its reason and arms the timer; when that fires, `runOnce` starts the task, probes the
 * network, or plans a later look. The promise in `#current` serves as the lock: while it is set,
 * requests only gather reasons, and the end of the run or probe clears it and then plans the next
 * timer. The rest after a failure is kept apart from the timer, so that a new request can't cut it
 * short. A controller begins stopped and takes requests only after `start`.
 */
import { messageOf } from '../../frame/failure'
import { errorRetryAfterMs } from '../../frame/retry-after'

export type RunRequest = { reasons: string[]; failureCount: number; startedAt: number }
export type RunResult = { [field: string]: unknown; changed?: boolean; nextDelayMs?: number }

export type ControllerStatus =
  | 'scheduled'
  | 'queued'
  | 'running'
  | 'success'
  | 'error'
  | 'disabled'
  | 'offline'
  | 'probing'
  | 'online-recovered'
  | 'stopped'

export type ControllerSnapshot = {
  running: boolean
  stopped: boolean
  online: boolean
  failureCount: number
  nextRunAt: number
  lastAttemptAt: number
  lastSuccessAt: number
  lastError: string
  pendingReasons: string[]
}

export type ControllerEvent = ControllerSnapshot & { [field: string]: unknown; status: ControllerStatus }

type TimerHandle = { unref?(): unknown }

export type ControllerOptions = {
  /** The task. It never runs twice at once. */
  run(request: RunRequest): unknown
  /** Whether the network is back; asked only while it is gone. */
  probeWhenOffline?(): unknown
  isEnabled?(): boolean
  onState?(event: ControllerEvent): void
  setTimer?(run: () => void, ms: number): TimerHandle
  clearTimer?(timer: TimerHandle): void
  now?(): number
  random?(): number
  /** After a run without news. The wait after failures grows from it. */
  baseDelayMs?: number
  changedDelayMs?: number
  disabledDelayMs?: number
  offlineDelayMs?: number
  maxDelayMs?: number
  /** How far the wait after a failure may lie from its plan, so that a company's computers don't all return at once. */
  jitterRatio?: number
}

/**
 * Five minutes at most for a wait that the failure itself asks for. It may exceed `#maxDelayMs`,
 * which bounds only the planned wait.
 */
const longestAskedWaitMs = 300_000
const noRest = { since: 0, ms: 0 }
const recoveredDelayMs = 25

/**
 * What is no number counts as 0 and so ends at `least`: `within('abc', 50)` gives 50, `within(0.9,
 * 0, 0.5)` gives 0.5.
 */
const within = (value: unknown, least: number, most = Number.POSITIVE_INFINITY): number =>
  Math.min(most, Math.max(least, Number(value) || 0))

/**
 * Repeats one task for as long as the program runs: soon after it changed something, calmly while nothing happens, ever
 * more rarely while it fails. Requests that come in a burst are one run.
 */
export class BackgroundSyncController {
  readonly #options: ControllerOptions
  readonly #now: () => number
  readonly #baseDelayMs: number
  readonly #changedDelayMs: number
  readonly #disabledDelayMs: number
  readonly #offlineDelayMs: number
  readonly #maxDelayMs: number
  readonly #jitterRatio: number

  #timer: TimerHandle | null = null
  #current: Promise<RunResult | undefined> | null = null
  /**
   * A set, so that a reason repeated in a burst reaches the task once.
   */
  #reasons = new Set<string>()
  #stopped = true
  #online = true
  #failureCount = 0
  /**
   * Counted apart from `#failureCount`, so that a long time without a network doesn't lengthen the
   * wait after the task's own failures.
   */
  #failedProbes = 0
  #nextRunAt = 0
  #lastAttemptAt = 0
  #lastSuccessAt = 0
  #lastError = ''
  /** No run for so long after a failure, whoever asks. */
  #rest = noRest

  constructor(options: ControllerOptions) {
    if (typeof options?.run !== 'function') throw new TypeError('BackgroundSyncController requer uma função run.')
    this.#options = options
    this.#now = options.now ?? Date.now
    this.#baseDelayMs = within(options.baseDelayMs ?? 1500, 50)
    this.#changedDelayMs = within(options.changedDelayMs ?? 250, 25)
    this.#disabledDelayMs = within(options.disabledDelayMs ?? 3000, 250)
    this.#offlineDelayMs = within(options.offlineDelayMs ?? 5000, 250)
    // The ceiling can't lie below the base delay, or the range that `retryDelay` clamps to would
    // be empty.
    this.#maxDelayMs = within(options.maxDelayMs ?? 60_000, this.#baseDelayMs)
    this.#jitterRatio = within(options.jitterRatio ?? 0.12, 0, 0.5)
  }

  start({ delayMs = 0, reason = 'startup' } = {}): this {
    // Must come before the request, which is refused while stopped.
    this.#stopped = false
    this.request(reason, { delayMs })
    return this
  }

  /** What runs ends by itself; nothing follows it. */
  stop(): void {
    this.#stopped = true
    this.#disarm()
    this.#reasons.clear()
    // Otherwise a later `start` would have to wait out an old failure.
    this.#rest = noRest
    this.#emit('stopped')
  }

  setOnline(value: unknown): ControllerSnapshot {
    // Only a literal `false` means offline; `undefined` and `null` count as online.
    const online = value !== false
    if (online !== this.#online) {
      this.#online = online
      if (online) {
        this.#failureCount = 0
        this.#lastError = ''
        // Dropped before the request below, or `schedule` would stretch its 25 ms to whatever is
        // left of the rest.
        this.#rest = noRest
        this.#failedProbes = 0
        this.request('network-online', { delayMs: recoveredDelayMs })
      } else {
        this.#emit('offline')
        // During a run or probe nothing is planned here, because its end does that.
        if (!this.#current) this.schedule(this.#offlineDelayMs)
      }
    }
    return this.snapshot()
  }

  /** False where nothing will come of it. */
  request(reason: unknown = 'local-change', { delayMs = 0 } = {}): boolean {
    if (this.#stopped) return false
    const clean =
      String(reason ?? '')
        .trim()
        .slice(0, 160) || 'local-change'
    this.#reasons.add(clean)
    // The reason waits in the set; `#run` looks there again after a success and shortens its
    // pause.
    if (this.#current) this.#emit('queued', { reason: clean })
    else this.schedule(delayMs)
    return true
  }

  schedule(delayMs: number): void {
    if (this.#stopped) return
    const now = this.#now()
    // A clock that was set back must not lengthen it.
    const rest = Math.max(0, this.#rest.ms - Math.abs(now - this.#rest.since))
    // The rest is applied after the clamp because it may be longer than `#maxDelayMs`. Of a rest
    // of 8000 ms that began 3000 ms ago 5000 remain, so a request with `delayMs` 0 still waits
    // 5000.
    const delay = Math.max(within(delayMs, 0, this.#maxDelayMs), rest)
    const due = now + delay
    // An armed timer stays if it fires no later than 5 ms after the new due time, so that a burst
    // doesn't push the run back again and again. One that would fire before the rest is over is
    // replaced even by a later one.
    const sooner = this.#timer && (!rest || this.#nextRunAt >= now + rest) && this.#nextRunAt <= due + 5
    if (sooner) return
    this.#disarm()
    this.#nextRunAt = due
    const { setTimer = setTimeout } = this.#options
    this.#timer = setTimer(() => {
      // Cleared first, or the next `schedule` would take the fired timer for an armed one, keep
      // it, and the repetition would end.
      this.#timer = null
      this.#nextRunAt = 0
      void this.runOnce()
    }, delay)
    // In Node a timer without `unref` keeps the process alive; a handle from `setTimer` may lack
    // the method.
    this.#timer.unref?.()
    this.#emit('scheduled', { delayMs: delay })
  }

  /** How long to wait after a failure that is already counted. */
  retryDelay(error: unknown): number {
    // Doubles with each failure in a row: with the defaults 1500, 3000, 6000 and so on, and 60000
    // from the seventh.
    const planned = Math.min(this.#maxDelayMs, this.#baseDelayMs * 2 ** Math.max(0, this.#failureCount - 1))
    const { random = Math.random } = this.#options
    // Turns a random number between 0 and 1 into a factor between -1 and 1: 3000 ms at a ratio of
    // 0.12 become 2640 to 3360. The clamp below then lets the first wait only grow and one at the
    // ceiling only shrink.
    const jitter = planned * this.#jitterRatio * (2 * random() - 1)
    const pause = within(Math.round(planned + jitter), this.#baseDelayMs, this.#maxDelayMs)
    return Math.max(pause, Math.min(longestAskedWaitMs, errorRetryAfterMs(error)))
  }

  /** One due run; during a run its promise. */
  async runOnce(): Promise<RunResult | undefined> {
    if (this.#stopped) return undefined
    if (this.#current) return this.#current
    const { isEnabled = () => true, probeWhenOffline } = this.#options
    // Neither this way out nor the next touches the reasons: they stay noted until a run takes
    // them.
    if (!isEnabled()) {
      this.#emit('disabled')
      this.schedule(this.#disabledDelayMs)
      return undefined
    }
    if (!this.#online && !probeWhenOffline) {
      this.#emit('offline')
      this.schedule(this.#offlineDelayMs)
      return undefined
    }
    this.#lastAttemptAt = this.#now()
    // No `await` may come between the check of `#current` and this line, or two callers could both
    // start a run.
    this.#current = this.#online ? this.#run() : this.#probe(probeWhenOffline!)
    return this.#current
  }

  snapshot(): ControllerSnapshot {
    return {
      running: this.#current !== null,
      stopped: this.#stopped,
      online: this.#online,
      failureCount: this.#failureCount,
      nextRunAt: this.#nextRunAt,
      lastAttemptAt: this.#lastAttemptAt,
      lastSuccessAt: this.#lastSuccessAt,
      lastError: this.#lastError,
      pendingReasons: [...this.#reasons],
    }
  }

  async #run(): Promise<RunResult | undefined> {
    // Taken out before the task starts, so that what is asked during the run belongs to the next
    // one.
    const reasons = [...this.#reasons]
    this.#reasons.clear()
    // `runOnce` notes the promise first, so that whoever hears of this run finds it running.
    await null
    this.#emit('running', { reasons })
    let pause: number
    let result: RunResult | undefined
    try {
      const { run } = this.#options
      result = (await run({
        reasons,
        failureCount: this.#failureCount,
        startedAt: this.#lastAttemptAt,
      })) as typeof result
      this.#lastSuccessAt = this.#now()
      this.#lastError = ''
      this.#failureCount = 0
      this.#rest = noRest
      pause = this.#pauseAfter(result)
      this.#emit('success', { result })
      // Looked at after the event, so that a request made by the listener counts too. It shortens
      // even a longer wait that the result asked for.
      if (this.#reasons.size) pause = Math.min(pause, this.#changedDelayMs)
    } catch (error) {
      this.#failureCount += 1
      this.#lastError = messageOf(error) || 'Falha na sincronização em segundo plano.'
      // The retry gets the same reasons again, merged with those that came meanwhile. After a stop
      // they would survive into the next start.
      if (!this.#stopped) for (const reason of reasons) this.#reasons.add(reason)
      pause = this.retryDelay(error)
      this.#rest = this.#stopped ? noRest : { since: this.#now(), ms: pause }
      result = { ok: false, error: this.#lastError }
      this.#emit('error', { error: this.#lastError, retryInMs: pause })
    }
    // Cleared before `schedule`, so that the `scheduled` event no longer shows a run.
    this.#current = null
    this.schedule(pause)
    return result
  }

  /**
   * A wait named by the task wins, zero included, up to the ceiling. A negative or infinite one is
   * ignored, and then only a literal `true` in `changed` brings the short delay.
   */
  #pauseAfter(result: RunResult | undefined): number {
    const asked = result?.nextDelayMs
    if (typeof asked === 'number' && Number.isFinite(asked) && asked >= 0) return within(asked, 0, this.#maxDelayMs)
    return result?.changed === true ? this.#changedDelayMs : this.#baseDelayMs
  }

  async #probe(probe: () => unknown): Promise<RunResult | undefined> {
    await null
    this.#emit('probing')
    try {
      if (await probe()) {
        this.#online = true
        this.#failureCount = 0
        this.#lastError = ''
        this.#failedProbes = 0
        this.#emit('online-recovered')
      } else this.#emit('offline')
    } catch (error) {
      this.#lastError = messageOf(error) || 'Sem conexão com o Cloud.'
      this.#emit('offline', { error: this.#lastError })
    }
    this.#current = null
    // Asks the field and not the probe's answer, so that a `setOnline(true)` during the probe
    // counts as well.
    if (this.#online) {
      this.schedule(recoveredDelayMs)
      return { ok: true, recovered: true }
    }
    this.#failedProbes += 1
    // With the defaults the probes come after 5000, 10000, 20000 and 40000 ms, then every 60000,
    // where the ceiling cuts 80000.
    this.schedule(Math.min(this.#maxDelayMs, this.#offlineDelayMs * 2 ** Math.min(4, this.#failedProbes - 1)))
    return undefined
  }

  #disarm(): void {
    const { clearTimer = timer => clearTimeout(timer as NodeJS.Timeout) } = this.#options
    if (this.#timer) clearTimer(this.#timer)
    this.#timer = null
    this.#nextRunAt = 0
  }

  #emit(status: ControllerStatus, extra: object = {}): void {
    try {
      // An extra field may cover one of the snapshot's, but `status` comes last and can't be
      // replaced.
      this.#options.onState?.({ ...this.snapshot(), ...extra, status })
    } catch {
      // Who only watches never stops the work.
    }
  }
}
