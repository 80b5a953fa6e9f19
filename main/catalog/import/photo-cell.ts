import { stat } from 'node:fs/promises'
import nodePath from 'node:path'
import { localProductImagePath } from '../../frame/images/store'

export const isWebImage = (text: string): boolean => /^(https?:\/\/|data:image\/)/i.test(text)

/**
 * The file that a sheet's cell names: one in the sheet's own folder, or a picture that the company has already, as after
 * an export. Empty for every other path, and nobody even looks whether it exists: for a file of another computer Windows
 * would log in there.
 */
export function photoFile(cell: string, sheetPath: string, paths: nodePath.PlatformPath = nodePath): string {
  const folder = paths.dirname(paths.resolve(sheetPath))
  const file = paths.resolve(folder, cell)
  const way = paths.relative(folder, file)
  const inside = way !== '' && !paths.isAbsolute(way) && way.split(paths.sep)[0] !== '..'
  return inside || isOwnPicture(file) ? file : ''
}

export function isOwnPicture(file: string): boolean {
  try {
    localProductImagePath(file)
    return true
  } catch {
    return false
  }
}

export const isFile = async (path: string): Promise<boolean> =>
  path !== '' &&
  stat(path).then(
    found => found.isFile(),
    () => false,
  )
