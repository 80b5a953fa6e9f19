/*
 * Builds the page around a receipt and the parts above and below its goods: shop header, the
 * shop's messages, closing, and small shared blocks. The functions return markup strings and keep
 * no state. `shopMessages` splits the configured texts, and its results suit the `message` of
 * `shopHeader` and the policy and footer of `closing`. Plain text is escaped where it is placed,
 * so callers pass it unescaped.
 */
import { documentOf } from '../../../common/documents'
import { textOf } from '../../../common/fields'
import { formatBusinessDateTime } from '../../frame/clock'
import { productAddress } from '../../reports/compact-print'
import { type PageLook, thermalReceiptCss } from '../layout/styles'
import type { PaperSettings } from '../settings'
import { div, divIf, section, text } from './elements'
import { groupedKey } from './fiscal-values'
import { classes as c } from './markup'
import { receiptMessageParts, uniqueReceiptMessageLines } from './texts'

/* What every receipt has, whoever made the sale: the shop above, its rules and greeting below. */

export function receiptPage(look: PageLook, markers: Record<string, string>, template: string, body: string): string {
  // Each marker becomes an attribute of the body element with a leading space, so no markers leave
  // the tag unchanged. `body` is inserted as finished markup.
  const attributes = Object.entries(markers).map(([name, value]) => ` ${name}="${value}"`)
  return `<!doctype html>
<html lang="pt-BR">
<head>
<meta charset="utf-8">
<style>${thermalReceiptCss(look)}</style>
</head>
<body class="template-${template}"${attributes.join('')}>
${body}
</body>
</html>`
}

const joined = (separator: string, ...parts: string[]) => parts.filter(Boolean).join(separator)

/** Many small shops are run under their owner's CPF. */
export const documentLine = (document: string) => `${documentOf(document).length === 11 ? 'CPF' : 'CNPJ'} ${document}`

/**
 * Separators appear only between filled parts: Recife, PE and a zip give "Recife - PE • CEP …",
 * and a city alone gives just "Recife". Lines left empty are dropped.
 */
export const companyLines = ({ company }: PaperSettings): string[] =>
  [
    company.address,
    joined(' • ', joined(' - ', company.city, company.state), company.zip && `CEP ${company.zip}`),
    company.phone && `Tel. ${company.phone}`,
    company.document && documentLine(company.document),
    company.stateRegistration && `IE ${company.stateRegistration}`,
  ].filter(Boolean)

export function shopHeader(
  { company }: Pick<PaperSettings, 'company'>,
  {
    legalName = '',
    details,
    register = '',
    message = '',
  }: {
    legalName?: string
    details: readonly string[]
    register?: string
    message?: string
  },
): string {
  const lines = details.map(line => `<div>${text(line)}</div>`).join('')
  return `<header class="${c.header}">${[
    div(c.company, text(company.name)),
    legalName && div(c.legal, text(legalName)),
    divIf(c.companyDetails, lines),
    register && div(c.companyRegister, text(register)),
    message && div(c.customHeader, text(message)),
  ]
    .filter(Boolean)
    .join('')}</header>`
}

/** Between the shop and its sale. */
export const heavyRule = div(c.solid)

/** The shop's own words: above, as a rule of exchange, and as a greeting at the end. */
export function shopMessages({ receiptHeader, receiptFooter }: PaperSettings) {
  // Rules can stand in either text and are merged into one list before duplicates are removed, so
  // a rule written in both prints once. The greeting falls back to a default when the footer holds
  // nothing but rules.
  const header = receiptMessageParts(receiptHeader)
  const footer = receiptMessageParts(receiptFooter)
  return {
    header: header.regular.join('\n'),
    policy: uniqueReceiptMessageLines([...header.policy, ...footer.policy]),
    footer: footer.regular.join('\n') || 'Obrigado pela preferência!',
  }
}

/**
 * The footer is escaped before its line breaks become tags; the other way round, the tags would
 * print as text. With an empty product address the credit line is left out, `madeBy` included.
 */
export function closing(policy: readonly string[], footer: string, madeBy: string): string {
  const address = productAddress()
  return [
    policy.length > 0 && div(c.policy, policy.map(line => `<div>${text(line)}</div>`).join('')),
    div(c.dash),
    `<footer class="${c.footer}">${text(footer).replaceAll('\n', '<br>')}${address && `<br><small>${text(madeBy + address)}</small>`}</footer>`,
  ]
    .filter(Boolean)
    .join('')
}

/** Date and time of the shop's wall clock, apart. */
export function dateAndTime(moment: unknown): [date: string, time: string] {
  // Splits at the first comma: "05/03/2025, 14:30" gives "05/03/2025" and "14:30". Without a comma
  // the time is an empty string.
  const [date = '', ...time] = formatBusinessDateTime(textOf(moment)).split(',')
  return [date.trim(), time.join(',').trim()]
}

export const notFiscal = section(
  c.nonFiscal,
  div(c.fiscalTitle, 'CUPOM NÃO FISCAL'),
  '<div>Documento sem valor fiscal.</div>',
)

/**
 * The key is printed in groups of four, so 44 digits become eleven groups.
 */
export const accessKeyBlock = (accessKey: unknown): string =>
  div(c.accessKey, '<span>CHAVE DE ACESSO</span>', `<code>${text(groupedKey(accessKey))}</code>`)

export const cancelledBadge = div(c.testBadge, 'VENDA CANCELADA')
