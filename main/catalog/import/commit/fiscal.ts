import { digitsOf } from '../../../../common/text'
import type { ProductRow } from '../../product-rows'
import { normalizeImportedFiscalDigits, normalizeImportedOrigin } from '../values'

export type FiscalContext = {
  line: number
  /** Codes that cannot be right are left for later instead of refusing the row. */
  lenient: boolean
  defaultNcm: string
  defaultOrigin: string
  warn(warning: string): void
}

const digitFields = {
  cest: {
    length: 7,
    warning: 'CEST inválido foi ignorado para revisão posterior.',
    refusal: 'CEST informado deve conter exatamente 7 dígitos.',
  },
  cfop: { length: 4, warning: 'CFOP manual inválido foi ignorado.', refusal: 'CFOP manual deve conter 4 dígitos.' },
  cfop_same_state: {
    length: 4,
    warning: 'CFOP interno inválido foi ignorado.',
    refusal: 'CFOP dentro do estado deve conter 4 dígitos.',
  },
  cfop_other_state: {
    length: 4,
    warning: 'CFOP interestadual inválido foi ignorado.',
    refusal: 'CFOP fora do estado deve conter 4 dígitos.',
  },
  csosn: { length: 3, warning: 'CSOSN inválido foi ignorado.', refusal: 'CSOSN deve conter 3 dígitos.' },
} as const

const knownOrigin = /nacional|brasil|estrangeir|mercado interno|importa[cç][aã]o direta/i

type FiscalField = 'ncm' | 'cst' | 'origin' | keyof typeof digitFields

/** The fiscal codes that a row gives anew. */
export function fiscalValues(
  news: (field: FiscalField) => string,
  stored: ProductRow | undefined,
  { line, lenient, defaultNcm, defaultOrigin, warn }: FiscalContext,
): Partial<Record<FiscalField, string>> {
  const values: Partial<Record<FiscalField, string>> = {}
  const fallBack = (refusal: string, warning: string, value: string) => {
    if (!lenient) throw new Error(refusal)
    warn(`Linha ${line}: ${warning}`)
    return value
  }

  const ncm = news('ncm')
  if (ncm) {
    const usual = normalizeImportedFiscalDigits(stored?.ncm, 8) || defaultNcm
    const warning = usual
      ? `NCM inválido foi ignorado; usado ${usual}.`
      : 'NCM inválido foi ignorado; produto importado para revisão fiscal posterior.'
    values.ncm =
      normalizeImportedFiscalDigits(ncm, 8) || fallBack('NCM deve conter exatamente 8 dígitos.', warning, usual)
  }
  for (const field of Object.keys(digitFields) as (keyof typeof digitFields)[]) {
    const text = news(field)
    if (!text) continue
    const { length, warning, refusal } = digitFields[field]
    values[field] =
      normalizeImportedFiscalDigits(text, length) ||
      fallBack(refusal, warning, normalizeImportedFiscalDigits(stored?.[field], length))
  }
  const cst = news('cst')
  if (cst) {
    const digits = normalizeImportedFiscalDigits(cst, 3) || normalizeImportedFiscalDigits(cst, 2)
    values.cst =
      digits ||
      fallBack('CST deve conter 2 ou 3 dígitos.', 'CST inválido foi ignorado.', digitsOf(stored?.cst).slice(0, 3))
  }
  const origin = news('origin')
  if (origin) {
    const usual = normalizeImportedOrigin(stored?.origin, defaultOrigin)
    const known = /^[0-8]$/.test(origin.replace(/[.,]0+$/, '')) || knownOrigin.test(origin)
    values.origin = known
      ? normalizeImportedOrigin(origin, usual)
      : fallBack(
          'Origem da mercadoria deve conter um código de 0 a 8 ou uma descrição reconhecida.',
          `origem "${origin.slice(0, 40)}" não reconhecida; usado código ${usual}.`,
          usual,
        )
  }
  return values
}
