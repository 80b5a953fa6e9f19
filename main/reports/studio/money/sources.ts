/*
 * Reads the money from sales, debts, drawers, costs and accounts, and gives each source one shape:
 * entries with a sum for each direction. Payments of sales and debts can be many, so their entries
 * are fetched up to a limit and their sums are worked out apart from the list. Drawer movements,
 * costs and account payments are read whole and added up from the entries themselves. The ledger
 * joins and sorts what comes from here.
 */
import { drawerPaymentLabels } from '../../../../common/finance/drawer-movement'
import type { StudioLedgerEntry, StudioRequest } from '../../../../common/reports/studio'
import { statement } from '../../../database/statements'
import { financeMovements } from '../../../finance/dashboard/movements'
import { entriesFromHost } from '../../../finance/ledger/from-host'
import { state } from '../../../frame/state'
import { saleCompanions, saleScopeBySession, saleSql, sessionScope } from '../../reading/scope'
import { reportSaleRecognitionSql } from '../../recognition'
import type { StudioScope } from '../period'
import { paymentName } from '../sales/payments'
import { creditReceived, debtPayments } from './credit'

/**
 * The ledger_id is left out because it holds the place in the joined list, which no single source
 * knows.
 */
type Entry = Omit<StudioLedgerEntry, 'ledger_id'>
/** What one place tells of the money, in the order in which it was written down there. */
export type Money = { entries: Entry[]; totalIn: number; totalOut: number }

/**
 * Works in a query that names cash_sessions cs. With a LEFT JOIN that finds no session the code is
 * NULL, and the default name is taken.
 */
const register = "COALESCE(NULLIF(cs.register_code, ''), 'Principal')"

/**
 * The sums come from the entries, so this suits sources that are read whole. With a list cut to a
 * limit the totals would be too small.
 */
function of(entries: Entry[]): Money {
  const sum = (direction: Entry['direction']) =>
    entries.reduce((total, entry) => (entry.direction === direction ? total + entry.amount : total), 0)
  return { entries, totalIn: sum('entry'), totalOut: sum('exit') }
}

/**
 * Category and source are the same for a whole query, so they are set in code and not read with
 * each row.
 */
type Came = Pick<Entry, 'category' | 'source'>
type Fetched = Omit<Entry, keyof Came | 'direction'>
/**
 * One SQL expression for each field that is fetched. A new field in the ledger's entry fails to
 * compile here until every such query has a column for it.
 */
type Columns = Record<keyof Fetched, string>

/** For what comes in by the hundred thousand: the entries themselves, the newest first, as many as are wanted. */
function fetched(came: Came, columns: Columns, from: string, day: string, values: object, most: number): Entry[] {
  // The day is selected besides, though no entry carries it, so that the sort can use its name.
  const listed = Object.entries({ ...columns, day }).map(([name, value]) => `${value} AS ${name}`)
  // An index knows the days. All of them are sorted later on, with the others.
  const newest = most < 0 ? '' : 'ORDER BY day DESC, occurred_at DESC, id LIMIT @most'
  // With most at -1 there is neither sort nor limit; with 0 the query gives no rows. The id
  // settles which entries are kept when day and moment are equal.
  return statement<Fetched>(state.db, `SELECT ${listed} ${from} ${newest}`)
    .all({ ...values, most })
    .map(row => ({
      id: row.id,
      occurred_at: row.occurred_at,
      direction: 'entry',
      category: came.category,
      payment_method: row.payment_method,
      description: row.description,
      counterparty: row.counterparty,
      operator: row.operator,
      cash_label: row.cash_label,
      amount: row.amount,
      source: came.source,
    }))
}

/** What the drawers' movements tell besides is named once, by the sale's first payment in cash. */
const laterCash = 's.cash_settled_later'
/**
 * The comparison with 'cash' gives 1 or 0, so cash comes first and then the lowest id. Of payments
 * 7 by card, 9 in cash and 12 in cash, 9 carries the amount. Without cash it is the sale's first
 * payment. Were it not tied to one payment, a sale paid in three parts would count it three times.
 */
const carriesLater = `${laterCash} <> 0 AND p.id = (SELECT id FROM sale_payments WHERE sale_id = s.id
  ORDER BY method_code = 'cash' DESC, id LIMIT 1)`

/**
 * A sale on credit was cancelled, and what was paid down with it stays in the drawer until the shop gives it back: that
 * will be a payment of its own.
 */
const paidDown = `s.status = 'cancelled' AND EXISTS (SELECT 1 FROM sales receipt
  WHERE receipt.sale_type IN ('credit_receipt', 'debt_payment') AND receipt.status = 'completed'
    AND receipt.external_payment_id = 'REC-IMED-' || s.sync_uuid || '-' || p.id)`

/** Cash of a sale that was taken back once its register was closed: it came in, and left another drawer later. */
export const settledLater = (scope: StudioScope, most: number): Money =>
  salePayments(scope, most, `s.status = 'cancelled' AND ${carriesLater}`, laterCash)

/**
 * The condition takes the place of the usual recognition of sales; the rest of the query is
 * shared. A down payment counts while a completed receipt bears its id: for sale u1 and payment 7
 * that is REC-IMED-u1-7.
 */
export const keptDownPayments = (scope: StudioScope, most: number): Money => salePayments(scope, most, paidDown)

/** As it was paid at the till: what went back to the customer left a drawer. Credit is money when it is paid. */
export function salePayments(
  scope: StudioScope,
  most: number,
  which = reportSaleRecognitionSql(),
  amount = `p.amount + IIF(${carriesLater}, ${laterCash}, 0)`,
): Money {
  const { where, values } = saleScopeBySession(scope)
  // List and total share this text, so a condition added here holds for both. In SQLite a CROSS
  // JOIN keeps the order of the tables: sales are found first, then their payments. A payment
  // without a status counts as approved. One that was cancelled or failed is still read if its
  // sale has cash settled later.
  const from = `FROM sales s ${saleCompanions} CROSS JOIN sale_payments p ON p.sale_id = s.id
      LEFT JOIN payment_methods m ON m.id = p.payment_method_id
    WHERE ${which} AND ${saleSql.day} BETWEEN @start AND @end AND ${where}
      AND (COALESCE(p.status, 'approved') NOT IN ('cancelled', 'failed') OR ${laterCash} <> 0) AND COALESCE(m.kind, '') <> 'credit'
      AND p.method_code <> 'customer_credit'`
  // A payment without its own moment takes the sale's. With the default amount, a payment of 60
  // that carries 40 settled later is listed as 100.
  const columns = {
    id: 'p.id',
    occurred_at: "COALESCE(NULLIF(p.created_at, ''), s.created_at)",
    payment_method: paymentName,
    description: "'Venda ' || COALESCE(NULLIF(s.number, ''), s.id)",
    counterparty: "COALESCE(NULLIF(s.customer_name, ''), 'Consumidor final')",
    operator: saleSql.operator,
    cash_label: register,
    amount,
  }
  // Added up by the database over all rows, since the list may stop at most. TOTAL gives 0 and not
  // NULL when nothing matches, and an aggregate without GROUP BY gives one row in any case, so the
  // result can be taken as present.
  const { totalIn } = statement<{ totalIn: number }>(state.db, `SELECT TOTAL(${amount}) AS totalIn ${from}`).get(
    values,
  )!
  const came = { category: 'Venda recebida', source: 'Venda' }
  return { entries: fetched(came, columns, from, saleSql.day, values, most), totalIn, totalOut: 0 }
}

export function paymentsOfDebts(scope: StudioScope, most: number): Money {
  // From and where come apart so that the customers can be joined between them.
  const { from, where, values } = debtPayments(scope, true)
  // A payment that has a date but no moment is set at noon, so that it can be sorted among the
  // others.
  const columns = {
    id: 'p.id',
    occurred_at: `COALESCE(NULLIF(p.created_at, ''), p.payment_date || ' 12:00:00')`,
    payment_method: "COALESCE(NULLIF(p.payment_method, ''), 'Não informado')",
    description: "COALESCE(NULLIF(p.receipt_number, ''), 'Recebimento')",
    counterparty: "COALESCE(NULLIF(customers.name, ''), 'Cliente')",
    operator: `COALESCE(NULLIF(p.authorized_by_name, ''), ${saleSql.operator})`,
    cash_label: register,
    amount: 'p.amount',
  }
  // The LEFT JOIN keeps payments whose customer is not found; they are shown under the default
  // name.
  const withCustomer = `${from} LEFT JOIN customers ON customers.id = p.customer_id ${where}`
  const came = { category: 'Recebimento de fiado/carnê', source: 'Fiado / carnê' }
  // The total is the sum of what creditReceived tells for the same scope, because the entries may
  // be cut to the limit. Both readings must go by the same payments, or list and total would part.
  return {
    entries: fetched(came, columns, withCustomer, 'p.payment_date', values, most),
    totalIn: creditReceived(scope).reduce((sum, { amount }) => sum + amount, 0),
    totalOut: 0,
  }
}

/**
 * Used for what leaves the drawer. A code that is not listed gets the general name for a
 * withdrawal.
 */
const purposes: Record<string, string> = {
  customer_refund: 'Devolução ao cliente',
  cash_storage: 'Valor guardado / retirado',
  purchase: 'Compra',
  delivery_platform: 'Aplicativo de entrega',
  employee_payment: 'Pagamento de funcionário',
  supplier_payment: 'Pagamento de fornecedor',
  transfer: 'Transferência',
}

export function drawerMovements(scope: StudioScope): Money {
  const { where, values } = sessionScope(scope)
  // No limit here: the sums are made from these rows. The order by id decides between movements of
  // the same moment once the ledger has sorted them.
  const rows = statement<Omit<Entry, 'direction' | 'category' | 'source'> & { type: string; purpose: string }>(
    state.db,
    `SELECT m.id, m.created_at AS occurred_at, m.type, m.purpose_code AS purpose,
       COALESCE(NULLIF(m.payment_method, ''), 'cash') AS payment_method,
       COALESCE(NULLIF(m.note, ''), iif(m.type = 'supply', 'Entrada no caixa', 'Saída do caixa')) AS description,
       COALESCE(NULLIF(m.employee_name, ''), NULLIF(m.supplier_name, ''), NULLIF(m.counterparty_name, ''),
         'Não informado') AS counterparty,
       COALESCE(NULLIF(m.created_by_name, ''), NULLIF(cs.operator_name, ''), 'Operador') AS operator,
       ${register} AS cash_label, m.amount
     FROM cash_movements m JOIN cash_sessions cs ON cs.id = m.cash_session_id
     WHERE m.created_at >= @from AND m.created_at < @until AND ${where} ORDER BY m.id`,
  ).all(values)
  // Whatever is not a supply counts as going out, and the purpose is looked up for those alone. A
  // payment method without a label keeps its code. Type and purpose are taken out of the row so
  // that they don't reach the entry.
  return of(
    rows.map(({ type, purpose, ...row }) => ({
      ...row,
      direction: type === 'supply' ? 'entry' : 'exit',
      category: type === 'supply' ? 'Suprimento de caixa' : (purposes[purpose] ?? 'Sangria / saída'),
      payment_method: drawerPaymentLabels[row.payment_method] ?? row.payment_method,
      source: 'Movimentação de caixa',
    })),
  )
}

const costPaymentLabels: Record<string, string> = { ...drawerPaymentLabels, boleto: 'Boleto' }

export function costs({ start, end }: StudioScope, { includeExpenses, includeWaste }: StudioRequest): Money {
  // A flag that was not given counts as yes; an explicit false takes the kind out. With both false
  // the list is empty, and json_each then gives no kinds and the query no rows.
  const kinds = [includeExpenses !== false && 'expense', includeWaste !== false && 'waste'].filter(Boolean)
  // The kinds are bound as one JSON text, so the statement stays the same whichever are asked for.
  // Both ends of the period are included.
  const rows = statement<Pick<Entry, 'id' | 'payment_method' | 'description' | 'counterparty' | 'amount'> & Cost>(
    state.db,
    `SELECT id, kind, entry_date, category, payment_method, amount,
       COALESCE(NULLIF(title, ''), NULLIF(reason, ''), 'Despesa') AS description,
       COALESCE(NULLIF(notes, ''), 'Empresa') AS counterparty
     FROM cost_entries WHERE active = 1 AND include_in_report = 1 AND entry_date BETWEEN @start AND @end
       AND kind IN (SELECT value FROM json_each(@kinds)) ORDER BY id`,
  ).all({ start, end, kinds: JSON.stringify(kinds) })
  // Costs have a day but no hour, so they stand at noon: 2026-03-15 becomes 2026-03-15 12:00:00.
  // Waste keeps its own category whatever the row says, and a payment method without a label
  // becomes 'Outro' here, not its code.
  return of(
    rows.map(row => ({
      id: row.id,
      occurred_at: `${row.entry_date} 12:00:00`,
      direction: 'exit',
      category: row.kind === 'waste' ? 'Desperdício / perda' : row.category || 'Despesa',
      payment_method: costPaymentLabels[row.payment_method] ?? 'Outro',
      description: row.description,
      counterparty: row.counterparty,
      operator: 'Administrativo',
      cash_label: 'Todos os caixas',
      amount: row.amount,
      source: row.kind === 'waste' ? 'Desperdícios' : 'Despesas',
    })),
  )
}
/**
 * Columns that decide an entry's moment, category and source but are not passed on under their own
 * names.
 */
type Cost = { kind: string; entry_date: string; category: string }

/**
 * What was paid by the ledger. Store credit is missing here: it came in as such. So are the Host's entries at a till, but
 * for what its own drawer received for one.
 */
export function accountPayments({ start, end }: StudioScope): Money {
  const ofHost = entriesFromHost()
  // Movements of accounts that did not come from the Host all stay. For one of the Host's accounts
  // a movement needs both a payment id and in_sales to be kept.
  const here = financeMovements(start, end).filter(
    ({ account_id, payment_id, in_sales }) => !ofHost.has(account_id) || (payment_id && in_sales),
  )
  // An account that was settled without a payment row has no payment id and lends its own. The two
  // kinds of id can coincide, which the position in ledger_id makes up for.
  return of(
    here.map(movement => ({
      id: movement.payment_id ?? movement.account_id,
      occurred_at: movement.movement_created_at || `${movement.movement_date} 12:00:00`,
      direction: movement.type === 'receivable' ? 'entry' : 'exit',
      category: movement.type === 'receivable' ? 'Conta recebida' : 'Conta paga',
      payment_method: movement.payment_method || 'Não informado',
      description: movement.description || 'Baixa financeira',
      counterparty: movement.person || 'Não informado',
      operator: movement.authorized_by_name || 'Administrativo',
      cash_label: 'Financeiro',
      amount: movement.paid_amount,
      source: 'Contas a pagar e receber',
    })),
  )
}
