/*
 * Fills the database with credit sales and what hangs on them. One sale on credit and one receipt
 * go through the program's own functions; the rest is written in bulk, from SQL expressions for
 * the columns. The order matters, since later steps read the rows of earlier ones: the chosen
 * sales, credit sales, installments, accounts, and then the receipts of what is paid. Conditions
 * such as i.id > 3 and p.id > 1 leave out the debt that the program made itself.
 */
import { openCash } from '../../main/cash/open'
import { receiveCreditPayment } from '../../main/credit/receive/receive'
import { creditInstallments, creditPayments, creditSales } from '../../main/database/schema/credit'
import { accounts } from '../../main/database/schema/finance'
import { saleItems, salePayments, sales } from '../../main/database/schema/sales'
import { state } from '../../main/frame/state'
import { createSale } from '../../main/sale/create'
import { ownerPin } from '../example-shop/record'
import { size } from './goods'
import { multiply } from './multiply'

/**
 * The latest sales with a customer become sales on credit, each in three installments. Of the last quarter everything is
 * open, a third of it overdue; the others are paid, with a receipt for each installment.
 */
export async function giveDebts(): Promise<void> {
  const { db } = state
  openCash({ openingAmount: 100 })
  await createSale({
    items: [{ id: 1, quantity: 2 }],
    customerId: 1,
    payments: [{ methodCode: 'credit_store', amount: 10 }],
    creditTerms: { adminPin: ownerPin, installments: 3 },
    printAfterSale: false,
  })
  await receiveCreditPayment({ installmentId: 1, pin: ownerPin, paymentMethod: 'Dinheiro' })
  // The code counts on the calls above having written the last two sales, the one on credit and
  // its receipt: last - 1 and last.
  const last = db.prepare<[], number>('SELECT max(id) FROM sales').pluck().get()!
  // The temporary table holds the chosen sales for the statements that follow, and exists on this
  // connection only. Its column open is 1 for the newest quarter: of 8 debts, the 2 latest. The
  // condition customer_id > 1 also drops sales without a customer, because a comparison with NULL
  // is never true.
  db.exec(`
    UPDATE cash_sessions SET status = 'closed', review_status = 'reviewed', closed_at = opened_at;
    UPDATE sales SET synced_at = created_at, sync_uuid = lower(hex(randomblob(16))) WHERE id >= ${last - 1};
    CREATE TEMP TABLE sold AS SELECT id, customer_id, total, created_at,
      row_number() OVER (ORDER BY id DESC) <= ${size.debts / 4} AS open
      FROM sales WHERE id < ${last - 1} AND customer_id > 1 ORDER BY id DESC LIMIT ${size.debts};
    UPDATE sales SET sale_type = 'credit_origin', sale_origin = 'credit_sale', status = 'credit_receivable',
      payment_method = 'credit_store', payment_status = iif(sold.open, 'pending', 'approved') FROM sold WHERE sold.id = sales.id;
    UPDATE sale_payments SET (payment_method_id, method_code, method_name) =
        (SELECT id, code, name FROM payment_methods WHERE code = 'credit_store'),
      status = iif(sold.open, 'pending', 'approved') FROM sold WHERE sold.id = sale_id`)

  const times = { created_at: 's.created_at', updated_at: 's.created_at' }
  const debt = { sale_id: 's.id', customer_id: 's.customer_id', principal: 's.total', total_due: 's.total' }
  multiply(creditSales, 1, { ...debt, ...times, status: "iif(s.open, 'open', 'paid')" }, 'sold s JOIN numbers')

  // The shares are 0.4, 0.4 and 0.2, so a total of 100 gives 40, 40 and 20.
  const amount = 's.total * iif(n < 3, 0.4, 0.2)'
  // The installments of an open debt fall due 30 days ago, today and in 30 days, which is why only
  // the first is overdue; those of a paid one 30, 60 and 90 days after the sale.
  const dueDate = "date(iif(s.open, 'now', s.created_at), (30 * n - iif(s.open, 60, 0)) || ' days')"
  const installment = {
    credit_sale_id: 'c.id',
    installment_number: 'n',
    due_date: dueDate,
    principal_amount: amount,
    amount,
    paid_amount: `iif(s.open, 0, ${amount})`,
    status: "iif(s.open, iif(n = 1, 'overdue', 'open'), 'paid')",
    paid_at: `iif(s.open, NULL, ${dueDate} || 'T12:00:00.000Z')`,
  }
  multiply(
    creditInstallments,
    3,
    { ...installment, ...times },
    'sold s JOIN credit_sales c ON c.sale_id = s.id JOIN numbers',
  )
  const mirrored = ['amount', 'paid_amount', 'due_date', 'paid_at', 'created_at', 'updated_at']
  // One entry for each installment. The id of the installment goes into document_number, by which
  // the entry is found again below.
  multiply(
    accounts,
    1,
    {
      ...Object.fromEntries(mirrored.map(column => [column, `i.${column}`])),
      status: "iif(i.status = 'paid', 'paid', 'open')",
      customer_id: 'c.customer_id',
      installment: "i.installment_number || '/3'",
      document_number: 'i.id',
    },
    'credit_installments i JOIN credit_sales c ON c.id = i.credit_sale_id JOIN numbers ON i.id > 3',
  )
  // Gives each installment the id of its entry; without the index, each lookup would have to read
  // through accounts. A customer's balance becomes the sum of the open debts, or 0 where there are
  // none.
  db.exec(`CREATE INDEX temp_document ON accounts (document_number);
    UPDATE credit_installments SET account_id = (SELECT id FROM accounts WHERE document_number = CAST(credit_installments.id AS TEXT))
      WHERE id > 3;
    DROP INDEX temp_document;
    UPDATE customers SET credit_balance = (SELECT COALESCE(SUM(total_due), 0) FROM credit_sales
      WHERE customer_id = customers.id AND status = 'open')`)
  giveReceipts(last)
}

function giveReceipts(last: number): void {
  const paid = `credit_installments i JOIN credit_sales c ON c.id = i.credit_sale_id
    JOIN numbers ON i.id > 3 AND i.status = 'paid'`
  multiply(
    creditPayments,
    1,
    {
      credit_sale_id: 'c.id',
      installment_id: 'i.id',
      customer_id: 'c.customer_id',
      receipt_number: "'REC-' || i.id",
      amount: 'i.amount',
      payment_date: 'i.due_date',
      created_at: 'i.paid_at',
    },
    paid,
  )
  const total = { total: 'p.amount', subtotal: 'p.amount', gross_total: 'p.amount', net_revenue: 'p.amount' }
  // Each receipt is also a sale, with the credit sale as its parent, and takes its cash session
  // from there.
  multiply(
    sales,
    1,
    {
      ...total,
      number: "'REC-FIA-' || p.id",
      external_payment_id: 'p.receipt_number',
      parent_sale_id: 'o.id',
      customer_id: 'p.customer_id',
      cash_session_id: 'o.cash_session_id',
      sync_uuid: 'lower(hex(randomblob(16)))',
      created_at: 'p.created_at',
      updated_at: 'p.created_at',
      synced_at: 'p.created_at',
      business_date: 'p.payment_date',
    },
    `credit_payments p JOIN credit_sales c ON c.id = p.credit_sale_id JOIN sales o ON o.id = c.sale_id
     JOIN numbers ON p.id > 1`,
  )
  // Picks out the receipts just written by their ids above last, so nothing else may add sales in
  // between.
  const receipt = `sales s JOIN numbers ON s.id > ${last}`
  const amounts = { amount: 's.total', received_amount: 's.total', net_amount: 's.total' }
  multiply(salePayments, 1, { ...amounts, sale_id: 's.id', created_at: 's.created_at' }, receipt)
  const product = '(SELECT product_id FROM sale_items WHERE sale_id = s.parent_sale_id LIMIT 1)'
  multiply(saleItems, 1, { sale_id: 's.id', product_id: product, total: 's.total' }, receipt)
}
