/*
 * Asks for sale actions through the 'host:sale-action' channel and looks in three places: the
 * answer, the audit rows, and the commands the cloud keeps for registers. Each test starts from a
 * new shop with one cash sale of 10, made before Rita signs in. The sale in other has no row in
 * this shop's database, so a case that uses it depends on the checks of the request or on the
 * cloud.
 */
import { afterEach, beforeEach, expect, test } from 'vitest'
import { julianaPin, ritaPin, type Shop } from '../../../../tests/shop'
import { setSetting } from '../../../frame/settings'
import { cash, openTill, stockProduct } from '../../../sale/sale-fixtures'
import type { SaleActionRequest } from './request'

let shop: Shop
let saleUuid: string
beforeEach(async () => {
  shop = await openTill({ cloud: true })
  await shop.invoke('sales:create', { items: [{ id: stockProduct({}), quantity: 1 }], payments: [cash(10)] })
  saleUuid = shop.db.prepare('SELECT sync_uuid FROM sales').pluck().get() as string
  // Signing in matters for the cases without a PIN: a cancel then gets as far as its reason or the
  // cloud, while fiscalize is refused without one even so.
  shop.login(ritaPin)
})
afterEach(() => shop.close())

const act = (request: SaleActionRequest) => shop.invoke('host:sale-action', request)
const requested = () =>
  shop.db.prepare("SELECT details FROM audit_logs WHERE action = 'sale.host_action_requested'").pluck().all()

test('the Host corrects its own sale itself, and writes down who allowed it', async () => {
  const methodId = shop.db.prepare("SELECT id FROM payment_methods WHERE code = 'pix_manual'").pluck().get() as number
  const answer = await act({ action: 'CHANGE_PAYMENT', syncUuid: saleUuid, methodId, pin: ritaPin })
  expect(answer).toMatchObject({ ok: true, local: true, action: 'change_payment' })
  // A null synced_at counts as unsent, so the corrected sale is due to go to the cloud with its
  // new method.
  expect(shop.db.prepare('SELECT payment_method, synced_at FROM sales').get()).toEqual({
    payment_method: 'pix_manual',
    synced_at: null,
  })
  expect(requested().map(row => JSON.parse(row as string))).toMatchObject([
    { methodCode: 'pix_manual', local: true, requestedBy: 'Dona Rita', printDestination: 'origin_device' },
  ])
})

const other = { saleUuid: 'remote:other' }
// Every row is sound up to the check it is named after: the sale and action first, then the PIN,
// then the details, and the look-up last. An earlier fault would hide the one meant.
test.each<[string, SaleActionRequest, string]>([
  ['no sale', { action: 'cancel', saleUuid: 'remote: ' }, 'Venda sincronizada inválida.'],
  ['another action', { action: 'delete', ...other }, 'Ação de venda não permitida pelo Host.'],
  ['no PIN', { action: 'fiscalize', ...other }, 'PIN inválido. Confira o PIN pessoal do autorizador.'],
  [
    'a cashier’s PIN',
    { action: 'cancel', ...other, pin: julianaPin, reason: 'Engano' },
    'Este PIN não possui a permissão “Cancelar venda”. Libere-a no cadastro do funcionário.',
  ],
  [
    'no reason',
    { action: 'cancel', ...other, reason: 'ops ' },
    'Informe o motivo do cancelamento com pelo menos 5 caracteres.',
  ],
  [
    'no method',
    { action: 'change_payment', ...other, pin: ritaPin, methodId: 999 },
    'Forma de pagamento inválida ou inativa.',
  ],
  ['no recipient', { action: 'fiscalize', ...other, pin: ritaPin, documentType: 'NFE' }, 'NF-e 55 exige CPF/CNPJ.'],
  ['a wrong CPF', { action: 'fiscalize', ...other, pin: ritaPin, document: '123' }, 'CPF/CNPJ inválido.'],
  ['a sale that nobody has', { action: 'cancel', ...other, reason: 'Engano' }, 'Venda não encontrada no Cloud.'],
])('%s: nothing is asked of any register', async (_, request, message) => {
  await expect(act(request)).rejects.toThrow(message)
  // The audit row is written after the work is done, so a refusal must leave none.
  expect([requested(), shop.cloud.state.companies[0]!.commands]).toEqual([[], []])
})

test('a terminal asks nothing of anybody', async () => {
  setSetting('device_role', 'terminal')
  await expect(act({ action: 'cancel', saleUuid, reason: 'Engano' })).rejects.toThrow(
    'Somente o computador Host pode administrar vendas de outros caixas.',
  )
})

test('another register’s receipt comes out here, from what the cloud has', async () => {
  const record = { syncUuid: 'other', number: 'V9', total: 5, items: [] as object[], payments: [] }
  // The cloud holds the record object itself and knows it as 'other', without the prefix that the
  // request carries. Filling record.items further down therefore changes what the cloud has, with
  // no second set.
  shop.cloud.state.companies[0]!.sales.set('other', { uuid: 'other', deviceId: 'till', record, taken: [] })
  await expect(act({ action: 'print', ...other })).rejects.toThrow('Os itens desta venda ainda não chegaram')
  record.items = [{ name: 'Café', quantity: 1, total: 5 }]
  expect(await act({ action: 'print', ...other, copies: 2 })).toMatchObject({
    ...{ printed: true, confirmed: true, destination: 'requesting_device', source: 'cloud_detail_compatible' },
  })
})
