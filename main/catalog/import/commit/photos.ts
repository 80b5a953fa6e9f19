import { messageOf } from '../../../frame/failure'
import { importProductImageFile } from '../../../frame/images/import'
import { localProductImagePath } from '../../../frame/images/store'
import { appendRuntimeLog } from '../../../frame/runtime-log'
import { besideSheet, isFile, isWebImage } from '../inspect'

/** What is stored for the picture that a cell names; nothing when there is no such picture. */
export async function importedImagePath(text: string, sheetPath: string): Promise<string> {
  const cell = text.trim()
  if (!cell || isWebImage(cell)) return cell
  const path = besideSheet(cell, sheetPath)
  if (ownPicture(path)) return path
  if (!(await isFile(path))) return ''
  try {
    return (await importProductImageFile(path, { maxSide: 1600 })).path
  } catch (error) {
    appendRuntimeLog(`Foto da planilha não importada (${path}): ${messageOf(error)}`)
    return ''
  }
}

/** The company's folder has it already, as after an export. */
function ownPicture(path: string): boolean {
  try {
    localProductImagePath(path)
    return true
  } catch {
    return false
  }
}
