/*
 * Holds the Portuguese words for the channels, decisions, states and payments of orders, keyed by
 * the stored codes. The tables are plain constants and keep their literal keys and texts as types.
 * Only the channel has a lookup of its own here, which turns an order row into a label and has an
 * answer for codes it does not know.
 */
import { labelOf } from '../labels'

export const platformNames = { ifood: 'iFood', '99food': '99Food' } as const

const orderChannelLabels = {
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

export const onlineOrderStatusLabels = {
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

export const deliveryPaymentOptions = [
  { code: 'cash', label: 'Dinheiro' },
  { code: 'pix', label: 'Pix na hora' },
  { code: 'debit_card', label: 'Cartão de débito' },
  { code: 'credit_card', label: 'Cartão de crédito' },
] as const

type ChannelOrder = { order_source?: unknown; external_platform?: unknown }

/**
 * An empty order_source counts as none and gives way to external_platform; an order with neither
 * is "Site / catálogo". A code for which labelOf finds no label becomes "Outros canais".
 */
export const orderChannelLabel = (order: ChannelOrder): string =>
  labelOf(orderChannelLabels, String(order.order_source || order.external_platform || 'site')) ??
  orderChannelLabels.other
