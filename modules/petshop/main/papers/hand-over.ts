import type { petContracts, petPrescriptions } from '../../../../main/database/schema/pets'
import { updateRow } from '../../../../main/database/write-row'
import { now } from '../../../../main/frame/clock'
import { state } from '../../../../main/frame/state'
import { tenantContextChanged, tenantRequestContext } from '../../../../main/frame/tenant-context'
import { type SavedPdf, saveHtmlAsPdf } from '../../../../main/printing/page/pdf'
import { printHtmlDocument } from '../../../../main/printing/pipeline/print'
import type { PrintResult } from '../../../../main/printing/types'

export type Paper = { id: number; number: string; html: string }
type Asked = { id: number }

export const printed =
  (paperOf: (id: unknown) => Paper) =>
  ({ id }: Asked): Promise<PrintResult> =>
    printHtmlDocument(paperOf(id).html)

/** Keeps a paper as a PDF file, and remembers where. */
export const savedAsPdf =
  (table: typeof petContracts | typeof petPrescriptions, paperOf: (id: unknown) => Paper) =>
  async ({ id: asked }: Asked): Promise<SavedPdf> => {
    const company = tenantRequestContext()
    const { id, number, html } = paperOf(asked)
    const saved = await saveHtmlAsPdf(html, `${number}.pdf`)
    // The file is there. That another company was opened while somebody chose its place takes nothing back.
    if ('filePath' in saved && !tenantContextChanged(company))
      updateRow(state.db, table, id, { pdf_path: saved.filePath, updated_at: now() })
    return saved
  }
