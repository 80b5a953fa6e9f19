/*
 * Runs a Host and a till side by side to check that reminders travel from one to the other, while
 * the mark of having been told stays with each computer.
 */
import { afterEach, beforeEach, expect, test } from 'vitest'
import { type Company, type Computer, openCompany } from '../../../tests/company'
import { julianaPin, ritaPin } from '../../../tests/shop'

const modules = async () => ({
  ...(await import('../../sync/people/host-master')),
  ...(await import('../alerts')),
})
type Modules = Awaited<ReturnType<typeof modules>>
let company: Company<Modules>
beforeEach(async () => {
  company = await openCompany({ computers: 2, modules })
})
afterEach(() => company.close())

test('each computer tells a task itself, and only the Host changes it', async () => {
  const [host, till] = company.computers as [Computer<Modules>, Computer<Modules>]
  host.login(ritaPin)
  till.login(julianaPin)
  await host.invoke('reminders:save', { title: 'Fornecedor', dueAt: '2026-01-05T10:00' })
  // The Host has to send before the till syncs, or the till would not get the new state. The
  // Host's answer is returned, to show whether anything was sent.
  const share = async () => {
    const sent = await host.modules.syncHostMasterData()
    await till.modules.syncHostMasterData()
    return sent
  }
  host.modules.notifyOperationalAlerts()
  await share()
  till.modules.notifyOperationalAlerts()
  expect([host, till].map(({ desktop }) => desktop.notices.map(({ body }) => body))).toEqual([
    ['• Fornecedor'],
    ['• Fornecedor'],
  ])

  // Told is no change: nothing is sent, and nobody forgets it.
  host.db.exec('UPDATE reminders SET notified_at = NULL')
  // Clearing the Host's mark does not count as a change of the shared data.
  expect(await share()).toMatchObject({ unchanged: true })
  till.modules.notifyOperationalAlerts()
  // Still one notice: the till's own mark outlived the sync.
  expect(till.desktop.notices).toHaveLength(1)

  const id = (await till.invoke('reminders:list'))[0]!.id
  await expect(till.invoke('reminders:complete', { id })).rejects.toThrow('Os lembretes')
  expect(await till.invoke('reminders:list')).toHaveLength(1)
})
