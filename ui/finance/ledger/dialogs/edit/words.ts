import type { EntryType } from '../../../../../common/finance/ledger'
import type { Option } from '../../../../shell/kit/record/fields'

export const typeChoices: readonly (readonly [EntryType, string])[] = [
  ['payable', 'Conta a pagar'],
  ['receivable', 'Conta a receber'],
]

export const recurrences: readonly Option[] = [
  ['', 'Não recorrente'],
  ['monthly', 'Mensal'],
  ['weekly', 'Semanal'],
  ['annual', 'Anual'],
  ['installments', 'Parcelamento existente'],
]
