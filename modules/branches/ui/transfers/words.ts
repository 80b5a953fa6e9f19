/*
 * Holds the Portuguese words with which the screens name transfers, their states and their product
 * counts.
 */
import type { ListedTransfer } from '../../main/transfers/standing'

/**
 * Keyed by the status type, so a status without words doesn't compile.
 */
export const statusWords: Record<ListedTransfer['status'], string> = {
  requested: 'Pedido à origem',
  draft: 'Aguardando saída',
  transit: 'Em trânsito',
  received: 'Recebida',
  cancelled: 'Cancelada',
  attention: 'Conferir histórico',
}

/** How a transfer is called among people. */
export const shortCode = (id: string): string => id.slice(0, 8)

export const productCount = (count: number): string => (count === 1 ? '1 produto' : `${count} produtos`)
