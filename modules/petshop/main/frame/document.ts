/*
 * Builds the HTML of a printable sheet: a header with title and company, boxed sections, two lines
 * for signatures and a footer. Callers may fill a section with plain text, or with HTML that the
 * two helpers for facts and tables produce. Values are escaped where they are put into the markup,
 * so they must arrive unescaped, or entities would show on paper.
 */
import { escapeHtml } from '../../../../common/text'
import { formatBusinessDateTime, now } from '../../../../main/frame/clock'
import type { Company } from './company'

/**
 * A section has either html or text, and the presence of the html key decides how it is put in.
 */
type Section = { title: string } & (
  | {
      /** Put in as it stands: whoever writes it escapes what it holds. */
      html: string
    }
  | { text: string }
)

type Sheet = { title: string; subtitle: string; company: Company; sections: readonly Section[]; footer?: string }

/**
 * pre-line shows the line breaks of a plain text, which HTML would otherwise fold into spaces.
 * break-inside keeps a paragraph, a table row or the signatures from being split between two
 * pages. The last block is for narrow screens, where the columns stand one below the other.
 */
const style = `@page { size: A4; margin: 13mm }
body { font: 12px/1.45 Arial, sans-serif; color: #1d2420; margin: 0 }
header { display: flex; justify-content: space-between; gap: 24px; border-bottom: 2px solid; padding-bottom: 10px }
h1 { font-size: 20px; margin: 0 }
header p { margin: 2px 0 0 }
header div:last-child { text-align: right }
section { border: 1px solid #c9d0cb; border-radius: 6px; margin-top: 10px; padding: 8px 10px }
h2 { font-size: 10px; letter-spacing: 0.06em; text-transform: uppercase; margin: 0 0 6px; break-after: avoid }
section p { margin: 0 0 3px; white-space: pre-line }
p, li, tr, .signatures { break-inside: avoid }
table { width: 100%; border-collapse: collapse }
th, td { text-align: left; padding: 4px 6px; border-bottom: 1px solid #dfe4e0 }
.signatures { display: grid; grid-template-columns: 1fr 1fr; gap: 40px; margin-top: 48px; text-align: center }
.signatures span { border-top: 1px solid; padding-top: 4px }
footer { margin-top: 16px; text-align: center; font-size: 10px }
@media (max-width: 499px) {
  header, .signatures { display: block }
  header div:last-child { margin-top: 6px; text-align: left }
  section { border-width: 1px 0 0; border-radius: 0; padding: 6px 0; overflow-wrap: anywhere }
  th, td { padding: 3px 4px 3px 0; font-size: 10px }
  .signatures span { display: block; margin-top: 44px }
}`

/** "Tutor: Ana", one below the other. */
export const factsOf = (facts: readonly (readonly [label: string, value: string])[]): string =>
  facts.map(([label, value]) => `<p><b>${label}:</b> ${escapeHtml(value)}</p>`).join('')

/** Its headings stand on each page that it reaches. */
export function tableOf(headings: readonly string[], rows: readonly (readonly unknown[])[]): string {
  // Headings and cells share this, so both are escaped; a cell can't hold markup.
  const line = (tag: 'th' | 'td', values: readonly unknown[]) =>
    `<tr>${values.map(value => `<${tag}>${escapeHtml(value)}</${tag}>`).join('')}</tr>`
  return `<table><thead>${line('th', headings)}</thead><tbody>${rows.map(row => line('td', row)).join('')}</tbody></table>`
}

/** A sheet of paper about a tutor, a pet or what was agreed. */
export function petshopSheet({ title, subtitle, company, sections, footer }: Sheet): string {
  // A missing document or phone leaves no empty paragraph behind.
  const texts = [company.document, company.phone].filter(Boolean).map(text => `<p>${escapeHtml(text)}</p>`)
  // Titles are escaped in both kinds of section, the body only in the text kind: "a < b" as text
  // prints as typed, while as html it would be read as markup.
  const boxes = sections.map(
    section => `<section><h2>${escapeHtml(section.title)}</h2>
${'html' in section ? section.html : `<p>${escapeHtml(section.text)}</p>`}</section>`,
  )
  // An empty footer counts as none and gives way to the moment of printing, taken when the sheet
  // is built.
  return `<!doctype html><html lang="pt-BR"><head><meta charset="utf-8"><title>${escapeHtml(title)}</title>
<style>${style}</style></head><body>
<header><div><h1>${escapeHtml(title)}</h1><p>${escapeHtml(subtitle)}</p></div>
<div><b>${escapeHtml(company.name)}</b>${texts.join('')}</div></header>
${boxes.join('\n')}
<div class="signatures"><span>Responsável pela empresa</span><span>Tutor / responsável</span></div>
<footer>${escapeHtml(footer || `Documento gerado em ${formatBusinessDateTime(now())}`)}</footer></body></html>`
}
