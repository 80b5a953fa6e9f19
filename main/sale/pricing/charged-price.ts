import { type Fields, positive, textOf } from '../../../common/fields'
import { currency, toCents } from '../../../common/money'
import { hasPermission } from '../../../common/people/roles'
import { cents, decimals } from '../../../common/pricing/rounding'
import { scheduledPrice535 } from '../../../common/pricing/schedule'
import { surchargePrice, validateItemSurcharge } from '../../../common/pricing/surcharge'
import type { ProductRow } from '../../catalog/product-rows'
import { productSurchargeConfig } from '../../catalog/product-surcharge'
import { state } from '../../frame/state'
import type { SaleLine } from '../sale-line'
import { scheduledPricing533 } from './price-schedule'

/** The moment at which a sale is priced: the shop's date and what the hour adds. */
export type Moment = { today: string; quote: { percent: number; version: number } }

type Change = { from: number; to: number }

/** The engine's own price, or another one by somebody who may change prices. */
function changedPrice(claim: unknown, own: number, refusal: (change: Change) => string, manual = false): number {
  const claimed = claim !== undefined && claim !== null && claim !== ''
  if (!claimed || (!manual && toCents(claim) === toCents(own))) return own
  if (!hasPermission(state.currentOperator, 'pos_price_edit')) throw new Error(refusal({ from: cents(claim), to: own }))
  return cents(claim)
}

/** What a line of a document costs: as agreed there, unless somebody who may do so changed it. */
export function priceInDocument(hint: Fields, agreed: number): number {
  const price = changedPrice(
    hint.price,
    agreed,
    ({ to }) =>
      `O preço combinado de ${textOf(hint.name) || 'um item'} é ${currency(to)}. Abra o documento desta venda novamente antes de receber.`,
  )
  return decimals(positive(price), 8)
}

/** Who changed no price must not read that they may not: most often the catalog did, under an open sale. */
function refusalOf(hint: Fields, name: string, manual: boolean, { from, to }: Change): string {
  if (manual) return 'Este funcionário não possui a função Alterar preço no caixa.'
  if (hint.quote_item_id)
    return `O orçamento não tem mais ${name} por ${currency(from)}. Volte à quantidade combinada e lance o resto como outro item, a ${currency(to)}.`
  return `O preço de ${name} mudou de ${currency(from)} para ${currency(to)}. Confira o novo total com o cliente e receba novamente.`
}

/** The price before the sale's surcharge. */
export function chargedPrice(
  hint: Fields,
  product: ProductRow,
  expected: number,
  type: SaleLine['product_type'],
  moment: Moment,
): number {
  const manual = Boolean(hint.manual_price_override || hint.priceOverride)
  const surcharged = Boolean(hint.product_surcharge_applied)
  const quote = scheduledPricing533.trustedQuote(hint.pricing_snapshot533) ?? moment.quote
  const own = type === 'service' ? expected : scheduledPrice535(expected, quote.percent, quote.version)

  const claim = surcharged ? (hint.surcharge_base_unit_price ?? hint.price) : hint.price
  const base = changedPrice(claim, own, change => refusalOf(hint, product.name, manual, change), manual)
  if (!surcharged || !(base > 0)) return base

  const config = { ...product, ...productSurchargeConfig(product) }
  validateItemSurcharge(hint, config)
  return surchargePrice(base, config.pos_surcharge_percent)
}
