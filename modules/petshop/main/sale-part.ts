/*
 * Makes the pet shop one part of a sale. Before storage it sets the computed plan credit against
 * the payload's figure and checks the lines. Afterwards it puts the outcome on the answer and
 * audits any discount above zero. The pet-specific work is left to the functions of
 * `sale-context`.
 */
import { currency, toCents } from '../../../common/money'
import { cents } from '../../../common/pricing/rounding'
import { audit } from '../../../main/frame/audit'
import { state } from '../../../main/frame/state'
import type { SalePart } from '../../../main/sale/parts'
import {
  attachSaleContext,
  calculatePlanCreditDiscount,
  fiscalAdditionalInfo,
  validateSaleContext,
} from './sale-context'

/** Services are done for a pet, and its plan may pay for them. */
export const petshopSalePart: SalePart = {
  name: 'Pet shop',
  discount(payload, lines) {
    const credit = calculatePlanCreditDiscount(lines, payload.petshopContext)
    // Both figures are compared in cents, and a gap of up to 2 passes. Without a pet context the
    // credit is 0, so a payload claiming 80 is refused.
    if (Math.abs(toCents(credit) - toCents(cents(payload.petshopPlanCreditDiscount))) > 2)
      throw new Error(
        `Os créditos do plano foram atualizados. Revise o atendimento Pet: o abatimento correto é ${currency(credit)}.`,
      )
    return credit
  },
  check: ({ lines, payload }) => validateSaleContext(lines, payload.petshopContext),
  stored({ id, number, stamp, checkout, answer }, { discount }) {
    const { payload, operator } = checkout
    const petshopFiscal = attachSaleContext(id, payload.petshopContext, { stamp, operatorId: operator.id })
    answer.petshopFiscal = petshopFiscal
    if (petshopFiscal?.created === true) answer.fiscalPending = true
    if (discount > 0)
      audit(operator.id, 'petshop.plan_credit_discount', { saleId: id, saleNumber: number, amount: discount })
  },
  fiscalText: saleId => fiscalAdditionalInfo(state.db, saleId),
}
