import { basename, join } from 'node:path'
import { state } from '../../frame/state'
import { writeWhole } from '../../frame/whole-file'
import { renderHtmlToPdfBuffer } from '../../printing/page/pdf'

export type Saving = {
  /** Somebody chooses where the file goes; otherwise it lies among the shop's documents. */
  askPath?: boolean
  /** Shows the file in its folder afterwards. */
  reveal?: boolean
}
export type SavedDocument =
  { ok: true; filePath: string; fileName: string; size: number } | { ok: false; canceled: true; filePath?: undefined }

type Document = { folder: 'Carnes' | 'Fiados'; name: string; dialogTitle: string; html: string }

/** Keeps a document as an A4 PDF file, in the place of an older one of its name. */
export async function saveDocument(
  { folder, name, dialogTitle, html }: Document,
  { askPath = false, reveal = false }: Saving,
): Promise<SavedDocument> {
  const fileName = `${name.replace(/[^\w-]+/g, '-')}.pdf`
  let filePath = join(state.desktop.folder('documents'), 'QuorvoOnline', folder, fileName)
  if (askPath) {
    const chosen = await state.desktop.chooseTarget({
      title: dialogTitle,
      path: filePath,
      filter: { name: 'Documento PDF', extensions: ['pdf'] },
    })
    if (!chosen) return { ok: false, canceled: true }
    filePath = /\.pdf$/i.test(chosen) ? chosen : `${chosen}.pdf`
  }
  const pdf = await renderHtmlToPdfBuffer(html)
  writeWhole(filePath, pdf)
  if (reveal) state.desktop.showInFolder(filePath)
  return { ok: true, filePath, fileName: basename(filePath), size: pdf.length }
}

/** A page of the receipt printer as one of a sheet: its column stands in the middle, in letters that are read at arm's length. */
export const onSheet = (html: string): string =>
  html.replace(
    '</head>',
    `<style>
@page { size: A4; margin: 14mm }
body { width: 80mm; margin: 0 auto; padding: 0; zoom: 1.4 }
</style></head>`,
  )
