import { plateLength } from '../../../common/plate'
import { typedModel } from '../../../common/vehicle'

const signs = (text: string) => (typedModel(text).year ? '' : text.toUpperCase().replace(/[^A-Z0-9]/g, ''))

/** Letters and figures where a Brazilian plate has them: "POP 110i" has as many, yet is none. */
export const typedPlate = (text: string): string => /^[A-Z]{3}\d[A-Z0-9]\d{2}$/.exec(signs(text))?.[0] ?? ''

/** Plates of other countries have their letters elsewhere: whatever is as long is worth a question. */
export const mayBePlate = (text: string): boolean => signs(text).length === plateLength

/** Whoever is asked for the year types it right behind the model: "brisa" and "2" are "brisa 2". */
export const withYear = (model: string, next: string): string =>
  next.startsWith(model) && /^\d/.test(next.slice(model.length))
    ? `${model.trimEnd()} ${next.slice(model.length)}`
    : next
