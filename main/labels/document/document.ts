/*
 * Lays the chosen lines out as pages, each a grid of columns by rows. It is a generator that
 * yields after each printed line and once more before the pages are joined; the finished HTML is
 * its return value, so it must be run to the end.
 */
import type { LabelLayout, LabelRequest } from '../../../common/printing/labels'
import { getSetting } from '../../frame/settings'
import type { ChosenLine } from '../lines/selection'
import { DrawnCodes, labelContent } from './content'
import { labelLook } from './sizes'
import { labelStyle } from './style'

/** The pages as they are printed, after the places of the sheet that are used up. It takes turns: a batch may be long. */
export function* labelDocument(
  lines: readonly ChosenLine[],
  config: LabelRequest,
  layout: LabelLayout,
): Generator<void, string> {
  const look = labelLook(config, layout)
  const company = getSetting('company_name') || 'QuorvoOnline'
  const codes = new DrawnCodes()
  const places = layout.columns * layout.rows
  const pages: string[] = []
  // Positions count from 1: a start at 4 leaves three empty cells.
  let page: string[] = Array(layout.startPosition - 1).fill('<section class="empty" aria-hidden="true"></section>')
  for (const line of lines) {
    if (!line.copies) continue
    const content = labelContent(line, config, look, company, codes)
    const label = `<section class="label ${look.size} model-${look.template}"><div>${content}</div></section>`
    for (let copy = 0; copy < line.copies; copy++) {
      // A page is closed only when another label needs room, so a last page that is exactly full
      // is not followed by an empty one.
      if (page.length === places) {
        pages.push(pageOf(page))
        page = []
      }
      page.push(label)
    }
    yield
  }
  pages.push(pageOf(page))
  yield
  // The shapes are complete only now, after the last label has been drawn.
  return `<!doctype html>
<html lang="pt-BR">
<head>
<meta charset="utf-8">
<meta http-equiv="Content-Security-Policy" content="default-src 'none'; style-src 'unsafe-inline'">
<title>Etiquetas</title>
<style>${labelStyle(layout, look)}</style>
</head>
<body>
<svg class="drawn">${codes.shapes.join('')}</svg>
${pages.join('\n')}
</body>
</html>`
}

const pageOf = (cells: readonly string[]) => `<div class="page">${cells.join('')}</div>`
