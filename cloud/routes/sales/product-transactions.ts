/*
 * Lists the sale lines of one product across registers, with the registers that sold it. Lines are
 * matched first, then narrowed by date and register, and cut to the limit last. The register
 * options come from the matched lines before narrowing, so choosing one register does not hide the
 * others.
 */
import { toCents } from '../../../common/money'
import { type CompanyAsk, type CompanyRoutes, number, records, text } from '../../ask'

/** What a product sold at all registers. */
export const productTransactionRoutes: CompanyRoutes = { 'GET /api/sync/product-transactions': productTransactions }

function productTransactions({ company, query }: CompanyAsk) {
  const wanted = (name: string) => text(query.get(name)).toLowerCase()
  // 200 stays 200, 9000 becomes 5000, and 0 becomes 5000 as well.
  const limit = Math.min(5000, number(query.get('limit')) || 5000)
  // One row for each matching line, not for each sale. A line matches when any of the three codes
  // equals the one asked for, ignoring case; a code that was not asked for is skipped, and without
  // any code nothing matches.
  const sales = [...company.sales.values()].flatMap(({ uuid, deviceId, record: sale }) =>
    records(sale.items)
      .filter(item =>
        ['catalogKey', 'barcode', 'sku'].some(name => wanted(name) && text(item[name]).toLowerCase() === wanted(name)),
      )
      .map(item => ({
        saleId: uuid,
        eventId: text(item.itemKey),
        saleNumber: sale.number,
        soldAt: text(sale.createdAt),
        quantity: number(item.quantity),
        unit: item.unit,
        unitPriceCents: toCents(item.unitPrice),
        grossCents: toCents(number(item.unitPrice) * number(item.quantity)),
        totalCents: toCents(item.total),
        unitCostCents: toCents(item.unitCost),
        costCents: toCents(number(item.unitCost) * number(item.quantity)),
        profitCents: toCents(item.profit),
        discountCents: 0,
        feeCents: 0,
        operatorName: sale.operatorName,
        deviceId,
        registerCode: sale.registerCode,
        deviceName: sale.computerName,
        origin: sale.saleOrigin,
        status: sale.status,
        paymentMethod: sale.paymentMethod,
      })),
  )
  const { dateFrom, dateTo, deviceId } = Object.fromEntries(query)
  // Both dates are inclusive and compared as the first ten characters of soldAt.
  const found = sales.filter(
    sale =>
      (!dateFrom || sale.soldAt.slice(0, 10) >= dateFrom) &&
      (!dateTo || sale.soldAt.slice(0, 10) <= dateTo) &&
      (!deviceId || sale.deviceId === deviceId),
  )
  // Later rows replace earlier ones, so a register is named as in its last matching row. Its sales
  // are counted by distinct id below: two lines in one sale count once.
  const registers = new Map(sales.map(sale => [sale.deviceId, sale]))
  return {
    ok: true,
    transactions: found.slice(0, limit),
    deviceOptions: [...registers].map(([value, { deviceName, origin }]) => ({
      value,
      name: deviceName,
      origin,
      sales: new Set(sales.filter(sale => sale.deviceId === value).map(sale => sale.saleId)).size,
    })),
    truncated: found.length > limit,
    limit,
  }
}
