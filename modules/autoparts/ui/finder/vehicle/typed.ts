import { plateLength } from '../../../common/plate'

/** "uno 2012" is a model and its year. Without the blank, or with a dash, it is a plate of the older kind. */
const modelAndYear = /^(.*\S)\s+((?:19|20)\d\d)$/

const signs = (text: string) => (modelAndYear.test(text.trim()) ? '' : text.toUpperCase().replace(/[^A-Z0-9]/g, ''))

/** Letters and figures where a Brazilian plate has them: "POP 110i" has as many, yet is none. */
export const typedPlate = (text: string): string => /^[A-Z]{3}\d[A-Z0-9]\d{2}$/.exec(signs(text))?.[0] ?? ''

/** Plates of other countries have their letters elsewhere: whatever is as long is worth a question. */
export const mayBePlate = (text: string): boolean => signs(text).length === plateLength

/** The year is no part of a model's name. */
export function typedModel(text: string): { query: string; year: number } {
  const [, query = text, year = 0] = modelAndYear.exec(text) ?? []
  return { query, year: Number(year) }
}
