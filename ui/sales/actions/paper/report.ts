/*
 * Turns a sale's details into a titled table with summary lines, ready for the report channels
 * that export or share it. The details are laid over the fields already known from the list, then
 * fallbacks fill what is still blank, so a sparse online order still gives a full receipt. Goods
 * become the main rows; payments, if there are any, become one extra section. Nothing is fetched
 * or stored here.
 */
import { type Fields, numberOf, textOf } from '../../../../common/fields'
import type { SaleDetailAnswer } from '../../../../main/sales-history/detail'
import { todayLocal } from '../../../shell/words/dates'
import { paymentStatusLabel } from '../../../shell/words/sale/labels'
import { saleNumberOf } from '../../list/row'

type Column = { key: string; label: string; type?: 'number' | 'money' }

/** A sale as a report, which is made into a document like any other. */
export type SaleReport = {
  title: string
  reportKind: 'sale_receipt'
  dateFrom: string
  dateTo: string
  summary: { label: string; value: string | number; type?: 'money' }[]
  columns: Column[]
  rows: Fields[]
  sections: { title: string; columns: Column[]; rows: Fields[] }[]
}

/**
 * Each key must match a property of the rows built in saleReceiptReport.
 */
const columns: Column[] = [
  { key: 'product', label: 'Produto' },
  { key: 'quantity', label: 'Quantidade', type: 'number' },
  { key: 'unit', label: 'Unidade' },
  { key: 'unitPrice', label: 'Valor unitário', type: 'money' },
  { key: 'total', label: 'Total', type: 'money' },
]

/**
 * These keys belong to the payment rows of the extra section.
 */
const paymentColumns: Column[] = [
  { key: 'method', label: 'Método' },
  { key: 'amount', label: 'Valor', type: 'money' },
  { key: 'status', label: 'Situação' },
]

/** The receipt of a sale that this computer has no receipt of: another register's, or an online order. */
export function saleReceiptReport(details: SaleDetailAnswer, known: Fields = {}): SaleReport {
  // The details win wherever both have a key; the known fields fill in keys that the details lack.
  const sale: Fields = { ...known, ...details.sale }
  const payments: Fields[] = details.payments
  // The first ten characters of an ISO time are its date: "2026-03-14T10:00" gives "2026-03-14".
  // With neither date the slice is empty and today stands in.
  const day = textOf(sale.business_date || sale.created_at).slice(0, 10) || todayLocal()
  // Blank names are dropped so that the join leaves no stray " + ". If none remain, the summary
  // uses the sale's own payment_method.
  const methods = payments.map(({ method_name }) => textOf(method_name)).filter(Boolean)
  return {
    title: `Comprovante da venda ${saleNumberOf(sale)}`,
    reportKind: 'sale_receipt',
    dateFrom: day,
    dateTo: day,
    summary: [
      // Whoever gets it must not take it for a receipt of what was bought.
      ...(/cancel|refund/i.test(textOf(sale.status)) ? [{ label: 'Situação', value: 'Venda cancelada' }] : []),
      { label: 'Cliente', value: textOf(sale.customer_name) || 'Consumidor final' },
      { label: 'Operador', value: textOf(sale.operator_name) || 'PDV' },
      { label: 'Pagamento', value: methods.join(' + ') || textOf(sale.payment_method) || 'Não informado' },
      { label: 'Total', value: numberOf(sale.total), type: 'money' },
    ],
    columns,
    rows: details.items.map((item: Fields) => ({
      product: textOf(item.description) || textOf(item.name) || textOf(item.product_name) || 'Produto',
      quantity: numberOf(item.quantity),
      unit: textOf(item.unit) || 'UN',
      unitPrice: numberOf(item.unit_price ?? item.price),
      total: numberOf(item.total),
    })),
    sections: payments.length
      ? [
          {
            title: 'Formas de pagamento',
            columns: paymentColumns,
            rows: payments.map(payment => ({
              method: textOf(payment.method_name) || textOf(payment.method_code) || 'Pagamento',
              amount: numberOf(payment.amount),
              status: paymentStatusLabel(payment.status || 'approved'),
            })),
          },
        ]
      : [],
  }
}
