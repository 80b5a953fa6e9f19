import { shiftDate } from '../../../../common/dates'
import { todayLocal } from '../dates'

export type QuoteTone = 'muted' | 'warning' | 'info' | 'success' | 'danger'

export const quoteStatuses = [
  { code: 'draft', label: 'Rascunho', tone: 'muted' },
  { code: 'awaiting_approval', label: 'Aguardando aprovação', tone: 'warning' },
  { code: 'sent', label: 'Enviado', tone: 'info' },
  { code: 'analysis', label: 'Em análise', tone: 'warning' },
  { code: 'negotiation', label: 'Em negociação', tone: 'warning' },
  { code: 'approved', label: 'Aprovado', tone: 'success' },
  { code: 'pending_payment', label: 'Pendente de pagamento', tone: 'warning' },
  { code: 'paid', label: 'Pago', tone: 'success' },
  { code: 'in_progress', label: 'Em andamento', tone: 'info' },
  { code: 'closed', label: 'Fechado', tone: 'success' },
  { code: 'rejected', label: 'Recusado', tone: 'danger' },
  { code: 'cancelled', label: 'Cancelado', tone: 'danger' },
  { code: 'expired', label: 'Expirado', tone: 'muted' },
] as const satisfies readonly { code: string; label: string; tone: QuoteTone }[]

export const quoteStatus = (code: unknown) => quoteStatuses.find(status => status.code === code) ?? quoteStatuses[0]

/** The last day of an offer made today. */
export function quoteValidUntil(days: unknown = 15): string {
  const count = Math.trunc(Number(days)) || 15
  return shiftDate(todayLocal(), Math.min(3650, Math.max(1, count)))
}

export const emptyQuote = () => ({
  id: 0,
  quoteNumber: '',
  saleId: 0,
  customerId: '' as number | '',
  customerName: '',
  customerDocument: '',
  customerPhone: '',
  customerEmail: '',
  title: 'Orçamento',
  status: 'draft',
  validUntil: quoteValidUntil(),
  items: [] as Record<string, unknown>[],
  discountType: 'fixed' as 'fixed' | 'percent',
  discountValue: 0,
  additional: 0,
  notes: '',
  terms:
    'Valores e disponibilidade sujeitos à validade desta proposta. A execução começa após o aceite e a confirmação das condições combinadas.',
  events: [] as Record<string, unknown>[],
  vehicleContext: null as Record<string, unknown> | null,
})
