import type { LabelConfig, LabelLayout, LabelRequest } from '../../../common/printing/labels'

/* How large everything on a label is: text in CSS pixels, bars in millimetres. What a look asks for itself mostly wins. */

type SizeClass = 'tiny' | 'small' | 'wide' | 'regular'
type Template = LabelConfig['template']
type PriceSize = LabelConfig['priceSize']

function sizeClass({ widthMm, heightMm }: Pick<LabelLayout, 'widthMm' | 'heightMm'>): SizeClass {
  if (heightMm <= 23 || widthMm <= 36) return 'tiny'
  if (heightMm <= 30 || widthMm <= 45) return 'small'
  return widthMm / heightMm >= 2.2 ? 'wide' : 'regular'
}

type Sizes = {
  /** With the height of its lines: two of them are shown. */
  name: readonly [text: number, line: number]
  unit: number
  badge: number
  badgePadding: string
  code: number
  footer: number
  /** Bars give way down to their least height before anything is cut off. */
  bars: number
  leastBars: number
}

const regular: Sizes = {
  ...{ name: [9.6, 10.5], unit: 6.2, badge: 6.7, badgePadding: '0.5mm 1mm', code: 6.6, footer: 6.5 },
  ...{ bars: 9.5, leastBars: 7.5 },
}

const bySize: Record<SizeClass, Partial<Sizes>> = {
  tiny: {
    ...{ name: [7.4, 7.5], unit: 5, badge: 5.4, badgePadding: '0.3mm 0.6mm', code: 5.4, footer: 5 },
    ...{ bars: 5.9, leastBars: 4.6 },
  },
  small: { name: [8.5, 9], bars: 7.8, leastBars: 6 },
  wide: { bars: 8.5 },
  regular: {},
}

const byTemplate: Record<Template, Partial<Sizes>> = {
  complete: {},
  offer: { badge: 7.4, badgePadding: '0.8mm 1.4mm', bars: 7.8 },
  barcode: { code: 7.4, bars: 12, leastBars: 7.3 },
  minimal: { name: [11, 11.5] },
}

const prices: Record<PriceSize, number> = { large: 24, medium: 19, compact: 15 }
const priceByTemplate: Partial<Record<Template, number>> = { offer: 27, barcode: 15, minimal: 28 }
/** The price is what a small label has no room for: here its size wins over its look. */
const priceBySize: Partial<Record<SizeClass, Partial<Record<PriceSize, number>>>> = {
  tiny: { large: 16, medium: 14, compact: 12 },
  small: { large: 20 },
}

/** Around its text, in pixels, and the part of a label's width that it never passes. */
const badgeEdges = 14
export const mostOfBadge = 0.4

/** What has no room here is drawn on a larger label and made smaller as a whole. */
const leastWidth = 30
const leastHeight = 23

export function labelScale({ widthMm, heightMm, paddingMm }: LabelLayout): number {
  return Math.min(1, (widthMm - 2 * paddingMm) / leastWidth, (heightMm - 2 * paddingMm) / leastHeight)
}

export function labelLook(config: LabelRequest, layout: LabelLayout) {
  const size = sizeClass(layout)
  const template = config.template && Object.hasOwn(byTemplate, config.template) ? config.template : 'complete'
  const priceSize = config.priceSize && Object.hasOwn(prices, config.priceSize) ? config.priceSize : 'large'
  const price = priceBySize[size]?.[priceSize] ?? priceByTemplate[template] ?? prices[priceSize]
  const innerWidth = ((layout.widthMm - 2 * layout.paddingMm) / labelScale(layout)) * (96 / 25.4)
  return { size, template, ...regular, ...bySize[size], ...byTemplate[template], price, innerWidth }
}

export type LabelLook = ReturnType<typeof labelLook>

/** Hardly any figure, or capital, is wider than this part of its height. */
const figureWidth = 0.6
const capitalWidth = 0.75

/** A long price is written smaller, with its badge beside it: a part of one would be another price. */
export function priceSizeFor(price: string, badge: string, { price: usual, badge: size, innerWidth }: LabelLook) {
  const longest = Math.max(...badge.split(' ').map(word => word.length))
  const beside = badge && Math.min(longest * size * capitalWidth + badgeEdges, innerWidth * mostOfBadge)
  return Math.min(usual, (innerWidth - Number(beside)) / (price.length * figureWidth))
}
