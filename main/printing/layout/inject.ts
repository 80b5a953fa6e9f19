import { fiscalSettings } from '../../fiscal/settings'
import { formatBusinessDateTime, now } from '../../frame/clock'
import { div, text } from '../receipt/elements'
import { receiptPage, shopHeader } from '../receipt/frame'
import { itemList } from '../receipt/goods'
import { bodyMarkers, classes as c } from '../receipt/markup'
import { totalBox } from '../receipt/receipt'
import { thermalLayoutConfig } from './layout'
import { bottomPadding, pageLook, pageMarginOf, pageSizeOf } from './styles'

const within = (value: number, least: number, most: number) => Math.min(most, Math.max(least, value))

/** Gives any page of the program the receipt printer's paper: its own rules stay, where they are no matter of paper. */
export function applyThermalPrintLayout(html: string): string {
  if (!html) return html
  const style = `<style id="quorvo-thermal-layout">${layoutCss()}</style>`
  const put = (before: RegExp, insert: (found: string) => string) => html.replace(before, insert)
  if (/<\/head>/i.test(html)) return put(/<\/head>/i, found => style + found)
  if (/<html[^>]*>/i.test(html)) return put(/<html[^>]*>/i, found => `${found}<head>${style}</head>`)
  return `<!doctype html><html lang="pt-BR"><head><meta charset="utf-8">${style}</head><body>${html}</body></html>`
}

function layoutCss(): string {
  const settings = fiscalSettings()
  const layout = thermalLayoutConfig(settings)
  const { contentWidth, bodyMargin } = layout
  const font = within(settings.printerFontScale / 100, 0.7, 1.25) * within(settings.printerScalePercent / 100, 0.7, 1)
  const compact = settings.printerCompactMode
  const rules: [selector: string, declarations: string][] = [
    ['@page', `size: ${pageSizeOf(layout)}; margin: ${pageMarginOf(layout)}`],
    [
      'html, body',
      `height: auto; min-height: 0; width: ${contentWidth}mm; max-width: ${contentWidth}mm; margin: 0;
       padding: 0; overflow: visible; color: #000; background: #fff;
       print-color-adjust: exact; -webkit-print-color-adjust: exact`,
    ],
    [
      'body',
      `margin: ${bodyMargin}; padding-bottom: ${bottomPadding(settings)}mm; font-family: Arial, Helvetica, sans-serif;
       font-size: ${Number(font.toFixed(3))}em; font-weight: 600; line-height: ${compact ? 1.14 : 1.24}`,
    ],
    [
      'body *',
      'color: #000; opacity: 1; text-shadow: none; border-color: #000; box-sizing: border-box; min-width: 0; max-width: 100%',
    ],
    ['small', 'font-weight: 700'],
    ['img, svg, table', 'max-width: 100%; break-inside: avoid'],
    ['table', 'width: 100%; table-layout: fixed; border-collapse: collapse'],
    ['td, th', 'padding: 2px 1px; vertical-align: top; overflow-wrap: break-word'],
    ['td + td, th + th', 'padding-left: 3px'],
    ['td:last-child, th:last-child', 'text-align: right; font-variant-numeric: tabular-nums'],
    ['p, div, li, span', 'overflow-wrap: break-word'],
    ['[class*="chave"], [class*="access-key"]', 'word-break: break-all'],
    ...(compact ? ([['p, div, section', 'margin-top: 0; margin-bottom: 1px']] as [string, string][]) : []),
  ]
  const important = (declarations: string) =>
    declarations
      .split(';')
      .map(declaration => `${declaration.trim()} !important`)
      .join('; ')
  return rules.map(([selector, declarations]) => `${selector} { ${important(declarations)} }`).join('\n')
}

const testCss = `<style>
.test-rule { font: 700 9px monospace; text-align: center; white-space: nowrap; overflow: hidden }
.test-ink { height: 2mm; margin: 2mm 0; background: #000 }
</style>`

/** A page that shows width, blackness and the cut, and that nobody can take for a sale. */
export function printerTestHtml(): string {
  const settings = fiscalSettings()
  const layout = thermalLayoutConfig(settings)
  const { document, name } = settings.company
  const paper = layout.isSheet ? `Papel ${layout.paperMode.toUpperCase()}` : `Bobina ${layout.paperWidth} mm`
  const rule = div('test-rule', '-'.repeat(48))
  const item = {
    name: 'Produto com nome comprido',
    code: '',
    quantity: 1,
    unit: 'UN',
    unitPrice: 10,
    total: 10,
    discount: 0,
  }
  const body = [
    testCss,
    shopHeader(
      { company: { ...settings.company, name: name || 'QuorvoOnline' } },
      { details: [document ? `CNPJ ${document}` : 'Configuração da impressora'] },
    ),
    div('test-ink'),
    rule,
    div(c.testBadge, 'TESTE DE IMPRESSÃO'),
    div(
      c.testNote,
      `${text(`${paper} • ${settings.printerCommandMode}`)}<br><small>Este papel não representa uma venda.</small>`,
    ),
    rule,
    itemList([item], true, 'ITEM DE TESTE'),
    totalBox(10, 0, true),
    rule,
    `<footer class="${c.footer}">Teste concluído<br><small>${text(formatBusinessDateTime(now()))}</small><br>
      <small>QuorvoOnline • impressão ${layout.paperWidth} mm</small></footer>`,
  ]
  const look = { ...pageLook(settings, layout), separator: 'dotted' as const }
  return receiptPage(look, { [bodyMarkers.test]: '2.0.267' }, settings.receiptTemplate, body.join('\n'))
}
