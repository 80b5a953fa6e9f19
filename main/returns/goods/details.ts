/*
 * Assembles one return for display: its row, its goods, its money, and services that were refunded
 * without goods. Goods come from the database and get derived keys; services are built from the
 * lines of the financial record, as no stock line exists for them.
 */
import { textOf } from '../../../common/fields'
import { statement } from '../../database/statements'
import { state } from '../../frame/state'
import { returnMoney } from '../money/receipt'
import type { ProductReturn } from '../records'
import type { ReturnDetail, ReturnedGoods, ReturnedService } from './types'

export function productReturnDetails(returnId: number): ReturnDetail {
  const { db } = state
  // Left join, because a return need not belong to a sale.
  const row = statement<ProductReturn & { sale_number: string | null }>(
    db,
    `SELECT r.*, s.number AS sale_number FROM product_returns r LEFT JOIN sales s ON s.id = r.sale_id WHERE r.id = ?`,
  ).get(returnId)
  if (!row) throw new Error('Devolução não encontrada.')
  const goods = statement<ReturnedGoods>(
    db,
    `SELECT i.*, c.sync_uuid AS returnable_sync_uuid, c.source_product_name, c.quantity_expected, c.quantity_returned,
       c.status AS returnable_status, v.sku AS variant_sku, v.barcode AS variant_barcode
     FROM product_return_items i LEFT JOIN customer_returnables c ON c.id = i.returnable_id
       LEFT JOIN product_variants v ON v.id = i.variant_id
     WHERE i.return_id = ? ORDER BY i.id`,
  )
    .all(returnId)
    .map(withKeys)
  const financial = returnMoney(returnId)
  // Zero stock and cost keep these lines from counting as goods. Without a financial record there
  // are none.
  const services = (financial?.items ?? [])
    .filter(line => line.financial_only === 1)
    .map(
      (line): ReturnedService => ({
        item_sync_uuid: `financial-${line.sale_item_id}`,
        product_name: line.name,
        quantity: line.quantity,
        unit: 'UN',
        destination: 'financial_only',
        inventory_origin: 'customer',
        disposition: 'internal_adjustment',
        stock_delta: 0,
        unit_cost: 0,
        loss_amount: 0,
      }),
    )
  return {
    ...row,
    items: [...goods, ...services],
    financial,
    fiscalNotice:
      'Crédito ou reembolso confirmado conforme o comprovante. Documento fiscal e transferência bancária são tratados separadamente.',
  }
}

function withKeys(line: ReturnedGoods): ReturnedGoods {
  const inventoryOrigin = line.inventory_origin || 'customer'
  const destination = line.destination || 'restock'
  // Goods of the shop itself that are restocked or lost count as an adjustment; in quarantine they
  // keep that name. So internal and loss give internal_adjustment, customer and loss give loss.
  const adjustment = inventoryOrigin === 'internal' && destination !== 'quarantine'
  return {
    ...line,
    item_key: line.item_sync_uuid,
    obligation_id: textOf(line.returnable_sync_uuid),
    catalog_key: textOf(line.product_catalog_key),
    variant_key: variantKeyOf(line),
    disposition: adjustment ? 'internal_adjustment' : destination,
    stockDelta: line.stock_delta,
    inventoryOrigin,
  }
}

/**
 * Picks the strongest identity there is: barcode, then SKU, then name. The last two are
 * lowercased, so a size G without codes becomes name:g. No variant gives an empty key.
 */
function variantKeyOf({ variant_barcode, variant_sku, variant_name }: ReturnedGoods): string {
  if (textOf(variant_barcode)) return `barcode:${textOf(variant_barcode)}`
  if (textOf(variant_sku)) return `sku:${textOf(variant_sku).toLowerCase()}`
  return textOf(variant_name) ? `name:${textOf(variant_name).toLowerCase()}` : ''
}
