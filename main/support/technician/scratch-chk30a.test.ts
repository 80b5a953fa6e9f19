/*
 * Takes a computer without furnishings through two technician visits to one company of a local
 * test cloud: the first is ended by hand, the second is cut off by a kill and then resumed. The
 * state is printed after the steps and not compared with anything.
 */
import { mkdtempSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { expect, test, vi } from 'vitest'
import { startCloud } from '../../../cloud/server'
import { Computer } from '../../../tests/company'

const modules = async () => ({
  ...(await import('./consent')),
  ...(await import('./session')),
  ...(await import('./state')),
  ...(await import('../../frame/settings')),
  ...(await import('../../database/companies/active-account')),
})
test('new computer', async () => {
  const cloud = await startCloud()
  const bakery = cloud.addCompany({ name: 'Padaria Sol' })
  cloud.addDevice(bakery, 'padaria')
  cloud.changeInPanel(bakery, { name: 'Sonho', price: 7, stock: 5 })
  vi.stubEnv('QUORVO_CLOUD_URL', cloud.secureUrl)
  const root = mkdtempSync(join(tmpdir(), 'chk30a-'))
  const till = new Computer('novo', join(root, 'novo'), cloud.certificate, modules)
  await till.start({ furnished: false })
  // Reads everything anew at each call, since the open database itself may be another one by the
  // next print.
  const what = () => [till.state.databasePath, till.modules.readActiveAccount(), till.modules.getSetting('tenant_id'), till.modules.getSetting('auth_token'), till.modules.getSetting('api_url'), till.state.currentOperator?.name]
  console.log(what())
  till.desktop.answers.push(0)
  await till.modules.requestMaintenanceConsent(`quorvoonline://maintenance?token=${cloud.openMaintenance(bakery)}`)
  console.log(what(), await till.invoke('operator:current'))
  await till.invoke('maintenance:end')
  console.log(what(), await till.invoke('account:state'), await till.invoke('operator:current'))
  // again, killed
  till.desktop.answers.push(0)
  await till.modules.requestMaintenanceConsent(`quorvoonline://maintenance?token=${cloud.openMaintenance(bakery)}`)
  console.log(what())
  await till.kill()
  // A kill runs no ending, so what the session wrote is still in the settings; resuming decides
  // from those whether to go on or restore.
  till.modules.resumeTechnicianSession()
  console.log(what(), await till.invoke('account:state'))
  // two in a row, the second one's cloud goes dumb
  till.stop()
  await cloud.close()
})
