/*
 * Builds the HTML of a bill and the style sheet that fits it to the paper. The caller first takes
 * width and style from the paper settings, then passes the style with the bill's data to the page
 * builder, which puts the blocks in order and hands them to a common page frame. Amounts and
 * totals arrive worked out, so this code formats and escapes but does no sums. The small helpers
 * for quantities, times, the shop's name and the frame are exported because other bills use them
 * too.
 */
import { currency } from '../../../common/money'
import { onFirstUse } from '../../../common/on-first-use'
import { escapeHtml } from '../../../common/text'
import { businessTime } from '../../frame/clock'
import { getSetting } from '../../frame/settings'
import { thermalLayoutConfig } from '../../printing/layout/layout'
import { pageSizeOf } from '../../printing/layout/styles'
import { bodyMarkers } from '../../printing/receipt/markup'
import type { PaperSettings } from '../../printing/settings'

/*
 * The bill that guests look at before they pay. Its blocks are what the way to paper without pictures reads: company,
 * doc-head, non-fiscal, meta, items, partials, totals, footer.
 */

export type ConferenceItem = {
  name: string
  quantity: number
  unitPrice: number
  /**
   * Printed as given and not multiplied from the two fields above, so whoever fills it in has to
   * make them agree.
   */
  total: number
  /** When it was ordered. */
  time: string
  /** What of it is paid; '' for nothing. */
  paymentDetail?: string
}

type Pair = [label: string, value: string]

export type Conference = {
  reference: string
  /**
   * Goes into the page as markup, without the escaping that the reference and the pairs get, so it
   * has to be valid HTML already. The same holds for the title.
   */
  notice: string
  meta: Pair[]
  title: string
  items: ConferenceItem[]
  /**
   * Printed in the order of the array. When it is empty or left out, both the block and its
   * heading disappear.
   */
  partials?: { payer: string; detail: string; amount: number }[]
  totals: Pair[]
  /** What is to pay, in large letters. */
  grand: Pair
  /** What follows it. */
  rest?: Pair[]
}

/** Those that have something to say. */
export const pairs = (...found: (Pair | false)[]): Pair[] => found.filter(one => one !== false)

/**
 * At most three decimals and no padding: 2 becomes "2" and 0.5 becomes "0,5".
 */
const amounts = onFirstUse(() => new Intl.NumberFormat('pt-BR', { maximumFractionDigits: 3 }))
export const quantityOf = (quantity: number): string => amounts().format(quantity)

export const shopName = (): string => getSetting('company_name') || 'QuorvoOnline'

/** Hour and minute on the shop's clock. A time without a zone stands there as it was written. */
export function timeOf(moment: string): string {
  // Both tests are needed: the ending shows that a zone was written, and the parse shows that the
  // whole is a real moment. "2026-07-31T21:05:00.000Z" is converted and gives 18:05 for a shop
  // three hours behind UTC, while "2026-07-31 18:05:00" has no zone, so its characters 11 to 15
  // are taken as they are. An empty text leaves nothing to cut out and ends as "--:--".
  const isInstant = /(Z|[+-]\d\d:?\d\d)$/.test(moment) && !Number.isNaN(Date.parse(moment))
  return (isInstant ? businessTime(moment).slice(0, 5) : moment.slice(11, 16)) || '--:--'
}

/**
 * With an empty name the inner expression is itself empty, so the div gets no class attribute at
 * all.
 */
const pair = ([label, value]: Pair, name = '') =>
  `<div${name && ` class="${name}"`}><span>${escapeHtml(label)}</span><b>${escapeHtml(value)}</b></div>`

/**
 * One line with a sum: name and details on the left, amount on the right. Empty details are
 * dropped before they become elements, so an item without payments takes no blank line on the
 * paper.
 */
const entry = (name: string, details: string[], amount: number, type = '') =>
  `<div${type && ` class="${type}"`}><div><b>${escapeHtml(name)}</b>${details
    .filter(Boolean)
    .map(detail => `<small>${escapeHtml(detail)}</small>`)
    .join('')}</div><strong>${currency(amount)}</strong></div>`

export function conferenceItemRowR92({ name, quantity, unitPrice, total, time, paymentDetail = '' }: ConferenceItem) {
  // For 2 at 64.9 ordered at 18:05 this reads "2 × R$ 64,90 • Lançado às 18:05".
  const ordered = `${quantityOf(quantity)} × ${currency(unitPrice)} • Lançado às ${timeOf(time)}`
  return entry(name || 'Item', [ordered, paymentDetail], total, 'item')
}

export function conferenceHtml(conference: Conference, style: string): string {
  // The defaults let a caller leave out both optional lists; the code below can then count and map
  // them without asking whether they exist.
  const { reference, notice, meta, title, items, partials = [], totals, grand, rest = [] } = conference
  const heading = (text: string) => `<div class="section-title">${text}</div>`
  // The order here is the order on paper. A condition that fails leaves false in the list, which
  // the page frame filters out.
  const body = [
    `<div class="company">${escapeHtml(shopName())}</div>`,
    `<div class="doc-head"><b>CONFERÊNCIA</b><span>${escapeHtml(reference)}</span></div>`,
    `<div class="non-fiscal">${notice}</div>`,
    `<div class="meta">${meta.map(one => pair(one)).join('')}</div>`,
    heading(title),
    `<div class="items">${items.map(conferenceItemRowR92).join('')}</div>`,
    partials.length > 0 && heading('PAGAMENTOS JÁ RECEBIDOS'),
    partials.length > 0 &&
      `<div class="partials">${partials.map(({ payer, detail, amount }) => entry(payer, [detail], amount)).join('')}</div>`,
    `<div class="totals">${[...totals.map(one => pair(one)), pair(grand, 'grand'), ...rest.map(one => pair(one))].join('')}</div>`,
    '<div class="footer"><div>Confira os itens antes do pagamento.</div><div>QuorvoOnline • conferência não fiscal</div></div>',
  ]
  // The marker's leading space matters, because the frame writes it directly after the tag name of
  // the body.
  return paperOf(body, style, ` ${bodyMarkers.conference}="2.0.192"`)
}

/**
 * The frame that every bill here shares. Blocks are joined as plain text, so one block may open an
 * element that a later one closes. False and empty blocks vanish, and the style goes in unescaped.
 */
export const paperOf = (blocks: (string | false)[], style: string, marker = ''): string => `<!doctype html>
<html lang="pt-BR">
<head>
<meta charset="utf-8">
<title>Conferência</title>
<style>${style}</style>
</head>
<body${marker}>
${blocks.filter(Boolean).join('\n')}
</body>
</html>`

/** Everything that a narrow roll has smaller than a wide one, in px. */
const sizes = {
  narrow: {
    margin: '1.2mm',
    text: 8.7,
    company: 11.5,
    head: 12.5,
    reference: 7.5,
    tiny: 7,
    title: 8,
    name: 8.6,
    small: 7.2,
    sum: 8.8,
    grand: 13,
  },
  wide: {
    margin: '1.8mm',
    text: 9.6,
    company: 12.5,
    head: 14,
    reference: 8.5,
    tiny: 8,
    title: 9,
    name: 9.5,
    small: 8.1,
    sum: 9.8,
    grand: 15,
  },
}

/**
 * The width comes back along with the style so that the print call uses the same paper the sizes
 * were chosen for.
 */
export function conferencePrintLayoutR92(settings: PaperSettings): { paperWidth: number; style: string } {
  const layout = thermalLayoutConfig(settings)
  const { paperWidth } = layout
  // A roll of exactly 60 still counts as narrow; 58 gets the small sizes, 80 the large ones.
  const size = paperWidth <= 60 ? sizes.narrow : sizes.wide
  // Amounts are kept from shrinking and wrapping while names and references may break anywhere, so
  // a long dish name grows downwards and does not push its price off the paper. An item is also
  // kept whole where the paper is split into pages.
  const style = `
@page { size: ${pageSizeOf(layout)}; margin: ${size.margin} }
* { box-sizing: border-box }
body { margin: 0; color: #000; background: #fff; font: 600 ${size.text}px/1.16 Arial, Helvetica, sans-serif }
.company { font-size: ${size.company}px; font-weight: 900; text-align: center; overflow-wrap: anywhere }
.doc-head, .meta > div, .item, .partials > div, .totals > div { display: flex; justify-content: space-between; gap: 6px }
.doc-head { align-items: baseline; margin-top: 3px; padding: 2px 0; border: solid; border-width: 2px 0 1px; font-size: ${size.head}px }
.doc-head > b, .item > strong, .partials strong, .totals b { flex: none; white-space: nowrap }
.doc-head > span { font-size: ${size.reference}px; font-weight: 800; text-align: right; overflow-wrap: anywhere }
.non-fiscal { padding: 2px 0; font-size: ${size.tiny}px; font-weight: 800; letter-spacing: 0.35px; text-align: center }
.meta { padding: 2px 0; border: solid; border-width: 1px 0; font-size: ${size.text}px }
.meta span { white-space: nowrap }
.meta b { text-align: right; overflow-wrap: anywhere }
.section-title { padding: 4px 0 2px; font-size: ${size.title}px; font-weight: 800; letter-spacing: 0.75px; text-align: center }
.items { border: solid; border-width: 1px 0 }
.item { padding: 3px 0; break-inside: avoid }
.item + .item { border-top: 1px dotted }
.item b, .partials b { display: block; font-size: ${size.name}px; font-weight: 900; overflow-wrap: anywhere }
small { display: block; font-size: ${size.small}px; font-weight: 700 }
.item strong, .partials strong { font-size: ${size.sum}px }
.partials { border-top: 1px solid }
.partials > div { padding: 2px 0; border-bottom: 1px dotted }
.partials small { font-size: ${size.tiny}px }
.totals { margin-top: 3px; padding-top: 2px; border-top: 2px solid; font-size: ${size.text}px }
.totals .grand { margin-top: 2px; padding-top: 2px; border-top: 1px solid; font-size: ${size.grand}px; font-weight: 900 }
.footer { margin-top: 4px; padding-top: 3px; border-top: 1px dashed; font-size: ${size.tiny}px; font-weight: 700; text-align: center }`
  return { paperWidth, style }
}
