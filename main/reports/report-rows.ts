import { currency } from '../../common/money'
import { escapeHtml } from '../../common/text'
import { businessTimezone, formatBusinessDateTime } from '../frame/clock'
import { getSetting } from '../frame/settings'

/** The pieces of a report on the receipt printer. Labels and values are plain text: every one is escaped here. */

type Amount = number | null | undefined
type Sign = '' | '+ ' | '- '

const withLines = (first: string, lines: readonly string[]) =>
  [first, ...lines.map(line => `<small>${escapeHtml(line)}</small>`)].join('<br>')

/** Both ends of a row may have small lines below them. */
export function rowOf(
  kind: string,
  label: string,
  value: string | string[],
  lines: string[] = [],
  person = '',
): string {
  const first = (person && `${bold(person)} • `) + escapeHtml(label)
  const [figure = '', ...below] = [value].flat()
  return `<div class="${kind}"><span>${withLines(first, lines)}</span><strong>${withLines(escapeHtml(figure), below)}</strong></div>`
}

export const section = (title: string): string => `<h2>${escapeHtml(title)}</h2>`
export const countRow = (label: string, count: number): string => rowOf('row', label, String(count))
export const amountRow = (label: string, amount: Amount, sign: Sign = '', ...lines: string[]): string =>
  rowOf('row', label, sign + currency(amount), lines)
export const personRow = (person: string, label: string, amount: Amount, ...lines: string[]): string =>
  rowOf('row', label, currency(amount), lines, person)
export const smallRow = (label: string, value: string): string => rowOf('row small', label, value)
export const grandRow = (label: string, amount: Amount, ...lines: string[]): string =>
  rowOf('row grand', label, currency(amount), lines)

/** From what was sold to what is left of it. Only goods with costs of their own, such as a package, have the second row. */
export const resultRows = (of: {
  cost: number
  additionalCosts: number
  fees: number
  taxes: number
  netRevenue: number
  profit: number
}): string[] => [
  amountRow('Custo dos produtos', of.cost, '- '),
  ...(of.additionalCosts > 0 ? [amountRow('Custos adicionais', of.additionalCosts, '- ')] : []),
  amountRow('Taxas de pagamento', of.fees, '- '),
  amountRow('Impostos estimados', of.taxes, '- '),
  amountRow('Receita líquida', of.netRevenue),
  grandRow('LUCRO LÍQUIDO', of.profit),
]

export const center = (...lines: string[]): string => `<div class="center">${lines.join('<br>')}</div>`
/** A row with one end: what prints text instead of graphics reads rows alone. */
const textRow = (html: string, kind = 'row') => `<div class="${kind}"><span>${html}</span></div>`
export const note = (text: string): string => textRow(escapeHtml(text), 'row small')
export const strongNote = (text: string): string => textRow(bold(text))
export const paragraph = (text: string): string =>
  text
    .split('\n')
    .map(line => textRow(escapeHtml(line)))
    .join('\n')

/** The rows, or the line that says that there are none. */
export const listOr = (rows: string[], empty: string): string => rows.join('\n') || center(escapeHtml(empty))

export const bold = (text: string): string => `<strong>${escapeHtml(text)}</strong>`
export const companyName = (): string => getSetting('company_name') || 'QuorvoOnline'
export const timezone = (): string => businessTimezone()
export const time = (moment: string | null | undefined): string => formatBusinessDateTime(moment)
