import { afterEach, expect, test, vi } from 'vitest'
import { type Company, openCompany } from '../company'
import { Day, modules } from './day'
import { differences } from './differences'
import { evening } from './evening'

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
  const lap = (s: string) => { day.diary.push(`${s} ${Math.round(performance.now() - t)}`); t = performance.now() }
  try {
    await day.open()
    lap('open')
    await day.work()
    lap('work')
    await evening(day)
    lap('evening')
    expect(await differences(day)).toEqual([])
  } finally {
    console.log(day.diary.join('\n'))
  }
})
