/*
 * Writes a quote as one complete HTML page with its styles inside, used for the preview window and
 * the PDF alike. Each helper returns a piece of markup as a string, and proposalHtml sets the
 * pieces in page order. Since the pieces are inserted as they are, typed text has to be escaped in
 * the helper that places it, and exactly once: escaping twice would show the entities to the
 * customer.
 */
import { ensureContrast, readableTextColor } from '../../../common/company/contrast'
import { normalizeHexColor } from '../../../common/company/tenant-colors'
import { dayText } from '../../../common/dates'
import { documentText } from '../../../common/documents'
import { textOf } from '../../../common/fields'
import { currency, toCents } from '../../../common/money'
import { escapeHtml, phoneText } from '../../../common/text'
import { formatBusinessDateTime } from '../../frame/clock'
import { saleParts } from '../../sale/parts'
import type { QuoteRecord } from '../records'
import { type QuoteCompany, quoteCompany } from './company'
import { amountOf, codeOf, daysValid, issuedAt, joined, type QuoteLine } from './texts'

/** The proposal on A4, as the customer gets it: on paper, as a PDF file and behind the link. */
export function proposalHtml(quote: QuoteRecord): string {
  // Read once and handed on, so the heading, the colours, the signature and the footer agree.
  const company = quoteCompany()
  // The order of the list is the order on the page. A sale part without a quote section, empty
  // terms or an empty history yield a falsy entry, which the filter removes. The footer shows the
  // website without its http or https prefix.
  return `<!doctype html>
<html lang="pt-BR">
<head>
<meta charset="utf-8">
<title>${escapeHtml(joined(' ', 'Orçamento', quote.quote_number))}</title>
<style>${css(company)}</style>
</head>
<body>
${[
  heading(quote, company),
  bar(quote),
  people(quote),
  ...saleParts.map(part => part.quote?.section?.(quote.id)),
  `<h2 class="subject">${escapeHtml(quote.title || 'Orçamento')}</h2>`,
  goods(quote.items),
  sums(quote),
  quote.terms && `<section class="terms"><h3>Condições comerciais</h3><p>${lines(quote.terms)}</p></section>`,
  history(quote),
  `<div class="signatures"><p>${escapeHtml(company.name)}</p><p>${escapeHtml(quote.customer_name || 'Cliente')}</p></div>`,
  `<footer>${escapeHtml(joined(' • ', company.receiptMessage, company.website.replace(/^https?:\/\//, '') || 'Documento gerado pelo QuorvoOnline'))}</footer>`,
]
  .filter(Boolean)
  .join('\n')}
</body>
</html>`
}

/** What people typed, its line breaks kept. */
const lines = (text: unknown) => escapeHtml(textOf(text)).replaceAll('\n', '<br>')
/**
 * Empty text stays empty, so a missing detail leaves no blank paragraph.
 */
const line = (text: string) => text && `<p>${escapeHtml(text)}</p>`

/**
 * The legal name appears only where it differs from the name above it. A comparison that fails
 * gives false, which is turned into an empty string before it reaches line.
 */
const heading = (quote: QuoteRecord, company: QuoteCompany) => `<header>
<div><small>DADOS DA LOJA</small><h1>${escapeHtml(company.name)}</h1>
${[
  company.legalName !== company.name && company.legalName,
  joined(' • ', company.document && `CPF/CNPJ ${documentText(company.document)}`, company.ie && `IE ${company.ie}`),
  joined(' • ', phoneText(company.phone), company.email),
  company.address,
]
  .map(text => line(text || ''))
  .join('')}</div>
<div class="number"><small>PROPOSTA COMERCIAL</small><strong>${escapeHtml(quote.quote_number || 'NOVO')}</strong>
<span class="badge">${escapeHtml(quote.status_label)}</span></div>
</header>`

function bar(quote: QuoteRecord): string {
  // The last day itself counts as 1. Once the offer has ended the number is not above zero, and
  // only the date is shown.
  const days = daysValid(quote)
  const until = `Válida até ${dayText(quote.valid_until) || 'Não informada'}`
  return `<div class="bar"><b>Proposta nº ${escapeHtml(quote.quote_number || 'NOVO')}</b>
<span>${escapeHtml(joined(' • ', until, days > 0 && `${days} dia(s)`))}</span></div>`
}

/**
 * The title goes in unescaped and must stay a fixed heading. The other arguments are escaped here,
 * so callers pass them as plain text.
 */
const box = (title: string, strong: string, ...more: string[]) =>
  `<section><h3>${title}</h3><p><b>${escapeHtml(strong)}</b></p>${more.map(line).join('')}</section>`

/**
 * Labels such as Documento: are joined in only when there is a value to follow them.
 */
const people = (quote: QuoteRecord) =>
  `<div class="two">${box(
    'Dados do cliente',
    quote.customer_name,
    joined(' • ', phoneText(quote.customer_phone), quote.customer_email),
    joined(' ', textOf(quote.customer_document) && 'Documento:', documentText(quote.customer_document)),
  )}${box(
    'Emissão e validade',
    issuedAt(quote),
    `Válido até ${dayText(quote.valid_until) || 'Não informada'}`,
    joined(' ', textOf(quote.seller_name) && 'Responsável:', quote.seller_name),
  )}</div>`

/**
 * Tied to the order of cells in goods and to the stylesheet, which narrows the first column and
 * aligns everything from the third on to the right without wrapping. A new column has to fit all
 * three.
 */
const columns = ['#', 'Produto / serviço', 'Qtd.', 'Unitário', 'Desconto', 'Total']

function goods(items: readonly QuoteLine[]): string {
  const rows = items.map((item, at) => {
    const { description, notes, unitPrice, listPrice, discountAmount, lineTotal } = item
    const code = codeOf(item)
    // The list price is struck through when it differs by about a cent or more, in either
    // direction: 100 against 90 shows it, 10.00 against 10.005 does not.
    const before = Math.abs(listPrice - unitPrice) > 0.009 && `<s>${escapeHtml(currency(listPrice))}</s> `
    // These strings are finished HTML and go into the td elements unchanged, so each value is
    // escaped here.
    const cells = [
      String(at + 1),
      `<b>${escapeHtml(description)}</b>${code && `<small>Cód. ${escapeHtml(code)}</small>`}${
        textOf(notes) && `<small class="note">${lines(notes)}</small>`
      }`,
      escapeHtml(amountOf(item)),
      `${before || ''}${escapeHtml(currency(unitPrice))}`,
      discountAmount > 0 ? escapeHtml(`-${currency(discountAmount)}`) : '—',
      `<b>${escapeHtml(currency(lineTotal))}</b>`,
    ]
    return `<tr>${cells.map(cell => `<td>${cell}</td>`).join('')}</tr>`
  })
  // A real thead lets the column names repeat when the table runs over several printed pages.
  return `<table><thead><tr>${columns.map(name => `<th>${name}</th>`).join('')}</tr></thead>
<tbody>${rows.join('\n')}</tbody></table>`
}

function sums({ notes, list_subtotal: listed, subtotal, discount, additional, total }: QuoteRecord): string {
  // Label and class name go in as they are, so only fixed words belong there. The class grand
  // turns a row into the highlighted total.
  const row = (label: string, amount: string, name = '') =>
    `<p class="sum ${name}"><span>${label}</span><b>${escapeHtml(amount)}</b></p>`
  // The list price row only informs, and appears when the list sum is higher by about a cent or
  // more. The total builds on the negotiated subtotal: with 200 at list price and 180 negotiated,
  // 5 off and 15 added give 190. The discount is tested in cents, so a tiny remainder does not
  // print as minus zero.
  return `<div class="two last">
<section><h3>Observações</h3><p>${lines(notes) || 'Sem observações adicionais.'}</p></section>
<section class="sums">${[
    listed > subtotal + 0.009 && row('Preço de tabela', currency(listed)),
    row('Subtotal negociado', currency(subtotal)),
    row('Descontos', toCents(discount) > 0 ? `-${currency(discount)}` : currency(0)),
    additional > 0 && row('Acréscimo / frete', currency(additional)),
    row('Total', currency(total), 'grand'),
  ]
    .filter(Boolean)
    .join('')}</section></div>`
}

function history({ events }: QuoteRecord): string {
  if (!events.length) return ''
  // Events run from oldest to newest, so the last eight are taken and then turned round to put the
  // newest on top. slice makes a copy, which keeps reverse from reordering the quote's own events.
  const entries = events
    .slice(-8)
    .reverse()
    .map(
      ({ statusLabel, createdAt, actor, note }) =>
        `<li><b>${escapeHtml(statusLabel)}</b><small>${escapeHtml(joined(' • ', formatBusinessDateTime(createdAt), actor))}</small>${
          note && `<p>${lines(note)}</p>`
        }</li>`,
    )
  return `<section class="history"><h3>Andamento da negociação</h3><ul>${entries.join('')}</ul></section>`
}

function css({ primaryColor, secondaryColor }: QuoteCompany): string {
  // Both colours are normalized before they enter the stylesheet, and the second has a default of
  // its own. Below, use these two and not the raw settings.
  const [first, second] = [normalizeHexColor(primaryColor), normalizeHexColor(secondaryColor, '#00a979')]
  return `
@page { size: A4; margin: 8mm }
* { box-sizing: border-box; margin: 0 }
/* A line at the very edge of the page's area is lost to rounding. */
body { padding: 0 1px; color: #1b2430; background: #fff; font: 11px/1.45 Arial, Helvetica, sans-serif; overflow-wrap: break-word;
  print-color-adjust: exact; -webkit-print-color-adjust: exact }
small { display: block; font-size: 9px; color: #5b6675 }
h3 { margin-bottom: 4px; font-size: 9px; letter-spacing: .04em; text-transform: uppercase; color: #5b6675 }
header { display: flex; justify-content: space-between; gap: 24px; padding: 18px 20px; border-radius: 6px 6px 0 0;
  color: ${readableTextColor(first)}; background: ${first} }
header small { color: inherit; letter-spacing: .08em }
h1 { margin: 2px 0 4px; font-size: 22px; line-height: 1.15 }
.number { flex: none; text-align: right }
.number strong { display: block; margin: 2px 0 8px; font-size: 20px; line-height: 1.15 }
.badge { padding: 3px 10px; border: 1px solid; border-radius: 99px; font-weight: bold }
.bar { display: flex; justify-content: space-between; gap: 16px; padding: 8px 20px; border: 1px solid #d5dbe3; border-top: 0 }
.bar b { color: ${ensureContrast(first, '#ffffff')} }
.two { display: grid; grid-template-columns: 1fr 1fr; gap: 12px; margin-top: 12px; break-inside: avoid }
.two > section, .terms, .subject-card { padding: 10px 12px; border: 1px solid #d5dbe3; border-radius: 4px }
.two b { font-size: 12px }
.subject-card { display: flex; gap: 12px; margin-top: 12px; break-inside: avoid }
.subject-card > span { display: grid; place-items: center; flex: none; width: 52px; height: 52px; border-radius: 4px; font-weight: bold;
  color: ${readableTextColor(first)}; background: ${first} }
.subject { margin: 18px 0 6px; font-size: 16px; break-after: avoid }
table { width: 100%; border-collapse: collapse }
th { padding: 6px 8px; font-size: 9px; text-align: left; color: #5b6675; border-bottom: 2px solid ${first} }
td { padding: 7px 8px; vertical-align: top; border-bottom: 1px solid #e4e8ee }
tr { break-inside: avoid }
:is(th, td):first-child { width: 26px; color: #5b6675 }
:is(th, td):nth-child(n + 3) { text-align: right; white-space: nowrap; font-variant-numeric: tabular-nums }
s { color: #5b6675 }
.note { padding: 2px 6px; border-left: 2px solid ${second}; background: #f4f6f9; color: inherit }
td .note { margin-top: 4px }
.last { grid-template-columns: 1.3fr 1fr }
.sums { padding: 0 !important; border: 0 !important }
.sum { display: flex; justify-content: space-between; gap: 12px; padding: 4px 12px; font-variant-numeric: tabular-nums }
.grand { align-items: baseline; margin-top: 4px; padding: 10px 12px; border-radius: 4px; font-size: 15px; font-weight: bold;
  color: ${readableTextColor(first)}; background: linear-gradient(90deg, ${first} 15%, ${second} 55%) }
.grand b { font-size: 18px; color: ${readableTextColor(second)} }
.terms { margin-top: 12px; break-inside: avoid }
.history { margin-top: 14px }
.history h3 { break-after: avoid }
.history ul { padding: 0; list-style: none }
.history li { position: relative; padding: 0 0 8px 16px; break-inside: avoid }
.history li::before { content: ""; position: absolute; left: 2px; top: 4px; width: 7px; height: 7px; border-radius: 99px;
  background: linear-gradient(90deg, ${first}, ${second}) }
.signatures { display: grid; grid-template-columns: 1fr 1fr; gap: 48px; margin: 56px 24px 0; text-align: center; break-inside: avoid }
.signatures p { padding-top: 6px; border-top: 1px solid #1b2430 }
footer { margin-top: 18px; text-align: center; color: #5b6675 }
@media screen {
  html { background: #e9edf2 }
  body { width: 210mm; max-width: 100%; min-height: 297mm; margin: 0 auto; padding: 8mm }
}`
}
