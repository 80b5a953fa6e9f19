import { digitsOf, normalizedImportHeader } from '../../../common/text'

const units: Record<string, string[]> = {
  KG: ['kg', 'quilo', 'quilos', 'kilograma', 'quilograma'],
  CX: ['cx', 'caixa', 'caixas'],
  PAC: ['pac', 'pct', 'pacote', 'pacotes', 'pack'],
  PC: ['pc', 'peca', 'pecas'],
  L: ['l', 'litro', 'litros'],
  ML: ['ml', 'mililitro', 'mililitros'],
  M: ['m', 'metro', 'metros'],
}

export function normalizeImportedUnit(value: unknown): string {
  const key = normalizedImportHeader(value).replaceAll(' ', '')
  return Object.keys(units).find(unit => units[unit]!.includes(key)) ?? 'UN'
}

/** A code that became a number on its way: "22030000.0". */
const withoutDecimals = (value: unknown): string =>
  String(value ?? '')
    .trim()
    .replace(/[.,]0+$/, '')

/** A fiscal code of so many digits, or nothing. Spreadsheets lose the leading zero of an NCM. */
export function normalizeImportedFiscalDigits(value: unknown, length: number): string {
  const digits = digitsOf(withoutDecimals(value))
  const whole = length === 8 && digits.length === 7 ? `0${digits}` : digits
  return whole.length === length ? whole : ''
}

/** Where goods come from, as a code from 0 to 8, out of the code or its description. */
export function normalizeImportedOrigin(value: unknown, fallback: unknown = '0'): string {
  const key = normalizedImportHeader(withoutDecimals(value))
  const code = /(?:^| )([0-8])(?: |$)/.exec(key)
  if (code) return code[1]!
  if (key.includes('estrangeir') && /mercado interno|adquirid/.test(key)) return '2'
  if (/estrangeir|importacao direta/.test(key)) return '1'
  if (/nacional|brasil/.test(key)) return '0'
  return /^[0-8]/.exec(String(fallback ?? '').trim())?.[0] ?? '0'
}

const no = new Set(['n', 'nao', 'inativo', 'desativado', '0', 'false'])

export const parseImportActive = (value: unknown): 0 | 1 => (no.has(normalizedImportHeader(value)) ? 0 : 1)
