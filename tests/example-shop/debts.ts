/*
 * Takes in what customers owe as the days go by, and makes the debts that do not come from the
 * daily sales. What is late or nearly due is reckoned from the program's clock, so the payments
 * suit whichever day that clock shows. The debts on paper need their customers to exist already,
 * and the booklet needs a sale, for which a till is opened and closed again.
 */
import type { SalePayload } from '../../common/selling/sale'
import { prepareCreditBooklet } from '../../main/credit/booklet/prepare'
import { upsertImportedCustomerDebt } from '../../main/credit/debts/imported'
import { createManualCustomerDebt } from '../../main/credit/debts/manual'
import { receiveCreditPayment } from '../../main/credit/receive/receive'
import { addDaysDate, now } from '../../main/frame/clock'
import { state } from '../../main/frame/state'
import { createSale } from '../../main/sale/create'
import { duringOneSession, type ShopDay } from './days'
import { customerNamed, productNamed } from './named'
import { ownerPin } from './record'

type Due = { id: number; amount: number }

/**
 * Oldest first, so the first row is the one that has waited longest.
 */
const dueUntil = (day: string) =>
  state.db
    .prepare<[string], Due>(
      "SELECT id, amount FROM credit_installments WHERE status IN ('open', 'overdue') AND due_date <= ? ORDER BY due_date, id",
    )
    .all(day)

/** Who is a week late pays when asked. Every third day somebody comes in time and pays, now the whole of it, now a part. */
export async function receiveDebtsOf({ ago, later }: ShopDay): Promise<void> {
  for (const { id } of dueUntil(addDaysDate(-7)))
    await receiveCreditPayment({ installmentId: id, pin: ownerPin, paymentMethod: 'Dinheiro' })
  // Asked anew after the late ones have paid. It may be up to two days before its date, or a few
  // days past it.
  const [due] = dueUntil(addDaysDate(2))
  if (ago % 3 || !due) return
  later(12)
  // At 9 days ago an installment of 50.90 gets 25 in cash; at 6 days ago it is paid whole by PIX.
  // One of 10 or less is never split, since then no amount is added.
  await receiveCreditPayment({
    installmentId: due.id,
    pin: ownerPin,
    paymentMethod: ago % 2 ? 'Dinheiro' : 'PIX manual',
    ...(ago % 2 && due.amount > 10 && { amount: Math.floor(due.amount / 2) }),
  })
}

/** A debt from the shop's old notebook, one from its old program, and a booklet whose pages can be paid by PIX. */
export async function oweOnPaper(): Promise<void> {
  createManualCustomerDebt({
    pin: ownerPin,
    customerId: customerNamed('Dona Iracema Prado').id,
    amount: 84.5,
    installments: 2,
    firstDueDate: addDaysDate(5),
    note: 'Caderno de novembro',
  })
  // Three of six installments are paid, so three times 70 are left, which makes the 210. The next
  // was due six days ago and is late from the start.
  const imported = {
    importKey: 'sistema-antigo:0042',
    debtAmount: 210,
    externalReference: '0042',
    nextDueDate: addDaysDate(-6),
    totalInstallments: 6,
    paidInstallments: 3,
    installmentAmount: 70,
    note: 'Saldo do sistema antigo',
  }
  const customerId = customerNamed('Sebastião Moura').id
  // The first call only wraps the work in a transaction; the second pair of brackets runs it, so
  // the debt is stored whole or not at all.
  state.db.transaction(() => upsertImportedCustomerDebt(customerId, imported, now()))()
  await duringOneSession(sellWithBooklet)
}

async function sellWithBooklet(): Promise<void> {
  const { id, price } = productNamed('Arroz')
  const customerName = 'Vanessa Teles'
  // The whole price goes on credit: nothing is paid at the till, and all of it is spread over the
  // three installments.
  const sale = await createSale({
    items: [{ id, quantity: 5 }],
    payments: [{ methodCode: 'credit_store', amount: price * 5 }],
    customerId: customerNamed(customerName).id,
    customerName,
    creditTerms: {
      adminPin: ownerPin,
      generateBooklet: true,
      installments: 3,
      dueDays: 30,
      bookletSendWhatsapp: false,
    },
    requestedDocumentType: 'non_fiscal',
    printAfterSale: false,
  } as SalePayload)
  // The booklet is prepared for the debt, not for the sale, so the debt's own id is looked up
  // first.
  const debt = state.db.prepare<[number], number>('SELECT id FROM credit_sales WHERE sale_id = ?').pluck().get(sale.id)!
  await prepareCreditBooklet(debt, { provider: 'mercadopago' })
}
