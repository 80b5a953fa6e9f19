export type QuoteTone = 'muted' | 'warning' | 'info' | 'success' | 'danger'

/** In the order of every status list. */
export const quoteStatuses = [
  { value: 'draft', label: 'Rascunho', tone: 'muted' },
  { value: 'awaiting_approval', label: 'Aguardando aprovação', tone: 'warning' },
  { value: 'sent', label: 'Enviado ao cliente', tone: 'info' },
  { value: 'analysis', label: 'Em análise', tone: 'warning' },
  { value: 'negotiation', label: 'Em negociação', tone: 'warning' },
  { value: 'approved', label: 'Aprovado', tone: 'success' },
  { value: 'pending_payment', label: 'Pendente de pagamento', tone: 'warning' },
  { value: 'paid', label: 'Pago', tone: 'success' },
  { value: 'in_progress', label: 'Em andamento', tone: 'info' },
  { value: 'closed', label: 'Fechado', tone: 'success' },
  { value: 'rejected', label: 'Recusado', tone: 'danger' },
  { value: 'cancelled', label: 'Cancelado', tone: 'danger' },
  { value: 'expired', label: 'Expirado', tone: 'muted' },
] as const satisfies readonly { value: string; label: string; tone: QuoteTone }[]

export type QuoteStatus = (typeof quoteStatuses)[number]['value']

export const isQuoteStatus = (value: unknown): value is QuoteStatus =>
  quoteStatuses.some(status => status.value === value)

/** What an unknown status reads as. */
export const quoteStatus = (value: unknown): { label: string; tone: QuoteTone } =>
  quoteStatuses.find(status => status.value === value) ?? { label: 'Rascunho', tone: 'muted' }

/** Nobody is charged for these any more. */
export const isQuoteOver = (status: unknown): boolean => ['cancelled', 'rejected', 'expired'].includes(String(status))
