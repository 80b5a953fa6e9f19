/*
 * Connects the spreadsheet import and the product export to their channels. A sheet is picked in
 * the file dialog or named in a request, inspected, and then committed; closing forgets the
 * import's pictures. A running commit sits in `jobs` under its id, which is how the separate
 * cancel call reaches it, and it reports progress by push.
 */
import type { Written } from '../../../desktop/channel'
import { byOperator } from '../../access/guards'
import { writtenInTurns } from '../../frame/json-in-turns'
import { push } from '../../frame/push'
import { state } from '../../frame/state'
import { exportProducts } from '../export/export'
import { catalogEdit } from '../guard'
import { commitProductImport, type ProductImportProgress, type ProductImportRequest } from './commit/commit'
import {
  forgetImportPictures,
  inspectProductImport,
  type ProductImportInspection,
  type ProductInspectionRequest,
} from './inspect'

/** The rows of a long sheet, written at once, would keep the tills waiting. */
async function inspected(request: ProductInspectionRequest): Promise<Written<ProductImportInspection>> {
  return writtenInTurns(await inspectProductImport(request))
}

async function openProductImport(): Promise<{ canceled: true } | Written<ProductImportInspection>> {
  const [filePath] = await state.desktop.chooseFiles({
    title: 'Importar produtos e categorias',
    filters: [{ name: 'Planilhas', extensions: ['xlsx', 'xls', 'csv', 'tsv'] }],
  })
  // A dialog that gives no path counts as canceled, not as an error.
  return filePath ? inspected({ filePath }) : { canceled: true }
}

/** The imports that run, for whoever wants them to stop. */
const jobs = new Map<string, AbortController>()

async function importProducts(request: ProductImportRequest) {
  // The id goes out with the progress messages, the first of them sent before any row is written,
  // so a caller that gave none can still learn it and cancel.
  const jobId = request.jobId || `product-import-${Date.now()}`
  const job = new AbortController()
  jobs.set(jobId, job)
  const tell = (progress: ProductImportProgress) => push('products:import-progress', { jobId, ...progress })
  try {
    tell({ phase: 'reading', processed: 0, total: 0, percent: 0 })
    return await commitProductImport(request, tell, job.signal)
  } finally {
    // Runs after a failure too, so an import that has ended can no longer be canceled.
    jobs.delete(jobId)
  }
}

/** Ends an import after the rows that it is writing. What is written stays. */
function cancelProductImport({ jobId }: { jobId: string }) {
  const job = jobs.get(jobId)
  job?.abort()
  // False when no import runs under that id, because it is unknown or has already ended.
  return { ok: Boolean(job) }
}

function closeProductImport() {
  forgetImportPictures()
  return { ok: true as const }
}

export const catalogSpreadsheetChannels = byOperator({
  'products:import-open': openProductImport,
  'products:import-inspect': inspected,
  'products:import-commit': catalogEdit('A importação de produtos', importProducts),
  'products:import-cancel': cancelProductImport,
  'products:import-close': closeProductImport,
  'products:export': exportProducts,
})
