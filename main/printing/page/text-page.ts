import type { Window } from '../../../desktop/types'
import type { PaperSettings } from '../settings'
import type { ThermalLayout } from '../types'

/**
 * CSS counts 96 px to an inch of 25.4 mm, so a millimetre is about 3.78 px.
 */
const pxPerMm = 96 / 25.4

/** The paper of a text receipt, in micrometres, as print drivers want it. */
export type TextPage = { width: number; height: number; pageHeightMm: number; contentHeightMm: number }

type Measure = { width: number; height: number; lineHeight: number }

/** Lays the plain text of a receipt on its roll: as large as it fits, and no longer than it needs. */
export async function prepareGenericTextPage(
  window: Window,
  layout: ThermalLayout,
  settings: Pick<PaperSettings, 'printerFeedMm'>,
  feedLines: number,
): Promise<TextPage> {
  const { isSheet, paperWidth, marginMm, contentWidth } = layout
  if (isSheet) throw new Error('Página de texto térmico não se aplica a folhas.')
  if (paperWidth !== 58 && paperWidth !== 80) throw new Error('Largura térmica inválida.')
  const margin = Math.min(8, Math.max(0, Number(marginMm) || 0))
  // The narrower limit wins: 80 mm paper without margin or `contentWidth` leaves min(80, 72) = 72
  // mm.
  const column = Math.min(paperWidth - 2 * margin, contentWidth || paperWidth - 8)
  await window.style(`
    html, body { height: auto !important; min-height: 0 !important; padding: 0 !important }
    body { width: ${column}mm !important; max-width: ${column}mm !important; margin: ${margin}mm !important }
    pre { width: max-content !important; max-width: none !important; overflow: visible !important }`)

  const { width, height, lineHeight } = await fitText(window, column * pxPerMm)
  // Written as a negation so that a height of NaN is refused as well as zero; half a millimetre of
  // excess width is tolerated.
  if (!(height > 0) || width > (column + 0.5) * pxPerMm)
    throw new Error('O texto não cabe na largura da bobina. Confira o número de colunas. Nenhum cupom foi enviado.')
  const line = Number.isFinite(lineHeight) ? Math.max(2, lineHeight / pxPerMm) : 3
  // The larger feed counts, not the sum: 3 lines of 4 mm against a setting of 10 mm give 12 mm.
  // With 100 mm of text and no margins the page becomes 100 + 12 + 2 = 114 mm.
  const end = Math.max(0, Math.min(30, settings.printerFeedMm), Math.min(8, Math.max(0, feedLines)) * line)
  const contentHeightMm = height / pxPerMm
  const pageHeightMm = Math.max(35, Math.ceil(contentHeightMm + 2 * margin + end + 2))
  if (pageHeightMm > 3000)
    throw new Error('Cupom de texto excede 3 metros. Use um relatório em folhas. Nenhum cupom foi enviado.')
  await window.style(`@page { size: ${paperWidth}mm ${pageHeightMm}mm !important; margin: 0 !important }`)
  return { width: paperWidth * 1000, height: pageHeightMm * 1000, pageHeightMm, contentHeightMm }
}

async function fitText(window: Window, widest: number): Promise<Measure> {
  // Runs inside the page, where a returned string means failure. A 12 px block 340 px wide on 272
  // px shrinks to 12 × 272 / 340 = 9.6 px; below 7 px it is refused.
  const fit = `(() => {
    const block = document.querySelector('[data-thermal-structured-fallback]')
    if (!block || !block.textContent.trim()) return 'Cupom de texto vazio'
    const size = () => block.getBoundingClientRect()
    if (size().width > ${widest}) {
      const letters = parseFloat(getComputedStyle(block).fontSize) * ${widest} / size().width
      if (letters < 7) return 'Colunas demais para a bobina'
      block.style.fontSize = Math.floor(letters * 100) / 100 + 'px'
    }
    const { width, height } = size()
    return { width, height, lineHeight: parseFloat(getComputedStyle(block).lineHeight) }
  })()`
  const result = await window.run<Measure | string>(fit)
  if (typeof result === 'string') throw new Error(result)
  return result
}
