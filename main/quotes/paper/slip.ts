/*
 * Builds the HTML page of a quote for a receipt printer from a quote record, the company's data
 * and a paper width. slipHtml gathers the parts from top to bottom as small HTML strings, leaves
 * false or empty ones in the list and drops them in a single filter before joining. The small
 * helpers below it write the body's elements, while the style sheet takes its sizes from the same
 * table that limits which paper widths can be asked for.
 */
import { dayText } from '../../../common/dates'
import { documentText } from '../../../common/documents'
import { textOf } from '../../../common/fields'
import { currency } from '../../../common/money'
import { escapeHtml, phoneText } from '../../../common/text'
import { valueRowCss } from '../../printing/layout/styles'
import { thermalTextLabel } from '../../printing/receipt/elements'
import type { QuoteRecord } from '../records'
import { quoteCompany } from './company'
import { amountOf, codeOf, issuedAt, joined, type QuoteLine } from './texts'

/** Everything that one of the two papers has smaller or larger than the other. */
const papers = {
  58: { body: 50, text: 9, company: 13, title: 14, tag: 8, total: 12 },
  80: { body: 76, text: 10, company: 15, title: 16, tag: 10, total: 14 },
}

/**
 * The short proposal for the receipt printer. Only "row", "center", "line" and "grand" elements stand in the body:
 * what prints text instead of graphics reads exactly these.
 */
export function slipHtml(quote: QuoteRecord, paper: keyof typeof papers): string {
  const company = quoteCompany()
  // An entry without a value stays false or empty here, and the body passes it on unprinted until
  // the filter removes it. The legal name shows just when it differs from the name already printed
  // above it.
  const head = [
    company.legalName !== company.name && company.legalName,
    company.document && `CPF/CNPJ ${documentText(company.document)}`,
    company.address,
    company.phone && `Tel. ${phoneText(company.phone)}`,
    company.email,
  ]
  // A pair with an empty value prints no row, so a customer without e-mail leaves no bare label.
  // "Validade" has a fallback text and is therefore printed even when no date is set.
  const facts: [string, string][] = [
    ['Nº', quote.quote_number],
    ['Emissão', issuedAt(quote)],
    ['Validade', dayText(quote.valid_until) || 'Não informada'],
    ['Cliente', quote.customer_name],
    ['Documento', documentText(quote.customer_document)],
    ['Telefone', phoneText(quote.customer_phone)],
    ['E-mail', textOf(quote.customer_email)],
    ['Atendente', textOf(quote.seller_name)],
  ]
  return `<!doctype html>
<html lang="pt-BR">
<head>
<meta charset="utf-8">
<title>${escapeHtml(joined(' ', 'Orçamento', quote.quote_number))}</title>
<style>${css(paper)}</style>
</head>
<body data-thermal-report="quote">
${[
  centred(company.name, 'company'),
  ...head.map(text => text && centred(text)),
  rule,
  centred('ORÇAMENTO', 'title'),
  `<div class="center"><span class="tag">${escapeHtml(quote.status_label.toLocaleUpperCase('pt-BR'))}</span></div>`,
  ...facts.map(([label, value]) => value && pair(label, value, 'meta')),
  rule,
  ...quote.items.map(item),
  rule,
  pair('Subtotal', currency(quote.subtotal), 'sum'),
  quote.discount > 0 && pair('Desconto', `-${currency(quote.discount)}`, 'sum'),
  quote.additional > 0 && pair('Acréscimos', currency(quote.additional), 'sum'),
  pair('TOTAL', currency(quote.total), 'grand sum total'),
  ...words('Condições:', quote.terms),
  ...words('Observações:', quote.notes),
  centred('Assinatura do cliente / aceite da proposta', 'signature'),
  centred('Data: ____/____/________', 'signature-date'),
  rule,
  centred('Proposta sujeita à aprovação. Sem cobrança ou baixa de estoque até a venda ser concluída.', 'footer'),
]
  .filter(Boolean)
  .join('\n')}
</body>
</html>`
}

const rule = '<div class="line"></div>'
const centred = (text: string, name = '') => `<div class="center ${name}">${escapeHtml(text)}</div>`
/**
 * The single span matters: the style sheet aligns a row's only child to the left, so a second
 * element in here would lose that rule.
 */
const row = (text: string, name = '') => `<div class="row ${name}"><span>${escapeHtml(text)}</span></div>`
/**
 * The colon follows from the class: "meta" gives the label one, "sum" and the item lines give none
 * unless the caller passes a mark.
 */
const pair = (label: string, value: string, name = '', mark = name === 'meta' ? ':' : '') =>
  `<div class="row ${name}"><span>${thermalTextLabel(label, mark)}</span><b>${escapeHtml(value)}</b></div>`

/**
 * Gives one string of two or three rows: description, code if there is one, then amount and price
 * against the line's total. For 2 UN at 40 with 5 off and no stored total, the left shows 2 × 40
 * and the right 75.
 */
function item(line: QuoteLine): string {
  const code = codeOf(line)
  return [
    row(line.description || 'Item', 'item'),
    code && row(`Cód. ${code}`, 'code'),
    pair(`${amountOf(line)} × ${currency(line.unitPrice)}`, currency(line.lineTotal)),
  ]
    .filter(Boolean)
    .join('\n')
}

/** A long text under its title, line by line as it was typed. */
const words = (title: string, text: unknown) =>
  textOf(text)
    ? [
        rule,
        row(title, 'item'),
        ...textOf(text)
          .split('\n')
          .map(one => row(one, 'note')),
      ]
    : []

function css(paper: keyof typeof papers): string {
  const { body, text, company, title, tag, total } = papers[paper]
  return `
@page { size: ${paper}mm auto; margin: 1mm }
* { box-sizing: border-box }
body { width: ${body}mm; margin: 0; color: #000; background: #fff; font: ${text}px/1.35 Arial, Helvetica, sans-serif; overflow-wrap: break-word;
  print-color-adjust: exact; -webkit-print-color-adjust: exact }
.center { text-align: center }
.company { font-size: ${company}px; font-weight: bold }
.title { font-size: ${title}px; font-weight: bold }
.tag { display: inline-block; margin: 2px 0 6px; padding: 1px 8px; border: 1px solid; font-size: ${tag}px; font-weight: bold }
.line { margin: 6px 0; border-top: 1px dashed }
${valueRowCss('.row')}
.meta > :first-child { white-space: nowrap }
.row > :only-child { margin-left: 0 !important; text-align: left }
.item { margin-top: 3px; font-weight: bold }
.code, .footer { font-size: 8px }
.total { margin-top: 4px; padding: 4px 0; border: solid; border-width: 2px 0; font-size: ${total}px; font-weight: bold }
.signature { margin-top: 34px; padding-top: 3px; border-top: 1px solid }
.signature-date { margin-top: 8px }
@media screen { body { margin: 0 auto } }`
}
