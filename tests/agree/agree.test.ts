import { afterEach, expect, test, vi } from 'vitest'
import { type Company, openCompany } from '../company'
import { Day, modules } from './day'
import { differences } from './differences'
import { evening } from './evening'
import { once } from './once-more'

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

const [first, last] = (process.env.AGREE_DAYS ?? '1-3').split('-').map(Number) as [number, number]
const days = Array.from({ length: last - first + 1 }, (_, at) => first + at)

test.each(days)('day %i', async number => {
  vi.useFakeTimers({ toFake: ['Date'], now: new Date('2026-07-31T11:00:00Z'), shouldAdvanceTime: true })
  company = await openCompany({ computers: 3, modules })
  const day = new Day(number, company)
  let t = performance.now()
  const lap = (s: string) => { day.diary.push(`${s} ${Math.round(performance.now() - t)} cpu ${Math.round(process.cpuUsage().user / 1000)}`); t = performance.now() }
  try {
    await day.open()
    lap('open')
    await day.work()
    lap('work')
    await evening(day)
    lap('evening')
    expect([...(await differences(day)), ...(await once(day))]).toEqual([])
    lap('looked')
  } finally {
    console.log(day.diary.join('\n'))
  }
})
