import { type Fields, idOf, textOf } from '../../../common/fields'
import { storedList, storedRecord } from '../../../common/json'
import { roundCurrency } from '../../../common/money'
import { deviceRoleState } from '../../computer/role'
import { statement } from '../../database/statements'
import { entriesFromHost } from '../../finance/ledger/from-host'
import { now } from '../../frame/clock'
import { deviceFingerprint, getSetting, setSetting } from '../../frame/settings'
import { state } from '../../frame/state'
import type { CarryShare } from '../receive/carry'
import type { CreditInstallmentRow, CreditPaymentRow } from '../rows'
import { cancelledDebts, returnedDebts, salesOwedOtherwise } from './owed-otherwise'
import { receivedElsewhere } from './owner'
import { entry, signsOf } from './signs'

/*
 * A computer that was the Host may have received money that the new one doesn't know of: it had no network, or a customer
 * paid a code that was made there. The sales by which that money was booked tell it, each receipt to the Host of the moment.
 */

/**
 * Up to which payments, and to which moment, the cloud's copy of this Host's books goes, and to which later Host the others
 * were told.
 */
type Told = { credit: number; account: number; at: string; to: string; loose: Loose }

/** Money for entries without an installment is no sale: it goes with another one, or with the first that is made here. */
type Loose = { sale: number; receipts: readonly object[] }

const firstSale = () => statement<number | null>(state.db, 'SELECT MIN(id) FROM sales').pluck().get()

const goesWith = ({ sale, receipts }: Loose, id: unknown): boolean =>
  receipts.length > 0 && id === (sale || firstSale())

const key = 'host_told_receipts'

/** Asked before the copy is made: what comes in meanwhile goes with the next one. */
export const receiptsSoFar = (): Pick<Told, 'credit' | 'account' | 'at'> =>
  statement<Told>(
    state.db,
    `SELECT (SELECT COALESCE(MAX(id), 0) FROM credit_payments) AS credit,
       (SELECT COALESCE(MAX(id), 0) FROM account_payments) AS account, ? AS at`,
  ).get(now())!

export const keepTold = (told: Partial<Told>): void => setSetting(key, JSON.stringify(told))

/** Undefined while this computer is the Host, and where it never was. */
function toldAsHost(): Told | undefined {
  const { credit, account, at, to, loose } = storedRecord<Told>(getSetting(key))
  const { role, hostAssignedAt } = deviceRoleState()
  if (credit === undefined || role !== 'terminal') return undefined
  return {
    credit,
    account: idOf(account),
    // Older versions noted no moment; since this one at the latest, nothing of this computer is in any copy.
    at: textOf(at) || hostAssignedAt,
    to: textOf(to),
    loose: loose ?? { sale: 0, receipts: [] },
  }
}

/** The first time that this computer hears of a new Host: what the former copy lacks is sent once more, with these news. */
export function tellNewHost(): void {
  const told = toldAsHost()
  const { hostDeviceId } = deviceRoleState()
  if (!told || !hostDeviceId || told.to === hostDeviceId) return
  const { db } = state
  db.transaction(() => {
    // Changed, as well: the answer to a push that is under way says nothing about these news.
    const stamp = now()
    const sendAgain = (condition: string, since: number | string) =>
      statement(db, `UPDATE sales SET synced_at = NULL, updated_at = @stamp WHERE ${condition}`).run({ stamp, since })
    sendAgain('external_payment_id IN (SELECT receipt_number FROM credit_payments WHERE id > @since)', told.credit)
    sendAgain(salesOwedOtherwise, told.at)
    // As they are now: the new Host's copy is about to say that nothing was paid.
    const receipts = told.loose.receipts.length ? told.loose.receipts : looseReceipts(told)
    const sale = receipts.length ? (statement<number | null>(db, 'SELECT MAX(id) FROM sales').pluck().get() ?? 0) : 0
    if (sale) sendAgain('id = @since', sale)
    keepTold({ ...told, to: hostDeviceId, loose: { sale, receipts } })
  })()
}

/** What a sale tells the Host of its debts; nothing on a computer that never was one. */
export function debtNews(sale: Fields): { debtNews?: object } {
  const told = toldAsHost()
  if (!told) return {}
  const receipts = [
    // One that was taken back is none.
    ...(sale.status === 'cancelled' ? [] : receiptOf(textOf(sale.external_payment_id), told)),
    ...(goesWith(told.loose, sale.id) ? told.loose.receipts : []),
    ...cancelledDebts(sale),
    ...returnedDebts(sale, told.at),
  ]
  return receipts.length ? { debtNews: { host: deviceRoleState().hostDeviceId, receipts } } : {}
}

type Payment = CreditPaymentRow & { id: number }

function receiptOf(number: string, told: Told): object[] {
  if (!number) return []
  const { db } = state
  const payment = statement<Payment>(db, 'SELECT * FROM credit_payments WHERE receipt_number = ? AND id > ?').get(
    number,
    told.credit,
  )
  if (!payment || !receivedElsewhere(payment.credit_sale_id)) return []
  const installment = (id: number) =>
    statement<CreditInstallmentRow>(db, 'SELECT * FROM credit_installments WHERE id = ?').get(id)
  const paid = installment(payment.installment_id)
  const of = entry(paid?.account_id)
  if (!paid || !of) return []
  const later = statement<number | null>(
    db,
    'SELECT SUM(amount) FROM credit_payments WHERE installment_id = ? AND id > ?',
  )
    .pluck()
    .get(payment.installment_id, payment.id)
  const moved = storedList<CarryShare>(payment.distribution_json).flatMap(({ installmentId, amount, dueDate }) => {
    const to = entry(installment(installmentId)?.account_id)
    if (!to) return []
    const { description, category, document_number, installment: label, note } = to
    return [{ ...signsOf(to), amount, dueDate, entry: { description, category, document_number, label, note } }]
  })
  return [
    {
      id: payment.receipt_number,
      day: payment.payment_date,
      method: payment.payment_method,
      ...signsOf(of),
      amount: payment.amount,
      paidAfter: roundCurrency(paid.paid_amount - (later ?? 0)),
      movedOn: payment.carried_principal,
      moved,
    },
  ]
}

function looseReceipts({ account }: Told): object[] {
  const received = entriesFromHost()
  return statement<{ id: number; account_id: number; amount: number; payment_date: string; payment_method: string }>(
    state.db,
    `SELECT * FROM account_payments p WHERE id > @account
       AND NOT EXISTS (SELECT 1 FROM credit_installments i WHERE i.account_id = p.account_id)
       AND (SELECT SUM(amount) FROM account_payments WHERE account_id = p.account_id AND id > @account) > 0 ORDER BY id`,
  )
    .all({ account })
    .flatMap(({ id, account_id, amount, payment_date, payment_method }, at, all) => {
      const of = received.has(account_id) ? entry(account_id) : undefined
      if (!of) return []
      const later = all.slice(at + 1).reduce((sum, one) => sum + (one.account_id === account_id ? one.amount : 0), 0)
      return [
        {
          id: `${deviceFingerprint()}:${id}`,
          day: payment_date,
          method: payment_method,
          ...signsOf(of),
          amount,
          paidAfter: roundCurrency(of.paid_amount - later),
        },
      ]
    })
}
