/*
 * Turns the booklet's HTML into something the shop can hold: a PDF on disk or sheets from a
 * printer. Saving also writes to the sale, where the path is kept for opening the folder later;
 * printing leaves the sale as it was. Both build the HTML before anything is asked of the user, so
 * a booklet that can't be built fails before a dialog appears.
 */
import { textOf } from '../../../../common/fields'
import { creditSales } from '../../../database/schema/credit'
import { updateRow } from '../../../database/write-row'
import { now } from '../../../frame/clock'
import { messageOf } from '../../../frame/failure'
import { state } from '../../../frame/state'
import { ensurePrintableDocumentHasInk } from '../../../printing/capture/rasterize'
import type { Keeping, KeptPdf } from '../../../printing/page/keep-pdf'
import { waitForPrintableDocument } from '../../../printing/page/load'
import { genericReportWindow } from '../../../printing/page/window'
import { creditBookletInstallments, creditBookletRow } from '../../booklet/booklet'
import { companyGuard } from '../../tracking/runs'
import { type Cancelled, chooseCreditPrintCopies } from '../print'
import { saveDocument } from '../save-pdf'
import { creditBookletHtml, sheetsFor } from './page'

/**
 * The sale's id and the number of sheets come only with a file that was saved, so check ok before
 * reading them.
 */
export type SavedBooklet =
  (Extract<KeptPdf, { ok: true }> & { creditSaleId: number; pages: number }) | Extract<KeptPdf, { ok: false }>

/** Saves a booklet as PDF, by itself among the shop's documents. */
export async function saveCreditBookletPdf(creditSaleId: unknown, saving: Keeping = {}): Promise<SavedBooklet> {
  // Taken before the wait for the file and called before the path is written, so that it stands
  // between a long dialog and the database.
  const guard = companyGuard()
  const { id, booklet_code } = creditBookletRow(creditSaleId)
  const document = {
    folder: 'Carnes',
    name: textOf(booklet_code) || `carne-${id}`,
    dialogTitle: 'Salvar carnê em PDF',
    html: creditBookletHtml(id),
  } as const
  const saved = await saveDocument(document, saving)
  if (!saved.ok) return saved
  guard()
  // Read again, since the status may have changed while the file was being saved. An empty or
  // 'pending' one becomes 'ready'; any other is kept, so saving again doesn't set a booklet back.
  const status = textOf(creditBookletRow(id).booklet_status)
  updateRow(state.db, creditSales, id, {
    booklet_pdf_path: saved.filePath,
    ...(['', 'pending'].includes(status) && { booklet_status: 'ready' }),
    updated_at: now(),
  })
  // Counts sheets, not installments: 12 installments with cover and closing make 14 panels, at
  // four to a sheet 4 pages; without them 3.
  return { ...saved, creditSaleId: id, pages: sheetsFor(creditBookletInstallments(id).length) }
}

/** Prints a booklet on A4: where the printer is named at once, otherwise by the system's own dialog. */
export async function printCreditBooklet(
  creditSaleId: unknown,
  { printerName = '', showDialog = false }: { printerName?: string; showDialog?: boolean } = {},
) {
  const html = creditBookletHtml(creditSaleId)
  const copies = await chooseCreditPrintCopies('Imprimir carnê')
  // No copies chosen, be it null or zero, counts as cancelled, and no window has been opened yet.
  if (!copies) return { ok: false, cancelled: true } satisfies Cancelled
  const printer = printerName.trim()
  // Printing without a dialog takes a named printer and showDialog off. A name of blanks is
  // trimmed to nothing and brings up the dialog.
  const silent = printer !== '' && !showDialog
  const window = await genericReportWindow(html)
  try {
    // The page has to be loaded before it is checked for ink, and checked before it is printed;
    // otherwise a half-loaded page could go to paper blank.
    await waitForPrintableDocument(window, 2200)
    await ensurePrintableDocumentHasInk(window, { attempts: 4, delayMs: 160 })
    await window.print({ silent, copies, margins: 'none', page: 'A4', ...(printer && { printer }) })
  } catch (error) {
    throw new Error(messageOf(error) || 'Não foi possível imprimir o carnê.')
  } finally {
    // Runs after success and failure alike, so no hidden window is left behind.
    window.destroy()
  }
  return {
    ok: true as const,
    printerName: printer,
    dialogShown: !silent,
    blankDocumentChecked: true,
    documentType: 'credit_booklet' as const,
    pageMode: 'windows-driver-a4' as const,
  }
}
