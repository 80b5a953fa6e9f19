import { roundCurrency, toCents } from '../../../common/money'
import {
  type CashSessionSummary,
  type CountedMethod,
  type CountedMethods,
  countedMethodLabels,
  countedMethodOf,
  countedMethods,
} from '../../../common/selling/cash'
import type { HostCashDetails } from '../../../common/selling/cash-host'

/** One way of paying in a closing: what should be there, what was noted at the close, what a review found. */
export type CashMethodRow = {
  key: string
  label: string
  /** The form field that carries the checked amount. */
  field: string
  expected: number
  reported: number | null
  verified: number | null
}
export type CashMethodGroup = CashMethodRow & {
  /** Ways of paying of the shop's own, under "Outros". */
  children?: CashMethodRow[]
  /** The part of "Outros" that no way of paying explains. */
  adjustment?: number
}

type Amounts = Partial<Record<string, unknown>>
type Closing = Pick<HostCashDetails, 'methodBalances' | 'paymentBreakdown' | 'payments' | 'reviewMethods'> & {
  closingMethods?: Amounts
  fiadoSold?: { totalDue?: number }
} & { [method in CountedMethod]?: { gross?: number } }

const methodField = 'countedMethod:'

const fieldOf = (method: CountedMethod) => `counted${method[0]!.toUpperCase()}${method.slice(1)}`
const amountIn = (amounts: Amounts | null | undefined, key: string): number | null => {
  const amount = amounts && Object.hasOwn(amounts, key) ? amounts[key] : null
  return amount === null || amount === undefined || amount === '' ? null : Number(amount) || 0
}

export function cashMethodReconciliationRows(summary: CashSessionSummary | HostCashDetails): CashMethodGroup[] {
  const closing = summary as Closing
  const found: CashMethodGroup[] = countedMethods.map(key => ({
    key,
    label: countedMethodLabels[key],
    field: fieldOf(key),
    expected: roundCurrency(
      amountIn(closing.methodBalances, key) ??
        (closing.paymentBreakdown as Partial<Record<string, { gross?: number }>>)?.[key]?.gross ??
        closing[key]?.gross,
    ),
    reported: amountIn(closing.closingMethods, key),
    verified: amountIn(closing.reviewMethods, key),
  }))
  // No sale on credit is among what was received, and nobody counts a debt: it stands as it was sold.
  const sold = closing.fiadoSold?.totalDue
  const rows = found.map(row =>
    row.key === 'fiado' && sold
      ? { ...row, expected: sold, reported: row.reported === null ? null : sold, verified: row.verified || null }
      : row,
  )

  const children = new Map<string, CashMethodRow>()
  for (const payment of closing.payments ?? []) {
    const code = payment.method_code
    if (!code || countedMethodOf(payment.kind) !== 'other') continue
    const child = children.get(code) ?? {
      key: code,
      label: payment.method_name || code,
      field: `${methodField}${encodeURIComponent(code)}`,
      expected: 0,
      reported: amountIn(closing.closingMethods?.byMethod as Amounts, code),
      verified: amountIn(closing.reviewMethods?.byMethod, code),
    }
    child.expected = roundCurrency(child.expected + (payment.grossTotal ?? payment.gross_total ?? payment.total ?? 0))
    children.set(code, child)
  }
  if (children.size) {
    const other = rows.find(({ key }) => key === 'other')!
    other.children = [...children.values()]
    const explained = other.children.reduce((cents, child) => cents + toCents(child.expected), 0)
    other.adjustment = (toCents(other.expected) - explained) / 100
  }
  return rows
}

/** The amounts that a review form carries; what was left empty is absent. */
export function countedMethodsFromForm(values: FormData): CountedMethods {
  const filled = (field: string) => values.get(field) !== null && values.get(field) !== ''
  const counted: CountedMethods = {}
  for (const method of countedMethods)
    if (filled(fieldOf(method))) counted[method] = Number(values.get(fieldOf(method)))

  const own = [...values.keys()].filter(field => field.startsWith(methodField) && filled(field))
  if (own.length)
    counted.byMethod = Object.fromEntries(
      own.map(field => [decodeURIComponent(field.slice(methodField.length)), Number(values.get(field))]),
    )
  return counted
}
