import type { ScaleLabelProfile } from '../../../common/selling/scale-label'
import { allowedValue } from '../../../common/settings/values'
import { digitsOf } from '../../../common/text'
import { getSetting } from '../../frame/settings'
import { identityOf, type LabelCandidate, productOf } from './candidate'
import { cleanScaleLabelInput, scaleHasValidCheckDigit, scaleNormalizedCode } from './codes'
import { scaleGs1Analysis } from './gs1'
import { scaleAutoCandidates, scaleLegacyCandidate, scaleParseByProfile } from './layouts'
import { type LabelProduct, productsOnLabel, scaleLabelProfile, scaleProductForCandidate } from './products'
import { isConfirmed, pluIn, readAsTaught, refuseUnknownPlu, taughtFor } from './taught'

export type LabelReading = LabelCandidate & { normalizedBarcode: string; reconstructedPrefix: boolean }

type Options = {
  /** The one product that a sample label is read for; no other one is looked at. */
  product?: LabelProduct
  preferredType?: string
}

/** No label is longer, and no shop's PLU shorter than one digit behind a prefix and before a weight. */
const longestCode = 200
const fewestDigits = 6

/**
 * What a code says as a scale's label; null when it is none. A label that two products or two meanings claim is refused:
 * the wrong goods at the wrong price would be noticed by nobody.
 */
export function analyzeScaleLabel(code: unknown, { product, preferredType }: Options = {}): LabelReading | null {
  const cleaned = cleanScaleLabelInput(code)
  if (cleaned.length > longestCode) return null
  const digits = digitsOf(cleaned)
  if (digits.length < fewestDigits) return null
  if (digits.length === 13 && digits.startsWith('2') && !scaleHasValidCheckDigit(digits))
    throw new Error('Etiqueta EAN-13 inválida. Leia novamente o código completo; o dígito verificador não confere.')
  const read = (digits: string) => (product ? readSample(digits, product, preferredType) : readForSale(digits))
  for (const form of [cleaned, ...restored(digits)]) {
    const found = scaleGs1Analysis(form, product) ?? read(digitsOf(form))
    if (found) return { ...found, normalizedBarcode: form, reconstructedPrefix: form !== cleaned }
    if (!product && form === cleaned) refuseUnknownPlu(digits)
  }
  return null
}

/** Some scanners lose the first digits of such a code. */
function restored(digits: string): string[] {
  const lost = { 12: '2', 11: '20' }[digits.length]
  return lost && scaleHasValidCheckDigit(lost + digits) ? [lost + digits] : []
}

const unsureText =
  'Etiqueta com formatos de PLU conflitantes. Confira o PLU do produto e salve uma etiqueta de exemplo antes de vender.'

/** As the product's own sample says, else as the shop's other samples do; before the first one the likeliest way. */
function readForSale(digits: string): LabelCandidate | null {
  const products = productsOnLabel(digits)
  if (!products.length) return null
  const { layouts, content } = taughtFor(digits)
  const readings = plausible(
    layouts.length
      ? layouts.flatMap(layout => {
          const product = scaleProductForCandidate(products, pluIn(digits, layout))
          return (product && readAsTaught(digits, layout, product)) ?? []
        })
      : scaleAutoCandidates(digits, products, undefined, content),
  )
  const learned = learnedReading(digits, products, readings[0])
  const found = learned ?? theOne(readings)
  if (found) scaleProductForCandidate(products, found.productCode)
  if (learned || layouts.length) return found

  const guess = found ?? scaleLegacyCandidate(digits, products, undefined, content)
  if (guess && (guess.quantity > mostKilos || (found && !isFirstGuess(found, digits)))) throw new Error(unsureText)
  return guess
}

/** A sample of a product whose PLU is known may teach a layout that is new to the shop. */
function readSample(digits: string, product: LabelProduct, preferredType?: string): LabelCandidate | null {
  const asTaught = taughtFor(digits).layouts.flatMap(
    layout =>
      readAsTaught(digits, layout, { ...product, scale_code: product.scale_code || pluIn(digits, layout) }) ?? [],
  )
  const readings = plausible(
    asTaught.length ? asTaught : scaleAutoCandidates(digits, [product], product, preferredType),
  )
  const codes = new Set(readings.map(({ productCode }) => scaleNormalizedCode(productCode)))
  // Its zeros may be the PLU's or the figure's, and all later labels would be read like this one.
  if (codes.size > 1) throw new Error('Informe o PLU do produto, como está na balança, e leia a etiqueta novamente.')
  return theOne(readings) ?? scaleLegacyCandidate(digits, [product], product, preferredType)
}

/** The best reading. None may be as good, and none that a scale would print may mean another product. */
function theOne(readings: readonly LabelCandidate[]): LabelCandidate | null {
  const [best] = readings
  if (!best) return null
  const rivals = isClaim(best) ? readings.filter(reading => productOf(reading) !== productOf(best)) : []
  const equals = readings.filter(({ score }) => score === best.score)
  if (rivals.length || new Set(equals.map(identityOf)).size > 1) throw new Error(unsureText)
  return best
}

function learnedReading(
  digits: string,
  products: readonly LabelProduct[],
  best: LabelCandidate | undefined,
): LabelCandidate | null {
  const all = products
    .map(product => scaleParseByProfile(digits, scaleLabelProfile(product), product))
    .filter(found => found !== null)
  const confirmed = all.filter(({ profile }) => isConfirmed(profile))
  const counted = confirmed.length ? confirmed : all
  const [first] = counted
  if (!first) return null
  const doubted = !confirmed.length && best !== undefined && productOf(best) !== productOf(first)
  if (doubted || new Set(counted.map(identityOf)).size > 1)
    throw new Error(
      'A etiqueta corresponde a mais de um produto ou formato de PLU. Abra o produto correto, confira o PLU e o preço por kg, leia a etiqueta de exemplo e salve para confirmar o formato.',
    )
  return first
}

const mostKilos = 100

/** A figure that scales really print, with at most 100 kg or R$ 1.000,00 on one package. */
const isFigure = (valueDigits: number, value: number): boolean =>
  valueDigits >= 5 && valueDigits <= 7 && value < 100_000

const isClaim = ({ profile: { prefixLength = 0, valueDigits = 0 }, rawValue }: LabelCandidate): boolean =>
  prefixLength <= 2 && isFigure(valueDigits, rawValue)

function plausible(readings: LabelCandidate[]): LabelCandidate[] {
  const claims = readings.filter(isClaim)
  return claims.length ? claims : readings
}

/** Behind their "2" most scales print five digits of a PLU, fewer print six, and fewer still four. */
const pluDigitsByUse = [5, 6, 4]

/**
 * By its digits alone the label of PLU 600 could be one of PLU 60: what is likelier is that 600 isn't registered yet. Where
 * the settings name other digits than the usual five, somebody has looked.
 */
function isFirstGuess({ profile }: LabelCandidate, digits: string): boolean {
  const { prefixLength = 0, productDigits = 0, valueDigits = 0 }: ScaleLabelProfile = profile
  const end = prefixLength + productDigits + valueDigits
  const chosen = Number(allowedValue('scale_product_digits', getSetting('scale_product_digits')))
  const likeliest = [chosen, ...pluDigitsByUse]
    .map(pluDigits => end - 1 - pluDigits)
    .find(valueDigits => isFigure(valueDigits, Number(digits.slice(end - valueDigits, end))))
  return likeliest === undefined || likeliest === valueDigits
}
