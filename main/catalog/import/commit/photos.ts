import { messageOf } from '../../../frame/failure'
import { importProductImageFile } from '../../../frame/images/import'
import { appendRuntimeLog } from '../../../frame/runtime-log'
import { isFile, isOwnPicture, isWebImage, photoFile } from '../photo-cell'

/** What is stored for the picture that a cell names; nothing when there is no such picture. */
export async function importedImagePath(text: string, sheetPath: string): Promise<string> {
  const cell = text.trim()
  if (!cell || isWebImage(cell)) return cell
  const path = photoFile(cell, sheetPath)
  if (isOwnPicture(path)) return path
  if (!(await isFile(path))) return ''
  try {
    return (await importProductImageFile(path, { maxSide: 1600 })).path
  } catch (error) {
    appendRuntimeLog(`Foto da planilha não importada (${path}): ${messageOf(error)}`)
    return ''
  }
}
