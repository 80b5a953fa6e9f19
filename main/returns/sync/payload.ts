/*
 * Builds the plain object in which a return leaves this computer, from its full local detail. The
 * head carries the customer, sale, money, origin and totals; each line is then mapped by itself,
 * whether goods or a service. Local row ids are replaced by shared uuids and keys or joined to a
 * device's fingerprint, since the same number means something else on another computer.
 */
import { hostname } from 'node:os'
import { textOf } from '../../../common/fields'
import { localRegisterCode } from '../../computer/register-code'
import { deviceFingerprint } from '../../frame/settings'
import type { ReturnDetail, ReturnedGoods, ReturnedService } from '../goods/types'
import { voucherMark } from '../money/vouchers/code'
import { voucherById } from '../money/vouchers/voucher'

/** A return as the cloud and the other computers get to know it. Codes of vouchers stay here. */
export function productReturnCloudPayload(detail: ReturnDetail) {
  // A return keeps the origin stored with it, and this computer's own fingerprint serves only
  // where none is. It also goes before the cash session's id: session 7 of device abc becomes
  // 'abc:7'.
  const device = detail.origin_device_fingerprint || deviceFingerprint()
  // Empty for a return of goods alone. Its amounts are kept in cents and travel in whole units, so
  // 1250 cents go out as 12.5; its presence also makes the refund 'completed', whatever status the
  // detail holds.
  const { financial } = detail
  return {
    returnId: detail.sync_uuid,
    returnType: detail.return_type || 'customer',
    customerKey: textOf(detail.customer_key),
    customerName: textOf(detail.customer_name),
    customerDocument: textOf(detail.customer_document),
    customerPhone: textOf(detail.customer_phone),
    saleUuid: textOf(detail.sale_sync_uuid),
    saleNumber: textOf(detail.sale_number),
    cashSessionId: detail.cash_session_id ? `${device}:${detail.cash_session_id}` : '',
    refundStatus: financial ? 'completed' : detail.refund_status || 'none',
    financialReturn: financial && {
      amount: financial.amount_cents / 100,
      debtReduction: financial.debt_cents / 100,
      disposition: financial.disposition,
      refund: financial.refund,
      ...(financial.technicalOrder && { technicalOrder: financial.technicalOrder }),
    },
    ...markOf(financial?.voucher_id),
    fiscalStatus: 'none' as const,
    reasonCode: detail.reason_code || 'other',
    reasonNotes: textOf(detail.reason_notes),
    reason: textOf(detail.reason_notes) || textOf(detail.reason_code),
    operatorName: textOf(detail.operator_name),
    operatorRole: textOf(detail.operator_role),
    approvedByName: textOf(detail.approved_by_name),
    workShift: textOf(detail.work_shift),
    originDeviceFingerprint: device,
    originDeviceName: detail.origin_device_name || hostname(),
    originRegisterCode: detail.origin_register_code || localRegisterCode(),
    totalQuantity: detail.total_quantity,
    restockQuantity: detail.restock_quantity,
    lossQuantity: detail.loss_quantity,
    quarantineQuantity: detail.quarantine_quantity,
    totalLossCost: detail.total_loss_cost,
    returnedAt: detail.created_at,
    items: detail.items.map(itemPayload),
  }
}

/**
 * Gives an object to spread, so that without a voucher the field is absent and not empty. No id
 * and an id that finds no voucher end the same way.
 */
function markOf(voucherId: number | null | undefined): { voucherMark?: string } {
  const voucher = voucherId && voucherById(voucherId)
  return voucher ? { voucherMark: voucherMark(voucher.code) } : {}
}

function itemPayload(line: ReturnedGoods | ReturnedService) {
  // A line that is financial only has no goods behind it. The empty object lets the fields below
  // that only goods have be read without a check for each; they come out empty, and resolvedAt as
  // null.
  const goods: Partial<ReturnedGoods> = line.destination === 'financial_only' ? {} : line
  const catalogKey = textOf(goods.catalog_key)
  // Several values go out under two names, such as itemKey with itemSyncUuid and obligationId with
  // returnableSyncUuid. The import of items looks for either, so both of a pair must hold the same
  // value.
  return {
    itemKey: line.item_sync_uuid,
    itemSyncUuid: line.item_sync_uuid,
    obligationId: textOf(goods.obligation_id),
    returnableSyncUuid: textOf(goods.obligation_id),
    catalogKey,
    productCatalogKey: catalogKey,
    variantKey: textOf(goods.variant_key),
    variantName: textOf(goods.variant_name),
    variantSku: textOf(goods.variant_sku),
    variantBarcode: textOf(goods.variant_barcode),
    productName: line.product_name,
    quantity: line.quantity,
    unit: line.unit || 'UN',
    disposition: line.disposition,
    destination: line.destination,
    localDestination: line.destination,
    inventoryOrigin: line.inventory_origin,
    stockDelta: line.stock_delta,
    reasonCode: textOf(goods.reason_code),
    conditionCode: textOf(goods.condition_code),
    unitCost: line.unit_cost,
    lossAmount: line.loss_amount,
    quarantineStatus: textOf(goods.quarantine_status),
    resolvedAt: goods.resolved_at ?? null,
    resolvedByName: textOf(goods.resolved_by_name),
    resolutionNotes: textOf(goods.resolution_notes),
  }
}
