import { afterEach, beforeEach, expect, test } from 'vitest'
import { setSetting } from '../../../../main/frame/settings'
import { ritaPin } from '../../../../tests/shop'
import { type Depot, home, openDepot } from '../delivery-fixtures'
import { routeHtml } from './route-sheet'
import { receiptHtml } from './ticket'

let depot: Depot
beforeEach(async () => {
  depot = await openDepot()
})
afterEach(() => depot.shop.close())

/** The rows of a paper as somebody reads them. */
const rowsOf = (html: string): string[] =>
  html
    .slice(html.indexOf('<body'))
    .split(/<\/(?:div|h1|h2)>/)
    .map(row =>
      row
        .replace(/<\/span><b>/g, ' | ')
        .replace(/<[^>]+>/g, '')
        .replace(/ +/g, ' ')
        .trim(),
    )
    .filter(Boolean)

test('ticket and route sheet say what to bring, to collect and to take along, by the shop’s clock', async () => {
  const { gas, water, order, leave, bring, ask } = depot
  setSetting('business_timezone', 'America/Manaus')
  const items = [
    { productId: gas, quantity: 1 },
    { productId: water, quantity: 2 },
  ]
  const customer = { ...home, name: 'Ana <b>Souza</b>', zip_code: '01001-000', reference: 'Portão azul' }
  const made = await order(items, { customer, deliveryFee: 5, changeFor: 200, scheduledAt: '2026-07-31T15:00' })
  const others = [await order(items.slice(1), { methodCode: 'pix_manual' }), await order(items.slice(1))]
  const { id } = await leave(made, ...others)
  await bring(others[0]!)
  const gone = await ask('detail', { id: others[1]!.id })
  await ask('cancel', { id: gone.id, version: gone.version, reason: 'Ninguém em casa', returned: true, pin: ritaPin })

  expect(rowsOf(receiptHtml(await ask('detail', { id: made.id })))).toEqual([
    'Mercearia da Rita',
    'PEDIDO G000001',
    'VIA DA ENTREGA · Em entrega',
    '31/07/2026, 08:00',
    'Ana &lt;b&gt;Souza&lt;/b&gt;',
    'Tel.: 11987654321',
    'Rua das Flores, 12',
    'Centro · São Paulo/SP',
    'CEP 01001000',
    'Referência: Portão azul',
    'Agendada: 31/07/2026, 15:00',
    'COBRAR DO CLIENTE: R$ 145,00',
    'Dinheiro · Pagamento na entrega',
    'Levar troco: R$ 55,00 · para R$ 200,00',
    '1 × Botijão 13 kg | R$ 110,00',
    '2 × Galão 20 l | R$ 30,00',
    'R$ 15,00 / UN',
    'Entrega / acréscimo | R$ 5,00',
    'TOTAL | R$ 145,00',
    'Entregador: João Lima',
    'Placa ABC1D23 · Saída #1 · 31/07/2026, 08:00',
    'Recebido por: ____________________',
    'NÃO É DOCUMENTO FISCAL',
  ])
  const sheet = rowsOf(routeHtml((await ask('route', { id })) as never))
  // João has no vehicle of his own.
  expect(sheet.slice(2, 6)).toEqual([
    'João Lima · ABC1D23',
    '31/07/2026, 08:00',
    '2 pedidos · A receber R$ 145,00',
    'Troco a levar: R$ 55,00',
  ])
  expect(sheet).toEqual(
    expect.arrayContaining(['PAGO — NÃO COBRAR NOVAMENTE', 'CANCELADO — NÃO COBRAR', 'Motivo: Ninguém em casa']),
  )
})

test('the customer’s copy asks for no signature; the paper is one of two', async () => {
  const made = await depot.order([{ productId: depot.gas, quantity: 1 }])
  const copy = receiptHtml(made, { copy: 'customer', width: 48 })
  expect(copy).toContain('VIA DO CLIENTE')
  expect(copy).toContain('size: 58mm')
  expect(copy).not.toContain('Recebido por')
  setSetting('printer_width', 'a4')
  expect(receiptHtml(made)).toContain('size: 80mm')
})
