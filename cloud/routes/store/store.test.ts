/*
 * Tries the store's routes against a running cloud, through two computers of one company, host and
 * till. Each test gets a fresh cloud with an open store, so order numbers start at 1001 again.
 * What customers or marketplaces do is played on the cloud itself, and its effects are read
 * through the computers or from the company's state.
 */
import { afterEach, beforeEach, expect, test } from 'vitest'
import { twoComputers } from '../../computer'
import type { Json } from '../../state'

/**
 * Empty until beforeEach fills them, so they can be used inside tests but not while the module
 * loads.
 */
let { cloud, company, host, till }: Awaited<ReturnType<typeof twoComputers>> = {} as never
beforeEach(async () => {
  ;({ cloud, company, host, till } = await twoComputers())
  cloud.openStore(company)
})
afterEach(() => cloud.close())

test('each register hears of a new order and of each change of it, once', async () => {
  // An empty cursor asks for everything; each later one goes on from the last id and moment that
  // were heard.
  let cursor = {}
  const heard = async () => {
    const answer = await host.get('/api/storefront/orders/live', cursor)
    cursor = { lastId: String(answer.latestId), updatedAfter: String(answer.latestUpdatedAt) }
    return (answer.rows as Json[]).map(({ order_number, status }) => `${order_number} ${status}`)
  }
  const order = cloud.orderOnline(company)
  cloud.orderOnline(company, { source: 'ifood' })
  expect(await heard()).toEqual(['WEB-1001 created', 'WEB-1002 created'])
  expect(await heard()).toEqual([])

  // The same requestKey sent twice gets the same answer and makes one change, so it is heard once
  // below.
  const accept = { id: order.id, action: 'accept', requestKey: 'a' }
  expect(await till.post('/api/delivery430/command', accept)).toEqual(
    await till.post('/api/delivery430/command', accept),
  )
  expect(await heard()).toEqual(['WEB-1001 confirmed'])
  // A new key makes it a new command, and an order that is confirmed already can't be accepted
  // again.
  await expect(till.post('/api/delivery430/command', { ...accept, requestKey: 'b' })).rejects.toMatchObject({
    status: 409,
  })

  await till.post('/api/storefront/orders/seen', { ids: [order.id] })
  expect(await host.get('/api/storefront/orders', { pageSize: '1' })).toMatchObject({
    ...{ rows: [{ order_number: 'WEB-1002' }], total: 2, pages: 2, unseenCount: 1 },
  })
})

test('a store has one link and shows what was published, without trusting what it says', async () => {
  // beforeEach has opened the store; without this there would be nothing left to create.
  company.store!.created = false
  const create = (slug: string) => host.post('/api/storefront/create', { slug })
  await expect(create('')).rejects.toThrow('crie a loja pelo botão')
  await expect(create('Mercado Central')).rejects.toMatchObject({ status: 409 })
  expect(await create('minha-loja')).toMatchObject({ created: true, slug: 'minha-loja' })
  await expect(create('minha-loja')).rejects.toMatchObject({ status: 409 })

  const items = [
    { localId: '1', name: '<b>Camiseta</b>', price: 59.9, published: true },
    { localId: '2', name: 'Escondida', price: 1, published: false },
  ]
  await host.post('/api/storefront/items/sync', { items })
  await host.post('/api/storefront/variations/sync', {
    variations: [{ localId: '7', productLocalId: '1', name: 'M', price: 59.9, stock: 0 }],
  })
  const site = await (await fetch(`${cloud.url}/minha-loja`)).text()
  // Markup in a name has to come out escaped. The \s also matches a no-break space after the
  // currency sign.
  expect(site).toMatch(/&#60;b&#62;Camiseta.*M: R\$\s59,90, 0 em estoque/s)
  expect(site).not.toContain('Escondida')
})

test('by hand: three orders at once, one is cancelled, the answer to a phone order gets lost', async () => {
  const play = (path: string) => fetch(`${cloud.url}${path}`, { method: 'POST' })
  await play('/orders/pickup/3')
  await play('/orders/1002/cancelled')
  expect(company.store?.orders.map(({ status }) => status)).toEqual(['created', 'cancelled', 'created'])
  await play('/orders/unheard')
  // The caller sees a failure although the order was made: it is the fourth, hence 1001 + 3 =
  // 1004.
  await expect(till.post('/api/storefront/phone-order', { items: [] })).rejects.toThrow()
  expect(company.store?.orders.at(-1)).toMatchObject({ order_number: 'TEL-1004', status: 'confirmed' })
})
