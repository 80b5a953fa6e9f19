import { afterEach, expect, test, vi } from 'vitest'
import { type Company, openCompany } from '../../../tests/company'
import { julianaPin, ritaPin } from '../../../tests/shop'

const modules = async () => ({
  ...(await import('../../program/timers')),
  ...(await import('../../backup/local-backup')),
  ...(await import('../../database/connection')),
  ...(await import('../../frame/settings')),
  ...(await import('../../database/companies/switch')),
})

let company: Company<Awaited<ReturnType<typeof modules>>>
afterEach(async () => {
  vi.useRealTimers()
  await company.close()
})

/** What an open page asks without anybody touching it. */
const pageAsks = [
  'account:state',
  'cash:quick-status',
  'cloud:health',
  'fiscal:training-mode:get',
  'notifications:important',
  'sync:background-status',
  'sync:local-status',
  'system:alerts',
] as const

test('a shop in which nothing happens writes nothing, with a network or without', async () => {
  // What each program plans from its start on counts, too.
  vi.useFakeTimers({
    toFake: ['setTimeout', 'clearTimeout', 'setInterval', 'clearInterval', 'Date'],
    shouldAdvanceTime: true,
    // With a new day comes its copy.
    now: new Date().setUTCHours(12),
  })
  company = await openCompany({ modules })
  const [host, till] = company.computers as [Company['computers'][0], Company['computers'][0]] &
    typeof company.computers
  host.login(ritaPin)
  till.login(julianaPin)
  for (const computer of company.computers) {
    await computer.exchange()
    // By itself the day's copy would be written while the clock runs on, which knows nothing of a slow disk.
    await computer.modules.createLocalBackup('automatic')
  }

  // The clock runs by itself only while nobody waits for the cloud.
  let asked = 0
  let answered = 0
  for (const { desktop } of company.computers) {
    const { fetch } = desktop
    desktop.fetch = (...request) => {
      asked++
      return fetch(...request).finally(() => {
        asked--
        answered++
      })
    }
  }
  const pass = async (seconds: number) => {
    for (const end = Date.now() + seconds * 1000; Date.now() < end; ) {
      vi.advanceTimersByTime(250)
      for (let quiet = 0; quiet < 20; quiet = asked ? 0 : quiet + 1) await new Promise(resolve => setImmediate(resolve))
    }
  }
  for (const { modules, invoke } of company.computers) {
    for (const { firstMs, everyMs, run } of modules.timers) {
      const round = () =>
        Promise.resolve()
          .then(run)
          .catch(() => {})
      setTimeout(() => {
        round()
        if (everyMs) setInterval(round, everyMs)
      }, firstMs)
    }
    setInterval(() => {
      for (const channel of pageAsks) invoke(channel).catch(() => {})
    }, 30_000)
  }

  const files = company.computers.map(({ state, modules }) => new modules.PdvDatabase(state.databasePath))
  const versions = () => files.map(file => file.pragma('data_version', { simple: true }))
  // The first exchanges and what follows an opening take as long as this computer needs.
  let before: unknown[] = []
  for (let round = 0; round < 20 && `${before}` !== `${versions()}`; round++) {
    before = versions()
    await pass(45)
  }
  const heard = answered
  await pass(60)
  expect(answered - heard).toBeGreaterThan(100)
  expect(versions()).toEqual(before)
  till.offline(true)
  await pass(60)
  expect(versions()).toEqual(before)

  const { getSetting, setSetting, closeDatabase } = company.computers[0]!.modules
  const stored = () => files[0]!.prepare("SELECT value FROM settings WHERE key = 'last_online_at'").pluck().get()
  const lastOnline = getSetting('last_online_at')
  expect(stored()).not.toBe(lastOnline)
  setSetting('last_route', '/vendas')
  expect(stored()).toBe(lastOnline)
  await pass(30)
  const lastOfAll = getSetting('last_online_at')
  closeDatabase()
  expect(stored()).toBe(lastOfAll)
  for (const file of files) file.close()
}, 180_000)
