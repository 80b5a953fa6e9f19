import { type Fields, numberOf, textOf } from '../../../common/fields'
import { roundCurrency } from '../../../common/money'
import { productExtraCostBreakdown } from '../../../common/pricing/extra-costs'
import { discountForPaying } from '../../../common/pricing/method-fees'
import { cents, decimals } from '../../../common/pricing/rounding'
import { adjustmentAmount, spreadOverLines } from '../../../common/pricing/totals'
import type { SalePayload, SurchargeCategory } from '../../../common/selling/sale'
import { getSetting } from '../../frame/settings'
import { saleParts } from '../parts'
import type { SaleLine } from '../sale-line'

export type Surcharge = {
  mode: 'percent' | 'fixed'
  value: number
  percent: number
  amount: number
  category: SurchargeCategory
  label: string
}

const categories = ['freight', 'packaging', 'service', 'other'] as const

export function surchargeOf(payload: SalePayload, subtotal: number): Surcharge {
  const mode = payload.surchargeMode === 'fixed' ? 'fixed' : 'percent'
  const asked = payload.surchargeValue ?? (mode === 'fixed' ? payload.surchargeAmount : payload.surchargePercent)
  const { value, percent, amount } = adjustmentAmount(subtotal, mode, asked)
  const category = categories.find(known => known === payload.surchargeCategory) ?? 'other'
  return {
    mode,
    value,
    percent,
    amount,
    category: amount > 0 ? category : 'other',
    label: amount > 0 ? textOf(payload.surchargeLabel).slice(0, 80) : '',
  }
}

/** Every line carries its share of the sale's surcharge, to the cent. Without a share it keeps the price that the
    customer saw: 0,350 kg at 45,90 come to 16,06, which divided again would make 45,89 on the receipt. */
export function withSurcharge(lines: readonly SaleLine[], surcharge: Pick<Surcharge, 'amount'>): SaleLine[] {
  const gross = lines.map(line => line.base_line_gross)
  const shares = spreadOverLines(gross, surcharge.amount)
  return lines.map((line, index) => {
    if (!shares[index]) return line
    const total = roundCurrency(gross[index]! + shares[index]!)
    const price = decimals(total / line.quantity, 8)
    return { ...line, total, price, unit_price: price }
  })
}

/** What parts of the program pay of each line of a sale, by their names. */
export type PartDiscounts = Record<string, readonly number[]>

export function partDiscountsOf(payload: SalePayload, lines: readonly SaleLine[]): PartDiscounts {
  const discounts = saleParts.map(part => [part.name, part.discount?.(payload, lines) ?? []] as const)
  return Object.fromEntries(discounts.filter(([, amounts]) => amounts.some(amount => amount > 0)))
}

export const sumOfReais = (amounts: readonly number[]): number =>
  roundCurrency(amounts.reduce((sum, amount) => sum + amount, 0))

type DiscountSource = {
  documentDiscount: number
  wholeBill: boolean
  /** Null where there are several payments. */
  method: Fields | null
  partDiscounts: PartDiscounts
  paidBefore: number
}

/** The discount that counts: at most what the document, the approver, the payment method and the parts allow. */
export function discountOf(
  payload: SalePayload,
  gross: number,
  source: DiscountSource,
): { manual: number; discount: number } {
  const manual = Math.min(gross, cents(payload.manualDiscount))
  const byParts = sumOfReais(Object.values(source.partDiscounts).flat())
  const toPay = { gross, manual, byParts, paidAhead: source.paidBefore }
  const given = roundCurrency(manual + byParts + source.documentDiscount)
  const allowed = roundCurrency(given + discountForPaying(source.method, toPay))
  const asked = payload.discount === undefined ? given : cents(payload.discount)
  const discount = source.wholeBill ? allowed : Math.min(asked, allowed)
  return { manual, discount: Math.min(gross, roundCurrency(discount)) }
}

export type LineResult = {
  taxRate: number
  tax: number
  extraCosts: ReturnType<typeof productExtraCostBreakdown>
  grossProfit: number
  netProfit: number
}

/**
 * What remains of each line after the sale's discount, its tax and its costs. What a part of the program pays of a line
 * lessens that line alone.
 */
export function lineResults(
  lines: readonly SaleLine[],
  gross: number,
  total: number,
  partDiscounts: PartDiscounts = {},
): LineResult[] {
  const byParts = Object.values(partDiscounts)
  const paidOf = (at: number) => sumOfReais(byParts.map(amounts => amounts[at] ?? 0))
  const rest = roundCurrency(gross - sumOfReais(byParts.flat()))
  const factor = rest > 0 ? total / rest : 1
  const defaultRate = numberOf(getSetting('default_tax_rate'))
  return lines.map((line, at) => {
    const received = (line.total - paidOf(at)) * factor
    const ownRate =
      (line.product_type === 'service' && numberOf(line.product?.service_iss_rate)) || numberOf(line.product?.tax_rate)
    const taxRate = ownRate || defaultRate
    const tax = roundCurrency((received * taxRate) / 100)
    const extraCosts = productExtraCostBreakdown(line.product ?? {}, received / line.quantity, line.quantity)
    const grossProfit = roundCurrency(received - line.cost * line.quantity)
    return { taxRate, tax, extraCosts, grossProfit, netProfit: roundCurrency(grossProfit - tax - extraCosts.total) }
  })
}
