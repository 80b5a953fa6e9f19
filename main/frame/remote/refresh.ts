/*
 * Returns a function that compares the local copy with a fresh answer and writes and announces it
 * only when the two differ. Each key has an entry with its running request, its failures and its
 * rest; all entries belong to one scope and are dropped when that changes. A request remembers the
 * scope and the stored text from before it began, and checks both again when the answer is there.
 */
import { errorRetryAfterMs } from '../retry-after'

type Scope = { database: unknown; identity: string }
type Entry = { failures: number; answeredAt: number; restMs: number; running: Promise<RefreshOutcome> | null }

export type RefreshOutcome =
  | { skipped: 'offline' | 'cooldown' | 'account-changed' | 'local-edit' }
  | { changed: boolean }
  | { ok: false; retryAt: number }

const usualRestMs = 1500
const longestRestMs = 300_000
/**
 * From here on, finished entries whose rest is over are swept out. Running or resting ones stay,
 * so the map can grow beyond this.
 */
const mostEntries = 128

/**
 * Fetches newer values of what screens already show from a local copy. One request for each key at a time, a rest after
 * each, longer ones after failures; a local change or another company always wins over an answer that comes late.
 */
export function createRemoteRefresh({
  context,
  online = () => true,
  read,
  write,
  changed = () => {},
  failed = () => {},
  clock = () => Date.now(),
}: {
  context(): Scope
  online?(): boolean
  read(key: string): unknown
  write(key: string, value: unknown): void
  changed?(key: string, value: unknown): void
  failed?(key: string, error: unknown): void
  clock?(): number
}) {
  const entries = new Map<string, Entry>()
  let scope: Scope | null = null
  const text = (value: unknown) => JSON.stringify(value ?? null)
  // A clock that was set back must not lengthen a rest.
  const rests = ({ answeredAt, restMs }: Entry) => Math.abs(clock() - answeredAt) < restMs

  return <Value>(
    key: string,
    request: () => Promise<Value>,
    decorate: (value: Value) => unknown = value => value,
  ): Promise<RefreshOutcome> => {
    const asked = context()
    if (!same(scope, asked)) entries.clear()
    scope = asked
    if (!online()) return Promise.resolve({ skipped: 'offline' })

    const known = entries.get(key)
    // The later caller shares this outcome; its own request and decorate are not used.
    if (known?.running) return known.running
    if (known && rests(known)) return Promise.resolve({ skipped: 'cooldown' })
    if (entries.size > mostEntries)
      for (const [old, entry] of entries) if (!entry.running && !rests(entry)) entries.delete(old)

    const entry: Entry = { failures: known?.failures ?? 0, answeredAt: 0, restMs: 0, running: null }
    const before = text(read(key))
    const run = async (): Promise<RefreshOutcome> => {
      try {
        const answer = await request()
        // Checked before read, which by now would look into the other company's data. Neither this
        // outcome nor a local edit starts a rest, so the key may be asked again at once.
        if (!same(asked, context())) return { skipped: 'account-changed' }
        if (text(read(key)) !== before) return { skipped: 'local-edit' }
        const value = decorate(answer)
        entry.failures = 0
        Object.assign(entry, { answeredAt: clock(), restMs: usualRestMs })
        if (text(value) === before) return { changed: false }
        write(key, value)
        changed(key, value)
        return { changed: true }
      } catch (error) {
        if (!same(asked, context())) return { skipped: 'account-changed' }
        entry.failures += 1
        Object.assign(entry, { answeredAt: clock(), restMs: restAfter(error, entry.failures) })
        try {
          failed(key, error)
        } catch {
          // Whoever listens must not turn a late answer into a failure.
        }
        return { ok: false, retryAt: entry.answeredAt + entry.restMs }
      }
    }
    entries.set(key, entry)
    // The request starts a step later, when running is already set, so that asking for the same
    // key from within it finds this promise.
    entry.running = Promise.resolve()
      .then(run)
      .finally(() => {
        entry.running = null
      })
    return entry.running
  }
}

const same = (one: Scope | null, other: Scope) =>
  one !== null && one.database === other.database && one.identity === other.identity

type CloudFailure = {
  status?: number
  statusCode?: number
  response?: { status?: number }
}

function restAfter(error: unknown, failures: number): number {
  const failure = (error ?? {}) as CloudFailure
  const status = failure.status || failure.statusCode || failure.response?.status || 0
  // Failures in a row rest 5, 10, 20 and 40 seconds, then 60, since the fifth would give 80. A
  // refused login rests five minutes from the first time.
  const rest =
    status === 401 || status === 403 ? longestRestMs : Math.min(60_000, 5000 * 2 ** Math.min(4, failures - 1))
  return Math.max(rest, Math.min(longestRestMs, errorRetryAfterMs(error)))
}
