import type { OrderChannelCode } from '../../common/reports/dashboard'
import { orderSql } from './recognition'

/** The ways by which orders come in, in the order in which they are shown. */
export const orderChannels: Record<OrderChannelCode, string> = {
  counter: 'Balcão / PDV',
  table: 'Mesa / comanda',
  pickup: 'Retirada / viagem',
  delivery: 'Entrega',
  online: 'Online',
}

/** Somebody ordered something, of a row of `sales`: debts that were taken over from elsewhere lie there, too. */
export const isOrderSql = `(${orderSql()} AND LOWER(COALESCE(s.sale_type, '')) NOT IN ('imported_debt', 'manual_debt'))`

/** Which of them it was, of a row of `sales`. */
export const orderChannelSql = `CASE
  WHEN LOWER(s.sale_channel) = 'online' OR LOWER(s.sale_origin) IN ('online', 'storefront', 'delivery_web') THEN 'online'
  WHEN LOWER(s.fulfillment_type) = 'table' THEN 'table'
  WHEN LOWER(s.fulfillment_type) IN ('delivery', 'shipping') THEN 'delivery'
  WHEN LOWER(s.fulfillment_type) IN ('pickup', 'takeaway') THEN 'pickup'
  ELSE 'counter' END`

/** The states of an order of which nothing is left or to come, in lower case. "returned": all of it came back. */
export const cancelledOrder: readonly string[] = ['cancelled', 'canceled', 'refunded', 'void', 'returned']

/* What is not a sale yet; @from and @until are the period's instants. */

/** Of a row of `restaurant_tables`: people sit there and have not paid. */
export const openTableSql = `active = 1 AND status = 'occupied'
  AND COALESCE(NULLIF(opened_at, ''), updated_at) >= @from AND COALESCE(NULLIF(opened_at, ''), updated_at) < @until`

/** Of a row of `preparation_tickets`: the kitchen has it. */
export const inProductionSql = `LOWER(status) IN ('pending', 'preparing', 'ready')
  AND created_at >= @from AND created_at < @until`
