/**
 * Gives each state of a delivery order its Portuguese words.
 */
export const orderStates = {
  waiting: 'Aguardando saída',
  in_transit: 'Em entrega',
  delivered: 'Entregue',
  cancelled: 'Cancelado',
} as const
