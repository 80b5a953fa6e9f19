import { spawn } from 'node:child_process'
import { writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { afterAll, beforeAll, expect, onTestFailed, test, vi } from 'vitest'
import { type Cloud, startCloud } from '../../cloud/server'
import type { Company } from '../../cloud/state'
import { companyRecord } from '../example-shop/record'
import { programs } from './program'
import { goOnTo, type ProgramShop, startShop } from './shop'

let cloud: Cloud
let company: Company
let shop: ProgramShop

// Links are only followed to a cloud that proves who it is.
beforeAll(async () => {
  cloud = await startCloud()
  const certificate = join(tmpdir(), `technician-${process.pid}.pem`)
  writeFileSync(certificate, cloud.certificate)
  vi.stubEnv('QUORVO_CLOUD_CERTIFICATE', certificate)
  company = cloud.addCompany({
    name: companyRecord.company_name,
    email: companyRecord.company_email,
    password: 'loja1234',
  })
  shop = await startShop({ cloudUrl: cloud.secureUrl })
  await shop.ask('products:save', { data: { name: 'Arroz 5 kg', barcode: '7890000000024', price: 29.9, stock: 50 } })
  await shop.ask('cash:open', { openingAmount: 0 })
  await shop.page.reload()
  await shop.page.getByPlaceholder('Código, código de barras ou nome').waitFor()
})
afterAll(async () => {
  await shop?.close()
  await cloud?.close()
  vi.unstubAllEnvs()
})

/** As the system does with a link that somebody clicked: the program is started once more, with it as an argument. */
function click(account: Company): void {
  const link = `quorvoonline://maintenance?token=${cloud.openMaintenance(account)}`
  const env = { ...process.env, HOME: shop.folder, XDG_CONFIG_HOME: shop.folder }
  spawn(process.execPath, [join(programs, 'main.js'), link], { env, stdio: 'ignore' })
}

const press = (name: string) => shop.page.getByRole('button', { name }).click()
const shown = (text: string | RegExp) => shop.page.getByText(text).first().waitFor()
const rice = () => shop.page.getByRole('button', { name: /Receber.*29,90$/ }).waitFor()

test('a technician comes and goes, in this company and in another one, and the open sale is still there', async () => {
  onTestFailed(() => shop.tell())
  await shop.page.keyboard.type('7890000000024')
  await shop.page.keyboard.press('Enter')
  await rice()

  click(company)
  await press('Recusar')
  await rice()

  const bakery = cloud.addCompany({ name: 'Padaria Sol' })
  cloud.addDevice(bakery, 'padaria')
  cloud.changeInPanel(bakery, { name: 'Sonho', price: 7, stock: 5 })
  for (const account of [company, bakery]) {
    click(account)
    // The page is read anew for the other company, and for whoever works in it.
    const isReadAnew = () => shop.page.waitForEvent('load', { timeout: 1500 }).catch(() => undefined)
    await Promise.all([shop.page.waitForEvent('load'), press('Aceitar e entrar agora')])
    while (await isReadAnew());
    await shown(new RegExp(`conectada para manutenção ${account.name} • expira em \\d`))
    await goOnTo(shop, '/pdv')
    await shown(account === bakery ? 'Sonho' : 'Arroz 5 kg')
    await shown('Nenhum item ainda')
    await press('Encerrar manutenção')
    await rice()
    // On the way back the page is read anew just as often: an answer may come to one that is gone.
    const whoWorksHere = () => shop.ask('operator:current').catch(() => undefined)
    await expect.poll(whoWorksHere).toMatchObject({ role: 'owner' })
  }
})
