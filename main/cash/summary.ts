/*
 * Turns one cash session into its full set of figures: sales, payments by kind, credit sold and
 * received, drawer movements, and the cash the drawer should hold. A request enters by session id
 * and is answered from the cache or computed afresh. The payment groups are read once and feed
 * both the totals per kind and the provider breakdown, and the movement totals then correct the
 * balances. The figures are complete for everybody at that point; hiding them from an ordinary
 * operator is a separate last step that callers apply to the result.
 */
import { storedRecord } from '../../common/json'
import { roundCurrency } from '../../common/money'
import type {
  CashMovement,
  CashSession,
  CashSessionSummary,
  CashSummaryView,
  CountedMethod,
  CountedTotal,
  CreditReceived,
  CreditSold,
  MethodFigures,
  MovementMethod,
  MovementType,
  PaymentGroup,
} from '../../common/selling/cash'
import { blindSession, countedMethodOf } from '../../common/selling/cash'
import { currentOperatorIsOwnerAdmin } from '../access/rights'
import { ownFingerprints } from '../computer/registers-in-copy'
import { statement } from '../database/statements'
import { deviceFingerprint } from '../frame/settings'
import { state } from '../frame/state'
import { returnsOfCashSession } from '../returns/cash-session'
import { providerBreakdown } from './providers'
import { cashKeptBy } from './sale-cash'
import { readUnchanged } from './summary-cache'

/** The figures of a session of this computer; null for any other. */
export function cashSessionSummary(id: number): CashSessionSummary | null {
  const { db } = state
  // What is read inside a transaction may yet be undone.
  if (db.inTransaction) return computeSummary(id)
  // The fingerprint is part of the key because the lookup depends on which computer asks, not only
  // on the id. A null is kept like any other value, until the next write changes the cache's
  // version.
  return readUnchanged(db, `${deviceFingerprint()}:${id}`, () => computeSummary(id))
}

/** The count is blind: only the owner or an administrator sees amounts. Every channel's answer goes through here. */
export function cashSummaryForCurrentOperator(summary: CashSessionSummary): CashSummaryView
export function cashSummaryForCurrentOperator(summary: CashSessionSummary | null): CashSummaryView | null
export function cashSummaryForCurrentOperator(summary: CashSessionSummary | null): CashSummaryView | null {
  // Null stays null for everybody, so an unknown session is not mistaken for a restricted one. An
  // ordinary operator gets a newly built object rather than the summary with fields removed, so a
  // figure added to the summary later stays hidden too.
  if (!summary || currentOperatorIsOwnerAdmin()) return summary
  return { session: blindSession(summary.session), restricted: true }
}

function computeSummary(id: number): CashSessionSummary | null {
  // The list of fingerprints is bound as one JSON text and json_each spreads it into rows, so a
  // session recorded under any of them is found. Without that condition an id alone would open the
  // session of another till.
  const session = statement<CashSession>(
    state.db,
    'SELECT * FROM cash_sessions WHERE id = ? AND device_fingerprint IN (SELECT value FROM json_each(?))',
  ).get(id, ownFingerprints())
  if (!session) return null

  // These two need not add up to the same amount: salesOf takes completed sales with an approved
  // payment status, while paymentsOf also takes payments of sales that are still 'table_partial'.
  const sales = salesOf(id)
  const payments = paymentsOf(id)
  const kinds = {
    cash: cashReceived(id, payments),
    pix: sumKind(payments, 'pix'),
    debit: sumKind(payments, 'debit'),
    credit: sumKind(payments, 'credit'),
    fiado: sumKind(payments, 'fiado'),
    other: sumKind(payments, 'other'),
  }
  const providers = providerBreakdown(payments)
  const moved = movementsOf(id)
  const { suppliesByMethod, withdrawalsByMethod } = moved
  // A method without movements has no entry in the map, hence the zero.
  const supplied = (method: MovementMethod) => suppliesByMethod[method]?.total ?? 0
  const withdrawn = (method: MovementMethod) => withdrawalsByMethod[method]?.total ?? 0

  const openingAmount = Number(session.opening_amount) || 0
  // Received is what customers handed over, so the change has to come off again. Opening 100,
  // received 250, change 30, supplies 50 and withdrawals 120 give 250. Starting from gross instead
  // would lose the cash that cashReceived adds.
  const expected = roundCurrency(
    openingAmount + kinds.cash.received - kinds.cash.change + supplied('cash') - withdrawn('cash'),
  )
  // Gross is enough here, as neither change nor an opening amount enters these balances: 300 of
  // Pix with a withdrawal of 80 leaves 220.
  const available = (method: 'pix' | 'debit' | 'credit' | 'other') =>
    roundCurrency(kinds[method].gross + supplied(method) - withdrawn(method))

  // The ?? matters: a count of 0 is a real count of an empty drawer, and || would throw it away. A
  // verified amount takes precedence over what the operator reported.
  const operatorReportedCash = session.operator_reported_amount ?? session.closing_amount ?? null
  const verifiedCash = session.verified_closing_amount ?? null
  const effectiveCountedCash = verifiedCash ?? operatorReportedCash
  // Null means that nothing was counted yet, which differs from a difference of 0. Negative is a
  // shortage: 240 counted against 250 expected gives -10.
  const against = (counted: number | null) => (counted === null ? null : roundCurrency(counted - expected))

  // The drawer balance goes out as expected, drawerExpected and methodBalances.cash, all from the
  // one value, so they cannot disagree. The fiado balance is the plain gross, as no movements are
  // applied to it.
  return {
    session,
    ...sales,
    totalSales: sales.salesTotal,
    payments,
    ...kinds,
    cashSales: kinds.cash.gross,
    cashReceived: kinds.cash.received,
    cashChange: kinds.cash.change,
    cardTotal: roundCurrency(kinds.debit.gross + kinds.credit.gross),
    paymentProviderBreakdown: providers,
    pixProviderBreakdown: providers.filter(({ kind }) => kind === 'pix'),
    cardProviderBreakdown: providers.filter(({ kind }) => kind === 'debit_card' || kind === 'credit_card'),
    fiadoSold: creditSoldIn(id),
    fiadoReceived: creditReceivedIn(id),
    ...moved,
    cashSupplies: supplied('cash'),
    cashWithdrawals: withdrawn('cash'),
    returnAdjustments: returnsOfCashSession(id),
    openingAmount,
    expected,
    drawerExpected: expected,
    methodBalances: {
      cash: expected,
      pix: available('pix'),
      debit: available('debit'),
      credit: available('credit'),
      other: available('other'),
      fiado: kinds.fiado.gross,
    },
    operatorReportedCash,
    verifiedCash,
    effectiveCountedCash,
    operatorDifference: against(operatorReportedCash),
    difference: against(effectiveCountedCash),
    closingMethods: storedRecord(session.closing_methods_json),
    reviewMethods: storedRecord(session.review_methods_json),
  }
}

/**
 * Each name must also be a column alias in the query of salesOf. The rows are cast to this type,
 * so the compiler does not notice an alias that is missing or misspelt.
 */
type SalesFigures = Pick<
  CashSessionSummary,
  | 'saleCount'
  | 'salesTotal'
  | 'grossTotal'
  | 'surcharges'
  | 'freightCharges'
  | 'packagingCharges'
  | 'serviceCharges'
  | 'otherCharges'
  | 'discounts'
  | 'productCost'
  | 'additionalCosts'
  | 'paymentFees'
  | 'taxTotal'
  | 'netRevenue'
  | 'netProfit'
>

/**
 * The category becomes part of the SQL text instead of a bound value, so pass fixed literals only.
 * Without an ELSE, sales of other categories give NULL, which SUM skips.
 */
const charged = (category: string) => `SUM(CASE WHEN surcharge_category = '${category}' THEN surcharge_amount END)`

function salesOf(id: number): SalesFigures {
  // An aggregate without GROUP BY yields one row even for a session without sales, which is why
  // the result is asserted. Goods are the subtotal less the surcharge, 110 with 10 of freight
  // being 100; a sale without a subtotal falls back on its total. A surcharge with no category
  // lands in otherCharges, since NULL matches none of the three names.
  const sums = statement<SalesFigures>(
    state.db,
    `SELECT COUNT(*) AS saleCount, SUM(total) AS salesTotal,
       SUM(CASE WHEN subtotal > 0 THEN MAX(0, subtotal - surcharge_amount) ELSE total END) AS grossTotal,
       SUM(surcharge_amount) AS surcharges, ${charged('freight')} AS freightCharges,
       ${charged('packaging')} AS packagingCharges, ${charged('service')} AS serviceCharges,
       SUM(CASE WHEN surcharge_category IN ('freight', 'packaging', 'service') THEN 0 ELSE surcharge_amount END)
         AS otherCharges,
       SUM(discount) AS discounts, SUM(product_cost_total) AS productCost, SUM(additional_cost_total) AS additionalCosts,
       SUM(payment_fee_total) AS paymentFees, SUM(tax_total) AS taxTotal, SUM(net_revenue) AS netRevenue,
       SUM(net_profit) AS netProfit
     FROM sales WHERE cash_session_id = ? AND status = 'completed' AND payment_status = 'approved'`,
  ).get(id)!
  // Rounds the count along with the money, which leaves a whole number as it is.
  return Object.fromEntries(Object.entries(sums).map(([name, sum]) => [name, roundCurrency(sum)])) as SalesFigures
}

/**
 * What came in. A table's guests may pay a part ahead: it counts here in the session that received it, and not again with
 * the final sale that names it.
 */
function paymentsOf(id: number): PaymentGroup[] {
  type Row = Omit<PaymentGroup, 'total' | 'grossTotal' | 'receivedTotal' | 'changeTotal' | 'feeTotal' | 'netTotal'>
  // The method's own record decides its kind; the code's spelling serves only where no kind is
  // found there. Grouping is by the first five columns, name included, so payments stored under
  // two names of one method form two groups. For a purchase of 35 paid with a 50 note, gross is
  // 35, received 50 and change 15; where no received amount was stored, the amount stands in for
  // it.
  return statement<Row>(
    state.db,
    `SELECT paid.method_code, paid.method_name, paid.provider,
       COALESCE(method.kind, CASE
         WHEN paid.method_code = 'cash' THEN 'cash'
         WHEN paid.method_code LIKE 'pix%' THEN 'pix'
         WHEN paid.method_code LIKE '%debit%' THEN 'debit_card'
         WHEN paid.method_code LIKE '%credit%' THEN 'credit_card'
         ELSE 'custom' END) AS kind,
       COALESCE(method.affects_cash, paid.method_code = 'cash') AS affects_cash,
       ROUND(SUM(paid.amount), 2) AS gross_total,
       ROUND(SUM(COALESCE(paid.received_amount, paid.amount)), 2) AS received_total,
       ROUND(SUM(COALESCE(paid.change_amount, 0)), 2) AS change_total,
       ROUND(SUM(COALESCE(paid.fee_amount, 0)), 2) AS fee_total,
       ROUND(SUM(COALESCE(paid.net_amount, paid.amount)), 2) AS net_total,
       COUNT(DISTINCT paid.sale_id) AS sale_count
     FROM sales JOIN sale_payments paid ON paid.sale_id = sales.id AND paid.status = 'approved'
       LEFT JOIN payment_methods method ON method.id = paid.payment_method_id
     WHERE sales.cash_session_id = ? AND sales.status IN ('completed', 'table_partial') AND paid.table_partial_id IS NULL
     GROUP BY 1, 2, 3, 4, 5 ORDER BY gross_total DESC`,
  )
    .all(id)
    .map(row => ({
      ...row,
      total: row.gross_total,
      grossTotal: row.gross_total,
      receivedTotal: row.received_total,
      changeTotal: row.change_total,
      feeTotal: row.fee_total,
      netTotal: row.net_total,
    }))
}

/**
 * No matching group gives zeros instead of a missing entry, so computeSummary can use each kind
 * without checking.
 */
const sumKind = (payments: PaymentGroup[], wanted: 'cash' | CountedMethod) =>
  sumGroups(payments.filter(({ kind }) => countedMethodOf(kind) === wanted))

/** The drawer received more than its sales come to, where one was taken back after it was closed. */
function cashReceived(id: number, payments: PaymentGroup[]): MethodFigures {
  // Only received is raised; gross and net stay as the sales have them. With 200 received and 15
  // kept, received becomes 215 and the expected drawer grows by 15, while cashSales does not move.
  const cash = sumKind(payments, 'cash')
  return { ...cash, received: roundCurrency(cash.received + cashKeptBy(id)) }
}

function sumGroups(groups: PaymentGroup[]): MethodFigures {
  const sum = (field: 'total' | 'receivedTotal' | 'changeTotal' | 'feeTotal' | 'netTotal' | 'sale_count') =>
    roundCurrency(groups.reduce((total, group) => total + group[field], 0))
  // The count adds up the groups, each of which counts its own distinct sales. A sale split
  // between two debit providers therefore counts twice here, though its amounts are added once.
  return {
    gross: sum('total'),
    received: sum('receivedTotal'),
    change: sum('changeTotal'),
    fees: sum('feeTotal'),
    net: sum('netTotal'),
    count: sum('sale_count'),
  }
}

/**
 * Adds first and rounds once at the end; no rows give 0.
 */
const sumOf = <Row>(rows: Row[], field: (row: Row) => number) =>
  roundCurrency(rows.reduce((total, row) => total + field(row), 0))

function creditSoldIn(id: number): CashSessionSummary['fiadoSold'] {
  // Outstanding is cut off at zero per instalment, so an overpaid one does not hide what another
  // still owes: 50 with 60 paid and 50 with 20 paid leave 30, not 20. It is read from the
  // instalments as they stand now, so it can change long after the session was closed.
  const rows = statement<Omit<CreditSold, 'interestAmount' | 'totalDue' | 'bookletEnabled' | 'bookletCode'>>(
    state.db,
    `SELECT sales.id AS sale_id, sales.number, sales.customer_name, sales.created_at, debt.id AS credit_sale_id,
       debt.principal, debt.interest_amount, debt.total_due, debt.installments, debt.status, debt.booklet_enabled,
       debt.booklet_code,
       (SELECT COALESCE(SUM(MAX(0, due.amount - due.paid_amount)), 0) FROM credit_installments due
        WHERE due.credit_sale_id = debt.id AND due.status <> 'cancelled') AS outstanding
     FROM sales JOIN credit_sales debt ON debt.sale_id = sales.id AND debt.status <> 'cancelled'
     WHERE sales.cash_session_id = ? AND sales.sale_origin = 'credit_sale' ORDER BY sales.id DESC`,
  )
    .all(id)
    .map(row => ({
      ...row,
      installments: row.installments || 1,
      outstanding: roundCurrency(row.outstanding),
      interestAmount: row.interest_amount,
      totalDue: row.total_due,
      bookletEnabled: row.booklet_enabled === 1,
      bookletCode: row.booklet_code ?? '',
    }))
  // The totals are added from the mapped rows, with outstanding already rounded, so they agree
  // with the list shown beside them.
  return {
    count: rows.length,
    principal: sumOf(rows, row => row.principal),
    interest: sumOf(rows, row => row.interestAmount),
    totalDue: sumOf(rows, row => row.totalDue),
    outstanding: sumOf(rows, row => row.outstanding),
    rows,
  }
}

function creditReceivedIn(id: number): CashSessionSummary['fiadoReceived'] {
  // One payment tied to a table part is enough to leave the whole receipt out. The methods come as
  // one comma-separated text without repeats, using the code where the name is empty, and a fixed
  // word where no payment is approved.
  const rows = statement<CreditReceived>(
    state.db,
    `SELECT sales.id AS sale_id, sales.number, sales.customer_name, sales.created_at, sales.total,
       COALESCE((SELECT GROUP_CONCAT(DISTINCT COALESCE(NULLIF(paid.method_name, ''), paid.method_code))
         FROM sale_payments paid WHERE paid.sale_id = sales.id AND paid.status = 'approved'), 'Recebimento') AS methods
     FROM sales WHERE cash_session_id = ? AND status = 'completed' AND sale_origin = 'credit_receipt'
       AND NOT EXISTS (SELECT 1 FROM sale_payments WHERE sale_id = sales.id AND table_partial_id IS NOT NULL)
     ORDER BY sales.id DESC`,
  ).all(id)
  return { count: rows.length, total: sumOf(rows, row => row.total), rows }
}

type Moved = Pick<
  CashSessionSummary,
  'movementDetails' | 'movements' | 'suppliesByMethod' | 'withdrawalsByMethod' | 'supplies' | 'withdrawals'
>

export function movementDetailsOf(sessionId: number): CashMovement[] {
  // NULL and the empty text are treated alike. A movement without a method becomes 'cash', so it
  // changes the expected drawer, and the list runs from the newest to the oldest.
  return statement<CashMovement>(
    state.db,
    `SELECT id, cash_session_id, type, amount, COALESCE(NULLIF(payment_method, ''), 'cash') AS payment_method,
       COALESCE(NULLIF(purpose_code, ''), 'other') AS purpose_code, employee_id,
       COALESCE(employee_name, '') AS employee_name, supplier_id, COALESCE(supplier_name, '') AS supplier_name,
       COALESCE(counterparty_name, '') AS counterparty_name, COALESCE(counterparty_type, '') AS counterparty_type,
       counterparty_id, authorized_by_id, COALESCE(authorized_by_name, '') AS authorized_by_name, created_by_id,
       COALESCE(created_by_name, '') AS created_by_name, COALESCE(note, '') AS note, created_at
     FROM cash_movements WHERE cash_session_id = ? ORDER BY id DESC`,
  ).all(sessionId)
}

function movementsOf(sessionId: number): Moved {
  const movementDetails = movementDetailsOf(sessionId)
  const movements: Moved['movements'] = {}
  const byMethod: Record<MovementType, Partial<Record<string, CountedTotal>>> = { supply: {}, withdrawal: {} }
  for (const { type, payment_method, amount } of movementDetails) {
    // Other types remain in movementDetails but enter no total.
    if (type !== 'supply' && type !== 'withdrawal') continue
    // Each movement is added twice, per type and per type and method. Supplies of 50 in cash and
    // 20 by Pix give a supply total of 70 with count 2, and a cash entry of 50 with count 1.
    movements[type] = counted(movements[type], amount)
    byMethod[type][payment_method] = counted(byMethod[type][payment_method], amount)
  }
  // Supplies and withdrawals cover all methods together, unlike cashSupplies and cashWithdrawals
  // in the summary, which take the cash entry alone.
  return {
    movementDetails,
    movements,
    suppliesByMethod: byMethod.supply,
    withdrawalsByMethod: byMethod.withdrawal,
    supplies: movements.supply?.total ?? 0,
    withdrawals: movements.withdrawal?.total ?? 0,
  }
}

/**
 * The default starts a type or method at its first movement. Rounding after every addition keeps
 * binary fractions from piling up over a long list.
 */
const counted = (sum: CountedTotal = { total: 0, count: 0 }, amount: number): CountedTotal => ({
  total: roundCurrency(sum.total + amount),
  count: sum.count + 1,
})
