import { expect, test } from 'vitest'
import { discountOf, momentOf, noteOf, paymentOf, possibleWith, saleStatusOf, whenOf } from './row'

const at = (business_date: string) => whenOf({ business_date, business_time: '09:02:11' }, '2026-03-01')
test('the day of a sale is told as people say it', () => {
  expect(['2026-03-01', '2026-02-28', '2026-02-27', '2025-03-01'].map(at)).toEqual([
    'hoje, 09:02',
    'ontem, 09:02',
    '27/02, 09:02',
    '01/03/2025, 09:02',
  ])
})

test('a sale shows the hour of the shop, wherever its stamp was written', () => {
  const imported = { business_date: '2023-03-15', business_time: '09:05:00', created_at: '2023-03-15T23:05:00.000Z' }
  expect(momentOf(imported)).toBe('15/03/2023, 09:05:00')
})

test('a debt that was paid is owed no more, in any of its words', () => {
  const sale = {
    status: 'credit_receivable',
    booklet_enabled: 1,
    credit_sale_id: 3,
    payment_label: 'Carnê C1 • 3 parcela(s)',
  }
  const told = (payment_status: string) => {
    const now = { ...sale, payment_status }
    return [paymentOf(now).label, paymentOf(now).state, saleStatusOf(now).text]
  }
  expect(told('pending')).toEqual(['Carnê • a receber', 'PENDENTE', 'A receber'])
  expect(told('approved')).toEqual(['Carnê C1 • 3 parcela(s)', 'PAGO', 'Pago'])
  expect(told('cancelled')).toEqual(['Carnê C1 • 3 parcela(s)', 'CANCELADO', 'Cobrança cancelada'])
})

test('what is paid in parts says how many, with amounts as people write them', () => {
  const sale = { payment_count: 1, payment_label: 'Dinheiro', payment_details: 'Dinheiro: R$ 4.00 | PIX: R$ 1200.50' }
  expect(paymentOf(sale)).toMatchObject({ forms: 2, details: 'Dinheiro: R$ 4,00 | PIX: R$ 1.200,50' })
  expect(discountOf({ total: 45, discount: 5 })).toBe('Subtotal 50,00 · Desconto −5,00')
})

const sold = { id: 7, status: 'completed', sale_channel: 'pos', access: { isOriginDevice: true } }
const waits = { ...sold, fiscal_requested: 1, requested_document_type: 'nfce' }
const receipt = { ...sold, number: 'REC-CAR-1', customer_id: 3 }
const elsewhere = { ...sold, id: 'remote:a1', access: { isOriginDevice: false } }
test.each([
  ['a sale without a note', sold, 'issueNote return cancel'],
  ['a note that waits', waits, 'retryNote return cancel'],
  ['money for a debt', receipt, 'installments'],
  ['a cancelled sale', { ...sold, status: 'cancelled' }, ''],
  ['an online order', { ...sold, id: 'online:4' }, ''],
  ['another register’s sale, at the Host', elsewhere, 'cancel'],
  ['one that may not be cancelled', { ...elsewhere, access: { canCancel: false } }, ''],
])('%s: what one can do', (_, sale, names) => {
  const possible = Object.entries(possibleWith(sale, true)).filter(([, is]) => is)
  expect(possible.map(([name]) => name).sort()).toEqual(names.split(' ').filter(Boolean).sort())
})

test('profit shows only to who may see it', () => {
  const sale = { ...sold, net_profit: 12 }
  expect([noteOf(sale, true).below, noteOf(sale, false).below]).toEqual(['Lucro 12,00', 'Venda concluída'])
})
