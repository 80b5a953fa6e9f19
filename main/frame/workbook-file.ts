import { once } from 'node:events'
import { open } from 'node:fs/promises'
import { Writable } from 'node:stream'
import type { stream } from 'exceljs'
import { replaceChosen } from './chosen-file'
import { state } from './state'
import { assertTenantRequestContext, tenantRequestContext } from './tenant-context'

/** More text than this in a cell makes a spreadsheet program call the file damaged. */
export const longestCell = 32_767

export type WorkbookWriter = stream.xlsx.WorkbookWriter
type Fill<Result> = (workbook: WorkbookWriter) => Promise<Result>
type Target = { title: string; path: string; filterName?: string }

/**
 * Lets the operator choose a file and writes a spreadsheet into it, a row at a time. Null when no file was chosen. An
 * older file stays until the new one is whole.
 */
export async function saveWorkbook<Result>(
  { filterName = 'Planilha do Excel', ...target }: Target,
  fill: Fill<Result>,
): Promise<{ filePath: string; result: Result } | null> {
  const context = tenantRequestContext()
  const newWorkbook = await workbookWriter()
  const filter = { name: filterName, extensions: ['xlsx'] }
  const filePath = await state.desktop.chooseTarget({ ...target, filter })
  if (!filePath) return null
  assertTenantRequestContext(context)
  const result = await replaceChosen('sheet', filePath, async unfinished => {
    const file = (await open(unfinished, 'w')).createWriteStream()
    // A disk that is full or gone ends the work wherever it is.
    const failed = once(file, 'close').then(() => {
      if (file.errored) throw file.errored
    })
    failed.catch(() => {})
    try {
      const workbook = newWorkbook(file)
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
}

/** The same as the bytes of a file, for work beside the till. */
export async function workbookBytes(fill: Fill<unknown>): Promise<Uint8Array> {
  const parts: Uint8Array[] = []
  const collected = new Writable({
    write(part, _, done) {
      parts.push(part)
      done()
    },
  })
  const workbook = (await workbookWriter())(collected)
  await fill(workbook)
  await workbook.commit()
  return Buffer.concat(parts)
}

async function workbookWriter(): Promise<(stream: Writable) => WorkbookWriter> {
  const library = await import('exceljs').catch(() => {
    throw new Error('O exportador de planilhas não está disponível nesta instalação.')
  })
  return stream => new library.default.stream.xlsx.WorkbookWriter({ stream, useStyles: true })
}
