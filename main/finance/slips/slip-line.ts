import { shiftDate } from '../../../common/dates'
import { checkDigit } from '../../../common/documents'
import { roundCurrency } from '../../../common/money'
import { digitsOf } from '../../../common/text'

/** The digits that a bank slip is paid by: typed, under the bars, or of a tax or utility bill. */
export type SlipLine = {
  kind: 'bank-slip' | 'barcode' | 'collection'
  digits: string
  bankCode: string
  /** Empty where the slip has none. */
  dueDate: string
  /** 0 where the payer says how much. */
  amount: number
  dueFactor: string
}

const banks: Record<string, string> = {
  '001': 'Banco do Brasil',
  '033': 'Santander',
  '104': 'Caixa Econômica Federal',
  '237': 'Bradesco',
  '260': 'Nubank',
  '341': 'Itaú',
  '422': 'Safra',
  '748': 'Sicredi',
  '756': 'Sicoob',
}

export const bankName = (code: string): string => banks[code] ?? (code && `Banco ${code}`)

/** Four digits count the days. At 9999 they began again at 1000. */
export function dueDateFromFactor(factor: unknown): string {
  const days = Number(factor)
  if (!Number.isInteger(days) || days <= 0) return ''
  return days >= 1000 ? shiftDate('2025-02-22', days - 1000) : shiftDate('1997-10-07', days)
}

function parseSlipDigits(value: unknown): SlipLine | undefined {
  const digits = digitsOf(value)
  const line = (kind: SlipLine['kind'], factorAt: number): SlipLine => {
    const dueFactor = digits.slice(factorAt, factorAt + 4)
    return {
      kind,
      digits,
      bankCode: digits.slice(0, 3),
      dueDate: dueDateFromFactor(dueFactor),
      amount: roundCurrency(Number(digits.slice(factorAt + 4, factorAt + 14)) / 100),
      dueFactor,
    }
  }
  if (digits.length === 47) return line('bank-slip', 33)
  if (digits.length === 44) return line('barcode', 5)
  if (digits.length === 48 && digits.startsWith('8'))
    return { kind: 'collection', digits, bankCode: '', dueDate: '', amount: 0, dueFactor: '' }
  return undefined
}

/** The digit that proves the others: doubled in turn from the right, a sum above 9 counted by its own digits. */
function checkDigitOfSlips(digits: string): number {
  const sum = [...digits].reverse().reduce((total, digit, at) => {
    const product = Number(digit) * (at % 2 ? 1 : 2)
    return total + (product > 9 ? product - 9 : product)
  }, 0)
  return (10 - (sum % 10)) % 10
}

/** Each part of the line, followed by the digit that proves it. A barcode has none. */
const parts: Record<SlipLine['kind'], [from: number, to: number][]> = {
  'bank-slip': [
    [0, 9],
    [10, 20],
    [21, 31],
  ],
  barcode: [],
  collection: [
    [0, 11],
    [12, 23],
    [24, 35],
    [36, 47],
  ],
}

/** How much speaks for it that these digits were read right, and as what they are. */
function likelihood({ kind, digits, bankCode, dueDate, amount }: SlipLine): number {
  // Some taxes are proven another way.
  const proof = kind === 'collection' && '89'.includes(digits[2]!) ? checkDigit : checkDigitOfSlips
  const proven = parts[kind].filter(([from, to]) => proof(digits.slice(from, to)) === Number(digits[to])).length
  return (
    (banks[bankCode] ? 8 : bankCode ? 1 : 0) +
    proven * 5 +
    (dueDate >= '2025-01-01' && dueDate <= '2049-12-31' ? 3 : 0) +
    (amount > 0 && amount < 100_000_000 ? 2 : 0)
  )
}

const printed = /\b\d{5}\.\d{5}\s+\d{5}\.\d{6}\s+\d{5}\.\d{6}\s+\d\s+\d{14}\b/g
/** Digits with at most one sign between them, as many as a line with the bank's code before it may have. */
const run = /\d(?:[\s.-]?\d){0,54}/g

/** Every stretch of digits that may be the line, the likeliest places first. */
function* candidates(text: string): Generator<string> {
  for (const [line] of text.matchAll(printed)) yield digitsOf(line)
  for (const line of text.split(/\r?\n/)) yield digitsOf(line)
  for (const [found] of text.matchAll(run)) {
    const digits = digitsOf(found)
    if (digits.length < 44) continue
    yield digits
    // A digit of what stands beside the line was read into it.
    for (const length of [47, 44])
      for (let at = 0; at + length <= digits.length; at++) yield digits.slice(at, at + length)
  }
}

export function findSlipLine(text: string): SlipLine | undefined {
  let best: SlipLine | undefined
  let most = Number.NEGATIVE_INFINITY
  for (const digits of candidates(text)) {
    const line = parseSlipDigits(digits)
    const likely = line ? likelihood(line) : most
    if (likely <= most) continue
    best = line
    most = likely
  }
  return best
}
