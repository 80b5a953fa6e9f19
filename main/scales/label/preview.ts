import { positive, textOf } from '../../../common/fields'
import type { ScaleLabelFormat, ScaleLabelPreview, ScaleLabelSample } from '../../../common/selling/scale-label'
import { digitsOf } from '../../../common/text'
import { analyzeScaleLabel } from './analyze'
import { labelMode } from './candidate'
import { scaleLabelResult } from './result'
import { taughtFor } from './taught'

/**
 * Reads a sample label for the product that is being edited, once as a price and once as a weight. What is printed on the
 * package tells which of them is meant.
 */
export function previewScaleLabel(sample: ScaleLabelSample): ScaleLabelPreview {
  const { barcode, product, preferredType } = sample
  const price = positive(product?.price)
  const alternatives: ScaleLabelFormat[] = []
  for (const mode of ['price', 'weight'] as const) {
    const reading = analyzeScaleLabel(barcode, {
      product: {
        ...{ name: textOf(product?.name), price, barcode: textOf(product?.barcode) },
        ...{ scale_code: textOf(product?.scale_code), scale_label_value_type: mode, scale_label_profile: '' },
      },
      preferredType: mode,
    })
    if (!reading || alternatives.some(known => known.mode === reading.mode)) continue
    const format = scaleLabelResult(reading, barcode)
    alternatives.push({ ...format, profile: { ...format.profile, learnedVersion: 3, pluKnown: true } })
  }
  const [first] = alternatives
  if (!first)
    return {
      matched: false,
      message: 'Formato não identificado. Confira o código completo e o PLU deste produto.',
    }

  const total = printedFigure(sample.printedTotal)
  const weight = printedFigure(sample.printedWeight)
  const compared = total !== null || weight !== null
  // A price buys no weight yet: the label would be taken for one with a weight, whatever it is.
  if (!price && !compared && first.profile?.symbology !== 'GS1-128')
    throw new Error('Informe o preço por kg do produto antes de ler a etiqueta.')
  const agreeing = alternatives.filter(
    ({ embeddedTotal, quantity }) =>
      (total === null || Math.abs(embeddedTotal - total) <= 0.011) &&
      (weight === null || Math.abs(quantity - weight) <= 0.00051),
  )
  if (!agreeing.length)
    throw new Error(
      'Nenhum formato confere com os valores impressos. Confira o PLU, o preço por kg e o código completo.',
    )
  const { content } = taughtFor(digitsOf(first.normalizedBarcode))
  const wanted = [preferredType, product?.scale_label_value_type, content].find(labelMode)
  const chosen = agreeing.length === 1 ? agreeing[0]! : (agreeing.find(({ mode }) => mode === wanted) ?? first)
  const confirmed = alternatives.length === 1 || (compared && agreeing.length === 1)
  return { ...chosen, alternatives, confirmed, requiresConfirmation: !confirmed }
}

/** As it was typed from the label: "1.234,50". Null when nothing was. */
function printedFigure(typed: unknown): number | null {
  const text = textOf(typed)
  if (!text) return null
  const figure = Number(text.includes(',') ? text.replaceAll('.', '').replace(',', '.') : text)
  if (!(figure > 0)) throw new Error('Informe o total ou peso positivo impresso na etiqueta.')
  return figure
}
