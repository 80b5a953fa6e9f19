import { type Fields, listOf, numberOf, textOf } from '../../../../common/fields'
import { recordOf } from '../../../../common/json'
import { moneyText } from '../../../shell/kit/fields/money-text'
import { formatIsoDate } from '../../../shell/words/dates'
import { labelOf } from '../../../shell/words/labels'
import type { Provider } from '../marketplace'

/* What a marketplace says it earned, kept and paid out. Each tells it in a form of its own. */

const isScalar = (value: unknown): boolean => value === null || typeof value !== 'object'

const scalarFields = (record: unknown): Fields =>
  Object.fromEntries(Object.entries(recordOf(record)).filter(([, value]) => isScalar(value)))

/** One row for each payment or sale, whatever it was wrapped in. */
export function marketplaceFinanceRows(result: unknown): Fields[] {
  if (Array.isArray(result)) return listOf(result)
  const { settlements, sales, data, elements } = recordOf(result)
  if (Array.isArray(settlements))
    return listOf(settlements).flatMap(settlement =>
      listOf(settlement.closingItems).map(item => ({ ...scalarFields(settlement), ...scalarFields(item) })),
    )
  if (Array.isArray(sales))
    return listOf(sales).map(sale => ({
      ...scalarFields(sale),
      ...Object.fromEntries(
        Object.entries(recordOf(sale.saleGrossValue)).map(([name, value]) => [`gross_${name}`, value]),
      ),
      benefitsTotal: recordOf(sale.benefits).totalValue,
    }))
  return listOf(Array.isArray(data) ? data : elements)
}

/** Some say how many pages there are; of the others a full page means that more may follow. */
export function financeHasNextPage(result: unknown, page: number): boolean {
  const { total_page, totalPages, sales, size } = recordOf(result)
  const pages = numberOf(total_page ?? totalPages)
  if (pages > 0) return page < pages
  return Array.isArray(sales) && sales.length >= numberOf(size ?? 100)
}

export const financeColumns = (rows: readonly Fields[]): string[] => [
  ...new Set(rows.flatMap(row => Object.keys(scalarFields(row)).filter(name => row[name] !== undefined))),
]

export const financeColumnLabels: Record<string, string> = {
  status: 'Situação',
  startDateCalculation: 'Início da apuração',
  endDateCalculation: 'Fim da apuração',
  amount: 'Valor informado pelo canal',
  paymentDate: 'Data de pagamento',
  feeAmount: 'Taxa',
  feePercentage: 'Taxa (%)',
  anticipatedPaymentAmount: 'Valor antecipado',
  originalPaymentAmount: 'Valor original',
  originalPaymentDate: 'Data original',
  anticipatedPaymentDate: 'Data da antecipação',
  gross_bag: 'Produtos',
  gross_deliveryFee: 'Taxa de entrega',
  gross_serviceFee: 'Taxa de serviço',
  benefitsTotal: 'Benefícios',
  currentStatus: 'Situação',
  orderId: 'Pedido',
  orderIndex: 'Número',
  settlementAmount: 'Repasse',
  commissionAmount: 'Comissão',
  withdrawAmount: 'Repasse',
  withdrawDate: 'Data do repasse',
  businessDateTime: 'Data',
  mealOriginalAmount: 'Produtos',
  orderAmount: 'Valor do pedido',
  shopDeliveryAmount: 'Entrega',
  expectSettleDate: 'Repasse previsto',
  currency: 'Moeda',
}

/** Fields that hold money, and how many of their units make a real. */
const money: Record<Provider, { unit: number; fields: ReadonlySet<string> }> = {
  '99food': {
    unit: 100,
    fields: new Set([
      ...['settlementAmount', 'commissionAmount', 'withdrawAmount', 'mealOriginalAmount'],
      ...['orderAmount', 'shopDeliveryAmount'],
    ]),
  },
  ifood: {
    unit: 1,
    fields: new Set([
      ...['amount', 'feeAmount', 'anticipatedPaymentAmount', 'originalPaymentAmount', 'settlementAmount'],
      ...['gross_bag', 'gross_deliveryFee', 'gross_serviceFee', 'benefitsTotal'],
    ]),
  },
}

export const isMoney = (provider: Provider, name: string): boolean => money[provider].fields.has(name)

const standings = { PAID: 'Pago', PENDING: 'Pendente', CANCELLED: 'Cancelado', COMPLETED: 'Concluído' }

export function marketplaceFinanceCell(provider: Provider, name: string, value: unknown): string {
  const text = textOf(value)
  if (!text) return '—'
  if (isMoney(provider, name) && Number.isFinite(Number(text))) return moneyText(Number(text) / money[provider].unit)
  if (/^\d{4}-\d{2}-\d{2}$/.test(text)) return formatIsoDate(text)
  return (['status', 'currentStatus'].includes(name) && labelOf(standings, text)) || text
}
