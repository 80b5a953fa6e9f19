/*
 * Puts a style sheet for the configured paper into a finished HTML page. The sheet is built anew
 * from the current settings on each call, with the column and margins that the thermal layout
 * computes. It is then placed at the end of the head, in a new head, or in a whole document
 * wrapped around a bare fragment.
 */
import { paperSettings } from '../settings'
import { thermalLayoutConfig, within } from './layout'
import { bottomPadding, pageMarginOf, pageSizeOf } from './styles'

/** Gives any page of the program the receipt printer's paper: its own rules stay, where they are no matter of paper. */
export function applyThermalPrintLayout(html: string): string {
  if (!html) return html
  const style = `<style id="quorvo-thermal-layout">${layoutCss()}</style>`
  // The replacement is a function, so a dollar sign in the inserted text stays as it is. Only the
  // first match is replaced.
  const put = (before: RegExp, insert: (found: string) => string) => html.replace(before, insert)
  if (/<\/head>/i.test(html)) return put(/<\/head>/i, found => style + found)
  if (/<html[^>]*>/i.test(html)) return put(/<html[^>]*>/i, found => `${found}<head>${style}</head>`)
  return `<!doctype html><html lang="pt-BR"><head><meta charset="utf-8">${style}</head><body>${html}</body></html>`
}

function layoutCss(): string {
  const settings = paperSettings()
  const layout = thermalLayoutConfig(settings)
  const { contentWidth, bodyMargin } = layout
  // Both percentages are limited before they are multiplied: 110 and 90 give 1.1 * 0.9, or 0.99em.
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
  // Splits at each semicolon, so a value must not contain one and a list must not end with one, or
  // an empty declaration would come out. The mark lets these rules beat the page's ordinary ones,
  // even those with more specific selectors.
  const important = (declarations: string) =>
    declarations
      .split(';')
      .map(declaration => `${declaration.trim()} !important`)
      .join('; ')
  return rules.map(([selector, declarations]) => `${selector} { ${important(declarations)} }`).join('\n')
}
