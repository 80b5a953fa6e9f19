/*
 * Moves the Host from one computer to another while a till is in use, then checks that the till
 * still opens. The three computers of one test company share the test's cloud: the till enters
 * once while the former Host is in charge, catches up with the new one in two background rounds,
 * and is then cut off from the network.
 */
import { afterEach, expect, test } from 'vitest'
import { type Company, type Computer, openCompany } from '../../../tests/company'
import { julianaPin, ritaPin } from '../../../tests/shop'

const modules = async () => ({
  ...(await import('../../frame/settings')),
  ...(await import('../people/priority')),
  ...(await import('./run')),
})

type Modules = Awaited<ReturnType<typeof modules>>
type Office = Computer<Modules>

let company: Company<Modules>
afterEach(() => company.close())

test('a till that heard of another Host overnight opens in the morning, with a network or without', async () => {
  company = await openCompany({ computers: 3, modules })
  const [former, next, till] = company.computers as [Office, Office, Office]
  former.login(ritaPin)
  await former.invoke('products:save', { data: { name: 'Leite', price: 5, cost: 4, stock: 50 } })
  for (const computer of [former, next]) await computer.exchange({ forceFull: true })
  await till.enter(julianaPin)

  // The cloud names the new Host before that computer exchanges in full, and the till logs out
  // only afterwards.
  company.cloud.moveHost(company.account, next.modules.getSetting('cloud_device_id'))
  await next.exchange({ forceFull: true })
  await till.invoke('operator:logout')
  for (let round = 0; round < 2; round++) {
    const { runPriorityMasterSync, forgetCycle, runBackgroundSyncCycle } = till.modules
    await runPriorityMasterSync()
    // The next one comes when everything is due again.
    forgetCycle()
    await runBackgroundSyncCycle({ reasons: [] })
  }

  till.offline(true)
  expect(await till.enter(julianaPin)).toMatchObject({ name: 'Juliana' })
})
