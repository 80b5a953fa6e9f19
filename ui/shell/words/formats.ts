import { documentText } from '../../../common/documents'
import { foldSearchText, phoneText } from '../../../common/text'

/** For searches by words: no accents, no capitals, one blank between words. */
export const foldWords = (value: unknown): string => foldSearchText(value).replace(/\s+/g, ' ')

/** "Item 2" before "item 10", accents and capitals ignored. */
export const compareTexts = new Intl.Collator('pt-BR', { numeric: true, sensitivity: 'base' }).compare

export const formatPhone = (value: unknown): string => phoneText(value) || '—'
export const formatDocument = (value: unknown): string => documentText(value) || '—'

const numberFormat = (options: Intl.NumberFormatOptions) => {
  const format = new Intl.NumberFormat('pt-BR', options)
  return (value: unknown): string => format.format(Number(value) || 0)
}

/** For unit costs that need more than cents. */
export const formatMoneyPrecise = numberFormat({
  style: 'currency',
  currency: 'BRL',
  minimumFractionDigits: 2,
  maximumFractionDigits: 4,
})
export const formatCompact = numberFormat({ notation: 'compact', maximumFractionDigits: 1 })
export const formatQuantity3 = numberFormat({ maximumFractionDigits: 3 })
export const formatQuantity6 = numberFormat({ maximumFractionDigits: 6 })
/** As a person would type it: no thousands separators. */
export const formatQuantityPlain = numberFormat({ maximumFractionDigits: 6, useGrouping: false })

const reais = numberFormat({ style: 'currency', currency: 'BRL' })
export const formatCents = (cents: unknown): string => reais((Number(cents) || 0) / 100)

export function roundDecimals(value: unknown, decimals = 6): number {
  const factor = 10 ** decimals
  return Math.round((Number(value) || 0) * factor) / factor
}
