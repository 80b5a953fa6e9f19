import { positive, textOf } from '../../../common/fields'
import { currency, roundCurrency } from '../../../common/money'
import { adjustmentAmount } from '../../../common/pricing/totals'
import type { SurchargeCategory } from '../../../common/selling/sale'
import { digitsOf } from '../../../common/text'
import { agreedTotal, type CheckoutFigures, checkoutFigures, methodOfRow, saleDiscountFor } from '../../pos/figures'
import { type PosState, pos, setPos, updateDraft } from '../../pos/state'
import { closeWindow } from '../../pos/windows'
import { rendererApi } from '../../shell/client'
import { notify } from '../../shell/kit/notices/notify'
import { quoteDiscount } from '../documents/quote/discount'
import { rebalancePayments } from './payment/rebalance'
import { dueWith } from './payment/rows'

export const SURCHARGE_CATEGORIES: Readonly<Record<SurchargeCategory, { label: string; short: string }>> = {
  freight: { label: 'Frete / entrega', short: 'Frete' },
  packaging: { label: 'Embalagem', short: 'Embalagem' },
  service: { label: 'Taxa de serviço', short: 'Taxa' },
  other: { label: 'Outro acréscimo', short: 'Outro' },
}

export function surchargeCategory(key: unknown): SurchargeCategory {
  const known = textOf(key).toLowerCase()
  return Object.hasOwn(SURCHARGE_CATEGORIES, known) ? (known as SurchargeCategory) : 'other'
}

/** What stands on the receipt: the shop's own words, else the kind of cost. */
export const surchargeLabel = (category: unknown, own: unknown): string =>
  textOf(own) || SURCHARGE_CATEGORIES[surchargeCategory(category)].label

export type SaleDiscount = { mode: 'fixed' | 'percent'; value: number; reason: string; pin: string }
export type SaleSurcharge = { mode: 'fixed' | 'percent'; value: number; category: string; label: string }

/** An amount that was charged already must stay true. */
function refuseWhenLocked({ paymentLocked, confirmedAmount }: CheckoutFigures): void {
  if (paymentLocked)
    throw new Error(
      `A primeira parte de ${currency(confirmedAmount)} já foi confirmada. O desconto e o acréscimo ficam bloqueados para não alterar um valor já cobrado.`,
    )
}

/** What a discount may take off: all that is still to be paid. */
const discountBase = ({ totalBeforeDiscount, tablePaidAmount }: CheckoutFigures) =>
  roundCurrency(positive(totalBeforeDiscount - tablePaidAmount))

/** Nothing that is typed here changes it. */
export const hasAgreedTotal = ({ source }: Pick<PosState, 'source'>): boolean => agreedTotal(source) > 0

const firstMethod = () => methodOfRow(pos().paymentRows[0], pos().paymentMethods)

/** The sale's whole discount with one by hand; without it a quote has its own again. */
const discountBy = (state: PosState, manual: number): number =>
  (manual > 0 ? undefined : quoteDiscount(state)) ?? saleDiscountFor(state, firstMethod(), manual)

/** What the discount dialog starts from and shows. */
export function discountFigures() {
  const state = pos()
  const figures = checkoutFigures(state)
  return {
    subtotal: discountBase(figures),
    current: state.draft.manualDiscount,
    purchaseTotal: figures.totalBeforeDiscount,
    alreadyPaid: figures.tablePaidAmount,
    previewPayable: (discount: number) => dueWith(state, discountBy(state, discount)),
  }
}

/** A discount by hand. An owner or administrator allows exactly this amount for exactly one sale. */
export async function applySaleDiscount({
  mode = 'fixed',
  value = 0,
  reason = '',
  pin = '',
}: Partial<SaleDiscount> = {}): Promise<void> {
  const { activeTabId, draft } = pos()
  const before = checkoutFigures(pos())
  refuseWhenLocked(before)
  if (hasAgreedTotal(pos()))
    throw new Error('Este pedido já chega com o valor combinado e não pode receber desconto neste checkout.')
  const { amount } = adjustmentAmount(discountBase(before), mode, value)
  let token = ''
  if (amount > 0 || draft.manualDiscount > 0) {
    const what = `${amount > 0 ? 'Aplicar' : 'Remover'} desconto manual de ${currency(amount)} na venda atual`
    const answer = await rendererApi.invoke('sales:authorize-discount', {
      message: reason ? `${what} • ${reason}` : what,
      amount,
      reason,
      pin: digitsOf(pin),
    })
    if (amount > 0) token = answer.token
    if (amount > 0 && !token)
      throw new Error('O desconto foi autorizado, mas o comprovante seguro não foi emitido. Tente novamente.')
  }

  // The answer took a moment: the sale that was authorized must still be the one on the screen, and unpaid.
  const state = pos()
  const figures = checkoutFigures(state)
  if (state.activeTabId !== activeTabId || !state.checkoutOpen)
    throw new Error('O pagamento foi fechado. Abra-o e informe o desconto novamente.')
  refuseWhenLocked(figures)
  const discount = discountBy(state, amount)
  const paymentRows = rebalancePayments(state.paymentRows, dueWith(state, discount), state.paymentMethods)
  updateDraft({ manualDiscount: amount, discountAuthorizationToken: token, discount })
  setPos({ paymentRows })
  closeWindow()
  notify(amount > 0 ? `Desconto de ${currency(amount)} aplicado.` : 'Desconto manual removido.')
}

/** What the dialog of surcharges starts from and shows. Of something that is brought, the freight is meant: so many reais. */
export function surchargeFigures(state: PosState) {
  const { draft } = state
  const isFreight = draft.fulfillmentType === 'delivery' && !(draft.surchargeValue > 0)
  return {
    subtotal: checkoutFigures(state).surchargeBase,
    currentMode: isFreight ? 'fixed' : draft.surchargeMode,
    currentValue: draft.surchargeValue,
    currentCategory: isFreight ? 'freight' : draft.surchargeCategory,
    currentLabel: draft.surchargeLabel,
  }
}

/** Freight, packaging or a fee on top of the items. */
export async function applySaleSurcharge({
  mode = 'percent',
  value = 0,
  category = 'other',
  label = '',
}: Partial<SaleSurcharge> = {}): Promise<void> {
  const state = pos()
  const { source, draft, paymentRows, paymentMethods } = state
  const figures = checkoutFigures(state)
  refuseWhenLocked(figures)
  if (source && source.type !== 'technical')
    throw new Error(
      'Pedidos e orçamentos já chegam com o valor combinado e não podem receber acréscimo neste checkout.',
    )

  const surcharge = adjustmentAmount(figures.surchargeBase, mode, value)
  const charged = surcharge.amount > 0
  const fields = {
    surchargeMode: surcharge.mode,
    surchargeValue: surcharge.value,
    surchargeCategory: charged ? surchargeCategory(category) : 'other',
    surchargeLabel: charged ? textOf(label).slice(0, 80) : '',
  } as const
  // What the new surcharge comes to depends on what it is charged on: the figures know.
  const next = { ...state, draft: { ...draft, ...fields } }
  const discount = saleDiscountFor(next, firstMethod(), draft.manualDiscount)
  const rows = rebalancePayments(paymentRows, dueWith(next, discount), paymentMethods)
  updateDraft({ ...fields, discount })
  setPos({ paymentRows: rows, checkoutStep: 'payment' })
  closeWindow()
  notify(
    charged
      ? `${surchargeLabel(category, label)} de ${currency(surcharge.amount)} adicionado ao total.`
      : 'Acréscimo removido.',
  )
}
