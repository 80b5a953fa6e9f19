/*
 * Builds the HTML inside one label, from the heading down to the footer. labelContent joins the
 * parts and drops those that are switched off or empty, and priceZone fits the price and sets a
 * promotion beside it. The bars are not in the label itself: DrawnCodes collects their shapes and
 * the label only refers to them by id, so the shapes must be put into the same page.
 */
import { textOf } from '../../../common/fields'
import { currency } from '../../../common/money'
import type { LabelRequest, LabelRow } from '../../../common/printing/labels'
import { escapeHtml } from '../../../common/text'
import { barcodeOf } from '../../printing/barcode'
import { type LabelLook, priceSizeFor } from './sizes'

/** What stands on a label as bars and below them. */
export const printedCode = ({ barcode, sku }: Pick<LabelRow, 'barcode' | 'sku'>): string => barcode || sku

/** The bars of all labels, each code's drawn once, however many labels carry it. */
export class DrawnCodes {
  readonly #ids = new Map<string, string>()
  readonly shapes: string[] = []

  show(code: string): string {
    // Asked for even when the code is drawn already, since every label's own svg needs the size
    // and the text.
    const { label, width, height, bars } = barcodeOf(code)
    let id = this.#ids.get(code)
    if (!id) {
      // The size before the code is added gives c0, c1 and so on, so no id comes twice within one
      // instance.
      id = `c${this.#ids.size}`
      this.#ids.set(code, id)
      // Each bar is a closed rectangle from the top edge: x 3, width 2 and height 50 give 'M3
      // 0h2v50h-2z'.
      const path = bars.map(bar => `M${bar.x} 0h${bar.width}v${bar.height}h-${bar.width}z`).join('')
      this.shapes.push(`<path id="${id}" d="${path}"/>`)
    }
    return `<svg viewBox="0 0 ${width} ${height}" preserveAspectRatio="none" shape-rendering="crispEdges" role="img" aria-label="${escapeHtml(label)}"><use href="#${id}"/></svg>`
  }
}

export type Shown = Pick<
  LabelRequest,
  'showPrice' | 'showPromotion' | 'showBarcode' | 'showSku' | 'showCompany' | 'showCategory' | 'promotionText'
>

/** One label. All that comes from the catalog is escaped: other computers write there, too. */
export function labelContent(row: LabelRow, shown: Shown, look: LabelLook, company: string, codes: DrawnCodes): string {
  const code = printedCode(row)
  // Only an explicit false switches a part off; a missing setting shows it.
  const withBars = shown.showBarcode !== false
  const withOffers = shown.showPromotion !== false
  const description = row.variant_description && `<p>${escapeHtml(row.variant_description)}</p>`
  return [
    `<header><div><h1>${escapeHtml(row.name)}</h1>${description}</div><small>${escapeHtml(row.unit)}</small></header>`,
    shown.showPrice !== false &&
      priceZone(row, withOffers && (textOf(shown.promotionText).slice(0, 24) || 'OFERTA'), look),
    withBars && codes.show(code),
    shown.showSku !== false && `<code>${escapeHtml(code)}</code>`,
    shown.showPrice !== false && withOffers && quantityOffer(row),
    footer([shown.showCompany !== false && company, shown.showCategory !== false && row.category]),
  ]
    .filter(Boolean)
    .join('')
}

function priceZone(row: LabelRow, promotionText: string | false, look: LabelLook): string {
  const { regular_price: before, effective_price: price } = row
  const text = currency(price)
  const amount = (badge: string) => {
    // The size depends on the badge too, as both share the line. A style is written only where the
    // price must be smaller than the look's own.
    const size = priceSizeFor(text, badge, look)
    return `<strong${size < look.price ? ` style="font-size: ${size.toFixed(1)}px"` : ''}>${text}</strong>`
  }
  // A promotion that does not lower the price is not shown as one. This also keeps a regular price
  // of 0 out of the division below.
  if (!promotionText || !row.promotion_active || price >= before) return `<div class="price">${amount('')}</div>`
  // From 10 down to 7.50: 1 - 0.75 gives '25% OFF'.
  const off = `${Math.round((1 - price / before) * 100)}% OFF`
  const badge = `<div class="badge">${escapeHtml(promotionText)}<br>${off.replace(' ', '&nbsp;')}</div>`
  return `<div class="price"><div><s>De ${currency(before)}</s>${amount(`${promotionText} ${off}`)}</div>${badge}</div>`
}

const quantityOffer = ({ quantity_offer: offer, unit }: LabelRow) =>
  offer && `<p class="offer">A partir de ${offer.minimum}: ${currency(offer.price)} / ${escapeHtml(unit)}</p>`

function footer(texts: (string | false)[]): string {
  // Only false is left out; an empty text keeps its span.
  const shown = texts.filter(text => text !== false)
  return shown.length ? `<footer>${shown.map(text => `<span>${escapeHtml(text)}</span>`).join('')}</footer>` : ''
}
