/** In the order in which a device goes through them; the names that customers read. */
export const STATUS_LABELS = {
  checkin: 'Recebido',
  diagnosis: 'Em diagnóstico',
  awaiting_approval: 'Aguardando aprovação',
  approved: 'Aprovado',
  repair: 'Em reparo',
  waiting_parts: 'Aguardando peça',
  ready: 'Pronto para retirada',
  paid: 'Pago',
  delivered: 'Entregue',
  cancelled: 'Cancelado',
} as const

export type RepairStatus = keyof typeof STATUS_LABELS

export const isRepairStatus = (status: unknown): status is RepairStatus =>
  typeof status === 'string' && Object.hasOwn(STATUS_LABELS, status)

export const statusLabel = (status: string): string => (isRepairStatus(status) ? STATUS_LABELS[status] : status)

export const priorities = ['normal', 'high', 'urgent'] as const

/** An order's money: a sale took it, or used to before somebody cleaned up old sales. */
export const isCharged = ({ paid_at }: { paid_at: string | null }): boolean => Boolean(paid_at)
