/*
 * Checks what the online store and its orders do after the shop's whole database went back to an
 * earlier copy while the cloud went on. Each test makes a copy, lets more happen on both sides,
 * puts the copy back and lets the host talk to the cloud again. The cloud side lives in company
 * and is not put back, so the two disagree at that point, and the tests say which of them has to
 * win.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import type { Fields } from '../../../common/fields'
import { type Company, openCompany } from '../../../tests/company'
import { ritaPin } from '../../../tests/shop'

const modules = async () => ({
  ...(await import('../local-backup')),
  ...(await import('../../frame/settings')),
  ...(await import('../../online-orders/arriving/poll')),
  ...(await import('../../online-orders/outbox/send-actions')),
  ...(await import('../../storefront/catalog/publish')),
  ...(await import('../../storefront/provisioning')),
})
let company: Company<Awaited<ReturnType<typeof modules>>>
beforeEach(async () => {
  company = await openCompany({ computers: 1, modules })
  company.cloud.openStore(company.account)
  await prepared()
})
afterEach(() => company.close())

const host = () => company.computers[0]!
async function prepared(): Promise<void> {
  host().login(ritaPin)
  await host().modules.refreshStorefrontProvisioning()
}
const copy = () => host().modules.createLocalBackup('manual', false)
/**
 * No groups are named, so the whole database is replaced. That happens at the next start, hence
 * the kill, and the new run needs its login and its store provisioning again.
 */
async function putBack({ fileName }: { fileName: string }): Promise<void> {
  await host().invoke('backup:restore', { pin: ritaPin, backupId: fileName })
  await host().kill()
  await prepared()
}

test('after yesterday was put back the online store sells at its prices, and nothing that came since', async () => {
  const save = async (data: Fields, id?: number) =>
    Number(((await host().invoke('products:save', { id, data } as never)) as unknown as Fields).id)
  // Read from what the cloud has published, not from the host's own products, so it shows what a
  // customer would see.
  const offered = () =>
    Object.values(company.account.store!.published!.items)
      .filter(({ published }) => published)
      .map(({ name, price }) => `${name} ${price}`)
  const bread = await save({ name: 'Pão', unit: 'UN', price: 10, stock: 5, storefront_published: 1 })
  await host().exchange()
  await host().modules.syncStorefront()
  const yesterday = await copy()
  await save({ price: 12 }, bread)
  await save({ name: 'Bolo', unit: 'UN', price: 30, stock: 5, storefront_published: 1 })
  await host().exchange()
  await host().modules.syncStorefront()
  expect(offered()).toEqual(['Pão 12', 'Bolo 30'])

  await putBack(yesterday)
  await host().modules.syncStorefront()
  // Bolo is unknown to the copy and must leave the store, and Pão goes from 12 back to 10, before
  // any exchange has taken place.
  expect(offered()).toEqual(['Pão 10'])
  // The exchange brings what is newer than the copy, under another number.
  await host().exchange()
  await host().modules.syncStorefront()
  // The exchange returns Bolo, which the copy never had, but must not return the price of 12: for
  // Pão the restored 10 holds.
  expect(offered()).toEqual(['Pão 10', 'Bolo 30'])
})

test('the kitchen does not cook today’s orders again', async () => {
  host().modules.setSettings({ kitchen_printer_1: 'Fogão', kitchen_auto_print_online: '1' })
  await host().modules.checkDeliveryOnlineOrders()
  const order = () => company.cloud.orderOnline(company.account)
  order()
  await host().modules.checkDeliveryOnlineOrders()
  const yesterday = await copy()
  order()
  order()
  await host().modules.checkDeliveryOnlineOrders()
  // Order numbers in the order in which the host announced them to its windows.
  const told = () =>
    host()
      .pushes.filter(({ channel }) => channel === 'delivery:new-order')
      .map(({ payload }) => ((payload as Fields).order as Fields).order_number)
  expect(told()).toEqual(['WEB-1001', 'WEB-1002', 'WEB-1003'])
  await putBack(yesterday)
  order()
  await host().modules.checkDeliveryOnlineOrders()
  // The copy knows WEB-1001 only. 1002 and 1003 still lie in the cloud, but were announced before
  // the copy was put back and must stay silent. The list holds just the new order because it
  // starts over with the kill.
  expect(told()).toEqual(['WEB-1004'])
})

test('a step with an order that waited when the copy was made, and has arrived since, takes nothing back', async () => {
  const { checkDeliveryOnlineOrders, flushOrderActions } = host().modules
  company.cloud.orderOnline(company.account)
  await checkDeliveryOnlineOrders()
  host().offline(true)
  await host().invoke('storefront:order-action', { id: 1001, action: 'approve' })
  await flushOrderActions()
  // Wipes out what the try without a connection counted, so the copy holds the approval as a step
  // that still waits with no attempt behind it.
  host().db.exec('UPDATE online_order_outbox SET attempts = 0')
  const yesterday = await copy()
  host().offline(false)
  await flushOrderActions()
  await host().invoke('storefront:order-action', { id: 1001, action: 'ready' })
  const there = () => company.account.store!.orders.map(({ status }) => status)
  // Flushing is repeated until both steps have arrived, since one pass may not be enough to send
  // them.
  await vi.waitFor(async () => {
    await flushOrderActions()
    expect(there()).toEqual(['ready'])
  })
  await putBack(yesterday)
  await vi.waitFor(async () => {
    await host().modules.flushOrderActions()
    expect(await host().invoke('online-orders:outbox-status')).toMatchObject({ pending: 0 })
  })
  // The restored outbox still held the approval of an order that is ready by now. It has to leave
  // the outbox, which pending 0 shows, without setting the order back to approved.
  expect(there()).toEqual(['ready'])
})
