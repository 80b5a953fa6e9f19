import { isValidCpfCnpj } from '../../../common/documents'
import { codeAmongKeys } from '../../shell/scanner/codes'

/** Who was looked for by name and is new begins with it. A number names nobody, nor does a company's document with letters. */
export const nameSought = (words: string): string => (/\p{L}/u.test(words) && !isValidCpfCnpj(words) ? words : '')

/** The printed code of a product that was read where somebody is looked for; "" for a name, a document or a phone number. */
export const goodsCode = (words: string): string =>
  codeAmongKeys(words.trim(), { ms: Number.POSITIVE_INFINITY, expected: 'codes' })
