import { textOf } from '../../../common/fields'
import type { LabelLayout, LabelRequest } from '../../../common/printing/labels'
import { tenantContextChanged, tenantRequestContext } from '../../frame/tenant-context'
import { openDocument, settled } from '../../printing/page/window'
import { keepLabelConfig } from '../current'
import { checkedLabels, forThisCompany, labelPages } from '../prepare'

type PrintedLabels = {
  ok: true
  printerName: string
  /** The paper's. */
  widthMm: number
  heightMm: number
  labelCount: number
  vectorBarcode: true
  usedWindowsDriver: true
}

/** One batch at a time: the next one begins on the sheet where this one ends. */
let running: object | null = null

/** Another company's batch has a sheet of its own. */
export const forgetLabelPrint = (): void => {
  running = null
}

export async function printLabels(
  request: LabelRequest,
): Promise<PrintedLabels & { nextPosition?: number; warning?: string }> {
  if (running) throw new Error('A impressão de etiquetas já está em andamento. Aguarde concluir.')
  const own = {}
  running = own
  try {
    return await printBatch(request)
  } finally {
    if (running === own) running = null
  }
}

async function printBatch(request: LabelRequest) {
  const company = tenantRequestContext()
  const { config, layout, selection } = await forThisCompany(checkedLabels(request))
  const html = await forThisCompany(labelPages({ config, layout, selection }))
  const printed = await printPages(html, layout, textOf(config.printerName), selection.total)
  if (tenantContextChanged(company))
    return {
      ...printed,
      warning:
        'Impressão enviada. Como a empresa foi trocada, confira a posição da cartela antes da próxima impressão.',
    }
  const nextPosition = placeAfter(selection.total, layout)
  keepLabelConfig(config, nextPosition)
  return { ...printed, nextPosition }
}

const placeAfter = (labels: number, { mode, startPosition, columns, rows }: LabelLayout): number =>
  mode === 'sheet' ? ((startPosition - 1 + labels) % (columns * rows)) + 1 : 1

async function printPages(
  html: string,
  { paperWidth, paperHeight }: LabelLayout,
  printerName: string,
  labelCount: number,
): Promise<PrintedLabels> {
  const window = await openDocument(html, { name: 'etiqueta', width: 900, height: 900, wait: settled })
  const page = { width: Math.round(paperWidth * 1000), height: Math.round(paperHeight * 1000) }
  try {
    await window.print({
      silent: printerName !== '',
      ...(printerName && { printer: printerName }),
      margins: 'none',
      page,
    })
  } catch (error) {
    if (error instanceof Error && error.message) throw error
    throw new Error('Não foi possível imprimir a etiqueta. Confira o tamanho configurado no driver da impressora.')
  } finally {
    window.destroy()
  }
  const paper = { widthMm: paperWidth, heightMm: paperHeight }
  return { ok: true, printerName, ...paper, labelCount, vectorBarcode: true, usedWindowsDriver: true }
}
