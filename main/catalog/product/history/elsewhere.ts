/*
 * Asks the cloud for a product's sales and turns each answer into the row form used for local
 * sales. `cloudSales` brings back raw records, register options and a warning, and `remoteSale` is
 * then mapped over the records the caller keeps. Amounts arrive in cents and leave in reais, and
 * quantities sold by the package are also given in stock units.
 */
import { type Fields, isSet, listOf, numberOf, textOf } from '../../../../common/fields'
import { packageFactor, salePackageUnit, sellsByPackage } from '../../../../common/pricing/package'
import { messageOf } from '../../../frame/failure'
import { deviceFingerprint, getSetting } from '../../../frame/settings'
import { assertTenantRequestContext, tenantRequestContext } from '../../../frame/tenant-context'
import { serverRequest } from '../../../server/request'
import { sharedCatalogKeyForProduct } from '../../keys/keys'
import type { ProductRow } from '../../product-rows'
import type { HistoryFilter, SoldRow } from './here'

/* The sales of a product on the company's other computers, as the cloud tells them. */

type CloudAnswer = { transactions: Fields[]; options: Fields[]; warning: string }

/**
 * A failed request gives empty lists and a warning, so the caller can still show what it holds
 * locally. With no token it returns the same empty lists silently.
 */
export async function cloudSales(product: ProductRow, { from, to, cash }: HistoryFilter): Promise<CloudAnswer> {
  const nothing = { transactions: [], options: [] }
  if (!getSetting('auth_token')) return { ...nothing, warning: '' }
  const query = new URLSearchParams({
    fingerprint: deviceFingerprint(),
    productId: String(product.id),
    catalogKey: textOf(product.cloud_sync_key) || sharedCatalogKeyForProduct(product),
    barcode: textOf(product.barcode),
    sku: textOf(product.sku),
    dateFrom: from,
    dateTo: to,
    deviceId: cash,
    limit: '5000',
  })
  // Remembered before the wait, for the check in the catch.
  const company = tenantRequestContext()
  try {
    const answer = await serverRequest(`/api/sync/product-transactions?${query}`, { timeout: 30_000, retries: 1 })
    // The limit named in the warning is the server's own when it tells one, and otherwise the 5000
    // asked for.
    const limit = numberOf(answer.limit) || 5000
    const cut = `A Cloud retornou o limite de ${limit} transações. Use período e caixa para refinar.`
    return {
      transactions: listOf(answer.transactions),
      options: listOf(answer.deviceOptions),
      warning: isSet(answer.truncated) ? cut : '',
    }
  } catch (error) {
    // Stands before the return so that an error from this check is passed on and not shown as a
    // warning.
    assertTenantRequestContext(company)
    return { ...nothing, warning: messageOf(error) || 'Não foi possível consultar outros caixas agora.' }
  }
}

/**
 * The outer call fixes the product, and the inner function takes `map`'s index as `position`,
 * which keeps event ids distinct for lines that came without one.
 */
export const remoteSale =
  (product: ProductRow) =>
  (sale: Fields, position: number): SoldRow => {
    // The first amount that is neither undefined nor null is used, so a cost of 0 cents stays 0
    // and does not fall back to unit cost times quantity.
    const reais = (...amounts: unknown[]) =>
      numberOf(amounts.find(amount => amount !== undefined && amount !== null)) / 100
    const at = textOf(sale.soldAt)
    const saleId = textOf(sale.saleId)
    const quantity = numberOf(sale.quantity)
    const unit = textOf(sale.unit) || textOf(product.unit) || 'UN'
    // Decides whether the quantity means packages. If so, 2 boxes with a factor of 12 give a
    // `stock_quantity` of 24, while `quantity` stays 2 and still fits the unit price. The unit is
    // upper-cased for the comparison only.
    const boxed = sellsByPackage(product) && unit.toUpperCase() === salePackageUnit(product)
    return {
      kind: 'sale',
      event_id: textOf(sale.eventId) || `cloud:${saleId}:${position}`,
      source_id: `remote:${saleId}`,
      sale_uuid: saleId,
      reference: textOf(sale.saleNumber) || saleId || 'Venda sincronizada',
      business_date: at.slice(0, 10),
      business_time: at.slice(11, 19),
      occurred_at: at,
      quantity,
      stock_quantity: quantity * (boxed ? packageFactor(product) : 1),
      unit,
      unit_value: reais(sale.unitPriceCents),
      gross_value: reais(sale.grossCents, sale.totalCents),
      total_value: reais(sale.totalCents),
      cost_value: reais(sale.costCents, numberOf(sale.unitCostCents) * quantity),
      profit_value: reais(sale.profitCents),
      discount_value: reais(sale.discountCents),
      fee_value: reais(sale.feeCents),
      operator_name: textOf(sale.operatorName) || 'Não informado',
      operator_id: 'Cloud',
      cash_key: textOf(sale.deviceId) || 'cloud',
      register_code: textOf(sale.registerCode) || 'Sincronizado',
      device_name: textOf(sale.deviceName) || 'Caixa sincronizado',
      origin: textOf(sale.origin) || 'windows',
      status: textOf(sale.status),
      detail: textOf(sale.paymentMethod) || 'Não informado',
      notes: 'Venda consolidada em tempo real',
    }
  }
