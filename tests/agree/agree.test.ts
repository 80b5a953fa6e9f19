import { afterEach, test, vi } from 'vitest'
import { type Company, openCompany } from '../company'
import { Day, modules } from './day'
import { differences } from './differences'
import { newHost } from './new-host'
import { once } from './once-more'
import { replaceTill } from './replaced-till'
import { rest } from './rest'

/* Days of a shop with three computers: whatever happened to them, in the evening all say the same. */

vi.mock('node:timers/promises', async real => {
  const timers = await real<typeof import('node:timers/promises')>()
  return { ...timers, setTimeout: shortened(timers.setTimeout) }
})

/** Between two tries a program waits for most of a second: here the clock goes on by it at once. */
function shortened(wait: typeof import('node:timers/promises').setTimeout): typeof wait {
  return (ms = 0, value, options) => {
    if (ms < 300) return wait(ms, value, options)
    vi.setSystemTime(Date.now() + ms)
    return wait(1, value, options)
  }
}

let company: Company<Awaited<ReturnType<typeof modules>>> | undefined
afterEach(async () => {
  await company?.close()
  vi.useRealTimers()
})

/** One with a new Host, one on which the cloud hears of no sales. `npm run agree` names others. */
const days = (process.env.AGREE_DAYS ?? '1,2,43').split(',').map(Number)

/** Far more than a day takes, on a busy computer too. */
const longest = 60_000

test.each(days)('day %i', { timeout: 2 * longest }, async number => {
  vi.useFakeTimers({ toFake: ['Date'], now: new Date('2026-07-31T11:00:00Z'), shouldAdvanceTime: true })
  company = await openCompany({ computers: 3, modules })
  const day = new Day(number, company)
  const hanging = new Promise<never>((_, fail) => {
    setTimeout(() => fail(new Error('Somebody waits for ever.')), longest).unref()
  })
  try {
    await Promise.race([spend(day), hanging])
  } catch (error) {
    throw new Error(`${(error as Error).message}\n\n${day.diary.join('\n')}`)
  }
})

async function spend(day: Day): Promise<void> {
  await day.open()
  await day.work()
  const turn = day.draw.chance(0.2) ? newHost : day.draw.chance(0.2) ? replaceTill : undefined
  if (turn) {
    await turn(day)
    await day.work()
  }
  await rest(day)
  const found = [...(await differences(day)), ...(await once(day))]
  if (found.length) throw new Error(found.join('\n'))
}
