import type { Fields } from '../../../../common/fields'
import type { PaymentWords } from '../../../../common/selling/payment-kinds'
import { labelOf } from '../labels'

const statuses: Record<string, string> = {
  open: 'Em aberto',
  paid: 'Pago',
  table_partial: 'Parte da conta',
  cancelled: 'Cancelado',
  canceled: 'Cancelado',
  authorized: 'Autorizada',
  approved: 'Autorizada',
  success: 'Autorizada',
  issued: 'Emitida',
  error: 'Erro',
  failed: 'Falhou',
  rejected: 'Rejeitada',
  denied: 'Denegada',
  invalid: 'Inválida',
  pending: 'Pendente',
  retrying: 'Reprocessando',
  waiting: 'Aguardando',
  sent: 'Enviado',
  manual: 'Manual',
  waiting_correction: 'Corrigir dados',
  numbering_conflict: 'Conflito de numeração',
  superseded: 'Substituída por autorizada',
  cancelled_fiscal: 'Cancelada',
  credit_receivable: 'A receber',
  imported_debt: 'A receber',
  receivable: 'A receber',
  credit_origin: 'Venda a prazo',
  credit_receipt: 'Recebimento de fiado/carnê',
  debt_payment: 'Recebimento de dívida',
  received: 'Recebido',
  partial: 'Pago parcialmente',
  overdue: 'Vencido',
  processing: 'Processando',
  dispatching: 'Enviando',
  queued: 'Na fila',
  automatic: 'Automático',
}

/** Status of a sale, a fiscal document, a credit or a finance entry. */
export function statusLabel(code: unknown): string {
  const text = String(code ?? '')
  return labelOf(statuses, text.toLowerCase()) ?? (text || '—')
}

const paymentMethods: PaymentWords = {
  credit_receivable: 'Fiado / convênio • a receber',
  cash: 'Dinheiro',
  money: 'Dinheiro',
  pix: 'PIX',
  pix_manual: 'PIX manual',
  pix_checkout: 'PIX Checkout',
  pix_mp: 'PIX Checkout',
  mercadopago: 'PIX Mercado Pago',
  pix_mercado_pago: 'PIX Mercado Pago',
  stone: 'PIX Stone',
  pix_stone: 'PIX Stone',
  pagbank: 'PIX PagBank',
  pix_pagbank: 'PIX PagBank',
  fiado: 'Fiado / convênio',
  convenio: 'Fiado / convênio',
  pending: 'Aguardando pagamento',
  debit: 'Maquininha • Débito',
  debit_card: 'Maquininha • Débito',
  debit_manual: 'Maquininha • Débito',
  credit: 'Maquininha • Crédito',
  credit_card: 'Maquininha • Crédito',
  credit_manual: 'Maquininha • Crédito',
  credit_store: 'Fiado / convênio',
  customer_credit: 'Crédito de devolução',
  point_debit: 'Débito Smart POS',
  point_credit: 'Crédito Smart POS',
  card: 'Cartão',
  voucher: null,
  custom: null,
  mixed: 'Pagamento dividido',
  full_discount: 'Desconto integral (100%)',
  table_partials: 'Pagamentos parciais da mesa',
  no_charge: 'Sem cobrança',
  booklet: 'Carnê parcelado',
  carne: 'Carnê parcelado',
}

export function paymentMethodLabel(code: unknown): string {
  const text = String(code ?? '').trim()
  return labelOf(paymentMethods, text.toLowerCase().replace(/[\s-]+/g, '_')) ?? (text || 'Pagamento não informado')
}

const paymentStatuses: Record<string, string> = {
  approved: 'Confirmado',
  authorized: 'Autorizado',
  paid: 'Pago',
  pending: 'Pendente',
  waiting: 'Aguardando',
  in_process: 'Em análise',
  cancelled: 'Cancelado',
  rejected: 'Recusado',
  refunded: 'Reembolsado',
}

export const paymentStatusLabel = (code: unknown): string =>
  labelOf(paymentStatuses, String(code ?? '').toLowerCase()) ?? 'A conferir'

/** What the shop calls a sale on credit: by bank slip, by booklet or on the tab. */
export function saleCreditName(credit: Fields): 'Boleto' | 'Carnê' | 'Fiado' {
  const kind = String(credit.booklet_charge_type || credit.chargeType || credit.payment_kind || '')
  const code = String(credit.booklet_code || credit.bookletCode || '')
  if (kind.toLowerCase() === 'boleto' || code.startsWith('BOL-')) return 'Boleto'
  return Number(credit.booklet_enabled) === 1 ? 'Carnê' : 'Fiado'
}
