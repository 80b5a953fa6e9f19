import type { CreditMode } from '../../pos/windows'

type ModeWords = {
  title: string
  above: string
  heading: string
  text: string
  steps: Record<'terms' | 'charge', readonly [name: string, what: string]>
  toTerms: string
  finish: string
}

const nothingNow =
  'O checkout não lança dinheiro no caixa. O valor fica pendente no cliente e entra nos relatórios apenas na data da baixa.'
const installments = ['2. Parcelas', 'Datas e juros'] as const
const pdf = ['3. Carnê / PDF', 'PIX e instruções'] as const

/** What the dialog is called, depending on how the customer will pay. */
export const creditWords: Record<CreditMode, ModeWords> = {
  fiado: {
    title: 'Autorizar venda fiada / convênio',
    above: 'FIADO DIGITAL COM CONTROLE',
    heading: 'Venda agora, cobre com data e histórico',
    text: 'O estoque baixa normalmente. O valor fica no cliente, gera parcelas e aparece nos alertas de cobrança.',
    steps: { terms: installments, charge: pdf },
    toTerms: 'Prosseguir para parcelas',
    finish: 'Concluir fiado e gerar carnê',
  },
  booklet: {
    title: 'Criar carnê e concluir a venda',
    above: 'CARNÊ • SEM RECEBIMENTO AGORA',
    heading: 'Gere as parcelas; receba somente quando o cliente pagar',
    text: nothingNow,
    steps: { terms: installments, charge: pdf },
    toTerms: 'Prosseguir para parcelas',
    finish: 'Gerar carnê',
  },
  boleto: {
    title: 'Gerar boleto e concluir a venda',
    above: 'BOLETO • PAGAMENTO PENDENTE',
    heading: 'Boleto bancário',
    text: nothingNow,
    steps: { terms: ['2. Vencimento', 'Cobrança única'], charge: ['3. Boleto', 'Provedor e instruções'] },
    toTerms: 'Definir vencimento',
    finish: 'Gerar boleto',
  },
}
