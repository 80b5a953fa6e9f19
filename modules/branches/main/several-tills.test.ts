/*
 * Plays whole working days of two linked shops on three computers: an office that serves both, and
 * one till in each shop. The tests move goods or copy records at the office, let the computers
 * exchange with the cloud, and then compare the shelves on several machines. Nothing reaches
 * another computer without an exchange, so the order and number of those calls is part of each
 * test. The office sees one company at a time, and enter has to be called before acting for the
 * other.
 */
import { writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { afterEach, beforeEach, expect, test } from 'vitest'
import { type Company, openCompany } from '../../../tests/company'
import { ritaPin } from '../../../tests/shop'
import type { CopiedBatch } from './records/copies'
import type { TransferDetail } from './transfers/detail'

const modules = async () => ({
  ...(await import('../../../main/sale/sale-fixtures')),
  ...(await import('../../../main/database/companies/switch')),
  ...(await import('../../../main/frame/settings')),
})
type Till = Company<Awaited<ReturnType<typeof modules>>>['computers'][number]

let chain: Company<Awaited<ReturnType<typeof modules>>>
let office: Till
let shopTill: Till
let branchTill: Till
const store = { name: 'Santa Rita Centro', email: 'centro@example.com', password: 'segredo-do-centro' }
const storePin = '4826'
let shop = ''
let branch = ''
let branchAccount: typeof chain.account

/** The computer in the office works for both shops; each of them has a till besides. */
beforeEach(async () => {
  // The PIN is set at the office and exchanged before the branch's till signs in, because that
  // till enters with it. The invitation is made while the office is in the branch and accepted
  // after it has changed to the shop, so each side agrees for itself.
  chain = await openCompany({ computers: 3, modules })
  ;[office, shopTill, branchTill] = chain.computers as [Till, Till, Till]
  shop = chain.account.tenantId
  branchAccount = chain.cloud.addCompany(store)
  branch = branchAccount.tenantId
  await office.invoke('auth:login', store)
  await office.invoke('operator:first-admin-status')
  await office.invoke('operator:set-first-admin-pin', { pin: storePin, confirmPin: storePin })
  await office.exchange()
  await branchTill.invoke('auth:login', store)
  exchangeOnlyWhenAsked(branchTill, branch)
  await branchTill.enter(storePin)
  const { id } = (await office.invoke('branches:invite', { tenantId: shop })) as { id: string }
  await enter(shop)
  await office.invoke('branches:accept', { id, pin: ritaPin })
})
afterEach(() => chain.close())

/** Gives up the exchange that a sign-in plans: a test's own would only wait for that one. */
const exchangeOnlyWhenAsked = ({ modules }: Till, tenantId: string) => modules.beginTenantRuntimeTransition(tenantId)

/**
 * Each company has its own PIN, so the operator signs in again after the switch. From here on
 * office.db and office.invoke work on the company entered.
 */
async function enter(tenantId: string): Promise<void> {
  await office.invoke('auth:switch-saved', { tenantId })
  exchangeOnlyWhenAsked(office, tenantId)
  office.login(tenantId === branch ? storePin : ritaPin)
}

/**
 * Sorted by name, because the same product may have another id or place on another computer.
 */
const shelf = ({ db }: Till) =>
  db
    .prepare<[], { name: string; stock: number }>(
      "SELECT name, stock FROM products WHERE COALESCE(deleted_at, '') = ''",
    )
    .all()
    .sort((one, other) => (one.name < other.name ? -1 : 1))

/**
 * The channel is typed as one known action only to satisfy invoke; the caller names the answer it
 * expects, and nothing checks that at run time.
 */
const ask = <Answer>(action: string, payload: object) =>
  office.invoke(`branches:${action}` as 'branches:detail', payload as never) as Promise<unknown> as Promise<Answer>

test('after a delivery both clouds and every till know what is on the shelves, and the new goods sell there', async () => {
  const { stockProduct, stockVariant } = office.modules
  const coffee = stockProduct({ name: 'Café', barcode: '7891000315507', stock: 20 })
  const shirt = stockProduct({ name: 'Camisa', stock: 12 })
  // Only the first id is kept, that of 'M'. Six of each make up the twelve shirts.
  const [small] = ['M', 'P'].map(name => stockVariant({ product_id: shirt, name, stock: 6, price: 50 }))
  for (const computer of [office, shopTill]) await computer.exchange()
  await enter(branch)
  // Another name but the same barcode: the delivery has to find this product and not make a second
  // one.
  stockProduct({ name: 'Café do Centro', barcode: '7891000315507', stock: 3 })
  for (const computer of [office, branchTill]) await computer.exchange()

  // The network is gone all day, and the till of the branch sells.
  await branchTill.invoke('cash:open', { openingAmount: 100 })
  // Create, dispatch and receive below all run without a network, since the office holds the books
  // of both shops.
  for (const computer of [office, branchTill]) computer.offline(true)
  // The branch has a single product so far, so the first id is the coffee.
  const sold = branchTill.db.prepare('SELECT id FROM products').pluck().get() as number
  await branchTill.invoke('sales:create', {
    items: [{ id: sold, quantity: 1 }],
    payments: [branchTill.modules.cash(10)],
  })
  await enter(shop)
  const { id } = await ask<TransferDetail>('create', {
    kind: 'transfer',
    other: branch,
    requestId: 'entrega-de-sexta-1',
    lines: [
      { productId: coffee, quantity: 5 },
      { productId: shirt, variantId: small, quantity: 2 },
    ],
  })
  await ask('dispatch', { id })
  await enter(branch)
  await ask('receive', { id, confirmed: true })
  for (const computer of [office, branchTill]) computer.offline(false)

  // Two rounds are needed: the office sends the delivery, the till fetches it and sends its
  // offline sale, and the office fetches that sale in its second turn.
  for (const computer of [office, branchTill, office, branchTill]) await computer.exchange()
  // Coffee had 3, sold 1 and received 5, which makes 7. The shirt is new here and has just the 2
  // delivered.
  const there = [
    { name: 'Café do Centro', stock: 7 },
    { name: 'Camisa', stock: 2 },
  ]
  expect([office, branchTill].map(shelf)).toEqual([there, there])
  // Ids differ between the shops, so the delivered size is looked up by its stock of 2.
  const [line] = branchTill.db
    .prepare<[], { id: number; product_id: number }>('SELECT id, product_id FROM product_variants WHERE stock = 2')
    .all()
  await branchTill.invoke('sales:create', {
    items: [{ id: line!.product_id, variantId: line!.id, quantity: 1 }],
    payments: [branchTill.modules.cash(50)],
  })
  await branchTill.exchange()
  await enter(shop)
  for (const computer of [office, shopTill, office]) await computer.exchange()
  // 20 less 5 and 12 less 2. The shirt that the branch sold in the meantime must not show here.
  const here = [
    { name: 'Café', stock: 15 },
    { name: 'Camisa', stock: 10 },
  ]
  expect([office, shopTill].map(shelf)).toEqual([here, here])
  await enter(branch)
  await office.exchange()
  expect(shelf(office)).toEqual([there[0], { name: 'Camisa', stock: 1 }])
})

test('a copied product shows its photo, can be edited and sells at the other till of the branch', async () => {
  // The photo has to lie below the user data folder and end like a picture, or the copy would come
  // without it.
  const photo = join(office.desktop.folder('userData'), 'foto.png')
  writeFileSync(photo, Buffer.from(pixel, 'base64'))
  const id = office.modules.stockProduct({
    name: 'Sabão',
    category: 'Limpeza',
    subcategory: 'Roupas',
    image_path: photo,
    stock: 5,
  })
  await enter(branch)
  const copied = await ask<CopiedBatch>('copyBatch534', { source: shop, kind: 'products', ids: [id] })
  expect(copied).toMatchObject({ created: 1, errors: [] })
  const row = office.db.prepare<[], Record<string, unknown>>('SELECT * FROM products').get()!
  // A copy brings the record and not the goods: the 5 pieces stay with the shop.
  expect(row).toMatchObject({ category: 'Limpeza', subcategory: 'Roupas', stock: 0 })
  expect(String(row.image_path)).toContain(join('assets', 'product-images', 'branches'))
  // The whole row goes back through the ordinary save, which proves that a copied product can be
  // edited; the new price of 12 then shows in the sale at the other till.
  await office.invoke('products:save', { id: Number(row.id), data: { ...row, price: 12 } })
  for (const computer of [office, branchTill]) await computer.exchange()
  await branchTill.invoke('cash:open', { openingAmount: 100 })
  const sold = branchTill.db.prepare('SELECT id FROM products').pluck().get() as number
  const sale = { items: [{ id: sold, quantity: 1 }], payments: [branchTill.modules.cash(12)] }
  expect(await branchTill.invoke('sales:create', sale)).toMatchObject({ total: 12 })
})

test('where the branch is only a terminal nothing is copied, asked for or sent, and a sentence says where it works', async () => {
  const id = office.modules.stockProduct({ name: 'Café', stock: 20 })
  const prepared = await ask<TransferDetail>('create', {
    kind: 'transfer',
    other: branch,
    requestId: 'entrega-de-sexta-2',
    lines: [{ productId: id, quantity: 5 }],
  })
  await enter(branch)
  // The role is written into the branch's own database, as the office is in that company now. For
  // the shop it remains the Host.
  office.db.exec("INSERT OR REPLACE INTO settings (key, value) VALUES ('device_role', 'terminal')")
  const refusal = 'Esta operação precisa ser feita no Host desta empresa.'
  await expect(ask('copyBatch534', { source: shop, kind: 'products', ids: [id] })).rejects.toThrow(refusal)
  await expect(ask('create', { kind: 'request', other: shop })).rejects.toThrow(refusal)
  await enter(shop)
  const elsewhere = `Este computador não é o Host de ${store.name}. Transfira no computador que é Host das duas lojas.`
  // Dispatching is refused from the shop's side too, and the stock of 20 below shows that nothing
  // had left before the refusal.
  await expect(ask('dispatch', { id: prepared.id })).rejects.toThrow(elsewhere)
  expect(shelf(office)).toEqual([{ name: 'Café', stock: 20 }])
})

test('goods on the road when another computer becomes the Host are received where their transfer lies, once', async () => {
  const { stockProduct } = office.modules
  const coffee = stockProduct({ name: 'Café', barcode: '7891000315507', stock: 20 })
  const soap = stockProduct({ name: 'Sabão', stock: 9 })
  const send = async (requestId: string, productId: number) => {
    const lines = [{ productId, quantity: 5 }]
    const { id } = await ask<TransferDetail>('create', { kind: 'transfer', other: branch, requestId, lines })
    await ask('dispatch', { id })
    return id
  }
  // Both are on the road before the Host changes. The branch will know the coffee by its barcode,
  // while nothing there matches the soap.
  const [known, unknown] = [await send('entrega-de-sexta-3', coffee), await send('entrega-de-sexta-4', soap)]
  await enter(branch)
  stockProduct({ name: 'Café do Centro', barcode: '7891000315507', stock: 3 })
  for (const computer of [office, branchTill]) await computer.exchange()
  chain.cloud.moveHost(branchAccount, branchTill.modules.getSetting('cloud_device_id'))
  // The new Host exchanges first, so that the office can learn of its changed role afterwards.
  for (const computer of [branchTill, office, office]) await computer.exchange({ forceFull: true })
  expect([office, branchTill].map(({ role }) => role)).toEqual(['terminal', 'host'])

  // Received twice on purpose: the second call must neither fail nor add stock, so the shelf ends
  // at 3 + 5 = 8 and not at 13.
  await ask('receive', { id: known, confirmed: true })
  await ask('receive', { id: known, confirmed: true })
  // What the branch doesn't sell yet is entered at its Host first.
  const missing = 'Sabão ainda não existe nesta loja. Cadastre no computador Host e receba em seguida.'
  // The plan reports the missing product on its line without failing, whereas receiving throws the
  // same sentence.
  expect(await ask('receivePlan', { id: unknown })).toMatchObject({ lines: [{ error: missing }] })
  await expect(ask('receive', { id: unknown, confirmed: true })).rejects.toThrow(missing)
  for (const computer of [office, branchTill, office]) await computer.exchange()
  const there = [{ name: 'Café do Centro', stock: 8 }]
  expect([office, branchTill].map(shelf)).toEqual([there, there])
})

/**
 * It may stand below the test that uses it, because test bodies run only after the whole module
 * has been evaluated.
 */
const pixel = 'iVBORw0KGgoAAAANSUhEUgAAAAEAAAABCAYAAAAfFcSJAAAADUlEQVR42mNk+M9QDwADhgGAWjR9awAAAABJRU5ErkJggg=='
