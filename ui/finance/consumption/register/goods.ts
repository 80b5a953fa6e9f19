import { type Fields, idOf, isSet, listOf, numberOf, positive, textOf } from '../../../../common/fields'
import { productAsSold, variantFractionStockInfo } from '../../../../common/pricing/fractions'
import { baseUnitOf } from '../../../../common/pricing/package'
import { decimals } from '../../../../common/pricing/rounding'
import { formatQuantity3 } from '../../../shell/words/formats'

/** Something that can be used up: a product, one of its sizes, or a portion of it. */
export type Usable = {
  key: string
  productId: number
  variantId: number
  name: string
  variantName: string
  unit: string
  /** Of the size, or how many portions are left. */
  stock: number
  cost: number
  codes: string[]
}

export type UsedLine = Usable & { quantity: number }

export function usableGoods(product: Fields): Usable[] {
  const usable = (of: Fields, change: Partial<Usable> = {}): Usable => ({
    key: `${idOf(product.id)}:${change.variantId ?? 0}`,
    productId: idOf(product.id),
    variantId: 0,
    name: textOf(product.name),
    variantName: '',
    unit: textOf(product.unit) || 'UN',
    stock: numberOf(of.stock),
    cost: positive(of.cost) || positive(product.cost),
    codes: [of.sku, of.barcode].map(textOf).filter(Boolean),
    ...change,
  })
  const inPortions = isSet(product.fraction_sale_enabled)
  const variants = listOf(product.variants)
    .filter(({ active }) => active !== 0 && active !== false)
    .map(variant => {
      const named = { variantId: idOf(variant.id), variantName: textOf(variant.name) || 'Variação' }
      const portion = variantFractionStockInfo(product, variant).enabled
      return usable(
        variant,
        portion ? { ...named, unit: 'UN', cost: positive(productAsSold(product, {}, variant).cost) } : named,
      )
    })
  // What is sold in portions can be used up by the litre, too.
  const whole = inPortions ? usable(product, { unit: baseUnitOf(product) }) : usable(product)
  return inPortions || !variants.length ? [whole, ...variants] : variants
}

const measured = ['KG', 'G', 'MG', 'L', 'LT', 'ML', 'M', 'MT', 'CM', 'MM', 'M2', 'M3']

/** What the buttons beside a quantity add or take away, and the least that they leave. */
export const stepOf = ({ unit }: Pick<Usable, 'unit'>): number => (measured.includes(unit.toUpperCase()) ? 0.001 : 1)

/** The quantity after a press of one of them: never more than there is. */
export function stepped(line: UsedLine, direction: 1 | -1): number {
  const step = stepOf(line)
  return decimals(Math.min(line.stock, Math.max(step, line.quantity + direction * step)), 3)
}

/** The same thing again is one step more of it. */
export function withOneMore(lines: readonly UsedLine[], found: Usable): UsedLine[] {
  if (!lines.some(({ key }) => key === found.key)) return [...lines, { ...found, quantity: 1 }]
  return lines.map(line => (line.key === found.key ? { ...line, quantity: stepped(line, 1) } : line))
}

export const costOf = (lines: readonly UsedLine[]): number =>
  lines.reduce((sum, { cost, quantity }) => sum + cost * quantity, 0)

/** Why these cannot be booked yet; empty when they can. */
export function obstacleOf(lines: readonly UsedLine[]): string {
  if (!lines.length) return 'Adicione pelo menos um produto.'
  const wrong = lines.find(({ quantity, stock }) => !(quantity > 0) || quantity > stock + 0.000001)
  return wrong ? `Confira a quantidade de ${wrong.name}. Use até ${formatQuantity3(wrong.stock)} ${wrong.unit}.` : ''
}
