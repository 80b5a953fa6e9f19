/*
 * Builds the style sheet for pages laid out like a receipt. Settings and the computed layout are
 * first condensed into a look, which holds finished CSS values beside the few switches that still
 * matter. The style sheet then derives its letter sizes and gaps from that look, with lower limits
 * that keep small print legible. The page size, page margin and bottom padding are separate
 * functions, so that a page with its own style can be given the same paper.
 */
import { classes as c } from '../receipt/markup'
import type { PaperSettings } from '../settings'
import type { ThermalLayout } from '../types'

/** How a page for the receipt printer looks: paper, sizes and how much room it may take. */
export type PageLook = {
  pageSize: string
  paperWidth: number
  contentWidth: number
  pageMargin: string
  /**
   * Carries the horizontal position of the column as its left margin, so the content needs no
   * centring of its own.
   */
  bodyMargin: string
  bottomMm: number
  /** Base size of the letters, in px. */
  font: number
  /**
   * From 0.7 to 1: it can only shrink the letters, and it multiplies the base size.
   */
  scale: number
  /**
   * Halves the gaps and tightens the lines, without touching the letters.
   */
  compact: boolean
  /** Only what a customer needs, on the least paper. */
  economy: boolean
  separator: PaperSettings['itemSeparator']
  darkness: PaperSettings['printerDarkness']
}

/**
 * On a roll the height is auto, because a receipt is as long as its content. On sheets either the
 * paper or the profile can ask for Letter; the rest is A4.
 */
export const pageSizeOf = ({ isSheet, paperMode, paperWidth, profile }: ThermalLayout): string =>
  isSheet ? (paperMode === 'letter' || profile === 'system_letter' ? 'Letter' : 'A4') : `${paperWidth}mm auto`

/** Around the page. Office printers reach neither the upper nor the lower edge of a sheet. */
export const pageMarginOf = ({ isSheet, marginMm }: ThermalLayout): string =>
  `${isSheet ? Math.max(5, marginMm) : marginMm}mm ${marginMm}mm`

/** What stays white below the last line, so that the cutter leaves it whole. */
export const bottomPadding = ({ printerFeedMm, printerTrimBlank }: PaperSettings): number =>
  printerTrimBlank ? printerFeedMm : Math.max(4, printerFeedMm)

/**
 * The caller may overrule the compact setting for one page, while economy is off unless asked for.
 */
export function pageLook(
  settings: PaperSettings,
  layout: ThermalLayout,
  { compact = settings.printerCompactMode, economy = false }: { compact?: boolean; economy?: boolean } = {},
): PageLook {
  return {
    pageSize: pageSizeOf(layout),
    paperWidth: layout.paperWidth,
    contentWidth: layout.contentWidth,
    pageMargin: pageMarginOf(layout),
    bodyMargin: layout.bodyMargin,
    bottomMm: bottomPadding(settings),
    font: Math.max(7.8, (10.4 * settings.printerFontScale) / 100),
    scale: Math.min(1, Math.max(0.7, settings.printerScalePercent / 100)),
    compact,
    economy,
    separator: settings.itemSeparator,
    darkness: settings.printerDarkness,
  }
}

/**
 * A label at the left, its value at the right. The label gives way, word by word; a value that still finds no room moves
 * below it, and only one that is longer than a line breaks.
 */
export const valueRowCss = (rows: string): string => `
${rows} { display: flex; flex-wrap: wrap; column-gap: 6px; align-items: baseline }
${rows} > :first-child { flex: 1 1 min-content }
${rows} > :last-child { flex: none; max-width: 100%; margin-left: auto !important; text-align: right; white-space: normal !important; font-variant-numeric: tabular-nums }`

/** The style sheet of everything that is laid out like a receipt. */
export function thermalReceiptCss(look: PageLook): string {
  const { compact, economy, darkness } = look
  // Either measure is enough, so a wide paper with a column of 50 mm or less also gets the narrow
  // form: one column in the sale card, smaller headings and a smaller QR code.
  const narrow = look.paperWidth <= 58 || look.contentWidth <= 50
  // The second lower limit is needed because scaling comes after the first: 10.4 at a scale of 0.7
  // would be 7.28 and is held at 7.4.
  const base = Math.max(7.4, look.font * look.scale)
  // Sizes follow the base until they meet their own floor: a factor of 0.78 gives 8.11px from a
  // base of 10.4, but from 7.4 it would give 5.77 and stays at 6.40px.
  const px = (least: number, factor: number) => `${Math.max(least, base * factor).toFixed(2)}px`
  // The parameter hides the px function above; here it is a plain number, and 5 becomes 2.5px in
  // compact mode.
  const gap = (px: number) => `${compact ? px / 2 : px}px`
  // Yields only width and style, since the item rule adds the colour behind it.
  const separator = look.separator === 'none' ? 'none' : `1px ${look.separator}`
  // Darker settings thicken the letters by an outline, and the body rule also raises their weight
  // from 600 to 700.
  const stroke = { normal: '0', strong: '0.10px', maximum: '0.18px' }[darkness]
  // Order matters in this sheet, as rules of equal weight are settled by the later one. The narrow
  // rule for the grand total must follow valueRowCss to give the label a line of its own, and the
  // economy rules must come last. Several selectors go to valueRowCss inside :is(), because it
  // appends its child selectors to the string and a bare list would get them on its last member
  // only.
  return `
@page { size: ${look.pageSize}; margin: ${look.pageMargin} }
* { box-sizing: border-box }
html, body { background: #fff; color: #000 }
body { width: ${look.contentWidth}mm; max-width: ${look.contentWidth}mm; margin: ${look.bodyMargin}; padding-bottom: ${look.bottomMm}mm;
  font: ${darkness === 'normal' ? 600 : 700} ${base.toFixed(2)}px/${compact ? 1.14 : 1.28} "Courier New", Consolas, monospace;
  -webkit-text-stroke: ${stroke} #000; overflow-wrap: break-word; print-color-adjust: exact; -webkit-print-color-adjust: exact }
small { font-size: ${px(6.4, 0.78)} }
.${c.header}, footer { text-align: center }
.${c.company} { font-size: ${px(narrow ? 10 : 11, 1.48)}; font-weight: 900; line-height: 1.1 }
.${c.legal}, .${c.companyDetails}, .${c.companyRegister} { font-size: ${px(6.8, 0.84)} }
.${c.customHeader} { margin-top: ${gap(4)}; white-space: pre-line }
.${c.solid} { margin: ${gap(6)} 0; border-top: 2px solid #000 }
.${c.thin} { margin: ${gap(4)} 0; border-top: 1px solid #000 }
.${c.dash} { margin: ${gap(8)} 0 ${gap(6)}; border-top: 1px dashed #000 }
.${c.fiscalHeading} { margin: ${gap(4)} 0; text-align: center; font-weight: 900 }
.${c.saleCard} { display: grid; grid-template-columns: ${narrow ? '1fr' : 'minmax(0, 1.9fr) minmax(0, 1fr)'}; gap: ${gap(4)}; padding: ${gap(6)}; border: 1px solid #000 }
.${c.saleLabel} { display: block; font-size: ${px(6.4, 0.78)} }
.${c.saleValue} { font-size: ${px(8.2, 1.08)}; overflow-wrap: anywhere }
.${c.saleTime} { display: inline-block; margin-left: 4px }
.${c.saleLabel} + .${c.saleValue} + .${c.saleTime} { font-size: ${px(6.8, 0.84)} }
.${c.section}, .${c.credit}, .${c.fiscal}, .${c.nonFiscal} { margin-top: ${gap(8)} }
.${c.sectionTitle} { display: flex; justify-content: space-between; gap: 6px; padding: ${gap(4)} 0; font-weight: 900; border-top: 1px solid #000; border-bottom: 1px solid #000 }
.${c.customerCard} { padding: ${gap(4)} 0 }
.${c.customerName}, .${c.fiscalTitle}, .${c.creditTitle} { font-weight: 900 }
.${c.customerDocument}, .${c.itemCode}, .${c.itemSaving}, .${c.meta}, .${c.operator}, .${c.tax}, .${c.fiscalMeta} { font-size: ${px(6.8, 0.84)} }
.center { text-align: center }
.${c.itemColumns} { display: flex; justify-content: space-between; gap: 6px; font-size: ${px(6.4, 0.78)} }
.${c.item} { padding: ${gap(5)} 0; border-bottom: ${separator} #000; break-inside: avoid }
.${c.item}:last-child { border-bottom: 0 }
.${c.itemName} { font-size: ${px(7.8, 1.02)}; font-weight: 900 }
.${c.itemCode} { display: block }
.${c.itemFormula} { font-size: ${narrow ? px(6.8, 0.84) : 'inherit'} }
.${c.itemColumns} > :last-child { white-space: nowrap }
/* An equals sign alone would cost each item a line. */
.${c.itemFormula} > .${c.textSeparator} { margin-right: -2ch; white-space: pre }
${valueRowCss(`:is(.${c.itemValueRow}, .${c.summaryRow}, .${c.pay}, .${c.detailRow}, .${c.grand})`)}
.${c.summaryRow}, .${c.pay}, .${c.detailRow} { padding: ${gap(2)} 0 }
.${c.pay} small { display: block }
.${c.sub} { padding-left: 8px }
.${c.summary} { margin-top: ${gap(6)} }
.${c.totalBox} { margin: ${gap(8)} 0; padding: ${gap(6)}; border: 2px solid #000; break-inside: avoid }
.${c.grand} { font-size: ${px(narrow ? 13 : 14, 1.72)}; font-weight: 900 }
${narrow ? `.${c.grand} > :first-child { flex-basis: 100% }` : ''}
.${c.meta} { display: flex; flex-direction: ${narrow ? 'column' : 'row'}; justify-content: space-between }
.${c.fiscal}, .${c.nonFiscal} { padding: ${gap(6)}; text-align: center; border: 1px solid #000 }
.${c.accessKey}, .${c.consultation} { margin-top: ${gap(4)}; overflow-wrap: anywhere; word-break: break-all }
:is(.${c.accessKey}, .${c.consultation}) > * { display: block; font-family: inherit }
.${c.fiscalQr} { margin-top: ${gap(6)}; text-align: center; break-inside: avoid }
.${c.fiscalQr} small { display: block }
.${c.fiscalQr} img { width: ${narrow ? 25 : 28}mm; height: ${narrow ? 25 : 28}mm; image-rendering: pixelated }
.${c.policy} { margin-top: ${gap(8)}; padding: ${gap(4)}; text-align: center; border: 1px dashed #000; break-inside: avoid }
footer { break-inside: avoid }
.${c.testBadge} { margin: ${gap(6)} 0; padding: ${gap(4)}; font-size: ${px(13, 1.35)}; font-weight: 900; text-align: center; border: 2px solid #000 }
.${c.testNote} { text-align: center }
${economy ? economyCss(px, gap) : ''}`
}

/**
 * Overrides for the short form, which drop boxes and padding and set label and value of a sale
 * cell on one line. It receives the sizing functions of its caller, so the base size and compact
 * mode count here too. Being a constant below its caller, it is ready only once this module has
 * loaded, so no style sheet may be built before that.
 */
const economyCss = (px: (least: number, factor: number) => string, gap: (px: number) => string) => `
.${c.company} { font-size: ${px(10, 1.15)} }
.${c.solid} { border-top-width: 1px }
.${c.saleCard} { display: block; padding: 0; border: 0 }
.${c.saleCell} { display: flex; flex-wrap: wrap; align-items: baseline; justify-content: end; column-gap: 6px }
.${c.saleCell} > * { flex: none; max-width: 100%; margin: 0 }
.${c.saleCell} > .${c.saleLabel} { margin-right: auto }
.${c.sectionTitle} { border-top: 0 }
.${c.totalBox} { padding: ${gap(4)} 0; border: 0; border-top: 1px solid #000 }
.${c.grand} { font-size: ${px(11, 1.2)} }
.${c.nonFiscal} { padding: ${gap(4)} 0; border: 0; border-top: 1px dashed #000 }`
