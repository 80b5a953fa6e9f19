/*
 * Prints a batch of labels part by part and notes where the next batch begins on the sheet. Each
 * part is drawn in a window of its own and counted once its printing has succeeded. That count
 * gives both the next free place and the message after a failure halfway. The company is noted
 * before the first wait, because another one may be opened while the printer works.
 */
import { textOf } from '../../../common/fields'
import type { LabelLayout, LabelRequest } from '../../../common/printing/labels'
import { sharedRun } from '../../../common/shared-run'
import { messageOf } from '../../frame/failure'
import { assertTenantRequestContext, tenantContextChanged, tenantRequestContext } from '../../frame/tenant-context'
import { openDocument, settled } from '../../printing/page/window'
import { keepLabels } from '../current'
import { checkedLabels, forThisCompany, labelParts, partPages } from '../prepare'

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
const run = sharedRun<PrintedLabels & { nextPosition?: number; warning?: string }>()

/** Another company's batch has a sheet of its own. */
export const forgetLabelPrint = run.forget

export async function printLabels(request: LabelRequest) {
  // A second request is refused instead of joined, as its labels may be others than those being
  // printed.
  if (run.current()) throw new Error('A impressão de etiquetas já está em andamento. Aguarde concluir.')
  return run.join(() => printBatch(request))
}

async function printBatch(request: LabelRequest) {
  const company = tenantRequestContext()
  const checked = await forThisCompany(checkedLabels(request))
  const { config, layout, selection } = checked
  const printerName = textOf(config.printerName)
  let labels = 0
  // Counts from the start of the whole batch, hence the batch's layout: the later parts have a
  // startPosition of 1.
  const keepPlace = () => {
    const nextPosition = placeAfter(labels, layout)
    keepLabels(config, layout, nextPosition)
    return nextPosition
  }
  for (const part of labelParts(checked)) {
    try {
      assertTenantRequestContext(company)
      await printPages(await partPages(part), layout, printerName)
    } catch (error) {
      // With nothing sent there is no place to move, and after a change of company the place is
      // not noted. Otherwise the labels already sent have used up theirs.
      if (!labels || tenantContextChanged(company)) throw error
      keepPlace()
      throw new Error(`Só ${labels} das ${selection.total} etiquetas foram enviadas. ${messageOf(error)}`)
    }
    labels += part.selection.total
  }
  const printed: PrintedLabels = {
    ok: true,
    printerName,
    widthMm: layout.paperWidth,
    heightMm: layout.paperHeight,
    labelCount: labels,
    vectorBarcode: true,
    usedWindowsDriver: true,
  }
  // The company can also change during the last part. The labels are out by then, so this is a
  // warning and no error.
  if (!tenantContextChanged(company)) return { ...printed, nextPosition: keepPlace() }
  return {
    ...printed,
    warning: 'Impressão enviada. Como a empresa foi trocada, confira a posição da cartela antes da próxima impressão.',
  }
}

/**
 * Places count from 1 and wrap at the end of the sheet: 3 labels from place 64 of 5 × 13 fill 64,
 * 65 and 1, and (63 + 3) % 65 + 1 gives 2. A roll has no place to remember.
 */
const placeAfter = (labels: number, { mode, startPosition, columns, rows }: LabelLayout): number =>
  mode === 'sheet' ? ((startPosition - 1 + labels) % (columns * rows)) + 1 : 1

async function printPages(html: string, { paperWidth, paperHeight }: LabelLayout, printer: string): Promise<void> {
  const window = await openDocument(html, { name: 'etiqueta', width: 900, height: 900, wait: settled })
  // In thousandths of a millimetre: 50 mm become 50000.
  const page = { width: Math.round(paperWidth * 1000), height: Math.round(paperHeight * 1000) }
  try {
    // Without a printer's name the printing is not silent, and no printer is passed on.
    await window.print({ silent: printer !== '', ...(printer && { printer }), margins: 'none', page })
  } catch (error) {
    if (error instanceof Error && error.message) throw error
    throw new Error('Não foi possível imprimir a etiqueta. Confira o tamanho configurado no driver da impressora.')
  } finally {
    window.destroy()
  }
}
