import { ensureContrast } from '../../../../common/company/contrast'

/** The style sheet of a booklet: four panels on each A4 sheet, in black but for the shop's name. */
export const bookletCss = (color: string): string => `
@page { size: A4 portrait; margin: 4mm }
* { box-sizing: border-box; margin: 0 }
body { width: 202mm; color: #111; background: #fff; font: 9px/1.3 Arial, Helvetica, sans-serif; overflow-wrap: anywhere;
  print-color-adjust: exact; -webkit-print-color-adjust: exact }
small { display: block; font-size: 7px; line-height: 1.2; color: #444 }
h1 { font-size: 15px } h2 { font-size: 8px }
.sheet { display: grid; grid-template-rows: repeat(4, minmax(0, 1fr)); height: 289mm; overflow: hidden }
.sheet:not(:last-child) { break-after: page }
.panel { position: relative; display: grid; grid-template-columns: 39mm minmax(0, 1fr); min-height: 0; border: 1px dashed #888 }
.panel + .panel { border-top: 0 }
.panel.overdue { border-left: 4px solid #c62828 }
.panel.paid { border-left: 4px solid ${color} }
.stub, .slip { display: flex; flex-direction: column; gap: 1.4mm; min-width: 0; min-height: 0; padding: 2.4mm; overflow: hidden }
.stub > * { flex: none }
.stub > .who { flex: 0 1 auto; min-height: 0; overflow: hidden }
.slip { border-left: 1px dashed #888 }
.panel::after { content: "✂"; position: absolute; left: 39mm; bottom: 1mm; font-size: 12px; line-height: 1; background: #fff;
  transform: translateX(-50%) }
.brand { font-size: 11px; font-weight: bold; line-height: 1.15; color: ${ensureContrast(color, '#ffffff')} }
.brand.small { font-size: 8.5px }
.cells { display: grid; grid-template-columns: repeat(4, auto); gap: 1px; border: 1px solid #999; background: #999 }
.stub .cells { grid-template-columns: 1fr 1fr }
.cells > div { padding: 1px 4px; background: #fff }
.cells b { display: block; font-size: 10px; line-height: 1.2 }
.stub .cells b { font-size: 7px }
.who b { display: block; font-size: 9px; line-height: 1.2 }
.who p { font-size: 8px; line-height: 1.2 }
.long { display: -webkit-box; -webkit-box-orient: vertical; -webkit-line-clamp: 3; overflow: hidden }
.parties { display: grid; grid-template-columns: 1fr 1.4fr; gap: 3mm }
.received, .box { padding: 1mm; border: 1px solid #999 }
.received p, .values p { display: flex; justify-content: space-between; gap: 4px; font-variant-numeric: tabular-nums }
.received p { font-size: 7.5px }
.box { text-align: center } .box b { display: block; font-size: 11px }
.sign { margin-top: auto; padding-top: 1px; border-top: 1px solid; font-size: 7px; text-align: center }
footer { font-size: 7px; font-weight: bold; text-align: center }
.stub .box + footer { margin-top: auto }
.payment { display: grid; grid-template-columns: minmax(0, 1fr) 34mm 40mm; flex: 1; gap: 2.4mm; min-height: 0; padding-top: 1.4mm; border-top: 1px solid #999 }
.payment.around { grid-template-columns: minmax(0, 1fr) 52mm }
.notes { display: flex; flex-direction: column; gap: 1mm; min-height: 0; font-size: 8.5px }
.words.small { font-size: 7px; line-height: 1.2 }
.words.tiny { font-size: 5.4px; line-height: 1.12 }
.issue, .channel { font-size: 7px }
.channel { margin-top: auto; color: #444 }
.code { text-align: center; font-size: 8px }
.code img { display: block; width: 34mm; height: 34mm }
.code.none { display: grid; place-items: center; height: 34mm; border: 1px dashed #888; font-size: 10px }
.values { display: flex; flex-direction: column; gap: 1mm }
.values b, .values strong { white-space: nowrap }
.values strong { margin-top: auto; padding-top: 1mm; border-top: 1px solid; font-size: 15px; line-height: 1.2; text-align: right }`
