import type { ScaleLabelProfile } from '../../../common/selling/scale-label'
import { digitsOf } from '../../../common/text'
import { state } from '../../frame/state'
import { identityOf, type LabelCandidate, productOf } from './candidate'
import { cleanScaleLabelInput, scaleHasValidCheckDigit } from './codes'
import { scaleGs1Analysis } from './gs1'
import { scaleAutoCandidates, scaleLegacyCandidate, scaleParseByProfile } from './layouts'
import {
  type LabelProduct,
  productsOnLabel,
  scaleLabelProfile,
  scaleProductForCandidate,
  taughtValueLengths,
} from './products'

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
export function analyzeScaleLabel(code: unknown, options: Options = {}): LabelReading | null {
  const cleaned = cleanScaleLabelInput(code)
  if (cleaned.length > longestCode) return null
  const digits = digitsOf(cleaned)
  if (digits.length < fewestDigits) return null
  if (digits.length === 13 && digits.startsWith('2') && !scaleHasValidCheckDigit(digits))
    throw new Error('Etiqueta EAN-13 inválida. Leia novamente o código completo; o dígito verificador não confere.')
  for (const form of [cleaned, ...restored(digits)]) {
    const found = scaleGs1Analysis(form, options.product) ?? readDigits(digitsOf(form), options)
    if (found) return { ...found, normalizedBarcode: form, reconstructedPrefix: form !== cleaned }
  }
  return null
}

/** Some scanners lose the first digits of such a code. */
function restored(digits: string): string[] {
  const lost = { 12: '2', 11: '20' }[digits.length]
  return lost && scaleHasValidCheckDigit(lost + digits) ? [lost + digits] : []
}

function readDigits(digits: string, { product, preferredType }: Options): LabelCandidate | null {
  const products = product ? [product] : productsOnLabel(digits)
  if (!products.length) return null
  const assertOnePlu = (found: LabelCandidate) => {
    if (!product) scaleProductForCandidate(products, found.productCode)
    return found
  }
  const splits = decisive(scaleAutoCandidates(digits, products, product, preferredType), digits.length)
  const learned = learnedReading(digits, products, splits[0])
  if (learned) return assertOnePlu(learned)

  const [best] = splits
  if (!best) return scaleLegacyCandidate(digits, products, product)
  const rivals = isClaim(best) ? splits.filter(split => productOf(split) !== productOf(best)) : []
  const equals = splits.filter(({ score }) => score === best.score)
  if (rivals.length || new Set(equals.map(identityOf)).size > 1)
    throw new Error(
      'Etiqueta com formatos de PLU conflitantes. Confira o PLU do produto e salve uma etiqueta de exemplo antes de vender.',
    )
  return assertOnePlu(best)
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

const isConfirmed = ({ learnedVersion }: ScaleLabelProfile): boolean => Number(learnedVersion) >= 2

/** The layouts that scales really print, with at most 100 kg or R$ 1.000,00 on one package. */
const isClaim = ({ profile: { prefixLength = 0, valueDigits = 0 }, rawValue }: LabelCandidate): boolean =>
  prefixLength <= 2 && valueDigits >= 5 && valueDigits <= 7 && rawValue < 100_000

/**
 * The splits that count. By its digits alone the label of PLU 1 could be one of PLU 10, so all labels of a shop are read
 * as the samples that somebody has compared and saved.
 */
function decisive(splits: LabelCandidate[], length: number): LabelCandidate[] {
  const claims = splits.filter(isClaim)
  if (!claims.length) return splits
  const lengths = state.databaseOpen ? [...taughtValueLengths(length)] : []
  const asTaught = lengths.length === 1 ? claims.filter(({ profile }) => profile.valueDigits === lengths[0]) : []
  return asTaught.length ? asTaught : claims
}
