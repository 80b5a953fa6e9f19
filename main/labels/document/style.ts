/*
 * Turns a checked layout and a look into the whole stylesheet of a label document, as one string.
 * The layout says where things stand on the paper, in millimetres; the look says how large text
 * and bars are. Each page is a grid whose cells have the exact size of a label, and the div within
 * a cell may be drawn larger and then shrunk to fit it. Nothing is measured or checked here, so
 * impossible sizes have to be refused before.
 */
import type { LabelLayout } from '../../../common/printing/labels'
import { type LabelLook, labelScale, mostOfBadge } from './sizes'

/**
 * Rounding to four places drops the noise of sums and divisions: 0.1 + 0.2 becomes 0.3mm. Number()
 * then takes off the trailing zeros.
 */
const mm = (length: number) => `${Number(length.toFixed(4))}mm`

export function labelStyle(layout: LabelLayout, look: LabelLook): string {
  const { columns, widthMm, heightMm, gapX, gapY, paddingMm, paperWidth, paperHeight } = layout
  // Below 1 once less than 30 × 23 mm is left inside the padding. A label of 25 × 15 mm with 1 mm
  // of padding gets min(23/30, 13/23) = 0.565: its div is laid out at about 44.2 × 26.5 mm,
  // padding enlarged likewise, and the transform brings it back to 25 × 15.
  const scale = labelScale(layout)
  const [name, nameLine] = look.name
  const isCentred = look.template === 'minimal'
  // On a wide label the badge stands right beside the price instead of at the far edge.
  const badgeFollows = isCentred || look.size === 'wide'
  // Only the bars may shrink, from their usual height to their least; the other parts of the
  // column are flex: none. The page's padding holds margin plus offset, which must not be
  // negative, or CSS drops the whole declaration. The badge's greatest width is the same share
  // that priceSizeFor reckons with, so the two have to change together.
  return `
@page { size: ${mm(paperWidth)} ${mm(paperHeight)}; margin: 0 }
* { box-sizing: border-box; margin: 0 }
html { -webkit-print-color-adjust: exact; print-color-adjust: exact }
body { width: ${mm(paperWidth)}; color: #000; font: 8px/1.05 Arial, Helvetica, sans-serif; background: #fff }
.page { display: grid; grid-template-columns: repeat(${columns}, ${mm(widthMm)}); grid-auto-rows: ${mm(heightMm)}; gap: ${mm(gapY)} ${mm(gapX)}; align-content: start; width: ${mm(paperWidth)}; height: ${mm(paperHeight)}; padding: ${mm(layout.marginTop + layout.offsetY)} 0 0 ${mm(layout.marginLeft + layout.offsetX)}; overflow: hidden; break-inside: avoid }
.page + .page { break-before: page }
.label { width: ${mm(widthMm)}; height: ${mm(heightMm)}; overflow: hidden; break-inside: avoid }
.label > div { display: flex; flex-direction: column; width: ${mm(widthMm / scale)}; height: ${mm(heightMm / scale)}; padding: ${mm(paddingMm / scale)}${scale < 1 ? `; transform: scale(${scale.toFixed(6)}); transform-origin: 0 0` : ''} }
header, .price, code, .offer, footer { flex: none }
header { display: flex; gap: 1mm; justify-content: space-between; margin-bottom: auto }
header > div { min-width: 0 }
h1 { display: -webkit-box; margin-top: -1px; padding-top: 1px; overflow: hidden; font-size: ${name}px; line-height: ${nameLine}px; overflow-wrap: anywhere; -webkit-box-orient: vertical; -webkit-line-clamp: 2 }
header p { overflow-x: clip; white-space: nowrap; text-overflow: ellipsis }
small { font-size: ${look.unit}px }
.price { display: flex; flex-grow: 1; gap: 1mm; align-items: center; justify-content: ${isCentred ? 'center' : badgeFollows ? 'start' : 'space-between'}; margin: 0.35mm 0; white-space: nowrap }
.price s { display: block; font-size: 7px }
.price strong { display: block; font-size: ${look.price}px; line-height: 1 }
.badge { max-width: ${mostOfBadge * 100}%; padding: ${look.badgePadding}; color: #fff; font-size: ${look.badge}px; font-weight: 700; text-align: center; white-space: normal; overflow-wrap: break-word; background: #000 }
div > svg { flex: 0 1 ${mm(look.bars)}; width: 100%; min-height: ${mm(look.leastBars)} }
code { font: ${look.template === 'barcode' ? 700 : 400} ${look.code}px/1.05 Consolas, "Courier New", monospace; margin-top: 0.2mm; text-align: center; overflow-wrap: anywhere }
.offer { font-size: 7px }
footer { display: flex; gap: 1mm; justify-content: ${isCentred ? 'center' : 'space-between'}; font-size: ${look.footer}px }
footer span { min-width: 0; overflow-x: clip; white-space: nowrap; text-overflow: ellipsis }
.drawn { display: none }
`
}
