import { mkdir, writeFile } from 'node:fs/promises'
import { basename, dirname, join } from 'node:path'
import { replaceChosen } from '../../frame/chosen-file'
import { state } from '../../frame/state'
import { assertTenantRequestContext, tenantRequestContext } from '../../frame/tenant-context'

export type Keeping = {
  /** Somebody chooses where the file goes; otherwise it lies among the shop's documents. */
  askPath?: boolean
  /** Shows the file in its folder afterwards. */
  reveal?: boolean
}
export type KeptPdf =
  { ok: true; filePath: string; fileName: string; size: number } | { ok: false; canceled: true; filePath?: undefined }

type Pdf = {
  /** Among the shop's documents. */
  folder: 'Carnes' | 'Comprovantes' | 'Etiquetas' | 'Fiados' | 'Relatorios'
  fileName: string
  dialogTitle: string
  draw(): Promise<Uint8Array>
}

/** Keeps a PDF file, in the place of an older one of its name. Nothing is drawn for a dialog that was closed. */
export async function keepPdf(
  { folder, fileName, dialogTitle, draw }: Pdf,
  { askPath = false, reveal = false }: Keeping,
): Promise<KeptPdf> {
  const company = tenantRequestContext()
  let filePath = join(state.desktop.folder('documents'), 'QuorvoOnline', folder, fileName)
  await mkdir(dirname(filePath), { recursive: true })
  if (askPath) {
    const chosen = await state.desktop.chooseTarget({
      title: dialogTitle,
      path: filePath,
      filter: { name: 'Documento PDF', extensions: ['pdf'] },
    })
    if (!chosen) return { ok: false, canceled: true }
    filePath = /\.pdf$/i.test(chosen) ? chosen : `${chosen}.pdf`
  }
  const pdf = await draw()
  assertTenantRequestContext(company)
  await replaceChosen('document', filePath, unfinished => writeFile(unfinished, pdf))
  if (reveal) state.desktop.showInFolder(filePath)
  return { ok: true, filePath, fileName: basename(filePath), size: pdf.length }
}
