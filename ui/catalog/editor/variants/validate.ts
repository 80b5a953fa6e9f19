import { type Fields, textOf } from '../../../../common/fields'
import { parseProductAttributes } from '../../../../common/pricing/fractions'
import { sizeColourKey } from '../../../shell/tables/products/sizes'

const isActive = ({ active }: Fields) => active !== 0 && active !== '0'
const isNumber = (value: unknown) => Number.isFinite(Number(value ?? 0))

/** The first thing wrong with a garment's sizes and colours, in words; an empty text when all is well. */
export function validateFashionVariants(variants: readonly Fields[]): string {
  const pairs = new Set<string>()
  const codes = { barcode: new Set<string>(), sku: new Set<string>() }
  for (const [at, variant] of variants.entries()) {
    const name = textOf(variant.name)
    if (!name) return `Dê um tamanho, cor ou nome à variação ${at + 1}.`
    const { size, color, credit_price } = parseProductAttributes(variant)
    if (isActive(variant) && (textOf(size) || textOf(color))) {
      const pair = sizeColourKey(textOf(size), textOf(color))
      if (pairs.has(pair)) return `Tamanho e cor repetidos: ${name}. Edite a variação existente.`
      pairs.add(pair)
    }
    for (const [field, called] of [
      ['barcode', 'Código de barras repetido'],
      ['sku', 'Código interno repetido'],
    ] as const) {
      const code = textOf(variant[field]).toLowerCase()
      if (code && codes[field].has(code)) return `${called}: ${variant[field]}.`
      codes[field].add(code)
    }
    if (![variant.price, variant.cost, variant.stock, variant.min_stock].every(isNumber))
      return `Confira os valores de ${name}.`
    if (isActive(variant) && !(Number(variant.price) > 0)) return `Informe o preço à vista de ${name}.`
    if (textOf(credit_price) && !(Number(credit_price) >= 0)) return `Confira o preço a prazo de ${name}.`
  }
  return ''
}
