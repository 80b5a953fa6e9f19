import { randomBytes } from 'node:crypto'
import { sha256 } from '../../../frame/sha256'

/*
 * A voucher's code is sixteen hexadecimal digits, which people type. A scanner reads the same number in decimal: that
 * fits a narrow receipt as a barcode.
 */

const scanMark = '97'
const largest = 2n ** 64n - 1n

export const newVoucherCode = (): string => written(randomBytes(8).toString('hex').toUpperCase())

const written = (digits: string) => `CR-${digits.match(/.{4}/g)!.join('-')}`

/** Says of a code that somebody has typed which return it came with. Far too short to find the code by it. */
export const voucherMark = (code: string): string => sha256(code).slice(0, 8)

/** What barcode and QR code say: always 22 digits. */
export function scanCode(code: string): string {
  const digits = code.replaceAll('-', '').replace(/^CR/, '')
  if (!/^[0-9A-F]{16}$/.test(digits)) throw new Error('Código de crédito inválido.')
  return scanMark + BigInt(`0x${digits}`).toString().padStart(20, '0')
}

/** A typed or scanned code without its marks; empty for a number that no voucher can have. */
export function normalizeCode(text: unknown): string {
  const typed = String(text ?? '')
    .trim()
    .toUpperCase()
  if (!/^97\d{20}$/.test(typed)) return typed.replace(/[^A-Z0-9]/g, '')
  const number = BigInt(typed.slice(scanMark.length))
  return number > largest ? '' : `CR${number.toString(16).toUpperCase().padStart(16, '0')}`
}

/** The code as it is stored, for a typed or scanned one; empty when it can be no voucher's. */
export function storedCode(text: unknown): string {
  const compact = normalizeCode(text)
  return /^CR[0-9A-F]{16}$/.test(compact) ? written(compact.slice(2)) : ''
}
