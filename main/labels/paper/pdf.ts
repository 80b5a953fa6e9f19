import type { LabelRequest } from '../../../common/printing/labels'
import { businessDate } from '../../frame/clock'
import { keepPdf } from '../../printing/page/keep-pdf'
import { openDocument, settled } from '../../printing/page/window'
import { checkedLabels, forThisCompany, labelPages } from '../prepare'

type SavedLabels = { canceled: true } | { ok: true; path: string; labelCount: number }

/** The batch as a PDF file. No place of the sheet in the printer is used up by it. */
export async function saveLabelPdf(request: LabelRequest): Promise<SavedLabels> {
  const checked = await forThisCompany(checkedLabels(request))
  const html = await forThisCompany(labelPages(checked))
  const { paperWidth, paperHeight } = checked.layout
  const page = { width: paperWidth / 25.4, height: paperHeight / 25.4 }
  const draw = async () => {
    const window = await openDocument(html, { name: 'etiquetas', width: 900, height: 900, wait: settled })
    try {
      return await window.pdf({ page, margin: 0, preferPageSize: true })
    } finally {
      window.destroy()
    }
  }
  const fileName = `Etiquetas-${businessDate().replaceAll('-', '')}.pdf`
  const dialogTitle = 'Salvar etiquetas em PDF'
  const kept = await keepPdf({ folder: 'Etiquetas', fileName, dialogTitle, draw }, { askPath: true })
  return kept.ok ? { ok: true, path: kept.filePath, labelCount: checked.selection.total } : { canceled: true }
}
