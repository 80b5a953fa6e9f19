/*
 * Finds a payment again and brings it into one shape, whichever way it was booked. Payments of a
 * whole debt and of several entries are read from the JSON result kept with their request; a
 * single ledger payment is first traced back to such a request and stands alone only if none holds
 * it. Where a batch's result lacks details, the ledger's rows fill them in. Balances that were not
 * recorded stay null all the way, so that the receipt can tell unknown from zero.
 */
import { type Fields, idOf, listOf, numberOf, textOf } from '../../../common/fields'
import { storedRecord } from '../../../common/json'
import { wasTakenBack } from '../../credit/receive/details'
import { statement } from '../../database/statements'
import { state } from '../../frame/state'
import type { ReceiptRef, ReceiptRow, StoredPayment } from './types'

/** What was booked under a reference. */
export function storedPayment({ kind, id }: ReceiptRef): StoredPayment {
  // Requests are found by text and ledger payments by number, so the id is converted according to
  // its kind. The type allows three kinds, but a reference from a channel can hold anything, hence
  // the error at the end.
  if (kind === 'customer') return wholeDebtPayment(textOf(id))
  if (kind === 'finance') return batchPayment(textOf(id))
  if (kind === 'account') return ledgerPayment(idOf(id))
  throw new Error('Identificação do comprovante inválida.')
}

/**
 * A table name can't be bound as a parameter and goes into the SQL as text. This type limits it to
 * two fixed names.
 */
type Requests = 'customer_debt_receipts458' | 'finance_payment_batches'

function resultOf(table: Requests, requestId: string): Fields {
  const stored = statement<{ result_json: string }>(
    state.db,
    `SELECT result_json FROM ${table} WHERE request_id = ?`,
  ).get(requestId)
  if (!stored) throw new Error('Comprovante não encontrado.')
  return storedRecord(stored.result_json)
}

/** A balance that nobody wrote down is not nothing. */
const balanceOf = (value: unknown): number | null =>
  value === null || value === undefined || value === '' ? null : numberOf(value)

/**
 * The fields that both kinds of stored result share. The amount handed over goes through
 * balanceOf, so a result without it gives null and the receipt leaves that line out.
 */
const howPaid = (result: Fields) => ({
  amount: numberOf(result.amount),
  paymentDate: textOf(result.paymentDate),
  paymentMethod: textOf(result.paymentMethod),
  authorizedBy: textOf(result.authorizedBy),
  note: textOf(result.note),
  tenderedAmount: balanceOf(result.tenderedAmount),
  changeAmount: numberOf(result.changeAmount),
  storeCreditGenerated: numberOf(result.storeCreditGenerated),
})

/**
 * Such a request belongs to one customer, so each row takes customer and name from the result
 * itself. The row's id is that of the ledger entry, or of the installment where no entry is named.
 */
function wholeDebtPayment(requestId: string): StoredPayment {
  const result = resultOf('customer_debt_receipts458', requestId)
  return {
    ...howPaid(result),
    number: textOf(result.receiptNumber),
    payable: false,
    remaining: balanceOf(result.balanceAfter),
    balanceLabel: 'Saldo total do cliente após este pagamento',
    rows: listOf(result.allocations).map(allocation => ({
      id: idOf(allocation.accountId) || idOf(allocation.installmentId),
      customerId: idOf(result.customerId) || null,
      person: textOf(result.customerName),
      description: textOf(allocation.description) || textOf(allocation.saleNumber),
      installment: `${allocation.installmentNumber}/${allocation.installments}`,
      amount: numberOf(allocation.amountApplied),
      remaining: balanceOf(allocation.balanceAfter),
      takenBack: wasTakenBack(idOf(allocation.paymentId)),
    })),
  }
}

/** A payment of the ledger with the entry that it was made for. */
const ledgerPayments = `
  SELECT p.*, a.customer_id, a.type, a.description, a.person, a.installment
  FROM account_payments p JOIN accounts a ON a.id = p.account_id WHERE p.id = ?`

function batchPayment(requestId: string): StoredPayment {
  const result = resultOf('finance_payment_batches', requestId)
  const allocations = listOf(result.allocations)
  // A ledger payment counts only if it still belongs to the entry that the allocation names. A
  // miss leaves undefined in its place instead of being filtered out, because the rows below look
  // up their payment by position.
  const booked = allocations.map(({ id, paymentId }) => {
    const payment = statement<Fields>(state.db, ledgerPayments).get(idOf(paymentId))
    return payment?.account_id === idOf(id) ? payment : undefined
  })
  // The default covers both a result without allocations and a first payment that was not found;
  // the fallbacks below then read from an empty object.
  const [first = {}] = booked
  const how = howPaid(result)
  // What the result recorded comes first, and the first booked payment only fills gaps. The
  // overrides must stand after the spread, or the empty texts would win.
  return {
    ...how,
    number: `FIN-${requestId}`,
    payable: (textOf(result.type) || textOf(allocations[0]?.type) || first.type) === 'payable',
    remaining: balanceOf(result.remaining),
    balanceLabel: 'Saldo das contas selecionadas após este pagamento',
    paymentDate: how.paymentDate || textOf(first.payment_date),
    paymentMethod: how.paymentMethod || textOf(first.payment_method),
    authorizedBy: how.authorizedBy || textOf(first.authorized_by_name),
    rows: allocations.map((allocation, at) => ({
      ...rowOf(allocation),
      customerId: idOf(allocation.customerId) || idOf(booked[at]?.customer_id) || null,
      remaining: balanceOf(allocation.remaining),
      takenBack: wasTakenBack(`FIN-${requestId}-${idOf(allocation.id)}`),
    })),
  }
}

/**
 * Reads the fields that a stored allocation and a ledger payment joined with its entry have under
 * the same names. Customer and balance are left to the callers, who get them in different ways.
 */
const rowOf = (entry: Fields): Omit<ReceiptRow, 'customerId' | 'remaining'> => ({
  id: idOf(entry.id),
  person: textOf(entry.person),
  description: textOf(entry.description),
  installment: textOf(entry.installment),
  amount: numberOf(entry.amount),
})

/** The latest request whose result holds a payment of the ledger. */
const holding = (table: Requests, condition: string) =>
  `SELECT r.request_id FROM ${table} r
   WHERE EXISTS (SELECT 1 FROM json_each(r.result_json, '$.allocations') one WHERE ${condition})
   ORDER BY r.created_at DESC, r.rowid DESC LIMIT 1`
/**
 * Both ids must match within the same allocation; a payment number found beside another entry is
 * not taken for this one.
 */
const batchOf = holding(
  'finance_payment_batches',
  "one.value ->> '$.paymentId' = @id AND one.value ->> '$.id' = @accountId",
)
const wholeDebtOf = holding('customer_debt_receipts458', "one.value ->> '$.accountPaymentId' = @id")

/** One payment by itself, unless it was a part of a larger one: then that one's receipt is meant. */
function ledgerPayment(id: number): StoredPayment {
  const payment = statement<Fields>(state.db, ledgerPayments).get(id)
  const amount = numberOf(payment?.amount)
  // A payment row of zero or less is refused like one that doesn't exist.
  if (!payment || amount <= 0) throw new Error('Recebimento não encontrado.')
  const accountId = idOf(payment.account_id)
  // Both searches get the same parameters, though the one for whole debts uses only the payment's
  // id.
  const find = (sql: string) => statement<string>(state.db, sql).pluck().get({ id, accountId })
  // The batch is tried first, then the whole debt. In the tests, payment 2 was booked under
  // "baixa-0000001", so it opens FIN-baixa-0000001; once that request is deleted, it becomes
  // CONTA-2-REC-2.
  const batch = find(batchOf)
  if (batch) return batchPayment(batch)
  const wholeDebt = find(wholeDebtOf)
  if (wholeDebt) return wholeDebtPayment(wholeDebt)
  // The balance is null because the ledger's payment doesn't hold one, and today's rest of the
  // entry may include later payments. In the row, the entry's id replaces the payment's, since a
  // row stands for an entry.
  return {
    number: `CONTA-${accountId}-REC-${id}`,
    payable: payment.type === 'payable',
    amount,
    remaining: null,
    balanceLabel: 'Saldo após o pagamento não gravado neste lançamento antigo',
    paymentDate: textOf(payment.payment_date),
    paymentMethod: textOf(payment.payment_method),
    authorizedBy: textOf(payment.authorized_by_name),
    note: textOf(payment.note),
    tenderedAmount: null,
    changeAmount: 0,
    storeCreditGenerated: 0,
    rows: [{ ...rowOf({ ...payment, id: accountId }), customerId: idOf(payment.customer_id) || null, remaining: null }],
  }
}

/** The receipt over a customer's whole debt that a payment of store credit is a part of. */
export function creditRef(paymentId: number): ReceiptRef | undefined {
  // The payment is looked for in the result's list of payment ids. If several requests hold it,
  // the one stored first is taken.
  const id = statement<string>(
    state.db,
    `SELECT request_id FROM customer_debt_receipts458
     WHERE EXISTS (SELECT 1 FROM json_each(result_json, '$.paymentIds') WHERE value = ?) ORDER BY rowid LIMIT 1`,
  )
    .pluck()
    .get(paymentId)
  // The reference can be given to storedPayment as it is. Without a match there is no receipt to
  // point to, and the caller gets undefined.
  return id === undefined ? undefined : { kind: 'customer', id }
}
