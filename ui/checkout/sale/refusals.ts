import { isValidCpfCnpj } from '../../../common/documents'
import { currency, toCents } from '../../../common/money'
import { checkoutFigures } from '../../pos/figures'
import { pos } from '../../pos/state'
import { fiscalState, isNfceEnabled } from './fiscal'

/* What keeps a sale from being confirmed as it stands, in the operator's words; empty when nothing does. */

/** Why the rows do not pay the sale yet; a cent or two is left to rounding. */
export function paymentRefusal(): string {
  const { checkoutTotal, allocationGap, missingAmount, splitConfirmed } = checkoutFigures(pos())
  if (!splitConfirmed)
    return 'Confirme primeiro a forma e o valor da primeira cobrança. Depois escolha a forma do restante.'
  if (Math.abs(toCents(allocationGap)) > 2)
    return `A soma das formas precisa fechar em ${currency(checkoutTotal)}. Ajuste ${currency(Math.abs(allocationGap))}.`
  if (toCents(missingAmount) > 2) return `Ainda falta receber ${currency(missingAmount)}.`
  return ''
}

export const hasValidDocument = () => isValidCpfCnpj(pos().draft.customer.document)

export function fiscalRefusal(): string {
  const { draft, fiscal } = pos()
  const { willIssueFiscal, mustSeparateItems } = fiscalState()
  if (draft.cpfRequested && !hasValidDocument())
    return 'Informe um CPF ou CNPJ válido, ou escolha emitir o cupom sem CPF/CNPJ.'
  if (willIssueFiscal && !isNfceEnabled(fiscal))
    return 'Este caixa está em Produção. Ative a integração e configure NFC-e/NF-e na Central Fiscal antes de cobrar, ou use o modo Treinamento para uma venda não fiscal.'
  if (mustSeparateItems) return 'Separe mercadorias e serviços antes de emitir NFC-e/NF-e.'
  if (willIssueFiscal && draft.documentType === 'nfe' && !hasValidDocument())
    return 'NF-e modelo 55 exige CPF/CNPJ válido. Use NFC-e modelo 65 para consumidor final sem documento.'
  return ''
}
