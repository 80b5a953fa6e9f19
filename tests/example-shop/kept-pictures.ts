/*
 * Draws all pictures at once, then writes each to a temporary file and imports it, one after
 * another, so that the paths come back in the order of the drawings.
 */
import { mkdtempSync, rmSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { importProductImageFile } from '../../main/frame/images/import'
import { state } from '../../main/frame/state'
import { type Drawing, drawPictures } from './pictures'

/** Stores a picture of each, as if somebody had chosen its file, and answers with where. */
export async function keepPictures(drawings: readonly Drawing[]): Promise<string[]> {
  const pictures = await drawPictures(state.desktop, drawings)
  const folder = mkdtempSync(join(tmpdir(), 'quorvo-example-'))
  const paths: string[] = []
  for (const [at, picture] of pictures.entries()) {
    const file = join(folder, `${at}.png`)
    writeFileSync(file, picture.png())
    paths.push((await importProductImageFile(file)).path)
  }
  // Only now, because every import has been awaited and no longer needs its file.
  rmSync(folder, { recursive: true })
  return paths
}
