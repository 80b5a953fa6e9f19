import { calendarDay } from '../../../common/dates'
import { documentOf, isValidCpfCnpj } from '../../../common/documents'
import { roundCurrency } from '../../../common/money'
import { digitsOf } from '../../../common/text'
import { bankName, findSlipLine, type SlipLine } from './slip-line'
import { supplierFromText } from './supplier-name'

/** What a slip's text says about the bill. A proposal: somebody looks at it before anything is stored. */
export type PayableSlipReading = {
  rawText: string
  line: string
  lineKind: SlipLine['kind'] | ''
  bankCode: string
  bankName: string
  /** 0 when unknown. */
  amount: number
  dueDate: string
  supplierName: string
  supplierDocument: string
  documentNumber: string
  dates: string[]
  documents: string[]
  /** What the operator should check. */
  warnings: string[]
  /** From 0 to 1, by how much of line, amount, due date and supplier was found. */
  confidence: number
}

const written = /[A-Z\d]{2}\.[A-Z\d]{3}\.[A-Z\d$]{3}\/?[A-Z\d]{4}-\d{2}|\d{3}\.\d{3}\.\d{3}-\d{2}/gi
const labelled = /\b(?:CNPJ|CPF)\s*(?:[:.-]\s*)?(.{11,28})/gi

const isWhole = (digits: string): boolean => digits.length === 11 || digits.length === 14

/** Digits that a camera took for letters. */
const repaired = (text: string): string => text.replace(/o/gi, '0').replace(/[il|]/gi, '1').replaceAll('$', '5')

/** A CNPJ may have letters of its own: only where it proves nothing are they a camera's. */
const documentIn = (text: string): string => (isValidCpfCnpj(text) ? documentOf(text) : digitsOf(repaired(text)))

/** Every CPF and CNPJ, in the order in which they are most likely somebody's. */
function documentsIn(text: string): string[] {
  const found = [
    ...Array.from(text.matchAll(labelled), ([, value]) => documentIn(value!).slice(0, 14)),
    ...Array.from(text.matchAll(written), ([value]) => documentIn(value)),
  ]
  return [...new Set(found.filter(isWhole))]
}

function datesIn(text: string): string[] {
  const found = text.matchAll(/\b(0?[1-9]|[12]\d|3[01])[/.-](0?[1-9]|1[0-2])[/.-](20\d{2})\b/g)
  const dates = Array.from(
    found,
    ([, day, month, year]) => `${year}-${month!.padStart(2, '0')}-${day!.padStart(2, '0')}`,
  )
  return [...new Set(dates)].sort()
}

const numbers = [
  /N[º°o]?\s*do\s*Documento\s*(?:[:.-]\s*)?(.{2,80})/i,
  /N[uú]mero\s*do\s*Documento\s*(?:[:.-]\s*)?(.{2,80})/i,
  /Nosso\s*N[uú]mero\s*(?:[:.-]\s*)?(.{2,80})/i,
]

function documentNumberIn(text: string): string {
  for (const number of numbers) {
    const [value] = (number.exec(text)?.[1] ?? '').trim().split(/\s{2,}/)
    if (value) return value.slice(0, 100)
  }
  return /\b\d{7,12}[.-]\d{1,4}(?:[.-]\d{1,4})?\b/.exec(text)?.[0] ?? ''
}

function amountIn(text: string): number {
  const value = /Valor(?:\s*do\s*Documento|\s*Cobrado)?[:R$\s]*([\d.]+,\d{2})/i.exec(text)?.[1] ?? ''
  return roundCurrency(value.replaceAll('.', '').replace(',', '.'))
}

/** Reads the text of a bank slip. `own` is the shop, which the slip names as well. */
export function readSlipText(text: string, own: { document?: string; name?: string } = {}): PayableSlipReading {
  const rawText = text.replaceAll('\0', ' ').trim()
  const line = findSlipLine(rawText)
  const dates = datesIn(rawText)
  const documents = documentsIn(rawText)
  const others = documents.filter(document => document !== documentOf(own.document))
  const amount = line?.amount || amountIn(rawText)
  const dueDate = line?.dueDate || (dates.findLast(calendarDay) ?? '')
  const supplierName = supplierFromText(rawText, own.name ?? '')
  const checks: [found: boolean, warning: string][] = [
    [!!line, 'A linha digitável não foi reconhecida. Confira o documento e informe os dados manualmente.'],
    [amount > 0, 'Confira o valor do boleto antes de salvar.'],
    [!!dueDate, 'Confira o vencimento do boleto antes de salvar.'],
    [!!supplierName, 'Informe o fornecedor antes de salvar.'],
  ]
  return {
    rawText,
    line: line?.digits ?? '',
    lineKind: line?.kind ?? '',
    bankCode: line?.bankCode ?? '',
    bankName: bankName(line?.bankCode ?? ''),
    amount,
    dueDate,
    supplierName,
    // A number that proves itself comes before one that was pieced together from what stood near its label.
    supplierDocument: others.find(isValidCpfCnpj) ?? others[0] ?? documents[0] ?? '',
    documentNumber: documentNumberIn(rawText),
    dates,
    documents,
    warnings: checks.flatMap(([found, warning]) => (found ? [] : warning)),
    confidence: checks.filter(([found]) => found).length / checks.length,
  }
}
