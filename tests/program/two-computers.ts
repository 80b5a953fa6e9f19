import { type Cloud, startCloud } from '../../cloud/server'
import type { Company } from '../../cloud/state'
import { companyRecord } from '../example-shop/record'
import { type Program, startProgram } from './program'
import { type ProgramShop, startShop } from './shop'
import { until } from './until'

const account = { email: companyRecord.company_email, password: 'loja1234' }
const cashier = { name: 'Juliana', username: 'juliana', pin: '1590' }

/** A shop's office, and a till beside it that nobody has signed in at. */
export type TwoComputers = {
  cloud: Cloud
  company: Company
  office: ProgramShop
  till: Program
  /** The numbers of the goods in the office. */
  ids: number[]
  /** What a failed test wants to know. */
  tell(): Promise<void>
  close(): Promise<void>
}

type Asked = {
  goods: { name: string; price: number; cost: number; stock: number }[]
  /** The cashier's. */
  permissions: string[]
  hasStore?: boolean
}

/** The till starts once the cloud has the goods. */
export async function startTwoComputers({ goods, permissions, hasStore = false }: Asked): Promise<TwoComputers> {
  const cloud = await startCloud({ https: false })
  const started: Program[] = []
  const close = async () => {
    for (const program of started.toReversed()) await program.close()
    await cloud.close()
  }
  try {
    const company = cloud.addCompany({ name: companyRecord.company_name, ...account })
    if (hasStore) cloud.openStore(company)
    const office = await startShop({ cloudUrl: cloud.url })
    started.push(office)
    const { ask, page } = office
    await ask('operator:save', { ...cashier, permissions })
    const ids: number[] = []
    for (const data of goods) ids.push((await ask('products:save', { data })).id)
    await until(async () => (await ask('storefront:provisioning')).created === hasStore)
    await page.reload()
    const till = await startProgram({ cloudUrl: cloud.url, browser: page.context().browser()! })
    started.push(till)
    await until(() => company.catalog.size === goods.length)
    const tell = async () => {
      for (const program of started) await program.tell()
    }
    return { cloud, company, office, till, ids, tell, close }
  } catch (failure) {
    await close()
    throw failure
  }
}

export const goTo = ({ page }: Program, address: string) => page.evaluate(hash => location.assign(`#${hash}`), address)

/** The company's account, and the cashier's PIN: from then on the till gets the shop. */
export async function signIn({ page }: Program): Promise<void> {
  for (const [name, value] of Object.entries(account)) await page.locator(`[name="${name}"]`).fill(value)
  await page.keyboard.press('Enter')
  await page.getByRole('heading', { name: 'Digite seu PIN' }).waitFor()
  await page.keyboard.type(cashier.pin)
  await page.keyboard.press('Enter')
}

export async function openDrawer({ page }: Program): Promise<void> {
  await page.getByRole('button', { name: 'Abrir frente de caixa' }).click()
  await page.getByLabel('Fundo de troco inicial').fill('100')
  await page.keyboard.press('Enter')
  await page.getByText('CAIXA PRONTO PARA VENDER').first().waitFor()
}
