import { type Fields, isSet, numberOf, positive, textOf, writtenNumber } from '../../common/fields'
import { roundCurrency } from '../../common/money'
import { isMeterProduct, isPortion, isWeightProduct } from '../../common/pricing/catalog-price'
import { decimals } from '../../common/pricing/rounding'
import { digitsOf } from '../../common/text'
import { formatQuantity3 } from '../shell/words/formats'

/** No line of a sale holds more; what is longer was a code. */
export const MAX_QUANTITY = 99_999
export const tooMany = 'A quantidade é grande demais. O máximo por item é 99.999.'

/** A quantity that costs something: half a gram of bread does not. */
export const hasBillableAmount = (quantity: unknown, price: unknown): boolean =>
  roundCurrency(numberOf(quantity) * numberOf(price)) >= 0.01

/** The smallest number of grams or millimetres that costs a cent. */
export function minimumBillableQuantity(price: unknown): number {
  const unitPrice = numberOf(price)
  if (!(unitPrice > 0)) return 0
  const thousandths = Math.max(1, Math.ceil(5 / unitPrice - 1e-9))
  return hasBillableAmount(thousandths / 1000, unitPrice) ? thousandths : thousandths + 1
}

/** Pieces as typed. "1.250" are more than a thousand: nobody counts thousandths of a piece. */
export function parsePieces(text: string): number {
  const typed = text.replace(/\s/g, '')
  return Number((/^[1-9]\d{0,2}(\.\d{3})+(,|$)/.test(typed) ? typed.replaceAll('.', '') : typed).replace(',', '.'))
}

/**
 * The line shows "350 g" and "1,2 kg": whoever types the unit as well means just that. Without one it is grams, but "1,5"
 * is a kilo and a half: nobody sells parts of so few grams. Three decimals are the grams of a kilo, however many there are.
 */
function thousandthsOf(text: unknown): number {
  const [, figure, unit] = /^([\d.,]+)\s*(kg|g|mm?)?$/i.exec(textOf(text)) ?? []
  if (!figure) return Number(digitsOf(text)) / 1000
  if (/^(kg|m)$/i.test(unit ?? '')) return writtenNumber(figure)
  const value = parsePieces(figure)
  const isWhole = /,\d{3}$/.test(figure) || (value < 50 && /[.,]/.test(figure))
  return !unit && isWhole ? value : decimals(value / 1000, 3)
}

/** Grams as typed, in kilograms. */
export const parseGramsInput = thousandthsOf
/** Millimetres as typed, in metres. */
export const parseMillimetresInput = thousandthsOf

export const isMeasured = (line: Fields): boolean => isWeightProduct(line) || isMeterProduct(line)

const pieces = ['UN', 'PC', 'SERV', '']

/** In what a line that isn't measured is counted. Bills may hold portions in the measure of their content. */
const countedIn = (line: Fields): string => (isPortion(line) ? 'UN' : textOf(line.unit))

/** Sold by the piece, whose unit goes without saying; a box beside its bottles must be named. */
export const isCounted = (line: Fields): boolean => !isMeasured(line) && pieces.includes(countedIn(line).toUpperCase())

/** The figure and its unit apart: the unit is written smaller. */
export function quantityParts(line: Fields): { figure: string; unit: string } {
  const quantity = numberOf(line.quantity)
  if (isWeightProduct(line))
    return quantity < 1
      ? { figure: formatQuantity3(Math.round(quantity * 1000)), unit: 'g' }
      : { figure: formatQuantity3(quantity), unit: 'kg' }
  if (isMeterProduct(line)) return { figure: formatQuantity3(quantity), unit: 'm' }
  return { figure: formatQuantity3(quantity), unit: countedIn(line) }
}

export function formatWeight(kilograms: unknown): string {
  const { figure, unit } = quantityParts({ quantity: kilograms, unit: 'KG' })
  return `${figure} ${unit}`
}

export function formatQuantityWithUnit(line: Fields): string {
  const { figure, unit } = quantityParts(line)
  return `${figure} ${unit}`.trim()
}

/** A line of the sale in a few words: "12 × Leite", "1,14 kg Banana", "1 CX Cerveja", "1 × Camiseta • Azul M". */
export function lineText(line: Fields): string {
  const quantity = isCounted(line) ? `${formatQuantity3(line.quantity)} ×` : formatQuantityWithUnit(line)
  const which = [line.name, line.variant_name, line.fraction_preset_label].map(textOf).filter(Boolean)
  return `${quantity} ${which.join(' • ')}`
}

/** What the price from a minimum quantity on saves on a line. */
export const quantityPriceDiscount = (line: Fields): number =>
  isSet(line.quantity_price_applied)
    ? roundCurrency(positive(numberOf(line.standard_unit_price) - numberOf(line.price)) * numberOf(line.quantity))
    : 0
