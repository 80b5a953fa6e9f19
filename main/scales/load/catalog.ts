/*
 * Turns products into the import file of a label scale. catalog first checks the two terms, then
 * goes through the products once, putting each either into rows or into issues, and at the end
 * sorts the rows, joins their records and hashes the text. Refusals are collected rather than
 * thrown, so one pass gathers them from the whole list. The caller must look at issues before it
 * uses content, which is built from the good rows even when others were refused.
 */
import { textOf } from '../../../common/fields'
import { toCents } from '../../../common/money'
import { sha256 } from '../../frame/sha256'

export type LoadProduct = {
  id: number
  name: string | null
  unit: string | null
  price: number | null
  scale_code: string | null
  product_type: string | null
}

export type LoadRow = {
  id: number
  /** The PLU in six digits. */
  code: string
  /** As the scale can write it. */
  name: string
  unit: 'KG' | 'UN'
  price: number
  /** Its record in the file. */
  line: string
}

/** What keeps the whole file from being written. Without a product it concerns the load itself. */
export type LoadIssue = { id?: number; name?: string | null; code?: string; message: string }
export type LoadWarning = { id: number; name: string | null; message: string }

export type LoadBatch = {
  count: number
  issues: LoadIssue[]
  warnings: LoadWarning[]
  rows: LoadRow[]
  content: string
  /** Whoever has reviewed the load has reviewed exactly this. */
  hash: string
}

export type LoadTerms = { department?: unknown; validityDays?: unknown }

const mostProducts = 10_000
const longestName = 50
const recordLength = 150

/** The load as the scale's own program imports it: one record of a fixed width for each product, by PLU. */
export function* catalog(products: readonly LoadProduct[], terms: LoadTerms): Generator<void, LoadBatch> {
  const department = wholeNumber(terms.department, 1, 99, 'Informe um departamento de 1 a 99.')
  const validity = wholeNumber(
    terms.validityDays,
    0,
    990,
    'Informe a validade de 0 a 990 dias; zero significa sem data de validade.',
  )
  const issues: LoadIssue[] = []
  const warnings: LoadWarning[] = []
  const rows: LoadRow[] = []
  /** Whose each PLU is. */
  const owners = new Map<number, string | null>()

  for (const [at, product] of products.entries()) {
    // Hands control back at each 200th product, so that a long list does not hold the thread;
    // whoever drives the generator decides when it goes on.
    if (at % 200 === 199) yield
    const { id, name } = product
    const code = textOf(product.scale_code)
    // "12" and "000012" both give 12, so they count as the same PLU below; "0", letters or seven
    // digits give 0 and are refused.
    const plu = /^\d{1,6}$/.test(code) ? Number(code) : 0
    const unit = textOf(product.unit).toUpperCase()
    const words = plainText(name)
    const cents = toCents(product.price)
    const refuse = (message: string) => issues.push({ id, name, code, message })

    if (!plu) {
      refuse('PLU deve ter de 1 a 6 números e ser maior que zero.')
      continue
    }
    if (owners.has(plu)) {
      refuse(`PLU repetido com ${owners.get(plu)}. Corrija antes de gerar.`)
      continue
    }
    // Taken before the other checks, so a product refused for its unit or price still holds its
    // PLU against a later one.
    owners.set(plu, name)
    if ((unit !== 'KG' && unit !== 'UN') || product.product_type === 'service')
      refuse('A carga aceita somente produtos em KG ou UN.')
    else if (!words) refuse('Informe a descrição do produto.')
    else if (!(cents >= 1 && cents <= 999_999)) refuse('Preço deve ficar entre R$ 0,01 e R$ 9.999,99.')
    else {
      if (words.length > longestName)
        warnings.push({ id, name, message: 'Descrição reduzida a 50 caracteres na balança.' })
      const row = { id, code: digits(plu, 6), name: words.slice(0, longestName), unit, price: cents / 100 } as const
      rows.push({ ...row, line: record(row, cents, department, validity) })
    }
  }
  if (rows.length > mostProducts) issues.push({ message: 'A carga excede os 10.000 produtos suportados pela BA37.' })
  yield
  // Each PLU is in rows only once, so among unrepeated PLUs the hash does not hang on the order in
  // which the products came.
  rows.sort((a, b) => Number(a.code) - Number(b.code))
  yield
  const content = rows.map(({ line }) => `${line}\r\n`).join('')
  yield
  return { count: rows.length, issues, warnings, rows, content, hash: sha256(content) }
}

/**
 * The columns add up to 150: 2+1+6+6+3+50, then 16+1+1+4+12+48. The price therefore starts at
 * offset 9, and 14.9 stands there as 001490.
 */
function record(row: Omit<LoadRow, 'line'>, cents: number, department: number, validity: number): string {
  const line = [
    digits(department, 2),
    row.unit === 'KG' ? '0' : '1',
    row.code,
    digits(cents, 6),
    digits(validity, 3),
    row.name.padEnd(longestName),
    digits(0, 16),
    validity > 0 ? '1' : '0',
    '1',
    digits(0, 4),
    ' '.repeat(12),
    // Nutrition, allergens, lot and tare are completed in the scale's own program.
    digits(0, 48),
  ].join('')
  // padStart and padEnd never cut, so a value that is too wide would shift the columns behind it;
  // the length tells.
  if (line.length !== recordLength) throw new Error('Comprimento inválido no arquivo de integração.')
  return line
}

const digits = (number: number, width: number): string => String(number).padStart(width, '0')

/**
 * The pattern refuses what Number alone would take, such as an empty text or "1e2".
 */
function wholeNumber(value: unknown, least: number, most: number, refusal: string): number {
  const text = textOf(value)
  const number = Number(text)
  if (!/^\d+$/.test(text) || number < least || number > most) throw new Error(refusal)
  return number
}

/** The scale knows no accents. */
const plainText = (text: string | null): string =>
  (text ?? '')
    .normalize('NFD')
    .replace(/[\u0300-\u036f]/g, '')
    .replace(/[^ -~]/g, ' ')
    .replace(/\s+/g, ' ')
    .trim()
