/*
 * Turns a customer's container debt into messages for the other computers and puts them in the
 * outbox for product returns. One message tells that the debt exists, and two tell that it ended,
 * with the sale or with the container's product. All three take the row as the caller read it and
 * carry its `sync_uuid`, so they speak of the same debt. Nothing is written to the debt itself
 * here: the callers change its status and hand over the stamp that they wrote.
 */
import { hostname } from 'node:os'
import { type Fields, textOf } from '../../../common/fields'
import { decimals } from '../../../common/pricing/rounding'
import { sharedCatalogKeyForProduct } from '../../catalog/keys/keys'
import { localRegisterCode } from '../../computer/register-code'
import { statement } from '../../database/statements'
import { deviceFingerprint } from '../../frame/settings'
import { state } from '../../frame/state'
import { enqueueProductReturnOutbox } from '../outbox'
import type { CustomerReturnable } from '../records'

/**
 * Never below zero: 3 expected and 1 returned leave 2, while 4 returned leave 0. Rounding to six
 * places keeps 0.3 - 0.1 at 0.2 instead of 0.19999999999999998. The status plays no part, so a row
 * that was just cancelled gives the same number as before.
 */
export const containersOwed = (owed: CustomerReturnable): number =>
  decimals(Math.max(0, owed.quantity_expected - owed.quantity_returned), 6)

/** What a customer owes as the other computers get to know it: as it was when the goods were sold. */
export function customerReturnableCloudPayload(
  owed: CustomerReturnable,
  { saleNumber, sourceProductCatalogKey }: { saleNumber: string; sourceProductCatalogKey: string },
) {
  const document = textOf(owed.customer_document)
  const phone = textOf(owed.customer_phone)
  // The origin noted in the row wins, and this computer fills in just what is missing there. A
  // debt that came from another till thus keeps that till's name when it is announced from here.
  const fingerprint = owed.origin_device_fingerprint || deviceFingerprint()
  const name = owed.origin_device_name || hostname()
  const registerCode = owed.origin_register_code || localRegisterCode()
  return {
    obligationId: owed.sync_uuid,
    customerKey: textOf(owed.customer_key),
    customerName: owed.customer_name,
    customerDocument: document,
    customerPhone: phone,
    customerMetadata: { document, phone },
    saleUuid: textOf(owed.sale_sync_uuid),
    saleNumber,
    saleItemKey: sourceProductCatalogKey,
    sourceProductCatalogKey,
    catalogKey: textOf(owed.return_product_catalog_key),
    returnProductCatalogKey: textOf(owed.return_product_catalog_key),
    sourceProductName: owed.source_product_name,
    productName: owed.return_product_name,
    returnProductName: owed.return_product_name,
    unit: owed.unit || 'UN',
    quantityIssued: owed.quantity_expected,
    depositUnitAmount: owed.deposit_unit_amount,
    depositMode: owed.deposit_mode || 'paid',
    inventoryIssued: owed.inventory_issued === 1,
    issuedAt: owed.created_at,
    dueDate: textOf(owed.due_date),
    workShift: textOf(owed.work_shift),
    originDeviceFingerprint: fingerprint,
    originDeviceName: name,
    originRegisterCode: registerCode,
    originMetadata: { fingerprint, name, registerCode },
  }
}

/** Tells the other computers what a customer owes. */
export function announceContainers(owed: CustomerReturnable, stamp: string): void {
  // The row holds the sale's id but not its number, so that is read here. A sale that is not found
  // gives an empty number instead of stopping the announcement.
  const sale = statement<{ number: string }>(state.db, 'SELECT number FROM sales WHERE id = ?').get(owed.sale_id)
  // The row keeps a catalog key for the container but not for the product sold with it. That key
  // is worked out from the product as it is now, and stays empty if the product is gone.
  const source = statement<Fields>(state.db, 'SELECT id, cloud_sync_key FROM products WHERE id = ?').get(
    owed.source_product_id,
  )
  // `returnSyncUuid` carries the uuid of the debt here, as no return has happened yet.
  enqueueProductReturnOutbox({
    returnSyncUuid: owed.sync_uuid,
    action: 'obligation.upsert',
    payload: customerReturnableCloudPayload(owed, {
      saleNumber: sale?.number ?? '',
      sourceProductCatalogKey: source ? sharedCatalogKeyForProduct(source) : '',
    }),
    stamp,
  })
}

/**
 * Who closed the debt and when. Without a name, the message carries an empty one.
 */
type Closed = { by: string | undefined; stamp: string }

const closed = (owed: CustomerReturnable, { by = '', stamp }: Closed) => ({
  obligationId: owed.sync_uuid,
  saleUuid: textOf(owed.sale_sync_uuid),
  cancelledBy: by,
  cancelledAt: stamp,
})

/** The sale was cancelled. */
export function announceCancelledContainers(owed: CustomerReturnable, how: Closed): void {
  // The quantity is what was still out: of 6 expected with 2 returned, 4 are cancelled.
  enqueueProductReturnOutbox({
    returnSyncUuid: owed.sync_uuid,
    action: 'obligation.cancel',
    payload: { ...closed(owed, how), quantity: containersOwed(owed) },
    stamp: how.stamp,
  })
}

/** The container's product was deleted. */
export function announceDiscardedContainers(owed: CustomerReturnable, how: Closed & { reason: string }): void {
  // No quantity goes along here. The code is fixed for the receiver, and `reason` is the text for
  // people.
  enqueueProductReturnOutbox({
    returnSyncUuid: owed.sync_uuid,
    action: 'obligation.discard',
    payload: { ...closed(owed, how), reasonCode: 'linked_product_deleted', reason: how.reason },
    stamp: how.stamp,
  })
}
