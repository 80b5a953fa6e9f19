import { expect, test } from 'vitest'
import { chargeObstacle, orderStepName, orderSteps, paidOutside } from './order-steps'

const paid = { collection_status: 'paid' }
const [brought, fetched] = [{ fulfillment: 'delivery' }, { fulfillment: 'pickup' }]
test.each([
  [{ status: 'created' }, 'Cancelar, Cobrar no caixa, Aceitar pedido'],
  [{ status: 'confirmed', ...paid }, 'Cancelar, Iniciar preparo'],
  [{ status: 'ready', ...brought }, 'Cancelar, Cobrar no caixa, Saiu para entregar'],
  [{ status: 'ready', ...fetched }, 'Cancelar, Confirmar retirada, Cobrar no caixa'],
  [{ status: 'ready', ...fetched, ...paid }, 'Cancelar, Confirmar retirada'],
  [{ status: 'ready', fulfillment_type: 'delivery', payment_status: 'paid' }, 'Cancelar, Saiu para entregar'],
  [{ status: 'delivered', ...paid }, 'Cancelar, Finalizar pedido'],
  [{ status: 'delivered', ...brought }, 'Cancelar, Finalizar pedido, Cobrar no caixa'],
  [{ status: 'completed' }, 'Cobrar no caixa'],
  [{ status: 'completed', ...paid }, ''],
  // Its sale was taken back, and later charged again.
  [
    { status: 'awaiting_payment', preparation_status: 'ready', ...fetched },
    'Cancelar, Confirmar retirada, Cobrar no caixa',
  ],
  [{ status: 'paid', preparation_status: 'preparing', ...paid }, 'Cancelar, Marcar pronto'],
  [
    { status: 'paid', preparation_status: 'completed', delivery_status: 'on_route', ...paid },
    'Cancelar, Marcar entregue',
  ],
  [{ status: 'awaiting_payment', preparation_status: 'completed', ...fetched }, 'Cancelar, Cobrar no caixa'],
  [{ status: 'cancellation_requested', ...paid }, 'Manter pedido, Cancelar pedido'],
  [{ status: 'cancelled' }, ''],
  [{ status: 'rejected' }, ''],
  [{ status: 'refunded', collection_status: 'refunded' }, ''],
])('%j goes on by: %s', (order, steps) =>
  expect(
    orderSteps(order)
      .map(step => orderStepName(order, step))
      .join(', '),
  ).toBe(steps),
)

test('an order that was called off is charged no more', () => {
  expect(chargeObstacle({ status: 'cancelled' })).toBe('Este pedido foi cancelado e não pode ser cobrado.')
  expect(chargeObstacle({ status: 'delivered' })).toBe('')
})

const onSite = { ...paid, total_cents: 7500, payment_label: 'Pagamento online • Mercado Pago' }
test.each([
  ['on the site', onSite, [{ name: 'Mercado Pago', amount: 75 }]],
  ['to the shop’s key', { ...onSite, payment_label: 'Pix por chave' }, [{ name: 'PIX', amount: 75 }]],
  ['at a till', { ...onSite, payment_collected_channel: 'caixa' }, []],
  ['to a marketplace', { ...onSite, order_source: 'ifood' }, []],
  ['and got back', { ...onSite, collection_status: 'refunded', status: 'refunded' }, []],
])('what was paid %s', (_, order, money) => expect(paidOutside(order)).toEqual(money))
