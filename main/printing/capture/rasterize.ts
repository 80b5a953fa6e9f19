import { setTimeout as pause } from 'node:timers/promises'
import type { Area, Picture, Window } from '../../../desktop/types'
import { loadPrintableHtmlFile, waitForPrintableDocument } from '../page/load'
import type { ThermalLayout } from '../types'
import { printableImageHasInk, trimPrintableImageVertical } from './ink'

/** A page as one picture, for every way to paper that takes pictures. */
export type RasterResult = {
  rasterized: true
  sourceWidthPx: number
  sourceHeightPx: number
  capturedHeightPx: number
  trimmedBlankTopPx: number
  trimmedBlankBottomPx: number
  measuredContentHeightPx: number
  fullDocumentCaptured: boolean
  estimatedPageHeightMm?: number
  image: Picture
}

const longest = 30_000

/** The page's own measure, in its pixels. */
const measure = (window: Window): Promise<Area> =>
  window.run<Area>(`(() => {
    const root = document.documentElement
    const page = document.body ?? root
    if (!page) return { x: 0, y: 0, width: 560, height: 180 }
    const box = page.getBoundingClientRect()
    const width = Math.max(box.width, page.scrollWidth, page.offsetWidth, 1)
    const height = Math.max(box.bottom, box.height, page.scrollHeight, page.offsetHeight, root.scrollHeight, root.offsetHeight, 1)
    return {
      x: Math.max(0, Math.floor(box.left)), y: Math.max(0, Math.floor(box.top)),
      width: Math.ceil(width), height: Math.ceil(height),
    }
  })()`)

/** Asks for the window's picture until there is something on it: a page that was just laid out may still be white. */
export async function ensurePrintableDocumentHasInk(
  window: Window,
  { attempts = 3, delayMs = 120 } = {},
): Promise<Picture> {
  for (let attempt = 0; attempt < Math.max(1, attempts); attempt++) {
    if (window.destroyed()) throw new Error('A janela de impressão foi fechada antes da validação do cupom.')
    if (attempt) await pause(Math.max(40, delayMs))
    const image = await window.capture()
    if (printableImageHasInk(image)) return image
    window.repaint()
  }
  throw new Error(
    'O comprovante ficou em branco antes de chegar à impressora. O PDV cancelou este trabalho para não desperdiçar papel; atualize a prévia e tente novamente.',
  )
}

/**
 * The document in the window as one picture. `dots`: its width, where the printer's own dots are known; drawn for them,
 * letters are sharpest.
 */
export async function rasterizeThermalDocument(
  window: Window,
  { contentWidth, marginMm, paperWidth }: ThermalLayout,
  dots?: number,
): Promise<RasterResult> {
  // Twice the dots of the screen: small letters stay readable on paper.
  let zoom = 2
  window.contentSize(900, 180)
  window.zoom(zoom)
  await pause(35)
  let area = await measure(window)
  if (area.y + area.height + 8 > longest)
    throw new Error('Captura incompleta do cupom: documento longo demais para uma imagem única.')
  const wanted = Math.max(180, Math.ceil(area.y + area.height + 8))
  if (wanted !== 180 || dots) {
    if (dots) zoom = dots / area.width
    window.zoom(zoom)
    window.contentSize(900, wanted)
    await pause(35)
    const again = await measure(window)
    area = { ...again, height: Math.max(area.height, again.height) }
  }

  const { image: captured, height: measured } = await captureInk(window, area)
  const { image, top, bottom } = trimPrintableImageVertical(captured, 18)
  if (!printableImageHasInk(image))
    throw new Error('O cupom perdeu o conteúdo ao remover a sobra branca e não será enviado à impressora.')
  // The picture has the zoom's dots, the measure the page's own.
  const capturedHeight = Math.round(captured.height / zoom)
  if (capturedHeight + 2 < Math.floor(measured))
    throw new Error(`Captura incompleta do cupom (${capturedHeight}/${measured} px).`)

  const length = Math.ceil((image.height / image.width) * contentWidth + 2 * marginMm + 8)
  return {
    rasterized: true,
    sourceWidthPx: image.width,
    sourceHeightPx: image.height,
    capturedHeightPx: capturedHeight,
    trimmedBlankTopPx: top,
    trimmedBlankBottomPx: bottom,
    measuredContentHeightPx: measured,
    fullDocumentCaptured: capturedHeight >= Math.floor(measured),
    estimatedPageHeightMm: image.width ? Math.max(paperWidth + 5, Math.min(3000, length)) : undefined,
    image,
  }
}

async function captureInk(window: Window, { x, y, width, height }: Area): Promise<{ image: Picture; height: number }> {
  const area = { x, y, width: Math.min(width, 3000), height: Math.min(height, longest - y) }
  for (let attempt = 0; attempt < 3; attempt++) {
    if (attempt) await pause(120)
    const image = await window.capture(area)
    if (printableImageHasInk(image)) return { image, height: area.height }
  }
  throw new Error(
    'A captura do cupom ficou em branco; o PDV vai tentar imprimir pelo driver sem enviar a imagem vazia.',
  )
}

/** A page with nothing but the picture, on the paper that the driver has. */
function imagePage(image: Picture, { contentWidth, bodyMargin }: ThermalLayout): string {
  const source = `data:image/png;base64,${Buffer.from(image.png()).toString('base64')}`
  return `<!doctype html>
<html lang="pt-BR"><head><meta charset="utf-8"><style>
@page { size: auto; margin: 0 }
* { box-sizing: border-box }
html, body { height: auto; min-height: 0; margin: 0; padding: 0; background: #fff }
body { width: ${contentWidth}mm; margin: ${bodyMargin}; line-height: 0 }
img { display: block; width: ${contentWidth}mm; height: auto; margin: 0; padding: 0 }
</style></head><body><img src="${source}" alt="Comprovante"></body></html>`
}

/** Puts the picture in the document's place, for a driver that prints what the window shows. */
export async function loadRasterPrintDocument(window: Window, image: Picture, layout: ThermalLayout): Promise<void> {
  await loadPrintableHtmlFile(window, imagePage(image, layout), 'cupom-raster')
  await waitForPrintableDocument(window, 1500)
  const loaded = await window.run<boolean>(
    '(() => { const image = document.images[0]; return !!image && image.complete && image.naturalWidth > 0 })()',
  )
  if (!loaded) throw new Error('A imagem do cupom não carregou no documento de impressão.')
  await pause(35)
}
