/** Whether money has gone out for a bill already. */
export const isPaid = ({ status, paid_amount }: { status: string; paid_amount: number }): boolean =>
  status === 'paid' || paid_amount > 0

/** An invoice that somebody has paid for cannot be entered anew. */
export const paidRefusal =
  'Esta nota possui conta paga ou parcialmente paga. Abra os detalhes e atualize os itens sem excluir o histórico financeiro.'
