import { isValidCpfCnpj } from '../../../common/documents'

/** Who was looked for by name and is new begins with it. A number names nobody, nor does a company's document with letters. */
export const nameSought = (words: string): string => (/\p{L}/u.test(words) && !isValidCpfCnpj(words) ? words : '')
