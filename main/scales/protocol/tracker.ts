import type { ScaleReading } from '../../../common/selling/scale'
import type { ScaleConfig } from '../config'
import type { DecodedFrame } from './decode'

type Config = Pick<ScaleConfig, 'path' | 'autoAdd'> & Partial<Pick<ScaleConfig, 'tolerance' | 'pollMs' | 'stableReads'>>

/** So long after the last frame nobody knows any more what lies on the scale. */
export const silenceMs = (pollMs?: number): number => Math.max(2500, 3 * (pollMs || 500))

/** To a computer 1.002 − 1.000 is more than 0.002. */
const tenthsOfGrams = (kilos: number) => Math.round(kilos * 10_000)

/** Turns the frames of one connection into readings: whether a weight stands still, and which weighing it belongs to. */
export class WeightTracker {
  /** Readings of two connections are never taken for each other. */
  readonly session = Date.now().toString(36) + Math.random().toString(36).slice(2, 8).padEnd(6, '0')
  #cycle = 1
  #seq = 0
  /** Frames of the same weight, one after the other. */
  #run: { weight: number; count: number; since: number; at: number } | null = null
  #last: ScaleReading | null = null
  #zero = false

  /** Nothing was heard for a while: what comes next has nothing to do with what was. */
  forget(): void {
    this.#run = null
    this.#last = null
  }

  ingest(decoded: DecodedFrame | null, config: Config, now = Date.now()): ScaleReading | null {
    if (!decoded) return null
    const heard = {
      receivedAt: new Date(now).toISOString(),
      port: config.path,
      autoAdd: config.autoAdd,
      stale: false,
    }
    if (!decoded.valid) {
      this.#run = null
      this.#last = { ...decoded, ...heard, cycleId: this.#cycleId(), readingId: this.#nextId() }
      return this.#last
    }

    const { weight } = decoded
    if (weight === 0 && !this.#zero) this.#cycle += 1
    this.#zero = weight === 0
    const still = this.#standsStill(weight, config, now)
    const stable = decoded.explicitStable ?? still
    const cycleId = this.#cycleId()
    const last = this.#last
    const same = last?.valid && last.weight === weight && last.stable === stable && last.cycleId === cycleId
    const readingId = same ? last.readingId : this.#nextId()
    this.#last = { ...decoded, ...heard, cycleId, readingId, stable, status: stable ? 'stable' : 'unstable' }
    return this.#last
  }

  /** Measured from the first weight of the run: in small steps it would creep away otherwise. */
  #standsStill(weight: number, { tolerance = 0.002, pollMs, stableReads }: Config, now: number): boolean {
    const run = this.#run
    const goesOn =
      run !== null &&
      Math.abs(tenthsOfGrams(run.weight) - tenthsOfGrams(weight)) <= tenthsOfGrams(tolerance) &&
      now - run.at < silenceMs(pollMs)
    const { since, count, weight: first } = goesOn ? run : { since: now, count: 0, weight }
    this.#run = { weight: first, count: count + 1, since, at: now }
    return count + 1 >= Math.max(2, stableReads || 3) && now - since >= 300
  }

  readonly #cycleId = () => `${this.session}-${this.#cycle}`
  readonly #nextId = () => `${this.session}:${++this.#seq}`
}
