/*
 * Reads codes with bracketed GS1 fields: the GTIN picks the product, a net weight or an amount
 * gives the figure, and scaleCandidateQuantity turns it into kilos and a total.
 */
import { textOf } from '../../../common/fields'
import { digitsOf } from '../../../common/text'
import { type LabelCandidate, scaleCandidateQuantity } from './candidate'
import { type LabelProduct, productsWithBarcode } from './products'

/** A label whose figures say themselves what they are: "(01)07890000000017(3102)000875" is 8.75 kg of that product. */
export function scaleGs1Analysis(code: string, given?: LabelProduct): LabelCandidate | null {
  if (!code.includes('(')) return null
  const gtin = /\(01\)(\d{14})/.exec(code)?.[1]
  const weight = /\(310([0-6])\)(\d{6})/.exec(code)
  // Field 393 has three digits of currency before the amount, which are skipped. "(3922)2990"
  // gives two places and 2990, so 29.90.
  const price = /\(392([0-6])\)(\d{1,15})/.exec(code) ?? /\(393([0-6])\)\d{3}(\d{1,15})/.exec(code)
  const [, places, value] = weight ?? price ?? []
  if (!value) return null
  const product = given ? isOf(given, gtin) && given : gtin && productWith(gtin)
  if (!product) return null
  const amounts = scaleCandidateQuantity(product, value, weight ? 'weight' : 'price', Number(places))
  // A price label of a product without a price comes to zero kilos and is no reading.
  if (!amounts.quantity) return null
  return {
    ...{ ...amounts, product, productCode: textOf(product.scale_code), rawValue: Number(value) },
    profile: { symbology: 'GS1-128', gtin, valueType: amounts.mode },
    score: 2000,
  }
}

/**
 * A given product is accepted when the code names no GTIN at all.
 */
const isOf = ({ barcode }: LabelProduct, gtin = ''): boolean => !gtin || digitsOf(barcode) === gtin

function productWith(gtin: string): LabelProduct | undefined {
  const found = productsWithBarcode(gtin)
  if (found.length > 1)
    throw new Error(
      `Código de barras ${gtin} cadastrado em mais de um produto: ${found.map(({ name }) => name).join(', ')}. Abra Produtos → Códigos repetidos.`,
    )
  return found[0]
}
