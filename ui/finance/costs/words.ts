import type { CostEntry, CostKind, CostListRow, CostPaymentMethod } from '../../../common/finance/cost'
import { numberText } from '../../shell/kit/fields/number-text'
import { labelOf } from '../../shell/words/labels'

export const kindLabel = (kind: CostKind): string => (kind === 'waste' ? 'Desperdício' : 'Despesa')

export const paymentChoices: readonly (readonly [CostPaymentMethod, string])[] = [
  ['cash', 'Dinheiro'],
  ['pix', 'Pix'],
  ['debit', 'Cartão de débito'],
  ['credit', 'Cartão de crédito'],
  ['bank_transfer', 'Transferência bancária'],
  ['boleto', 'Boleto'],
  ['other', 'Outro'],
]

export const paymentLabel = (method: string): string =>
  labelOf(Object.fromEntries(paymentChoices), method) ?? 'Não informado'

function recurrenceLabel({ recurrence, installment_number, installment_count }: CostEntry): string {
  if (recurrence === 'monthly') return 'Mensal'
  if (recurrence === 'installment') return `${installment_number || 1}/${installment_count || 1} parcelas`
  return 'Única'
}

/** What a waste is called by is why it happened. */
export const nameOf = ({ kind, reason, title }: CostEntry): string => (kind === 'waste' && reason) || title

export const categoryOf = ({ category }: CostEntry): string => category || 'Sem categoria'

/** Two short lines about something: the second one is the quiet one. */
type Facts = [string, string]

export function typeFacts(entry: CostListRow): Facts {
  const lost = entry.stock_item_count > 0
  const type =
    entry.kind === 'waste'
      ? lost
        ? 'Perda de estoque'
        : 'Perda'
      : entry.fixed_variable === 'fixed'
        ? 'Fixa'
        : 'Variável'
  return [type, lost ? `${numberText(entry.stock_quantity)} no total` : recurrenceLabel(entry)]
}

export function paymentFacts({ kind, stock_item_count, payment_method }: CostListRow): Facts {
  if (kind === 'expense') return [paymentLabel(payment_method), 'Forma registrada']
  return stock_item_count > 0 ? ['Estoque baixado', 'Movimento auditável'] : ['Baixa de perda', 'Sem pagamento']
}

export const impactFacts = ({ include_in_profit, include_in_report }: CostEntry): Facts => [
  include_in_profit ? 'Desconta do lucro' : 'Somente controle',
  include_in_report ? 'Visível no relatório' : 'Oculto no relatório',
]
