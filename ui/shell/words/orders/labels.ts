import { labelOf } from '../labels'

export const platformNames = { ifood: 'iFood', '99food': '99Food' } as const

/** Where orders come from, in the order in which one chooses among them. */
export const onlineOrderChannelLabels = {
  site: 'Site / catálogo',
  ifood: 'iFood',
  '99food': '99Food',
  other: 'Outros canais',
} as const

export const orderDecisionLabels = {
  pending: 'Aguardando decisão',
  sending: 'Enviando resposta',
  approved: 'Aceite recebido pelo canal',
  declined: 'Recusa recebida pelo canal',
  check_required: 'Conferir no canal antes de repetir',
} as const

/** A kitchen says "em preparo", a shop that packs an online order "em preparação". */
export const deliveryStatusLabels = {
  created: 'Aguardando aceite',
  confirmed: 'Aceito',
  preparing: 'Em preparo',
  ready: 'Pronto',
  out_for_delivery: 'Saiu para entrega',
  delivered: 'Entregue',
  completed: 'Concluído',
  cancelled: 'Cancelado',
} as const

/** Of the orders of all channels, where they are followed together. */
export const centreOrderStatusLabels = {
  created: 'Aguardando aceite',
  awaiting_payment: 'Aguardando pagamento',
  awaiting_proof: 'Aguardando comprovante',
  paid: 'Pago',
  confirmed: 'Aceito',
  preparing: 'Em preparação',
  ready: 'Pronto',
  out_for_delivery: 'Saiu para entrega',
  delivered: 'Entregue',
  completed: 'Concluído',
  cancellation_requested: 'Cancelamento solicitado',
  cancelled: 'Cancelado',
  refunded: 'Reembolsado',
  failed: 'Falhou',
} as const

/** Of an online order and of a sale alike, in the list of sales and in what a customer bought. */
export const onlineOrderStatusLabels = {
  created: 'Recebido',
  awaiting_payment: 'Aguardando pagamento',
  awaiting_proof: 'Aguardando comprovante',
  paid: 'Pagamento aprovado',
  confirmed: 'Pedido aceito',
  rejected: 'Pedido não aceito',
  preparing: 'Em preparação',
  ready: 'Pronto',
  out_for_delivery: 'Saiu para entregar',
  delivered: 'Entregue',
  cancellation_requested: 'Cancelamento solicitado',
  completed: 'Concluído',
  cancelled: 'Cancelado',
  refunded: 'Reembolsado',
  failed: 'Falha no pagamento',
} as const

const lower = (value: unknown): string => String(value ?? '').toLowerCase()

/** How an order stands, by where its goods go; undefined for a status that no order has. */
export function orderStatusLabel(status: unknown, fulfillment?: unknown): string | undefined {
  const pickedUp = ['pickup', 'takeaway'].includes(lower(fulfillment))
  const brought = ['delivery', 'shipping'].includes(lower(fulfillment))
  if (lower(status) === 'completed' && pickedUp) return 'Retirado pelo cliente'
  if (lower(status) === 'ready' && pickedUp) return 'Pronto para retirada'
  if (lower(status) === 'ready' && brought) return 'Pronto para entrega'
  return labelOf(onlineOrderStatusLabels, lower(status))
}

const approvals = { accepted: 'Pedido aceito', approved: 'Pedido aceito', rejected: 'Pedido não aceito' }

export const onlineApprovalLabel = (code: unknown): string =>
  labelOf(approvals, lower(code)) ?? 'Aguardando aceite da loja'

const preparations = {
  queued: 'Na fila da cozinha',
  preparing: 'Em preparação',
  ready: 'Pronto',
  completed: 'Preparação concluída',
  cancelled: 'Preparação cancelada',
}

export const onlinePreparationLabel = (code: unknown): string =>
  labelOf(preparations, lower(code)) ?? 'Aguardando preparação'

export const deliveryPaymentOptions = [
  { code: 'cash', label: 'Dinheiro' },
  { code: 'pix', label: 'Pix na hora' },
  { code: 'debit_card', label: 'Cartão de débito' },
  { code: 'credit_card', label: 'Cartão de crédito' },
] as const

type ChannelOrder = { order_source?: unknown; external_platform?: unknown }

export const orderChannelLabel = (order: ChannelOrder): string =>
  labelOf(onlineOrderChannelLabels, String(order.order_source || order.external_platform || 'site')) ??
  onlineOrderChannelLabels.other
