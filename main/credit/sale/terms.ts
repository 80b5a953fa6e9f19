/*
 * Works out the terms of a sale on credit and refuses those that cannot stand, without writing
 * anything. creditPlanForSale settles the approver first, then fills gaps in the request from the
 * shop's settings, fixes the due dates, and computes interest and total. The customer's limit is
 * tested against that total, so it can only come after the interest. The resulting plan holds
 * final values that can be stored as they are. wholeOf is also used when the rest of a part
 * payment is spread over new dates.
 */
import { daysFromTo, parseDateOnly } from '../../../common/dates'
import { type Fields, numberOf, textOf } from '../../../common/fields'
import { currency, roundCurrency } from '../../../common/money'
import {
  creditInstallments,
  creditInterest,
  type Installment,
  installmentDates,
} from '../../../common/pricing/installments'
import type { CreditTerms } from '../../../common/selling/sale'
import { normalizeBrazilPhone } from '../../../common/text'
import { authorizeAdminPin } from '../../access/authorize'
import { addDaysDate, businessDate } from '../../frame/clock'
import { getSetting, type SettingKey } from '../../frame/settings'
import { state } from '../../frame/state'
import { creditOwedToHost } from '../loose-receivables'
import { creditCustomerOpenBalance } from '../open-balance'

/**
 * totalDue is principal plus interest, rounded to cents, and the installments are built from those
 * same two amounts.
 */
export type CreditPlan = {
  principal: number
  interestPercent: number
  interestMode: 'monthly' | 'total'
  interest: number
  totalDue: number
  installments: Installment[]
  whatsapp: string
  note: string
  /** Without an id where the sale was made outside this program. */
  approver: { id: number | null; name: string; role: string }
  /**
   * Null means plain credit without a booklet. A standalone slip is a booklet too, with a single
   * installment and the charge type boleto.
   */
  booklet: null | {
    standalone: boolean
    provider: string
    chargeType: 'pix' | 'boleto'
    intervalDays: number
    instructions: string
    sendWhatsapp: boolean
  }
}

const providers = ['manual', 'mercadopago', 'pagbank', 'stone']

/**
 * Takes the first of request, setting and fallback that is not zero, drops decimals and limits the
 * result to 1 through max. With a max of 36, a request of 48 gives 36, -3 gives 1, and 0 counts as
 * not given and falls to the setting.
 */
export function wholeOf(value: unknown, setting: SettingKey, otherwise: number, max: number): number {
  const asked = Math.trunc(numberOf(value) || numberOf(getSetting(setting)) || otherwise)
  return Math.min(max, Math.max(1, asked))
}

/**
 * The terms on which a customer takes goods now and pays later, checked before anything is stored. Prices that already
 * are those of a sale on credit carry no further interest.
 */
export function creditPlanForSale(
  principal: number,
  terms: CreditTerms,
  customer: Fields | null,
  { termPrices = false } = {},
): CreditPlan {
  if (!customer) throw new Error('Para vender fiado, selecione ou cadastre o cliente.')
  const standalone = terms.boletoStandalone === true
  const withBooklet = terms.generateBooklet === true || standalone
  const whatsapp = textOf(terms.whatsapp)
  if (whatsapp && normalizeBrazilPhone(whatsapp).length < 12)
    throw new Error(
      `Confira o WhatsApp do cliente ou deixe o campo vazio para criar ${withBooklet ? 'o carnê' : 'o fiado'} sem envio automático.`,
    )
  // A booklet needs no PIN. One that was asked for all the same is not for show.
  const approver =
    withBooklet && !terms.adminPin ? state.currentOperator! : authorizeAdminPin(terms.adminPin, 'finance')

  // A provider name outside the list is not refused; the shop's setting takes its place.
  const chosen = providers.find(provider => provider === terms.bookletProvider)
  const provider = chosen ?? getSetting('credit_booklet_provider')
  const chargeType = standalone || terms.bookletChargeType === 'boleto' ? 'boleto' : 'pix'
  const intervalDays = wholeOf(terms.dueDays, 'credit_default_due_days', 30, 365)
  const count = standalone ? 1 : wholeOf(terms.installments, 'credit_default_installments', 1, 36)
  // Here an explicit 0 is kept and means no interest; only a missing value falls back to the
  // setting. This differs from wholeOf, where 0 counts as missing.
  const percent = terms.interestPercent ?? getSetting('credit_default_interest_percent')
  const interestPercent = termPrices ? 0 : Math.min(100, Math.max(0, numberOf(percent)))
  const interestMode = (terms.interestMode || getSetting('credit_interest_mode')) === 'total' ? 'total' : 'monthly'

  const dates = dueDates(terms, count, intervalDays)
  // Checks the final dates, including one chosen by hand, and only for a standalone slip with this
  // provider.
  if (standalone && provider === 'mercadopago' && dates.some(date => !withinBankSlipWindow(date)))
    throw new Error(
      'Mercado Pago: escolha vencimentos entre amanhã e 29 dias ou use PagBank configurado. Nenhuma venda foi gravada.',
    )
  const interest = creditInterest(principal, interestPercent, interestMode, count)
  const totalDue = roundCurrency(principal + interest)
  assertWithinCreditLimit(customer, totalDue)
  // The first text that is not empty wins: that of the sale, then the customer's, then the shop's.
  // It is cut to 1500 characters below.
  const instructions =
    textOf(terms.bookletInstructions) ||
    textOf(customer.booklet_payment_instructions) ||
    getSetting('credit_booklet_instructions').trim()
  return {
    principal,
    interestPercent,
    interestMode,
    interest,
    totalDue,
    installments: creditInstallments(principal, interest, dates),
    whatsapp,
    note: textOf(terms.note),
    approver: { id: approver.id, name: approver.name, role: approver.role },
    booklet: withBooklet
      ? {
          standalone,
          provider,
          chargeType,
          intervalDays,
          instructions: instructions.slice(0, 1500),
          sendWhatsapp: terms.bookletSendWhatsapp !== false,
        }
      : null,
  }
}

/** Dates chosen by hand replace the regular ones, but every installment falls due after the one before it. */
function dueDates(terms: CreditTerms, count: number, intervalDays: number): string[] {
  const first = parseDateOnly(terms.firstDueDate) || addDaysDate(intervalDays)
  // The regular dates are all reckoned from the first one, so a date chosen by hand replaces only
  // its own place and does not move those after it.
  const dates = installmentDates(first, count, intervalDays).map(
    (date, index) => parseDateOnly(terms.installmentDueDates?.[index]) || date,
  )
  dates.forEach((date, index) => {
    // Moving the second installment past the regular date of the third is therefore refused unless
    // the third is moved as well. Equal dates are refused too, and index 0 has nothing before it
    // to compare with.
    if (index && date <= dates[index - 1]!)
      throw new Error(`O vencimento da parcela ${index + 1} precisa ser posterior ao da parcela ${index}.`)
  })
  return dates
}

/**
 * Both ends count: tomorrow is day 1 and passes, while today is day 0 and does not.
 */
function withinBankSlipWindow(date: string): boolean {
  const days = daysFromTo(businessDate(), date)
  return days >= 1 && days <= 29
}

export function assertWithinCreditLimit(customer: Fields, totalDue: number): void {
  const limit = numberOf(customer.credit_limit)
  // A limit of zero or less means that no limit applies, not that nothing may be bought on credit.
  if (!(limit > 0)) return
  const id = numberOf(customer.id)
  // A limit of 500.00 with 300.00 open and 50.00 owed to the host leaves 150.00. A total of 150.00
  // passes and 150.01 is refused; the 0.004 absorbs floating-point remainders smaller than a cent.
  const available = roundCurrency(limit - creditCustomerOpenBalance(id) - creditOwedToHost(id))
  if (totalDue > available + 0.004)
    throw new Error(`Limite de crédito excedido. Disponível: ${currency(Math.max(0, available))}`)
}
