import { checkDigit } from '../documents'

export const accessKeyLength = 44

/**
 * An invoice's access key without the blanks and marks between its figures. It holds its issuer's CNPJ as it is, letters
 * included; "NFe" before it, as in the files' own ids, is no part of it.
 */
export const bareAccessKey = (value: unknown): string =>
  String(value ?? '')
    .toUpperCase()
    .replace(/^\s*(NFE|CTE)(?=[\s\d])/, '')
    .replace(/[^A-Z\d]/g, '')

/** Whether it has a key's form; its last digit is not asked. */
export const isAccessKey = (key: string): boolean => /^\d{6}[A-Z\d]{12}\d{26}$/.test(key)

/** Its last digit follows from all others. */
export const isProvenAccessKey = (key: string): boolean =>
  isAccessKey(key) && Number(key.at(-1)) === checkDigit(key.slice(0, -1))

/** Whose invoice it is. */
export const issuerOfKey = (key: string): string => (isAccessKey(key) ? key.slice(6, 20) : '')
