export type QuoteTone = 'muted' | 'warning' | 'info' | 'success' | 'danger'

/** In the order of every status list. */
export const quoteStatuses = [
  { code: 'draft', label: 'Rascunho', tone: 'muted' },
  { code: 'awaiting_approval', label: 'Aguardando aprovação', tone: 'warning' },
  { code: 'sent', label: 'Enviado ao cliente', tone: 'info' },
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

export type QuoteStatus = (typeof quoteStatuses)[number]['code']

export const isQuoteStatus = (code: unknown): code is QuoteStatus => quoteStatuses.some(status => status.code === code)

/** An unknown status reads as a draft. */
export const quoteStatus = (code: unknown): { label: string; tone: QuoteTone } =>
  quoteStatuses.find(status => status.code === code) ?? quoteStatuses[0]

/** Nobody is charged for these any more. */
export const isQuoteOver = (status: unknown): boolean => ['cancelled', 'rejected', 'expired'].includes(String(status))
