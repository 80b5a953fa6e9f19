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

/** Who named the price: somebody at the till, a document, or the catalog as the screen last saw it. */
type Origin = 'typed' | 'document' | 'catalog'
type Change = { from: number; to: number }

/**
 * The engine's own price, or another one by somebody who may change prices. An old price of the catalog is nobody's wish:
 * that it has changed is said to everybody, also to those who may sell at any price.
 */
function changedPrice(claim: unknown, own: number, origin: Origin, refusal: (change: Change) => string): number {
  const claimed = claim !== undefined && claim !== null && claim !== ''
  if (!claimed || (origin !== 'typed' && toCents(claim) === toCents(own))) return own
  if (origin === 'catalog' || !hasPermission(state.currentOperator, 'pos_price_edit'))
    throw new Error(refusal({ from: cents(claim), to: own }))
  return cents(claim)
}

/** What a line of a document costs: as agreed there, unless somebody who may do so changed it. */
export function priceInDocument(hint: Fields, agreed: number): number {
  const name = textOf(hint.name) || 'um item'
  const refusal = ({ to }: Change) =>
    `O preço combinado de ${name} é ${currency(to)}. Abra o documento desta venda novamente antes de receber.`
  return decimals(positive(changedPrice(hint.price, agreed, 'document', refusal)), 8)
}

const refusals: Record<Origin, (name: string, from: string, to: string) => string> = {
  typed: () => 'Este funcionário não possui a função Alterar preço no caixa.',
  document: (name, from, to) =>
    `O orçamento não tem mais ${name} por ${from}. Volte à quantidade combinada e lance o resto como outro item, a ${to}.`,
  catalog: (name, from, to) =>
    `O preço de ${name} mudou de ${from} para ${to}. Confira o novo total com o cliente e receba novamente.`,
}

/** The price before the sale's surcharge. */
export function chargedPrice(
  hint: Fields,
  product: ProductRow,
  expected: number,
  type: SaleLine['product_type'],
  moment: Moment,
): number {
  const surcharged = Boolean(hint.product_surcharge_applied)
  const quote = scheduledPricing533.trustedQuote(hint.pricing_snapshot533) ?? moment.quote
  const own = type === 'service' ? expected : scheduledPrice535(expected, quote.percent, quote.version)

  const claim = surcharged ? (hint.surcharge_base_unit_price ?? hint.price) : hint.price
  const origin =
    hint.manual_price_override || hint.priceOverride ? 'typed' : hint.quote_item_id ? 'document' : 'catalog'
  const base = changedPrice(claim, own, origin, ({ from, to }) =>
    refusals[origin](product.name, currency(from), currency(to)),
  )
  if (!surcharged || !(base > 0)) return base

  const config = { ...product, ...productSurchargeConfig(product) }
  validateItemSurcharge(hint, config)
  return surchargePrice(base, config.pos_surcharge_percent)
}
