import { type Fields, textOf } from '../../../../common/fields'
import { parseProductAttributes } from '../../../../common/pricing/fractions'
import { sizeColourKey } from '../../../shell/words/products/sizes'
import { isActive } from './variants'

const isNumber = (value: unknown) => Number.isFinite(Number(value ?? 0))

/** What a variant has in common with an earlier one and must have alone, each with that one's name. */
export type Repeated = { size?: string; barcode?: string; sku?: string }

export function repeatedInVariants(variants: readonly Fields[]): Repeated[] {
  const seen = { size: new Map<string, string>(), barcode: new Map<string, string>(), sku: new Map<string, string>() }
  return variants.map((variant, at) => {
    const { size, color } = parseProductAttributes(variant)
    const pair = sizeColourKey(textOf(size), textOf(color))
    const own = {
      size: isActive(variant) && pair !== sizeColourKey('', '') ? pair : '',
      barcode: textOf(variant.barcode).toLowerCase(),
      sku: textOf(variant.sku).toLowerCase(),
    }
    const repeated: Repeated = {}
    for (const field of ['size', 'barcode', 'sku'] as const) {
      const earlier = own[field] && seen[field].get(own[field])
      if (earlier) repeated[field] = earlier
      else if (own[field]) seen[field].set(own[field], textOf(variant.name) || `variação ${at + 1}`)
    }
    return repeated
  })
}

/** Where a cell of the table is found when it must be put right. */
export const cellName = (column: string, at: number) => `variant_${column}_${at + 1}`

/** The first thing wrong with a garment's sizes and colours, and the cell in which it stands. */
export function fashionVariantProblem(variants: readonly Fields[]): { message: string; field: string } | undefined {
  const repeated = repeatedInVariants(variants)
  for (const [at, variant] of variants.entries()) {
    const wrong = (message: string, column = 'name') => ({ message, field: cellName(column, at) })
    const name = textOf(variant.name)
    if (!name) return wrong(`Dê um tamanho, cor ou nome à variação ${at + 1}.`)
    const { size, barcode, sku } = repeated[at]!
    if (size) return wrong(`Tamanho e cor repetidos: ${name}. Edite a variação existente.`, 'color')
    if (barcode) return wrong(`Código de barras repetido: ${variant.barcode}.`, 'barcode')
    if (sku) return wrong(`Código interno repetido: ${variant.sku}.`)
    if (![variant.price, variant.cost, variant.stock, variant.min_stock].every(isNumber))
      return wrong(`Confira os valores de ${name}.`)
    if (isActive(variant) && !(Number(variant.price) > 0)) return wrong(`Informe o preço à vista de ${name}.`, 'price')
    const { credit_price } = parseProductAttributes(variant)
    if (textOf(credit_price) && !(Number(credit_price) >= 0)) return wrong(`Confira o preço a prazo de ${name}.`)
  }
  return undefined
}

/** The same in words; an empty text when all is well. */
export const validateFashionVariants = (variants: readonly Fields[]): string =>
  fashionVariantProblem(variants)?.message ?? ''
