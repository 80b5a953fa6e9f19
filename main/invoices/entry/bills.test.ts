import { afterEach, beforeEach, expect, test } from 'vitest'
import type { InvoiceImportRequest } from '../../../common/purchasing/import'
import type { SupplierInvoice } from '../../../tests/invoice-files'
import { ritaPin, type Shop } from '../../../tests/shop'
import { openTill } from '../../sale/sale-fixtures'
import { enterInvoice } from './entry-fixtures'

let shop: Shop
beforeEach(async () => {
  // The shop's day is still the 30th.
  shop = await openTill({ login: ritaPin, at: '2026-07-31T01:30:00.000Z' })
})
afterEach(() => shop.close())

const invoice: SupplierInvoice = { number: '7', lines: [{ code: 'A', name: 'CAFE', quantity: 1, price: 100 }] }
const part = (dueDate: string, amount: number) => ({ number: '', dueDate, amount })
const parts = [part('2026-08-10', 33.33), part('2026-09-10', 33.33), part('2026-02-31', 30)]
const bill = { type: 'payable', status: 'open', category: 'Compras', paid_amount: 0 }

type Case = [what: string, request: InvoiceImportRequest, xml: Partial<SupplierInvoice>, terms: string, bills: object[]]

test.each<Case>([
  [
    'an invoice without installments is due today',
    {},
    {},
    'A prazo • contas a pagar',
    [
      {
        ...bill,
        amount: 100,
        due_date: '2026-07-30',
        description: 'NF-e 7 • parcela 1/1',
        payment_method: 'A definir',
      },
    ],
  ],
  [
    'the last installment takes what is missing',
    { financialInstallments: parts, paymentTerms: '30/60' },
    { installments: [part('2026-10-01', 100)] },
    '30/60',
    [
      { ...bill, amount: 33.33, due_date: '2026-08-10', note: 'Gerada pela importação do XML • 30/60' },
      { ...bill, amount: 33.33, due_date: '2026-09-10' },
      { ...bill, amount: 33.34, due_date: '2026-07-30', installment: '3/3' },
    ],
  ],
  [
    'money that was paid last month stays there',
    { financialMode: 'paid', paymentDate: '2026-06-30', financialInstallments: parts },
    {},
    'À vista • pago',
    [
      {
        ...bill,
        status: 'paid',
        amount: 100,
        paid_amount: 100,
        due_date: '2026-06-30',
        paid_at: '2026-06-30T12:00:00',
      },
    ],
  ],
  [
    'a credit at the supplier',
    { financialMode: 'receivable' },
    {},
    'Crédito a receber do fornecedor',
    [{ type: 'receivable', amount: 100, category: 'Créditos de fornecedor', description: 'Crédito 7 • parcela 1/1' }],
  ],
  [
    'taxes on top of the price are paid, too',
    {},
    { issuedAt: '2027-01-04T09:00:00-03:00', lines: [{ name: 'CAFE', quantity: 1, price: 100, ibs: 1, cbs: 9 }] },
    'A prazo • contas a pagar',
    [{ ...bill, amount: 110 }],
  ],
  ['no bill', { createPayables: false }, {}, 'Sem lançamento financeiro', []],
  ['a present', {}, { total: 0 }, 'A prazo • contas a pagar', []],
])('%s', async (_, request, xml, terms, bills) => {
  const { applied, purchaseId } = await enterInvoice(shop, { ...invoice, ...xml }, request)
  expect(applied.financialEntriesCreated).toBe(bills.length)
  expect(shop.db.prepare('SELECT * FROM accounts WHERE purchase_id = ?').all(purchaseId)).toMatchObject(bills)
  expect(shop.db.prepare('SELECT entry_date, payment_terms FROM purchases').get()).toEqual({
    entry_date: '2026-07-30',
    payment_terms: terms,
  })
})
