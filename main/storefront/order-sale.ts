import type { Fields } from '../../common/fields'
import { statement } from '../database/statements'
import { state } from '../frame/state'
import type { DocumentForSale } from '../sale/sale-line'

/** What an order from the online store charges, by its own prices. It is one sale, whoever charges it first. */
export function onlineOrderForSale(orderId: string, _asked: readonly Fields[]): DocumentForSale {
  const sold = statement(
    state.db,
    "SELECT 1 FROM sales WHERE online_order_id = ? AND status NOT IN ('cancelled', 'refunded') LIMIT 1",
  ).get(orderId)
  if (sold)
    throw new Error(
      'Este pedido online já foi lançado. Abra a venda existente para evitar cobrança e estoque duplicados.',
    )
  // TODO(storefront): there are no online orders yet.
  throw new Error('A cobrança de pedidos online ainda não está disponível neste caixa.')
}
