/*
 * Condenses a set of sales into one report: totals, a daily trend, and rankings by product, hour,
 * register and operator. salesReport first drops what does not count as a sale, then groups the
 * remainder in several ways and sums each group through soldBy or sum. Money is added up in cents
 * and returned as a decimal amount. discountCents and registerName also serve the sales list and
 * the sale commands.
 */
import { grouped } from '../../../common/grouped'
import { toCents } from '../../../common/money'
import { number, records, text } from '../../ask'
import type { Company, Json, Sale } from '../../state'

/* What the company's sales came to, as the program's own overview has it. */

type Amount = 'total' | 'grossTotal' | 'productCost' | 'paymentFees' | 'taxTotal' | 'netRevenue' | 'profit' | 'amount'

/**
 * Adding whole cents avoids drift: 0.1 and 0.2 are added as 10 and 20 and give 0.3, not
 * 0.30000000000000004.
 */
const sum = (rows: readonly Json[], field: Amount | 'quantity') =>
  rows.reduce((cents, row) => cents + toCents(number(row[field])), 0) / 100

/**
 * Sorts in place, so it must be given an array of the caller's own, as the fresh results of map
 * below are.
 */
const mostFirst = <Row extends { revenue: number }>(rows: Row[]) =>
  rows.sort((one, other) => other.revenue - one.revenue)

/**
 * The register's business day wins over the calendar day, which may differ for a sale after
 * midnight.
 */
const dayOf = ({ record }: Sale): string => text(record.businessDate) || text(record.createdAt).slice(0, 10)

/** Registers send what a sale came to before its discount and after it. */
export const discountCents = ({ grossTotal, total }: Json): number =>
  Math.max(0, toCents(number(grossTotal)) - toCents(number(total)))

const soldBy = (sales: readonly Sale[]) => {
  const rows = sales.map(sale => sale.record)
  return {
    sales: rows.length,
    revenue: sum(rows, 'total'),
    cost: sum(rows, 'productCost'),
    profit: sum(rows, 'profit'),
  }
}

export function salesReport(company: Company, found: readonly Sale[]) {
  // Sales on credit count at once, as soon as they are made. The three sale types are left out
  // whatever their status.
  const sales = found.filter(
    ({ record }) =>
      ['completed', 'credit_receivable'].includes(text(record.status)) &&
      !['credit_receipt', 'debt_payment', 'table_partial'].includes(text(record.saleType)),
  )
  const rows = sales.map(({ record }) => record)
  // The average below divides this revenue by the number of sales; with none, the && there gives 0
  // instead of NaN.
  const [gross, revenue] = [sum(rows, 'grossTotal'), sum(rows, 'total')]
  // Lines keep the uuid of their sale, so a product that stands twice in one sale counts as one
  // sale further down.
  const items = sales.flatMap(({ uuid, record }) => records(record.items).map(item => ({ uuid, item })))
  return {
    summary: {
      sales: rows.length,
      gross,
      discounts: rows.reduce((cents, sale) => cents + discountCents(sale), 0) / 100,
      revenue,
      productCost: sum(rows, 'productCost'),
      paymentFees: sum(rows, 'paymentFees'),
      taxes: sum(rows, 'taxTotal'),
      netRevenue: sum(rows, 'netRevenue'),
      profit: sum(rows, 'profit'),
      averageTicket: rows.length && revenue / rows.length,
    },
    trend: grouped(sales, dayOf)
      .map(([date, some]) => {
        // These names hide the outer sales and revenue: here they are the day's count and amount.
        const { sales, revenue, cost: productCost, profit } = soldBy(some)
        // Hides the imported records function inside this callback.
        const records = some.map(({ record }) => record)
        const [fees, taxes] = [sum(records, 'paymentFees'), sum(records, 'taxTotal')]
        return { date, sales, revenue, averageTicket: revenue / sales, productCost, fees, taxes, profit }
      })
      .sort((one, other) => (one.date < other.date ? -1 : 1)),
    payments: grouped(
      rows.flatMap(record => records(record.payments)),
      payment => text(payment.methodName) || text(payment.methodCode) || 'Não informado',
    ).map(([name, some]) => ({ name, sales: some.length, amount: sum(some, 'amount'), fees: 0 })),
    topProducts: mostFirst(
      grouped(items, ({ item }) => text(item.name)).map(([name, some]) => {
        // Products are grouped by name, so the first line's sku and barcode stand for the whole
        // group. The cut to 12 comes after sorting by revenue.
        const lines = some.map(({ item }) => item)
        return {
          id: null,
          name,
          sku: text(lines[0]!.sku),
          barcode: text(lines[0]!.barcode),
          category: '',
          quantity: sum(lines, 'quantity'),
          sales: new Set(some.map(({ uuid }) => uuid)).size,
          revenue: sum(lines, 'total'),
          profit: sum(lines, 'profit'),
        }
      }),
    ).slice(0, 12),
    peakHours: mostFirst(
      grouped(sales, ({ record }) => `${text(record.businessTime).slice(0, 2)}:00`).map(([hour, some]) => ({
        hour,
        ...soldBy(some),
      })),
    ),
    cashGroups: mostFirst(
      grouped(sales, ({ deviceId }) => deviceId).map(([id, some]) => ({
        id,
        device: id,
        register_code: text(some[0]!.record.registerCode) || 'Principal',
        name: registerName(company, id, some[0]!.record),
        sessions: new Set(some.map(({ record }) => record.cashSessionLocalId)).size,
        ...soldBy(some),
      })),
    ),
    operatorGroups: mostFirst(
      grouped(sales, ({ record }) => text(record.operatorName) || 'Operador').map(([name, some]) => ({
        id: text(some[0]!.record.operatorId),
        name,
        ...soldBy(some),
      })),
    ),
  }
}

export function registerName(company: Company, deviceId: string, sold: Json = {}): string {
  // The alias comes first, then the name the sale carried, then the device's own. Called without a
  // sale, it goes from the alias straight to the device's name.
  const device = company.devices.find(({ id }) => id === deviceId)
  return device?.alias || text(sold.computerName) || device?.name || 'Computador'
}
