/*
 * Plugs the pet shop into the main program's sales through the hooks of one SalePart object. Plan
 * credits are worked out from the sale lines and compared with the discount that was shown. Once
 * the sale is stored, its lines are linked to pets and an invoice for the services is noted as
 * owed; taking the sale back undoes both.
 */
import { idOf } from '../../../../common/fields'
import { currency, toCents } from '../../../../common/money'
import { cents } from '../../../../common/pricing/rounding'
import { audit } from '../../../../main/frame/audit'
import type { SalePart } from '../../../../main/sale/parts'
import { sumOfReais } from '../../../../main/sale/pricing/totals'
import { creditNews, hearOfCredits } from '../plans/used-elsewhere'
import { isService } from './choices'
import { hasPets, linkPets, paidByPlans, unlinkPets } from './links'
import { fiscalText, receiptSection } from './on-paper'
import { planDiscount } from './plan-discount'
import { assertOwnPets } from './served-pets'
import { cancelOwedInvoice, noteOwedInvoice } from './service-invoice'

/** Services are done for a pet, and its tutor's plan may pay for them. */
export const petshopSalePart: SalePart = {
  name: 'Pet shop',
  discount({ petshopContext: context, petshopPlanCreditDiscount: shown, customerId }, lines) {
    const paid = context ? planDiscount(lines, context, customerId) : []
    const sum = sumOfReais(paid)
    // Two cents of difference are tolerated: 80.00 shown against 79.98 worked out passes, 79.97
    // stops the sale. Without a pet context the list is empty, so a shown discount above two cents
    // is refused. The worked-out list is what counts afterwards, not the shown sum.
    if (Math.abs(toCents(sum) - toCents(cents(shown))) > 2)
      throw new Error(
        `Os créditos do plano foram atualizados. Revise o atendimento Pet: o abatimento correto é ${currency(sum)}.`,
      )
    return paid
  },
  terms: ({ petshopContext }) => ({ petshopContext: petshopContext ?? null }),
  check({ lines, payload, customer, agreed }) {
    if (payload.petshopContext && !agreed) assertOwnPets(lines, payload.petshopContext, customer?.id ?? null)
  },
  // Changes `answer` in place: fiscalPending is set only when at least one service was sold, while
  // petshopFiscal is there for any sale with a pet context.
  stored({ id, number, stamp, checkout, answer }, { discount }) {
    const { payload, operator, lines, customer } = checkout
    if (!payload.petshopContext) return
    const customerId = idOf(customer?.id) || null
    linkPets({ saleId: id, lines, discount, stamp }, payload.petshopContext, customerId)
    const totals = lines.filter(isService).map(({ total }) => total)
    const invoice = noteOwedInvoice({ saleId: id, customerId, totals }, { stamp, operatorId: operator.id })
    answer.petshopFiscal = invoice
    if (invoice.created) answer.fiscalPending = true
    const amount = sumOfReais(discount)
    if (amount > 0) audit(operator.id, 'petshop.plan_credit_discount', { saleId: id, saleNumber: number, amount })
  },
  paidOf: paidByPlans,
  // An empty text means that nothing stands in the way.
  obstacle: ({ id }, step) =>
    step === 'correct goods' && hasPets(id)
      ? 'Esta venda tem atendimento Pet. Para preservar o vínculo e os créditos, cancele a venda e refaça os itens.'
      : '',
  takenBack(sale, { reason, stamp }) {
    unlinkPets(sale, stamp)
    cancelOwedInvoice(sale.id, { reason, stamp })
  },
  news: creditNews,
  heard: hearOfCredits,
  fiscalText,
  receipt: { section: receiptSection },
}
