import { onFirstUse } from '../../../common/on-first-use'
import { escapeHtml as text } from '../../../common/text'
import type { Letterhead } from '../../company/letterhead'
import { formatBusinessDateTime, now } from '../../frame/clock'
import { thermalTextLabel } from '../receipt/elements'

/*
 * The paper of a service order, which shop and customer sign: as wide as a sheet, or one column on a roll. Its rows carry
 * the names that a printer without pictures reads, so it comes out of every receipt printer.
 */

export const joined = (separator: string, ...parts: string[]) => parts.filter(Boolean).map(text).join(separator)
export const orDash = (value: string) => text(value) || '—'

const heading = (title: string) => `<h2>${title}</h2>`
export const row = (content: string, name = '') => `<div class="row${name && ` ${name}`}"><span>${content}</span></div>`
export const pair = (label: string, value: string, name = 'row') =>
  `<div class="${name}"><span>${label}</span><b>${value}</b></div>`
export const card = (title: string, ...rows: string[]) =>
  `<section class="card">${title && heading(title)}${rows.filter(Boolean).join('')}</section>`
export const wide = (title: string, ...rows: string[]) => card(title, ...rows).replace('"card"', '"card wide"')

/** Goods are no labels: without a separator of its own the row gets a colon on its way to a receipt printer. */
export const itemRows = (at: number, description: string, total: string, below: string) =>
  pair(`${at + 1}. ${text(description)}${thermalTextLabel('', '')}`, total, 'row item') + row(below, 'small')

const quantities = onFirstUse(() => new Intl.NumberFormat('pt-BR', { maximumFractionDigits: 3 }))
export const quantityText = (quantity: number) => quantities().format(quantity)

export const checkRow = ({ label, checked }: { label: string; checked: boolean }) =>
  row(`${checked ? '✓' : '○'} ${text(label)}`, checked ? 'check strong' : 'check')

type OrderSheet = {
  number: string
  /** As the order's state is called on paper. */
  standing: string
  company: Letterhead
  body: readonly (string | false)[]
  /** Under the two lines at its end. */
  signers: readonly [string, string]
  css?: string
}

export function orderSheet({ number, standing, company, body, signers, css = '' }: OrderSheet): string {
  const [shop, customer] = signers
  const all = [
    `<section class="wide"><h1>${text(company.name)}</h1>`,
    company.document && `<div class="center">${text(company.document)}</div>`,
    `<div class="center">${joined(' • ', company.phone, company.address)}</div>`,
    pair('ORDEM DE SERVIÇO', text(number), 'row number'),
    pair('Situação', text(standing)),
    '</section>',
    ...body,
    `<section class="signatures wide"><div class="center">${shop}</div><div class="center">${customer}</div></section>`,
    `<div class="center wide small">Documento gerado pelo QuorvoOnline • ${formatBusinessDateTime(now())}</div>`,
  ]
  return `<!doctype html>
<html lang="pt-BR">
<head>
<meta charset="utf-8">
<title>${text(number) || 'Ordem de serviço'}</title>
<style>
@page { margin: 8mm }
body { display: grid; grid-template-columns: 1fr 1fr; gap: 8px; margin: 0; color: #000; background: #fff; font: 12px/1.35 Arial, sans-serif; overflow-wrap: anywhere }
h1 { margin: 0; font-size: 17px; text-align: center }
h2 { margin: 0 0 4px; font-size: 10px }
.wide { grid-column: 1 / -1 }
.card { padding: 6px 8px; border: 1px solid #777; border-radius: 4px; break-inside: avoid }
.center { text-align: center }
.row, .grand { display: flex; justify-content: space-between; gap: 8px }
.row > b, .grand > b { white-space: nowrap }
.row > span { white-space: pre-line }
.grand { margin-top: 4px; padding-top: 4px; border-top: 1px solid; font-size: 15px; font-weight: bold }
.number { margin-top: 6px; font-size: 14px }
.item { margin-top: 3px }
.strong { font-weight: bold }
.small { font-size: 10px }
.signatures { display: grid; grid-template-columns: 1fr 1fr; gap: 24px; margin-top: 34px }
.signatures > div { padding-top: 4px; border-top: 1px solid }
${css}@media (max-width: 499px) {
  body, .signatures { grid-template-columns: 1fr }
  .signatures > div + div { margin-top: 24px }
}
</style>
</head>
<body data-thermal-report="repair">
${all.filter(Boolean).join('\n')}
</body>
</html>`
}
