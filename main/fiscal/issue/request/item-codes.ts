import { validBarcode } from '../../../../common/catalog/gtin'
import { type Fields, textOf } from '../../../../common/fields'
import { firstFilled } from '../../../../common/fiscal/credentials'
import { digitsOf } from '../../../../common/text'

export type ItemCodes = {
  ncm: string
  cest: string
  source: { ncm: 'product' | 'central'; cest: 'product' | 'central'; ncmFallbackReason: string }
}

/** Eight digits, punctuated or not; the zeros that some sheets are filled with are none. */
function validNcm(value: unknown): string {
  const text = textOf(value)
  const digits = digitsOf(text)
  return /^[\d.\s/-]+$/.test(text) && /^\d{8}$/.test(digits) && !/^0+$/.test(digits) ? digits : ''
}

/** What the goods are to the tax office: by the product's own codes, else by the company's. */
export function itemCodes(line: Fields, config: Fields, description: string): ItemCodes {
  const own = validNcm(line.ncm)
  const ncm = own || validNcm(firstFilled(config, 'defaultNcm', 'default_ncm'))
  if (!ncm)
    throw new Error(
      `Produto '${description}': não há NCM válido no produto nem na Tributação padrão. Configure um NCM padrão válido de 8 dígitos ou corrija o produto.`,
    )
  const written = textOf(line.ncm)
  const unused = !own && written ? (/^0+$/.test(digitsOf(written)) ? 'zero_placeholder' : 'invalid_product_format') : ''

  const ownCest = textOf(line.cest)
  const cest = ownCest || firstFilled(config, 'defaultCest', 'default_cest')
  if (cest && digitsOf(cest).length !== 7)
    throw new Error(
      `Produto '${description}': ${ownCest ? 'CEST no cadastro do produto' : 'CEST padrão na Central Fiscal'} inválido. Informe 7 dígitos completos.`,
    )
  return {
    ncm,
    cest: digitsOf(cest),
    source: {
      ncm: own ? 'product' : 'central',
      cest: ownCest ? 'product' : 'central',
      ncmFallbackReason: unused,
    },
  }
}

/** The manufacturer's number of the goods; nothing for a shop's own code. */
export const normalizeValidGtin = (barcode: unknown): string => validBarcode(digitsOf(barcode))
