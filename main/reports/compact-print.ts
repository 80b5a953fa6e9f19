import { escapeHtml } from '../../common/text'
import { defaultCloudUrl } from '../frame/cloud-address'
import { thermalLayoutConfig } from '../printing/layout/layout'
import { bottomPadding, pageLook, pageMarginOf, pageSizeOf, valueRowCss } from '../printing/layout/styles'
import { paperSettings } from '../printing/settings'

/**
 * A short report as the receipt printer prints it. The body consists of section headings (h2), "row", "row grand" and
 * "row small" elements with a label and a value, and "center" lines: what prints text instead of graphics reads exactly
 * these. Callers escape every value.
 */
export function compactPrintHtml(title: string, body: string): string {
  const settings = paperSettings()
  const layout = thermalLayoutConfig(settings)
  const { scale } = pageLook(settings, layout)
  const size = Math.max(7.4, Math.max(7.8, (10.2 * settings.printerFontScale) / 100) * scale)
  const gap = settings.printerCompactMode ? 1.5 : 3
  const px = (least: number, factor: number) => `${Math.max(least, size * factor).toFixed(2)}px`

  return `<!doctype html>
<html lang="pt-BR">
<head>
<meta charset="utf-8">
<style>
@page { size: ${pageSizeOf(layout)}; margin: ${pageMarginOf(layout)} }
* { box-sizing: border-box }
body { width: ${layout.isSheet ? 'auto' : `${layout.contentWidth}mm`}; max-width: 100%; margin: ${layout.isSheet ? '0 auto' : layout.bodyMargin}; padding-bottom: ${bottomPadding(settings)}mm; color: #000; background: #fff;
  font: 600 ${size.toFixed(2)}px/1.2 "Courier New", Consolas, monospace; overflow-wrap: break-word }
h1 { margin: 0 0 ${gap * 2}px; font-size: ${px(15, 1.55)}; text-align: center }
h2 { margin: ${gap * 4}px 0 ${gap}px; padding: 2px 0; font-size: ${px(9, 0.92)}; border-top: 1.5px solid; border-bottom: 1px solid }
${valueRowCss('.row')}
.row { padding: ${gap}px 0 }
.row > :last-child { font-weight: 900 }
.row > :only-child { margin-left: 0 !important; font-weight: inherit; text-align: left }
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
