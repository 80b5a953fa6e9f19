import { textOf } from '../../../../common/fields'
import type { CheckoutCustomer } from '../../../../common/selling/sale'
import type { ResultOf } from '../../../../main/program/channels'
import type { CreditMode } from '../../../pos/windows'
import type { CreditDefaults, WorkingTerms } from '../terms'
import { latestSlip, slipProviders } from './slip'

export type BookletDefaults = Partial<ResultOf<'credit:defaults'>['booklet']>

/** What the customer is given to pay each installment with, as it was chosen, or as shop and customer have it usually. */
export function chargeOf(terms: WorkingTerms, mode: CreditMode, booklet: BookletDefaults, customer: CheckoutCustomer) {
  const made = mode !== 'fiado' || (terms.generateBooklet ?? isUsual(booklet))
  const type: 'pix' | 'boleto' = mode === 'boleto' || terms.bookletChargeType === 'boleto' ? 'boleto' : 'pix'
  const wanted = textOf(terms.bookletProvider) || booklet.provider || 'auto'
  const issuers = slipProviders(booklet)
  const provider = type === 'pix' || issuers.some(({ id }) => id === wanted) ? wanted : (issuers[0]?.id ?? 'auto')
  return {
    made,
    type,
    /** Each installment is a bank slip: its payer must be known, and its day be one that the provider takes. */
    slip: made && type === 'boleto',
    provider,
    sendWhatsapp: terms.bookletSendWhatsapp ?? booklet.sendWhatsapp !== false,
    instructions:
      terms.bookletInstructions ?? (textOf(customer.bookletPaymentInstructions) || booklet.instructions || ''),
  }
}
export type CreditCharge = ReturnType<typeof chargeOf>

/** "Criar carnê por padrão": the box is ticked until somebody unticks it. Without a way to be paid by there is none to make. */
export const isUsual = (booklet: BookletDefaults): boolean =>
  booklet.defaultEnabled === true &&
  [booklet.manualPixConfigured, booklet.mercadoPagoConnected, booklet.pagBankConnected, booklet.stoneConnected].some(
    Boolean,
  )

/** The days between the installments of a booklet are a setting of their own. */
export const usualDays = (defaults: CreditDefaults, booklet: BookletDefaults, made: boolean): number =>
  (made && booklet.intervalDays) || defaults.dueDays

/** One bank slip is one installment, soon enough for its provider. */
export function usualFor(mode: CreditMode, defaults: CreditDefaults, issuer = ''): CreditDefaults {
  if (mode !== 'boleto') return defaults
  const dueDays = Math.min(defaults.dueDays, latestSlip(issuer))
  return { ...defaults, dueDays, installments: 1, interestPercent: 0 }
}
