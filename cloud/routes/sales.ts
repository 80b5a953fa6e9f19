/*
 * Serves the sales history in pages ordered by last update, and one sale in full by its uuid. The
 * history cursor is a pair of time and uuid that the caller sends back as after and afterId.
 * historyRow joins a sale with its device and cash session for the flat row.
 */
import { toCents } from '../../common/money'
import { type CompanyRoutes, Refusal, record, text } from '../ask'
import type { Company, Sale } from '../state'

/** Sales of all registers, for the Host's copy and for a single one looked up by its id. */
export const saleRoutes: CompanyRoutes = {
  'GET /api/sync/company-history544': ({ company, query }) => {
    const [after, afterId] = [text(query.get('after')), text(query.get('afterId'))]
    // The uuid separates sales with the same updatedAt, so a page may end between them without
    // losing one. Positions are compared as text, which follows time as long as updatedAt is
    // written in a form that sorts that way. A sale updated later moves behind the cursor's
    // position and is delivered again.
    const position = (sale: Sale) => `${text(sale.record.updatedAt)} ${sale.uuid}`
    const later = [...company.sales.values()]
      .filter(sale => sale.record.syncUuid && position(sale) > `${after} ${afterId}`)
      .sort((one, other) => (position(one) < position(other) ? -1 : 1))
    const page = later.slice(0, 500)
    // With an empty page the cursor repeats what was asked, so the caller keeps its place.
    const last = page.at(-1)
    return {
      ok: true,
      tenantId: company.tenantId,
      rows: page.map(sale => historyRow(company, sale)),
      cursor: last ? { at: text(last.record.updatedAt), id: last.uuid } : { at: after, id: afterId },
      hasMore: later.length > page.length,
      clear: false,
    }
  },
  'GET /api/sync/company-sale-detail': ({ company, query }) => {
    const sale = company.sales.get(text(query.get('uuid')))
    // A sale that is stored but whose record has no syncUuid is refused like an unknown one; the
    // history leaves it out too.
    if (!sale?.record.syncUuid) throw new Refusal(422, 'Venda não encontrada no Cloud.')
    const { items, payments, receiptSnapshot = null, computerName } = sale.record
    return {
      ok: true,
      sale: sale.record,
      items,
      payments,
      fiscalDocument: null,
      receiptSnapshot,
      device_name: computerName,
    }
  },
}

function historyRow(company: Company, { uuid, deviceId, record: sale }: Sale) {
  const device = company.devices.find(one => one.id === deviceId)
  // Sessions are stored by device and the register's own local id, since a local id alone could
  // occur at two registers.
  const session = record(company.cashSessions.get(`${deviceId}:${text(sale.cashSessionLocalId)}`)?.details)
  return {
    tenant_id: company.tenantId,
    local_uuid: uuid,
    device_id: deviceId,
    device_name: device?.alias || text(sale.computerName),
    device_fingerprint: sale.deviceFingerprint,
    register_code: sale.registerCode,
    shift_label: text(session.workShiftLabel),
    operator_name: sale.operatorName,
    cash_session_local_id: sale.cashSessionLocalId,
    cash_opened_at: text(session.openedAt),
    cash_closed_at: text(session.closedAt),
    sold_at: sale.createdAt,
    sale_number: sale.number,
    sale_status: sale.status,
    total_cents: toCents(sale.total),
    gross_cents: toCents(sale.grossTotal),
    discount_cents: 0,
    net_revenue_cents: toCents(sale.netRevenue),
    profit_cents: toCents(sale.profit),
    product_cost_cents: toCents(sale.productCost),
    payment_fee_cents: toCents(sale.paymentFees),
    tax_cents: toCents(sale.taxTotal),
    customer_name: sale.customerName,
    payment_method: sale.paymentMethod,
    payload: sale,
  }
}
