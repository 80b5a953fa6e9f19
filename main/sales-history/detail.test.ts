/*
 * Asks `sales:detail` for a sale stored here, for one of another register and for ids that open
 * nothing. Before each test a new shop with a cloud sells two coffees for 20 in cash, and `saleId`
 * keeps that sale's number. Requests go through the channel, so the operator last logged in
 * decides what comes back.
 */
import { afterEach, beforeEach, expect, test } from 'vitest'
import { julianaPin, ritaPin, type Shop } from '../../tests/shop'
import { cash, openTill, stockProduct } from '../sale/sale-fixtures'

let shop: Shop
let saleId: number

beforeEach(async () => {
  shop = await openTill({ cloud: true })
  const items = [{ id: stockProduct({ name: 'Café', cost: 4 }), quantity: 2 }]
  ;({ id: saleId } = (await shop.invoke('sales:create', { items, payments: [cash(20)] })) as { id: number })
})
afterEach(() => shop.close())

const detail = (id: unknown) => shop.invoke('sales:detail', { saleId: id })

test('what a sale earned reaches management alone', async () => {
  const seen = async (pin: string) => {
    shop.login(pin)
    const { sale, items, canViewProfit } = await detail(String(saleId))
    // Counted by presence, not by value: a profit field left in the answer as null or 0 would
    // still count as seen.
    const profits = ['net_profit', 'net_revenue', 'product_cost_total'].filter(name => name in sale)
    return [canViewProfit, profits.length, 'cost' in items[0]!, sale.total, items[0]!.total]
  }
  expect(await seen(julianaPin)).toEqual([false, 0, false, 20, 20])
  expect(await seen(ritaPin)).toEqual([true, 3, true, 20, 20])
})

test('a sale comes with its newest note and with what still waits', async () => {
  shop.db.exec(`INSERT INTO fiscal_documents (sale_id, document_type, status, created_at, updated_at)
      VALUES (${saleId}, 'nfce', 'error', '', ''), (${saleId}, 'nfce', 'authorized', '', '');
    INSERT INTO fiscal_retry_queue (sale_id, document_type, status, created_at, updated_at) VALUES (${saleId}, 'nfce', 'issued', '', '')`)
  expect(await detail(saleId)).toMatchObject({ fiscalDocument: { status: 'authorized' }, fiscalQueue: null })
  // It is the same row as before; while it was "issued", the query in `localSale` left it out.
  shop.db.exec("UPDATE fiscal_retry_queue SET status = 'pending'")
  expect(await detail(saleId)).toMatchObject({ fiscalQueue: { status: 'pending' } })
})

test('a sale of another register is read in the cloud, and its number there opens no sale here', async () => {
  shop.login(ritaPin)
  shop.cloud.when('/api/sync/company-sale-detail', {
    status: 200,
    body: {
      sale: { id: saleId, number: 'V9', total: 5, origin_device_id: 'caixa-2' },
      items: [{ description: 'Pão' }],
      device_name: 'Caixa 2',
    },
  })
  // The cloud's record carries the same number as `saleId`, so the answer must put "remote:abc" in
  // its place; otherwise the screen would point at a different sale stored here.
  expect(await detail('remote:abc')).toMatchObject({
    remote: true,
    sync_uuid: 'abc',
    sale: { id: 'remote:abc', number: 'V9' },
    access: { actionMode: 'host_remote_command', origin: { deviceName: 'Caixa 2' } },
    items: [{ description: 'Pão' }],
    payments: [],
    credit: null,
  })
  expect(shop.cloud.calls.at(-1)).toMatchObject({ query: { uuid: 'abc' } })

  // Asked for by its uuid, a sale of this computer is found through `sync_uuid` and comes back as
  // a local one, with its plain number.
  const uuid = shop.db.prepare('SELECT sync_uuid FROM sales').pluck().get()
  expect((await detail(`remote:${uuid}`)).sale.id).toBe(saleId)
})

// "0" and "abc" yield no usable number, while 99 is a proper number without a row. Juliana is
// turned away before the uuid is looked up.
test.each([
  ['0', ritaPin, 'Venda inválida.'],
  ['abc', ritaPin, 'Venda inválida.'],
  ['99', ritaPin, 'Venda não encontrada'],
  ['remote:', ritaPin, 'Venda sincronizada inválida.'],
  ['remote:abc', julianaPin, 'Somente o proprietário ou um administrador pode ver vendas de outros caixas.'],
  ['online:7', ritaPin, 'Pedido online não encontrado no cache.'],
])('"%s" opens nothing', async (id, pin, message) => {
  shop.login(pin)
  await expect(detail(id)).rejects.toThrow(message)
})
