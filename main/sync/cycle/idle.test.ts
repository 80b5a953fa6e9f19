import { afterEach, expect, test, vi } from 'vitest'
import { type Company, openCompany } from '../../../tests/company'
import { julianaPin, ritaPin } from '../../../tests/shop'

const modules = async () => ({
  ...(await import('../../program/timers')),
  ...(await import('../../database/connection')),
})

let company: Company<Awaited<ReturnType<typeof modules>>>
afterEach(async () => {
  vi.useRealTimers()
  await company.close()
})

test('an idle shop writes nothing', async () => {
  company = await openCompany({ modules })
  const [host, till] = company.computers
  let underWay = 0
  for (const computer of [host!, till!]) {
    const fetch = computer.desktop.fetch
    computer.desktop.fetch = async (...asked) => {
      underWay++
      try {
        return await fetch(...asked)
      } finally {
        underWay--
      }
    }
  }
  await host!.exchange()
  await till!.exchange()
  host!.login(ritaPin)
  till!.login(julianaPin)
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout', 'setInterval', 'clearInterval', 'Date'], now: Date.now() })
  const pause = () => new Promise(resolve => setImmediate(resolve))
  const pass = async (seconds: number) => {
    for (let at = 0; at < seconds * 4; at++) {
      vi.advanceTimersByTime(250)
      for (let quiet = 0; quiet < 20; quiet = underWay ? 0 : quiet + 1) await pause()
    }
  }
  for (const { modules } of company.computers)
    for (const { firstMs, everyMs, run } of modules.timers) {
      const round = async () => {
        try { await run() } catch (error) { console.log(String(error)) }
      }
      setTimeout(() => {
        round()
        if (everyMs) setInterval(round, everyMs)
      }, firstMs)
    }
  const polls = ['account:state', 'cloud:health', 'cash:quick-status', 'sync:local-status', 'notifications:important', 'fiscal:training-mode:get', 'system:alerts', 'sync:background-status'] as const
  for (const computer of company.computers) setInterval(() => { for (const channel of polls) computer.invoke(channel).catch(error => console.log(channel, String(error))) }, 30_000)
  await pass(180)
  const watching = company.computers.map(({ state, modules }) => new modules.PdvDatabase(state.databasePath, { readonly: true }))
  const versions = () => watching.map(db => db.pragma('data_version', { simple: true }))
  const dump = () => watching.map(db => Object.fromEntries(db.prepare('SELECT key, value FROM settings').raw().all() as [string, string][]))
  let last = dump(), v = versions()
  const calls = company.cloud.calls.length
  for (let s = 0; s < 60; s++) {
    await pass(1)
    const now = versions()
    if (JSON.stringify(now) !== JSON.stringify(v)) {
      const d = dump()
      d.forEach((x, i) => console.log(s, i, now[i] !== v[i], Object.keys(x).filter(k => x[k] !== last[i]![k]).join()))
      last = d; v = now
    }
  }
  console.log(company.cloud.calls.length - calls, company.cloud.calls.slice(calls).map(c => c.route).slice(0, 60).join(' '))
}, 120_000)
