/*
 * Checks a batch of labels, draws it part by part in browser windows and joins the parts into one
 * PDF for the user to keep. The drawing is handed to keepPdf as a function, while the check runs
 * before it, so a batch with a bad code fails before any file is asked for.
 */
import type { LabelRequest } from '../../../common/printing/labels'
import { businessDate } from '../../frame/clock'
import { inTurns } from '../../frame/turns'
import { joinPdfs } from '../../printing/page/join-pdf'
import { keepPdf } from '../../printing/page/keep-pdf'
import { openDocument, settled } from '../../printing/page/window'
import { type CheckedLabels, checkedLabels, forThisCompany, labelParts, partPages } from '../prepare'

type SavedLabels = { canceled: true } | { ok: true; path: string; labelCount: number }

/** The batch as a PDF file. No place of the sheet in the printer is used up by it. */
export async function saveLabelPdf(request: LabelRequest): Promise<SavedLabels> {
  const checked = await forThisCompany(checkedLabels(request))
  const draw = async () => {
    const files: Uint8Array[] = []
    // One after the other, so that a large batch has one window open at a time and its pages stay
    // in order.
    for (const part of labelParts(checked)) files.push(await drawPart(part))
    return inTurns(joinPdfs(files))
  }
  const fileName = `Etiquetas-${businessDate().replaceAll('-', '')}.pdf`
  const dialogTitle = 'Salvar etiquetas em PDF'
  const kept = await keepPdf({ folder: 'Etiquetas', fileName, dialogTitle, draw }, { askPath: true })
  return kept.ok ? { ok: true, path: kept.filePath, labelCount: checked.selection.total } : { canceled: true }
}

async function drawPart(part: CheckedLabels): Promise<Uint8Array> {
  const { paperWidth, paperHeight } = part.layout
  const window = await openDocument(await partPages(part), {
    name: 'etiquetas',
    width: 900,
    height: 900,
    wait: settled,
  })
  try {
    const page = { width: paperWidth / 25.4, height: paperHeight / 25.4 }
    // The await matters: without it the window would be destroyed while the PDF is still being
    // made.
    return await window.pdf({ page, margin: 0, preferPageSize: true })
  } finally {
    window.destroy()
  }
}
