/*
 * Sends wrong PINs through several channels of a test shop and measures how long the answers are
 * held back. Time is faked, so a waiting request stays unanswered until a test advances the
 * timers, and answered counts what has settled so far. The guesses are counted for the whole
 * program, not for a channel.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { julianaPin, openShop, ritaPin, type Shop } from '../../tests/shop'

let shop: Shop
beforeEach(async () => {
  shop = await openShop({ login: julianaPin, settings: { tenant_id: 'mercearia' } })
  // setImmediate stays real, because answered relies on it to let settled promises run their
  // callbacks while the faked time stands still.
  vi.useFakeTimers({ toFake: ['setTimeout', 'performance'] })
})
afterEach(() => shop.close())

const wrong = '0000'
const guesses = [
  () => shop.invoke('operator:login', { pin: wrong }),
  () => shop.invoke('operator:authorize', { permission: 'settings', pin: wrong }),
  () => shop.invoke('operator:update-profile', { currentPin: wrong, name: 'Juliana', username: 'juliana' }),
  () => shop.invoke('window:kiosk-unlock', { pin: wrong }),
  () => shop.invoke('business-profile:apply', { template: 'delivery', pin: wrong }),
]
const authorize = () => shop.invoke('operator:authorize', { permission: 'settings', pin: ritaPin })

/** How many have an answer by now. */
async function answered(requests: Promise<unknown>[]): Promise<number> {
  let count = 0
  const counting = () => void count++
  for (const request of requests) request.then(counting, counting)
  await new Promise(resolve => setImmediate(resolve))
  return count
}

test('after five wrong PINs, whoever asked for them, each answer takes a second, also to whoever knows one', async () => {
  for (const guess of guesses) {
    // A right PIN between the guesses must not take any of them back.
    await shop.invoke('operator:authorize', { permission: 'sell', strict: true, pin: julianaPin })
    await expect(guess()).rejects.toThrow(/^PIN /)
  }
  const [first, second] = [authorize(), guesses[0]!()]
  expect(await answered([first, second])).toBe(0)
  // Carries no PIN, so it is answered while the other two still wait.
  await shop.invoke('operator:current')

  await vi.advanceTimersByTimeAsync(1000)
  expect(await answered([first, second])).toBe(1)
  await vi.advanceTimersByTimeAsync(1000)
  expect(await answered([first, second])).toBe(2)
  expect(await answered([authorize()])).toBe(0)
  // Six guesses are counted by now. Sixty seconds forgive two, one for each thirty, and four are
  // below the five free ones.
  await vi.advanceTimersByTimeAsync(60_000)
  expect(await answered([authorize()])).toBe(1)
})

test('each wrong PIN doubles the wait, up to half a minute, and the owner reads of them', async () => {
  const waits = []
  for (let count = 0; count < 12; count++) {
    const from = performance.now()
    // The expectation is attached before the timers run, so that the rejection never stands
    // without a handler.
    const refused = expect(guesses[1]!()).rejects.toThrow(/^PIN /)
    await vi.runAllTimersAsync()
    await refused
    waits.push(Math.round((performance.now() - from) / 1000))
  }
  // The sixth request finds five guesses and waits 1 s, the tenth finds nine and waits 16 s. The
  // eleventh would wait 32 s and is held to 30.
  expect(waits).toEqual([0, 0, 0, 0, 0, 1, 2, 4, 8, 16, 30, 30])
  shop.login(ritaPin)
  const { rows } = (await shop.invoke('audit:list', { page: 1 })) as { rows: { action: string }[] }
  expect(rows.filter(({ action }) => action === 'operator.wrong_pin')).toHaveLength(8)
})

const hundredOf = (ask: () => Promise<unknown>) => answered(Array.from({ length: 100 }, ask))

test('a hundred at once are a hundred attempts', async () => {
  // Requests still running count too, so the sixth already has to queue.
  expect(await hundredOf(guesses[1]!)).toBe(5)
})

test('whoever must choose a PIN finds out no faster which ones are taken', async () => {
  shop.db.exec("UPDATE users SET must_change_credentials = 1 WHERE username = 'juliana'")
  // The user name is taken, so nothing is ever stored.
  const ask = () => shop.invoke('operator:complete-first-access', { name: 'Juliana', username: 'rita', pin: '7391' })
  expect(await hundredOf(ask)).toBeLessThanOrEqual(5)
})
