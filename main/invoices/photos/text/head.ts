/*
 * Finds what surrounds the goods: number, series, date, issuer, key and amounts. The patterns
 * search the joined text and take their first match, whereas amounts are looked for line by line,
 * because a figure may stand under its label. A key that was found fills in for a missing number
 * or series, and decides on the issuer's document.
 */
import { calendarDay } from '../../../../common/dates'
import { documentOf } from '../../../../common/documents'
import { issuerOfKey } from '../../../../common/fiscal/access-key'
import type { InvoicePhotoDraft } from '../../../../common/purchasing/form'
import { digitsOf } from '../../../../common/text'
import { printedAccessKey } from './access-key'
import { printedNumber } from './lines'

/**
 * One optional blank is enough, since the lines arrive with their blanks reduced to one. `\s` also
 * matches the break between two lines, so a date or number may follow at the start of the next.
 */
const patterns = {
  issueDate: /EMISS[ÃA]O\s?:?\s?(\d\d)[/-](\d\d)[/-](\d{4})/i,
  number: /(?:NF-E|N[ÚU]MERO(?: DA NOTA)?|NOTA FISCAL)\s?(?:N[º°O.]\s?)?[:.-]?\s?(\d[\d.]{0,12})/i,
  series: /S[ÉE]RIE\s?[:.-]?\s?(\d{1,4})/i,
  document: /CNPJ\s?:?\s?([a-z\d]{2}\.[a-z\d]{3}\.[a-z\d]{3}\/[a-z\d]{4}-\d\d|[a-z\d]{12}\d\d)/i,
  issuer: /(?:RAZ[ÃA]O SOCIAL DO EMITENTE|EMITENTE|FORNECEDOR)\s?[:-] ?(.*)/i,
}

/** What stands around the goods of an invoice. */
export function readHead(lines: readonly string[]): InvoicePhotoDraft {
  const text = lines.join('\n')
  const find = (pattern: RegExp) => pattern.exec(text)?.slice(1) ?? []
  const [day, month, year] = find(patterns.issueDate)
  const accessKey = printedAccessKey(lines)
  const amount = (...labels: string[]) => amountOf(lines, labels)
  // The key names its issuer, its series and its number.
  const inKey = (from: number, to: number) => (accessKey ? String(Number(accessKey.slice(from, to))) : '')
  // Printed figures come before those of the key. The key's part loses its leading zeros:
  // 000048217 becomes 48217.
  return {
    invoiceNumber: digitsOf(find(patterns.number)[0]) || inKey(25, 34),
    invoiceSeries: find(patterns.series)[0] || inKey(22, 25),
    issueDate: calendarDay(`${year}-${month}-${day}`),
    accessKey,
    issuerName: find(patterns.issuer)[0]?.trim() ?? '',
    issuerDocument: accessKey ? issuerOfKey(accessKey) : documentOf(find(patterns.document)[0]),
    freight: amount('VALOR DO FRETE', 'FRETE') ?? 0,
    taxes: 0,
    discount: amount('DESCONTO') ?? 0,
    total: amount('VALOR TOTAL DA NOTA', 'TOTAL DA NOTA', 'TOTAL A PAGAR'),
    notes: 'Entrada conferida a partir de fotos. Documento original anexado.',
  }
}

/* It begins where a run of figures begins: tried from each of them, a line of nothing but figures would take minutes. */
const printedAmount = /(?:R\$ ?)?(?<![\d.])([\d.]+,\d\d)(?!\d)/

/** The sum beside a label, or alone on the line under it. */
function amountOf(lines: readonly string[], labels: readonly string[]): number | null {
  const plain = lines.map(line =>
    line
      .normalize('NFD')
      .replace(/[\u0300-\u036f]/g, '')
      .toUpperCase(),
  )
  // A label with no amount beside or below it is passed over, and the search goes on further down.
  for (const [at, line] of plain.entries()) {
    const label = labels.find(label => line.includes(label))
    if (!label) continue
    const beside = printedAmount.exec(line.slice(line.indexOf(label) + label.length))
    const below = printedAmount.exec(plain[at + 1] ?? '')
    // The line below counts if the amount is all there is: "R$ 3.540,60" is taken, "10,00 UN" is
    // not. After the last line both sides are undefined, and nothing is found.
    const found = beside?.[1] ?? (below?.[0] === plain[at + 1] ? below?.[1] : undefined)
    if (found) return printedNumber(found)
  }
  return null
}
