import { once } from 'node:events'
import { open } from 'node:fs/promises'
import type { stream } from 'exceljs'
import { failureCode } from './failure'
import { state } from './state'
import { assertTenantRequestContext, tenantRequestContext } from './tenant-context'
import { replaceWhole } from './whole-file'

/** More text than this in a cell makes a spreadsheet program call the file damaged. */
export const longestCell = 32_767

export type WorkbookWriter = stream.xlsx.WorkbookWriter
type Target = { title: string; path: string; filterName?: string }

/**
 * Lets the operator choose a file and writes a spreadsheet into it, a row at a time. Null when no file was chosen. An
 * older file stays until the new one is whole.
 */
export async function saveWorkbook<Result>(
  { filterName = 'Planilha do Excel', ...target }: Target,
  fill: (workbook: WorkbookWriter) => Promise<Result>,
): Promise<{ filePath: string; result: Result } | null> {
  const context = tenantRequestContext()
  const library = await import('exceljs').catch(() => {
    throw new Error('O exportador de planilhas não está disponível nesta instalação.')
  })
  const filter = { name: filterName, extensions: ['xlsx'] }
  const filePath = await state.desktop.chooseTarget({ ...target, filter })
  if (!filePath) return null
  assertTenantRequestContext(context)
  try {
    const result = await replaceWhole(filePath, async unfinished => {
      const file = (await open(unfinished, 'w')).createWriteStream()
      // A disk that is full or gone ends the work wherever it is.
      const failed = once(file, 'close').then(() => {
        if (file.errored) throw file.errored
      })
      failed.catch(() => {})
      try {
        const workbook = new library.default.stream.xlsx.WorkbookWriter({ stream: file, useStyles: true })
        const result = await fill(workbook)
        await Promise.race([workbook.commit(), failed])
        await failed
        return result
      } catch (error) {
        // Left open, the unfinished file would stand in the way of the next export.
        file.destroy()
        await failed.catch(() => {})
        throw error
      }
    })
    return { filePath, result }
  } catch (error) {
    if (['EBUSY', 'EACCES', 'EPERM'].includes(failureCode(error)))
      throw new Error(
        'Não foi possível gravar a planilha. Se ela estiver aberta em outro programa, feche-a e exporte novamente.',
      )
    throw error
  }
}
