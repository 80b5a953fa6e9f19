/*
 * Turns one sale, with its lines and stock movements already read by the caller, into two records:
 * a full one for reports and a slim one for the stock's ledger. Both take their description of
 * goods from goodsOf and of the sale's kind from kindOf, so that item keys and quantities agree
 * between them. The full record also looks up payments, the seller's numbers, the session's
 * register and the open debt in the database while it is built. What came back is worked in by
 * saleAfterReturns before payments, debt and news are laid on top.
 */
import { hostname } from 'node:os'
import { type Fields, numberOf, textOf } from '../../../../common/fields'
import { isFinancialReceipt, itemKeyOf, type SaleStockMovement } from '../../../../common/selling/sale-movements'
import { hostIdMap } from '../../../computer/host-ids'
import { hardwareIdentityHash } from '../../../computer/identity'
import { localRegisterCode } from '../../../computer/register-code'
import { deviceRoleState } from '../../../computer/role'
import { creditSaleOpenBalance } from '../../../credit/open-balance'
import type { salePayments, sales } from '../../../database/schema/sales'
import type { RowOf } from '../../../database/schema/table'
import { statement } from '../../../database/statements'
import { businessTimezone } from '../../../frame/clock'
import { deviceFingerprint, getSetting } from '../../../frame/settings'
import { state } from '../../../frame/state'
import { saleAfterReturns } from '../../../returns/reports/sale-for-cloud'
import { saleParts } from '../../../sale/parts'
import { technicianUsername } from '../../../team/operator'
import type { SoldLine } from '../sales/lines'

export type SaleToSend = RowOf<typeof sales> & { id: number }
/**
 * The caller picks the lines and movements that belong to this sale; they are not matched against
 * it again here.
 */
type Sold = { sale: SaleToSend; lines: readonly SoldLine[]; movements: readonly SaleStockMovement[] }

/**
 * The categories that are passed on by name. 'Freight' becomes 'freight', while an empty or
 * unlisted one is sent as 'other'.
 */
const surcharges = ['freight', 'packaging', 'service']

/** A sale as the company's reports in the cloud and the Host's list of all sales get to know it. */
export function saleRecord({ sale, lines, movements }: Sold) {
  const fingerprint = deviceFingerprint()
  const category = textOf(sale.surcharge_category).toLowerCase()
  const session = sale.cash_session_id
  // The double bars also replace 0 and empty text, not just null: a gross_total of 0 with a total
  // of 50 gives 50. Where the sale holds its own origin, that goes before the data of this
  // computer, so a sale made on another device is not ascribed to this one.
  const record = {
    syncUuid: sale.sync_uuid,
    number: sale.number,
    total: sale.total,
    grossTotal: sale.gross_total || sale.total || 0,
    surchargeMode: sale.surcharge_mode || 'percent',
    surchargeValue: sale.surcharge_value || 0,
    surchargePercent: sale.surcharge_percent || 0,
    surchargeAmount: sale.surcharge_amount || 0,
    surchargeCategory: surcharges.includes(category) ? category : 'other',
    surchargeLabel: sale.surcharge_label || '',
    productCost: sale.product_cost_total || 0,
    paymentFees: sale.payment_fee_total || 0,
    taxTotal: sale.tax_total || 0,
    netRevenue: sale.net_revenue || 0,
    profit: sale.net_profit || 0,
    paymentMethod: sale.payment_method,
    paymentStatus: sale.payment_status || (sale.status === 'credit_receivable' ? 'pending' : 'approved'),
    ...kindOf(sale),
    businessDate: sale.business_date || '',
    businessTime: sale.business_time || '',
    businessTimezone: sale.business_timezone || businessTimezone(),
    status: sale.status,
    customerName: sale.customer_name || '',
    operatorId: textOf(sale.operator_id),
    operatorName: sale.operator_name || '',
    operatorUsername: sale.operator_username || '',
    operatorRole: sale.operator_role || '',
    ...sellersOf(sale),
    cashSessionId: session ? `${registerOf(session) || fingerprint}:${session}` : '',
    cashSessionLocalId: session ? String(session) : '',
    deviceId: sale.origin_device_id || getSetting('cloud_device_id'),
    deviceFingerprint: sale.origin_device_fingerprint || fingerprint,
    hardwareHash: sale.origin_hardware_hash || hardwareIdentityHash(),
    computerName: sale.origin_device_name || hostname(),
    registerCode: sale.origin_register_code || localRegisterCode(),
    items: lines.map(line => itemRecord(line, fingerprint)),
    stockMovements: movements,
  }
  // The order matters, as a later part overwrites fields of the same name. saleAfterReturns sees
  // the record without payments, and the news of the sale parts has the last word.
  return { ...saleAfterReturns(sale.id, record), ...owedOf(sale), payments: paymentsOf(sale.id), ...newsOf(sale) }
}

/**
 * Who sold it and who is credited with it, by the Host's numbers and with whose these are: a person may be called otherwise
 * before the sale arrives, and another Host counts anew.
 */
function sellersOf({ vendor_id, operator_id, operator_username }: SaleToSend) {
  const { isHost, deviceId } = deviceRoleState()
  // The Host's own ids are already the right numbers. Elsewhere the map leads from the Host's
  // number to the local id and has to be searched backwards: with 7 leading to 3, the local id 3
  // gives '7'. An id that is not in the map gives empty text, never the local number, which could
  // belong to somebody else on the Host.
  const hostNumberOf = (table: 'users' | 'vendors', id: number | null) => {
    if (isHost || !id) return textOf(id)
    return Object.entries(hostIdMap()[table] ?? {}).find(([, localId]) => localId === id)?.[0] ?? ''
  }
  // A sale without a vendor has NULL here, which equals no id, so no row is found.
  const vendor = statement<string>(state.db, 'SELECT name FROM vendors WHERE id = ?').pluck().get(vendor_id)
  return {
    operatorHostId: operator_username === technicianUsername ? '' : hostNumberOf('users', operator_id),
    vendorHostId: hostNumberOf('vendors', vendor_id),
    vendorName: textOf(vendor),
    hostDeviceId: isHost ? deviceId : getSetting('host_master_numbered_by'),
  }
}

/** What it means for records of the Host. */
const newsOf = (sale: SaleToSend): Fields => Object.assign({}, ...saleParts.map(part => part.news?.(sale)))

/** That of a cash session. In a copy that was put back here it may be another one. */
const registerOf = (session: number): string =>
  textOf(statement<string>(state.db, 'SELECT device_fingerprint FROM cash_sessions WHERE id = ?').pluck().get(session))

/** A sale on credit tells what is left of its debt: who pays a part of it leaves the sale as it is. */
function owedOf({ id, status }: SaleToSend): { creditOpen?: number } {
  // The field is left out, not set to 0, since 0 would speak of a debt that is paid.
  if (status !== 'credit_receivable') return {}
  // Without a row for the debt nothing is said of it either. When a later payment is sent,
  // collectSales takes this sale along again, and the balance is then read anew.
  const debt = statement<number>(state.db, 'SELECT id FROM credit_sales WHERE sale_id = ?').pluck().get(id)
  return debt ? { creditOpen: creditSaleOpenBalance(debt as number) } : {}
}

/**
 * updatedAt is never empty as long as created_at is filled: a sale that was not changed since
 * gives the time it was made.
 */
const kindOf = (sale: SaleToSend) => ({
  saleType: sale.sale_type || 'sale',
  saleOrigin: sale.sale_origin || 'windows',
  saleChannel: sale.sale_channel || 'pos',
  fulfillmentType: sale.fulfillment_type || 'in_store',
  onlineOrderId: sale.online_order_id || '',
  createdAt: sale.created_at,
  updatedAt: sale.updated_at || sale.created_at,
})

const paymentsOf = (saleId: number) =>
  statement<RowOf<typeof salePayments>>(state.db, 'SELECT * FROM sale_payments WHERE sale_id = ? ORDER BY id')
    .all(saleId)
    .map(paid => ({
      methodCode: paid.method_code,
      methodName: paid.method_name,
      amount: paid.amount,
      receivedAmount: paid.received_amount,
      status: paid.status,
    }))

/** What both records of a sale say of a line, in the same words. */
function goodsOf(line: SoldLine, fingerprint: string) {
  // Only a stock quantity above 0 counts; otherwise the quantity sold stands in for it. Two
  // packages that take 24 units from stock give 24, and the same line with 0 stored gives 2. A
  // financial receipt moves no goods and gives 0 in any case.
  const stock = numberOf(line.stock_quantity)
  return {
    itemKey: itemKeyOf(line, fingerprint),
    variantCloudSyncKey: textOf(line.variant_cloud_sync_key),
    variantName: textOf(line.variant_name),
    variantSku: textOf(line.variant_sku),
    variantBarcode: textOf(line.variant_barcode),
    quantity: line.quantity || 0,
    stockQuantity: isFinancialReceipt(line) ? 0 : stock > 0 ? stock : line.quantity,
    productType: textOf(line.product_type_snapshot) || 'product',
    fiscalItemType: textOf(line.fiscal_item_type_snapshot) || 'goods',
  }
}

function itemRecord(line: SoldLine, fingerprint: string) {
  // What remains in variant are the four variant fields. A field added to goodsOf lands there too
  // and is sent without further change here.
  const { itemKey, quantity, stockQuantity, productType, fiscalItemType, ...variant } = goodsOf(line, fingerprint)
  const cost = numberOf(line.cost)
  const total = numberOf(line.total)
  // The cost is per unit and is multiplied by the quantity sold, not by the stock quantity: a
  // total of 20 for 3 pieces at a cost of 4 leaves a profit of 8.
  return {
    itemKey,
    productId: textOf(line.product_id),
    catalogKey: textOf(line.cloud_sync_key),
    name: textOf(line.description) || textOf(line.product_name) || 'Produto',
    barcode: textOf(line.barcode),
    sku: textOf(line.sku),
    variantId: textOf(line.variant_id),
    ...variant,
    quantity,
    stockQuantity,
    unit: textOf(line.unit) || 'UN',
    unitPrice: line.unit_price,
    unitCost: cost,
    cost,
    total,
    profit: total - cost * quantity,
    productType,
    fiscalItemType,
  }
}

/** The same sale as the stock's ledger sees it: without people and money, and only with goods that it knows. */
export const inventorySaleRecord = ({ sale, lines, movements }: Sold) => ({
  syncUuid: sale.sync_uuid,
  status: sale.status || 'completed',
  ...kindOf(sale),
  items: lines.filter(inLedger).map(line => ({
    catalogKey: line.catalogKey,
    ...goodsOf(line, deviceFingerprint()),
  })),
  stockMovements: movements,
})

/**
 * Lines refused here are missing from the ledger's record alone; saleRecord still sends all of
 * them to the reports.
 */
const inLedger = (line: Fields & { catalogKey: string }): boolean => line.catalogKey !== '' && !isFinancialReceipt(line)
