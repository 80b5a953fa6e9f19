/*
 * Imports a spreadsheet of fitments that the user picks on the desktop. Its rows go through three
 * generators in turn: readLines shapes them, matchLines finds part and vehicle, storeSheet writes
 * the result. Each is run by inTurns with the same tenant check. A flag shared by the module lets
 * a single import through at a time.
 */
import { withLeadingZeros } from '../../../../../main/catalog/import/reading/number-formats'
import { openWorkbook, safeProductImportFile } from '../../../../../main/catalog/import/reading/workbook'
import { state } from '../../../../../main/frame/state'
import { assertTenantRequestContext, tenantRequestContext } from '../../../../../main/frame/tenant-context'
import { inTurns, withCheck } from '../../../../../main/frame/turns'
import { noteChange } from '../../audit'
import { readLines } from './lines'
import { type LineError, matchLines } from './match'
import { storeSheet } from './store'

export type FitmentImport = {
  ok: boolean
  canceled: boolean
  filePath: string
  rows: number
  /** Vehicles that the catalog lacked. */
  created: number
  linked: number
  /** The first hundred. */
  errors: LineError[]
}

/** Written at once, more would keep the till waiting. */
const mostLines = 10_000
const mostErrors = 100

let isReading = false

/** Links parts to vehicles as a spreadsheet says. Lines that name nothing known are told, the others count. */
export async function importFitments(): Promise<FitmentImport> {
  const context = tenantRequestContext()
  // The context is caught before the dialog opens, so the check compares with the tenant that
  // began the import.
  const check = () => assertTenantRequestContext(context)
  const [chosen] = await state.desktop.chooseFiles({
    title: 'Importar aplicações de peças',
    filters: [{ name: 'Planilhas', extensions: ['xlsx', 'xls', 'csv', 'tsv'] }],
  })
  if (!chosen) return { ok: false, canceled: true, filePath: '', rows: 0, created: 0, linked: 0, errors: [] }
  // Both would be laid out in the same place.
  if (isReading) throw new Error('Outra planilha de aplicações ainda está sendo importada. Aguarde concluir.')
  // No await stands between the test above and this line, so two calls can't both pass.
  isReading = true
  try {
    return await importSheet(chosen, check)
  } finally {
    isReading = false
  }
}

async function importSheet(chosen: string, check: () => void): Promise<FitmentImport> {
  const filePath = await safeProductImportFile(chosen)
  const workbook = await openWorkbook(filePath)
  const sheet = await workbook.rows(workbook.sheetNames[0]!, withLeadingZeros)
  // The title row doesn't count: 10,001 sheet rows are 10,000 lines and still pass, and an empty
  // sheet gives 0 instead of -1.
  const rows = Math.max(0, sheet.length - 1)
  if (rows > mostLines)
    throw new Error(
      `A planilha tem ${rows.toLocaleString('pt-BR')} linhas. Importe até ${mostLines.toLocaleString('pt-BR')} de cada vez. Nada foi importado.`,
    )
  const lines = await inTurns(withCheck(readLines(sheet), check))
  const matched = await inTurns(withCheck(matchLines(lines), check))
  await inTurns(withCheck(storeSheet(matched), check))
  const { errors, links, newVehicles } = matched
  const counted = { filePath, rows }
  // Links are counted by line: two lines for the same part and vehicle count as 2, though they end
  // in one stored row.
  const [created, linked] = [newVehicles.length, links.length]
  // Reached only once the sheet is stored. With 250 refused lines the note says 250, while the
  // caller gets 100 of them.
  noteChange('autoparts.fitments.imported', { ...counted, createdVehicles: created, linked, errorCount: errors.length })
  return { ok: true, canceled: false, ...counted, created, linked, errors: errors.slice(0, mostErrors) }
}
