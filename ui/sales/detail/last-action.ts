import type { SaleDetailAnswer } from '../../../main/sales-history/detail'

const names: Record<string, string> = {
  'sale.cancel': 'O cancelamento',
  'sale.change_payment': 'A correção do pagamento',
  'sale.fiscalize': 'A emissão da nota',
}

/** What the register that made the sale said to the Host's last request; nothing once it is done. */
export function lastActionNews({
  last_action: last,
}: SaleDetailAnswer): { type: 'info' | 'error'; text: string } | null {
  if (last?.status === 'in vain')
    return { type: 'error', text: 'O caixa que fez a venda foi substituído. Peça de novo o que ele ainda não fez.' }
  const name = last && names[last.type]
  if (!name) return null
  if (last.status === 'pending') return { type: 'info', text: `${name} espera pelo caixa que fez a venda.` }
  if (last.status !== 'failed') return null
  return {
    type: 'error',
    text: `${name} não foi possível no caixa que fez a venda: ${last.error || 'sem motivo informado'}`,
  }
}
