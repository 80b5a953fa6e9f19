import { positive } from '../../../common/fields'
import { roundTo } from '../../../common/pricing/rounding'
import { lineTotal } from '../../../common/pricing/totals'
import type { ScaleLabelMode, ScaleLabelProfile } from '../../../common/selling/scale-label'
import { scaleNormalizedCode } from './codes'
import type { LabelProduct } from './products'

/** One way to read a label. */
export type LabelCandidate = Amounts & {
  product: LabelProduct
  /** The PLU's digits as they were read. */
  productCode: string
  rawValue: number
  profile: ScaleLabelProfile
  score: number
}

type Amounts = {
  quantity: number
  embeddedWeight: number
  embeddedTotal: number
  mode: ScaleLabelMode
  decimals: number
}

export const labelMode = (type: unknown): ScaleLabelMode | null => (type === 'price' || type === 'weight' ? type : null)

/** What a label's figures come to. A label with a price weighs what that price buys. */
export function scaleCandidateQuantity(
  product: Pick<LabelProduct, 'price'>,
  value: unknown,
  mode: ScaleLabelMode,
  places?: number,
): Amounts {
  const decimals = Math.min(6, Math.max(0, places ?? (mode === 'weight' ? 3 : 2)))
  const figure = positive(value) / 10 ** decimals
  const price = positive(product.price)
  const total = mode === 'price' ? roundTo(figure, 2) : 0
  const quantity = mode === 'weight' ? roundTo(figure, 3) : price ? roundTo(total / price, 3) : 0
  const embeddedTotal = mode === 'weight' ? lineTotal(price, quantity) : total
  return { quantity, embeddedWeight: quantity, embeddedTotal, mode, decimals }
}

/** Two readings with the same identity sell the same goods. */
export const identityOf = ({ product, mode, rawValue, decimals }: LabelCandidate): string =>
  [product.id ?? `PLU ${scaleNormalizedCode(product.scale_code)}`, mode, rawValue, decimals].join()

export const productOf = ({ product }: LabelCandidate): string =>
  String(product.id ?? `PLU ${scaleNormalizedCode(product.scale_code)}`)
