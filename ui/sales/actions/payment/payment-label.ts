import { labelOf } from '../../../shell/words/labels'

const labels: Record<string, string> = {
  cash: 'Dinheiro',
  pix_mp: 'PIX Checkout',
  pix_manual: 'PIX',
  pix: 'PIX',
  debit_manual: 'Débito na maquininha',
  credit_manual: 'Crédito na maquininha',
  credit_store: 'Fiado / convênio',
  customer_credit: 'Crédito de devolução',
  boleto: 'Boleto bancário',
  mixed: 'Pagamento dividido',
  multiple: 'Pagamento dividido',
}

/** The methods as they are told apart where one is put in another's place. */
export function paymentLabel504(method: unknown): string {
  const text = String(method ?? '').trim()
  return labelOf(labels, text.toLowerCase()) ?? (text || 'Não informado')
}
