import { currency } from '../../../common/money'
import { escapeHtml } from '../../../common/text'
import { bold, center, rowOf, section } from '../../reports/report-rows'

/* Rows of a credit document. A printer that knows nothing but text reads them as they stand, one below the other. */

export const row = (label: string, value: string | string[], ...below: string[]): string =>
  rowOf('row', label, value, below)
export const total = (label: string, value: string): string => rowOf('row grand', label, value)

/** An amount that only counts when there is one. */
export const rowIfAny = (label: string, amount: number): string[] => (amount > 0 ? [row(label, currency(amount))] : [])

/** Words over the whole width, as somebody typed them. */
export const words = (text: string, title = ''): string =>
  `<div class="row"><span>${title && bold(title)} ${escapeHtml(text).replaceAll('\n', '<br>')}</span></div>`

export const noteOf = (title: string, note: string): string[] => (note ? [section(title), words(note)] : [])

/** One line below the other. */
export const centred = (...lines: string[]): string => lines.map(line => center(line)).join('\n')

/** Room to sign above a line, with whose place it is. What belongs together is not torn apart at the end of a sheet. */
const signature = (room: string, ...below: string[]): string =>
  [
    `<div class="line" style="max-width: 90mm; margin: ${room} auto 0; border-top: 1px solid; break-after: avoid"></div>`,
    ...below.map(line => `<div class="center" style="break-after: avoid">${line}</div>`),
  ].join('\n')

/** Where the customer signs, and the shop. */
export const signatures = (name: string, shop = 'Responsável pela loja • Data: ____/____/______'): string[] => [
  signature('14mm', 'Assinatura do cliente', ...(name ? [bold(name)] : [])),
  signature('12mm', shop),
]
