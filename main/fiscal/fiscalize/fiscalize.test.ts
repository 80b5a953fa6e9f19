/*
 * Exercises the channel that makes a note for a sale already finished, on a whole till with a
 * simulated cloud. The setup makes a real sale, then rewrites its row so that it asks for no note,
 * carries an old name and address, and has left the retry queue. Since the request also changes
 * whom the sale is made out to, the tests look at the sale's row as well as the answer.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import type { SaleResult } from '../../../common/selling/sale'
import type { Shop } from '../../../tests/shop'
import { cash, stockProduct } from '../../sale/sale-fixtures'
import type { SaleRow } from '../../sale/store/store-sale'
import { notesOf, openFiscalTill } from '../issue/issue-fixtures'

const anaDocument = '52998224725'
let shop: Shop
let saleId = 0
beforeEach(async () => {
  shop = await openFiscalTill()
  const productId = stockProduct({ name: 'Café' })
  const sold = await shop.invoke('sales:create', { items: [{ productId, quantity: 1 }], payments: [cash(10)] } as never)
  saleId = (sold as SaleResult).id
  // It was sold while the till practised.
  shop.db.exec(`DELETE FROM fiscal_retry_queue;
    UPDATE sales SET fiscal_requested = 0, requested_document_type = 'non_fiscal', requested_fiscal_environment = '',
      customer_name = 'Outro', customer_address = 'Rua Velha';
    INSERT INTO customers (id, name, document, whatsapp, city, state, created_at, updated_at)
      VALUES (7, 'Ana', '${anaDocument}', '11999998888', 'Santos', 'sp', '', '')`)
})
afterEach(() => shop.close())

/**
 * The request is spread after saleId, so a case can replace even the sale, as saleId 0 does below.
 */
const fiscalize = (asked: object = {}) => shop.invoke('sales:fiscalize', { saleId, ...asked })
const sale = () => shop.db.prepare<[], SaleRow>('SELECT * FROM sales').get()!

test('a finished sale gets its note after all, made out to the customer as recorded now', async () => {
  // The document is typed with punctuation and stored as digits only. The customer's recorded sp
  // likewise ends up as SP, and the empty address replaces Rua Velha instead of leaving it in
  // place.
  const asked = { document: '529.982.247-25', customerId: 7 }
  expect(await fiscalize(asked)).toMatchObject({ ok: true, authorized: true })
  expect(sale()).toMatchObject({
    customer_id: 7,
    customer_name: 'Ana',
    customer_document: anaDocument,
    customer_address: '',
    customer_state: 'SP',
    fiscal_requested: 1,
    requested_document_type: 'nfce',
  })
  expect(notesOf(shop)).toMatchObject([{ status: 'authorized', partyName: 'Ana' }])
  // The same request again only reports the note that exists, while one that would change the
  // recipient's document is refused.
  expect(await fiscalize(asked)).toMatchObject({ alreadyIssued: true })
  await expect(fiscalize({ document: '' })).rejects.toThrow('A nota já foi autorizada.')
})

test('without a customer nothing of an older one is on the note', async () => {
  // A customerId of null says outright that there is no customer: the old name and address are
  // emptied, but the document given stays on the sale.
  expect(await fiscalize({ document: anaDocument, customerId: null })).toMatchObject({ authorized: true })
  expect(sale()).toMatchObject({
    customer_id: null,
    customer_name: '',
    customer_address: '',
    customer_document: anaDocument,
  })
})

// Each case holds the request, the SQL that alters the data beforehand and a part of the expected
// message. Empty SQL means that the request alone causes the refusal. For customer 7 with another
// document, it is the difference from the recorded one that counts.
test.each([
  [{ saleId: 0 }, '', 'Venda inválida.'],
  [{ documentType: 'nfe' }, '', 'Novas emissões aceitam somente NFC-e modelo 65.'],
  [{ document: '123' }, '', 'O CPF/CNPJ informado é inválido.'],
  [{}, "UPDATE sales SET status = 'refunded'", 'Uma venda cancelada ou em devolução'],
  [{}, "UPDATE sales SET number = 'REC-FIA-1'", 'Este registro é um recebimento de parcela.'],
  [{}, 'UPDATE sales SET parent_sale_id = 1', 'Este registro é um recebimento de parcela.'],
  [
    {},
    "UPDATE sales SET sale_type = 'table_partial', status = 'table_partial'",
    'Emita a nota na venda final da mesa.',
  ],
  [{}, "UPDATE sales SET sale_type = 'manual_debt', status = 'imported_debt'", 'Esta dívida não veio de uma venda'],
  [
    {},
    `UPDATE sales SET online_order_id = '9'; INSERT INTO online_order_inbox (remote_id, order_json, created_at, cached_at)
       VALUES (9, '{"fiscal_status":"authorized"}', '', '')`,
    'já tem a nota que a loja online emitiu',
  ],
  [{ customerId: 7, document: '11222333000181' }, '', 'O CPF/CNPJ do cliente mudou'],
  [{ customerId: 7 }, 'UPDATE customers SET active = 0', 'Este cliente não está mais disponível.'],
  [
    {},
    `INSERT INTO fiscal_documents (sale_id, document_type, environment, status, access_key, created_at, updated_at)
     VALUES (1, 'nfce', 'production', 'pending_confirmation', '1', '', '')`,
    'Existe uma nota aguardando confirmação.',
  ],
])('%j, %s: refused, and the sale is as it was', async (asked, change, message) => {
  if (change) shop.db.exec(change)
  const before = sale()
  await expect(fiscalize(asked)).rejects.toThrow(message)
  // Comparing the whole row catches a refusal that comes after some column was already written;
  // the empty list shows that the cloud received no note either.
  expect([sale(), notesOf(shop)]).toEqual([before, []])
})

// The preparations are functions because this table is built before beforeEach has opened a shop;
// they may touch it only once the test runs.
test.each([
  [
    'the cloud is silent',
    () => shop.cloud.when('/api/fiscal/config', { as: 'cut' }),
    /^Não foi possível confirmar a Central Fiscal antes da emissão\. A venda continua intacta\. ./,
  ],
  [
    'the company practises',
    () =>
      Object.assign(shop.cloud.state.companies[0]!.fiscal, { mode: { training: true, revision: 9, updatedAt: 'x' } }),
    /Volte o caixa para Produção/,
  ],
])('%s: the sale is as it was', async (_, prepare, message) => {
  prepare()
  const before = sale()
  await expect(fiscalize()).rejects.toThrow(message)
  expect(sale()).toEqual(before)
})

test('nobody changes the recipient under a note that is being made', async () => {
  // The delayed answer keeps the first request open while the others are tried.
  shop.cloud.when('/api/fiscal/issue', { late: 80, once: true })
  // Left without await on purpose, so that the next calls meet an emission still in progress; its
  // result is collected at the end.
  const first = fiscalize({ customerId: 7 })
  await expect(fiscalize()).rejects.toThrow('A emissão desta venda já está em andamento.')
  // The refusal is tested at two moments: straight after the first call, and again once the issue
  // request has reached the cloud.
  await vi.waitFor(() => expect(shop.cloud.calls.at(-1)!.route).toBe('/api/fiscal/issue'))
  await expect(fiscalize()).rejects.toThrow('A emissão desta venda já está em andamento.')
  expect(await first).toMatchObject({ authorized: true })
  // The refused calls named no customer, so Ana still being there shows that they left the sale
  // alone.
  expect(sale().customer_name).toBe('Ana')
})
