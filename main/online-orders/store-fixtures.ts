import type { Company, Computer } from '../../tests/company'
import { ritaPin } from '../../tests/shop'

export const modules = async () => ({
  ...(await import('../storefront/provisioning')),
  ...(await import('../sync/history/recovery')),
  ...(await import('./arriving/poll')),
  ...(await import('./outbox/send-actions')),
})

type Own = Awaited<ReturnType<typeof modules>>
export type StoreCompany = Company<Own>
export type StoreComputer = Computer<Own>

/** The company has a store, which offers 20 pieces of one product. Dona Rita is at all of its tills. */
export async function openStore(company: StoreCompany, price: number): Promise<void> {
  const host = company.computers[0]!
  for (const computer of company.computers) computer.login(ritaPin)
  await host.invoke('products:save', { data: { name: 'Cola', stock: 20, price, barcode: '7891000100103' } })
  company.cloud.openStore(company.account)
  for (const computer of company.computers) {
    await computer.modules.refreshStorefrontProvisioning()
    await computer.exchange()
    await computer.invoke('cash:open', { openingAmount: 100 })
  }
}

/** The Host hears what the others sold, as it does each half minute. */
export async function hearSales({ modules }: StoreComputer): Promise<void> {
  modules.forgetHostHistory()
  await modules.syncHostHistory544()
}
