import type { Window } from '../../../desktop/types'
import { state } from '../../frame/state'
import { loadPrintableHtmlFile } from '../../printing/page/load'
import { type SavedPdf, saveHtmlAsPdf } from '../../printing/page/pdf'
import { printConfiguredThermalDocument } from '../../printing/pipeline/print'
import type { PrintResult } from '../../printing/types'
import { quoteRecord, quoteRow } from '../records'
import { proposalHtml } from './proposal'
import { slipHtml } from './slip'

type Asked = { id?: unknown }

/** Shows the proposal as the customer will get it, in a window that can do nothing but be looked at. */
export async function previewQuote({ id }: Asked): Promise<{ ok: true } | SavedPdf> {
  const quote = quoteRecord(quoteRow(id))
  // Where no window opens, the file can still be looked at.
  if (!state.desktop.hasScreen()) return saveQuotePdf({ id })
  const window = state.desktop.open({
    area: { width: 980, height: 800 },
    minimum: { width: 620, height: 520 },
    title: `Orçamento ${quote.quote_number}`,
    scripts: false,
  })
  closeWith(state.mainWindow, window)
  try {
    await loadPrintableHtmlFile(window, proposalHtml(quote), 'orcamento')
    return { ok: true }
  } catch (error) {
    window.destroy()
    throw error
  }
}

/** A forgotten preview would keep the program running without its own window. */
const closeWith = (program: Window | null, preview: Window): void => program?.on('closed', () => preview.destroy())

/** The short proposal on the receipt printer. 50 is what prints on a roll of 58 mm. */
export function printQuote({ id, width }: Asked & { width?: unknown }): Promise<PrintResult> {
  const paperWidthMm = Number(width) === 50 ? 58 : 80
  return printConfiguredThermalDocument(slipHtml(quoteRecord(quoteRow(id)), paperWidthMm), {
    silent: false,
    paperWidthMm,
  })
}

export function saveQuotePdf({ id }: Asked): Promise<SavedPdf> {
  const quote = quoteRecord(quoteRow(id))
  const name = [quote.quote_number, ...(quote.customer_name.match(/[\p{L}\p{N}]+/gu) ?? [])].join('-')
  return saveHtmlAsPdf(proposalHtml(quote), `${name}.pdf`)
}
