import { escapeHtml } from '../../common/text'
import { defaultCloudUrl } from '../frame/cloud-address'
import { getSetting, type SettingKey } from '../frame/settings'

const clamp = (value: number, least: number, most: number) => Math.min(most, Math.max(least, value))
const numberSetting = (key: SettingKey, otherwise: number) => {
  const text = getSetting(key).trim()
  const number = Number(text.replace(',', '.'))
  return text && Number.isFinite(number) ? number : otherwise
}

/**
 * A short report as the receipt printer prints it. The body consists of section headings (h2), "row", "row grand" and
 * "row small" elements with a label and a value, and "center" lines: what prints text instead of graphics reads exactly
 * these. Callers escape every value.
 */
export function compactPrintHtml(title: string, body: string): string {
  // TODO(printing): the printer's profile knows its exact printable width.
  const mode = getSetting('printer_width').toLowerCase()
  const sheet = mode === 'a4' ? 'A4' : mode === 'letter' ? 'Letter' : ''
  const paper = mode === '58' ? 58 : 80
  const column = sheet
    ? 'auto'
    : `${paper === 58 ? 44 : clamp(numberSetting('printer_content_width_mm', 72), 60, 72)}mm`
  const size = Math.max(7.8, (10.2 * clamp(numberSetting('printer_font_scale', 100), 80, 140)) / 100)
  const feed = clamp(numberSetting('printer_feed_mm', 0), 0, 20)
  const tail = getSetting('printer_trim_blank') === '0' ? Math.max(4, feed) : feed
  const gap = getSetting('printer_compact_mode') === '0' ? 3 : 1.5
  const px = (least: number, factor: number) => `${Math.max(least, size * factor).toFixed(2)}px`

  return `<!doctype html>
<html lang="pt-BR">
<head>
<meta charset="utf-8">
<style>
@page { size: ${sheet || `${paper}mm auto`}; margin: ${clamp(numberSetting('printer_margin_mm', 1), 0, 8)}mm }
* { box-sizing: border-box }
body { width: ${column}; max-width: 100%; margin: 0 auto; padding-bottom: ${tail}mm; color: #000; background: #fff;
  font: 600 ${size.toFixed(2)}px/1.2 "Courier New", Consolas, monospace; overflow-wrap: anywhere }
h1 { margin: 0 0 ${gap * 2}px; font-size: ${px(15, 1.55)}; text-align: center }
h2 { margin: ${gap * 4}px 0 ${gap}px; padding: 2px 0; font-size: ${px(9, 0.92)}; border-top: 1.5px solid; border-bottom: 1px solid }
.row { display: grid; grid-template-columns: 1fr auto; gap: 6px; padding: ${gap}px 0 }
.row > :last-child { font-weight: 900; text-align: right; white-space: nowrap; font-variant-numeric: tabular-nums }
.grand { margin: ${gap * 2}px 0; padding: ${gap * 2}px 4px; font-size: ${px(14, 1.42)}; font-weight: 900; border: 2px solid }
.small, small { font-size: ${px(7.8, 0.78)} }
.center { text-align: center }
.dash { margin: ${gap * 3}px 0; border-top: 1px dashed }
</style>
</head>
<body data-thermal-report="2.0.71">
<h1>${title}</h1>
${body}
<div class="dash"></div>
<div class="center"><strong>QuorvoOnline</strong><br><small>${escapeHtml(productAddress())}</small></div>
</body>
</html>`
}

/** Where the program is found on the web: the address of this build, if it was given one. */
export const productAddress = (): string => defaultCloudUrl().replace(/^https?:\/\//i, '')
