import type { ResultOf } from '../../../main/program/channels'
import type { QuoteDraft, QuoteLine } from '../../shell/words/sale/quotes'

export type Quote = ResultOf<'quotes:status'>

/** A stored quote as it is written on. */
export const quoteDraft = (quote: Quote): QuoteDraft => ({
  id: quote.id,
  quoteNumber: quote.quote_number,
  saleId: quote.sale_id ?? 0,
  customerId: quote.customer_id ?? '',
  customerName: quote.customer_name,
  customerDocument: quote.customer_document ?? '',
  customerPhone: quote.customer_phone ?? '',
  customerEmail: quote.customer_email ?? '',
  title: quote.title || 'Orçamento',
  status: quote.status || 'draft',
  validUntil: quote.valid_until ?? '',
  items: quote.items.map(
    (item): QuoteLine => ({
      ...item,
      sku: item.sku ?? '',
      barcode: item.barcode ?? '',
      description: item.description ?? '',
      notes: item.notes ?? '',
    }),
  ),
  discountType: quote.discount_type === 'percent' ? 'percent' : 'fixed',
  discountValue: quote.discount_value,
  additional: quote.additional,
  notes: quote.notes ?? '',
  terms: quote.terms ?? '',
  vehicleContext: quote.vehicleContext,
})
