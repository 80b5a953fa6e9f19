/*
 * Turns the credit part of a phone's sale into the shop's own records. `debtorOf` finds or stores
 * the customer, and `phoneCreditPlan` takes that row for the contact number beside the agreed
 * installments. `markAsPhoneCredit` comes after both, because it changes rows of a credit sale
 * that is stored already. Plan and mark read the interval by the same rule, so the stored number
 * of days matches the due dates.
 */
import { calendarDay } from '../../../common/dates'
import { documentOf } from '../../../common/documents'
import { type Fields, numberOf, textOf } from '../../../common/fields'
import { recordOf } from '../../../common/json'
import { splitCurrency, toCents } from '../../../common/money'
import { installmentDates } from '../../../common/pricing/installments'
import { digitsOf } from '../../../common/text'
import type { CreditPlan } from '../../credit/sale/terms'
import { type CustomerRow, customerById, knownCustomer, saveCustomer } from '../../customers/save'
import { creditSales } from '../../database/schema/credit'
import { statement } from '../../database/statements'
import { updateRow } from '../../database/write-row'
import { addDaysDate } from '../../frame/clock'
import { state } from '../../frame/state'

/** Who owes for what a phone sold on credit: the shop's customer with these marks, else a new one. */
export function debtorOf(payload: Fields, stamp: string): CustomerRow {
  const sent = recordOf(payload.customer)
  const name = textOf(sent.name) || textOf(payload.customerName)
  if (name.length < 2)
    throw new Error('A venda fiada do aplicativo chegou sem cliente. Selecione o cliente e repita a sincronização.')
  const document = documentOf(sent.document)
  const phone = digitsOf(sent.whatsapp) || digitsOf(sent.phone)
  // A customer who is found keeps the stored name, document and email: `row` then carries nothing
  // but the two numbers, and what the phone sent fills them where they are empty.
  const known = knownCustomer({ document, name, phone })
  const row = known
    ? {
        phone: textOf(known.phone) || phone,
        whatsapp: textOf(known.whatsapp) || phone,
      }
    : { name, document, phone, whatsapp: phone, email: textOf(sent.email), created_at: stamp }
  // The sale is made: nothing that was typed on the phone may refuse it any more.
  return customerById(saveCustomer({ ...row, updated_at: stamp }, known, { asTold: true }))!
}

/**
 * Zero gives `otherwise`; the rest is cut to a whole number from 1 to `most`. With 1 and 120, 2.9
 * becomes 2, -3 becomes 1 and 500 becomes 120.
 */
const wholeOf = (value: unknown, otherwise: number, most: number) =>
  Math.min(most, Math.max(1, Math.trunc(numberOf(value)) || otherwise))

const intervalOf = ({ creditIntervalDays }: Fields) => wholeOf(creditIntervalDays, 30, 365)

/** The terms that were agreed on the phone. */
export function phoneCreditPlan(payload: Fields, principal: number, { whatsapp, phone }: CustomerRow): CreditPlan {
  const interval = intervalOf(payload)
  // No more installments than cents, so that none is empty: 0.02 in three installments becomes two
  // of 0.01.
  const count = Math.min(wholeOf(payload.creditInstallments, 1, 120), toCents(principal))
  const first = calendarDay(payload.creditDueDate) || addDaysDate(interval)
  const amounts = splitCurrency(principal, count)
  return {
    principal,
    interestPercent: 0,
    interestMode: 'total',
    interest: 0,
    totalDue: principal,
    installments: installmentDates(first, count, interval).map((dueDate, index) => {
      // There is one amount for each date, since both come from `count`: 100 in three gives 33.34,
      // 33.33 and 33.33.
      const amount = amounts[index]!
      return { number: index + 1, dueDate, principal: amount, interest: 0, amount }
    }),
    whatsapp: textOf(whatsapp) || textOf(phone),
    note: 'Venda fiada criada no aplicativo',
    approver: { id: null, name: 'Aplicativo móvel', role: '' },
    booklet: null,
  }
}

type PhoneSeller = { username: string; role: string }

export function markAsPhoneCredit(creditSaleId: number, uuid: string, payload: Fields, seller: PhoneSeller): void {
  const { db } = state
  updateRow(db, creditSales, creditSaleId, {
    source: 'mobile',
    external_reference: uuid,
    booklet_interval_days: intervalOf(payload),
  })
  // Reaches the accounts through the installments, so these must be written before; otherwise the
  // update finds no row and says nothing.
  statement(
    db,
    `UPDATE accounts SET note = 'Venda criada no aplicativo'
     WHERE id IN (SELECT account_id FROM credit_installments WHERE credit_sale_id = ?)`,
  ).run(creditSaleId)
  // Whoever is logged in here took none of the money that was paid down on the phone.
  statement(
    db,
    `UPDATE sales SET operator_id = NULL, operator_username = @username, operator_role = @role
     WHERE sale_type = 'credit_receipt' AND parent_sale_id = (SELECT sale_id FROM credit_sales WHERE id = @creditSaleId)`,
  ).run({ creditSaleId, username: seller.username, role: seller.role })
}
