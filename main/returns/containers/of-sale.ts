/*
 * Opens the container debt of a sold line and closes the debts of a cancelled sale. On a sale it
 * finds the container's product, works out the quantity, stores the row and announces it. On a
 * cancellation it reads the open rows first, brings back the stock that they took, marks them
 * cancelled and then announces them. `inventory_issued` links the two: it notes whether the debt
 * itself moved the stock, and so whether the cancellation has to move it back. Both count on the
 * caller's transaction to undo what was done before an error.
 */
import { randomUUID } from 'node:crypto'
import { hostname } from 'node:os'
import { type Fields, idOf, isSet, positive, textOf } from '../../../common/fields'
import { decimals } from '../../../common/pricing/rounding'
import { sharedCatalogKeyForProduct } from '../../catalog/keys/keys'
import { type ProductRow, productById } from '../../catalog/product-rows'
import { localRegisterCode } from '../../computer/register-code'
import { customerReturnables } from '../../database/schema/customers'
import type { cashSessions } from '../../database/schema/stock'
import type { RowOf } from '../../database/schema/table'
import { statement } from '../../database/statements'
import { insertRow } from '../../database/write-row'
import { now, shiftDateOnly } from '../../frame/clock'
import { deviceFingerprint } from '../../frame/settings'
import { state } from '../../frame/state'
import { saleCatalogPricing } from '../../sale/pricing/catalog-pricing'
import { moveGoods } from '../../stock/movement'
import { returnCustomerKey } from '../keys'
import type { CustomerReturnable } from '../records'
import { announceCancelledContainers, announceContainers, containersOwed } from './events'
import { containersFor, linkedReturnProduct } from './product'

/**
 * What the sale knows when it asks for the debt. `item` and `customer` are loose fields, which are
 * read with the helpers for such fields.
 */
type Issued = {
  sale: { id: number; number: string; business_date?: string | null }
  saleItemId: number
  item: Fields
  customer: Fields
  cashSession: RowOf<typeof cashSessions> | null
  /**
   * With `paid`, a line of the sale sells the container and moves its stock. With `unpaid`, the
   * debt does that.
   */
  depositMode?: 'paid' | 'unpaid'
  /** What the sale charged for one container; without it, what one costs today. */
  deposit?: number
  /**
   * Matters just for `unpaid`, as no stock is checked here for a container that was paid for.
   */
  allowNegativeStock?: boolean
  stamp?: string
}

/** Notes how many containers the customer owes for a sold line. Runs inside the sale's transaction. */
export function createSaleReturnableObligation({
  sale,
  saleItemId,
  item,
  customer,
  cashSession,
  depositMode = 'paid',
  deposit,
  allowNegativeStock = true,
  stamp = now(),
}: Issued): CustomerReturnable | null {
  // Most callers need not ask first: a product without returnable containers gives null, and
  // nothing is written.
  if (!isSet(item.returnable_enabled)) return null
  const { db } = state
  const container = linkedReturnProduct(item)
  // Thrown before anything is written here, so a product that is set up halfway stops the sale
  // instead of losing track of its containers.
  if (!container)
    throw new Error(`Configure o produto de estoque do vasilhame em “${textOf(item.name)}” antes de concluir a venda.`)
  // 2 crates with 24 bottles each make 48. A missing or zero number per unit counts as 1.
  const quantity = containersFor(item.quantity, item.return_quantity)
  // Parts of a day are dropped, so 7.9 days are 7. With 0 days the debt gets no due date.
  const dueDays = Math.trunc(positive(item.return_due_days))
  const issued = depositMode === 'unpaid'
  if (issued) issueContainers(container, quantity, sale, allowNegativeStock, stamp)

  // Names, keys and the deposit are copied into the row, so a later change of the customer or the
  // product does not alter what was agreed. `??` lets a deposit of 0 stand, where `||` would put
  // today's price in its place.
  const id = insertRow(db, customerReturnables, {
    local_uuid: randomUUID(),
    sync_uuid: randomUUID(),
    sale_id: sale.id,
    sale_item_id: saleItemId,
    sale_sync_uuid: syncUuidOf(sale.id),
    customer_id: idOf(customer.id),
    customer_key: returnCustomerKey(customer),
    customer_name: textOf(customer.name),
    customer_document: textOf(customer.document),
    customer_phone: textOf(customer.whatsapp) || textOf(customer.phone),
    source_product_id: idOf(item.id),
    source_product_name: textOf(item.name),
    return_product_id: container.id,
    return_product_catalog_key: sharedCatalogKeyForProduct(container),
    return_product_name: container.name,
    unit: container.unit || 'UN',
    quantity_expected: quantity,
    deposit_unit_amount: deposit ?? saleCatalogPricing(container, null, quantity).expectedPrice,
    deposit_mode: depositMode,
    inventory_issued: issued ? 1 : 0,
    due_date: dueDays ? shiftDateOnly(sale.business_date, dueDays) : '',
    created_by_user_id: state.currentOperator?.id ?? null,
    created_by_name: state.currentOperator?.name ?? '',
    cash_session_id: cashSession?.id ?? null,
    work_shift: cashSession?.work_shift || state.currentOperator?.workShift || '',
    origin_device_fingerprint: deviceFingerprint(),
    origin_device_name: hostname(),
    origin_register_code: localRegisterCode(),
    created_at: stamp,
    updated_at: stamp,
  })
  // Read back because the insert leaves some columns out, such as `status`. The announcement and
  // the caller need the row as the database completed it.
  const owed = statement<CustomerReturnable>(db, 'SELECT * FROM customer_returnables WHERE id = ?').get(id)!
  announceContainers(owed, stamp)
  return owed
}

/** By which the other computers know the sale. */
const syncUuidOf = (saleId: number): string =>
  textOf(
    statement<{ sync_uuid: string | null }>(state.db, 'SELECT sync_uuid FROM sales WHERE id = ?').get(saleId)
      ?.sync_uuid,
  )

/** Without a deposit no line sells the container, so the obligation itself takes it out of stock. */
function issueContainers(
  container: ProductRow,
  quantity: number,
  sale: Issued['sale'],
  allowNegative: boolean,
  stamp: string,
): void {
  // With 2 in stock and 3 needed, -1 is left and the sale is refused unless negative stock is
  // allowed. The tiny margin keeps a rounding error from refusing the last container.
  const left = decimals(container.stock - quantity, 6)
  if (!allowNegative && left < -0.000001)
    throw new Error(
      `Estoque insuficiente do vasilhame ${container.name}. Disponível: ${container.stock.toLocaleString('pt-BR')}.`,
    )
  moveGoods(container.id, -quantity, { reason: `Vasilhame não cobrado • venda ${sale.number || sale.id}`, stamp })
}

/** Closes what customers still owe for a cancelled sale. Runs inside the cancellation's transaction. */
export function cancelOpenSaleReturnables(
  saleId: number,
  approver: { id?: number | null; name?: string } | null,
  stamp = now(),
): CustomerReturnable[] {
  const { db } = state
  // Read before the update, because afterwards the status no longer tells these rows from those
  // that were closed earlier.
  const open = statement<CustomerReturnable>(
    db,
    "SELECT * FROM customer_returnables WHERE sale_id = ? AND status IN ('pending', 'partial') ORDER BY id",
  ).all(saleId)
  for (const owed of open) {
    const remaining = containersOwed(owed)
    // A container that was paid for left the stock with its own line, so returning it here would
    // count it twice. Of an unpaid debt, just the rest comes back: with 5 expected and 2 returned,
    // 3 are added.
    if (owed.inventory_issued !== 1 || remaining <= 0) continue
    const container = productById(owed.return_product_id)
    // The error also undoes the movements already made for other rows of this sale, through the
    // surrounding transaction.
    if (!container)
      throw new Error(
        'O cadastro do vasilhame não foi encontrado; a venda não foi cancelada para não perder o ajuste de estoque.',
      )
    const reason = `Cancelamento vasilhame • venda ${saleId}`
    moveGoods(container.id, remaining, { reason, stamp, userId: approver?.id })
  }
  // The condition is the same as in the query above, so exactly the rows handled there are closed.
  // Clearing the sync fields marks them to be sent again.
  statement(
    db,
    `UPDATE customer_returnables SET status = 'cancelled', cancelled_at = @stamp, sync_status = 'pending',
       sync_error = '', synced_at = NULL, updated_at = @stamp
     WHERE sale_id = @saleId AND status IN ('pending', 'partial')`,
  ).run({ saleId, stamp })
  // The rows still show the status from before the update. What was owed is unchanged in them, and
  // the caller gets them in that state too.
  for (const owed of open) announceCancelledContainers(owed, { by: approver?.name, stamp })
  return open
}
