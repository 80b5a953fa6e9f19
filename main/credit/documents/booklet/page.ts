import { escapeHtml } from '../../../../common/text'
import { getSetting } from '../../../frame/settings'
import { bookletCss } from './css'
import { closing, cover, slip } from './panels'
import { bookletPaper } from './paper'

const panelsOnSheet = 4

const hasCover = () => getSetting('credit_booklet_cover_enabled') !== '0'

/** How many sheets a booklet takes. */
export const sheetsFor = (installments: number): number =>
  Math.max(1, Math.ceil((installments + (hasCover() ? 2 : 0)) / panelsOnSheet))

/** A booklet on A4, to be cut into its pages: the shop keeps the stub of each, the customer the rest. */
export function creditBookletHtml(creditSaleId: unknown): string {
  const paper = bookletPaper(creditSaleId)
  const slips = paper.pages.map(page => slip(paper, page))
  const panels = hasCover() ? [cover(paper), ...slips, closing(paper)] : slips
  const sheets = Array.from({ length: Math.ceil(panels.length / panelsOnSheet) }, (_, at) =>
    panels.slice(at * panelsOnSheet, (at + 1) * panelsOnSheet),
  )
  return `<!doctype html>
<html lang="pt-BR">
<head>
<meta charset="utf-8">
<title>${escapeHtml(paper.code)}</title>
<style>${bookletCss(paper.company.color)}</style>
</head>
<body>
${sheets.map(sheet => `<div class="sheet">\n${sheet.join('\n')}\n</div>`).join('\n')}
</body>
</html>`
}
