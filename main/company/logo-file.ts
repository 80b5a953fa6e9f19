import { readdirSync, readFileSync, rmSync, statSync } from 'node:fs'
import { basename, dirname, extname, join, resolve } from 'node:path'
import { tenantAssetDirectory } from '../database/companies/active-account'
import { detectProductImageBuffer } from '../frame/images/format'
import { sha256 } from '../frame/sha256'
import { writeWhole } from '../frame/whole-file'

const largestLogo = 5 * 1024 * 1024
const mediaTypes: Record<string, string> = {
  '.png': 'image/png',
  '.jpg': 'image/jpeg',
  '.jpeg': 'image/jpeg',
  '.webp': 'image/webp',
  '.svg': 'image/svg+xml',
}

/** A picture file as the page can show it; empty when there is none that it could. */
export function localBrandImageDataUrl(path: string): string {
  const type = mediaTypes[extname(path).toLowerCase()]
  const bytes = type && readLogo(path)
  return bytes ? `data:${type};base64,${bytes.toString('base64')}` : ''
}

/** Tells two logos apart; empty for what the cloud does not take. */
export function localBrandImageSha256(path: string): string {
  const extension = extname(path).toLowerCase()
  const bytes = extension !== '.svg' && mediaTypes[extension] && readLogo(path)
  return bytes && bytes.length >= 32 ? sha256(bytes) : ''
}

/** The bytes of a logo on this computer; null when it is gone or too large for one. */
export function readLogo(path: string): Buffer | null {
  try {
    const file = statSync(path)
    return file.isFile() && file.size <= largestLogo ? readFileSync(path) : null
  } catch {
    return null
  }
}

function isPicture(bytes: Buffer): boolean {
  try {
    return !!detectProductImageBuffer(bytes)
  } catch {
    return false
  }
}

const isLogo = (name: string) => name.toLowerCase().startsWith('tenant-logo.')

/** Checks the chosen file and makes it the company's logo. The one in use stays until the new one is here. */
export function keepLogo(source: string): { path: string; format: string; bytes: number } {
  const file = statSync(source, { throwIfNoEntry: false })
  if (!file?.isFile()) throw new Error('O arquivo escolhido não é uma imagem válida.')
  if (file.size > largestLogo) throw new Error('A logo deve possuir no máximo 5 MB.')
  const chosen = extname(source).toLowerCase()
  if (!['.png', '.jpg', '.jpeg', '.webp'].includes(chosen)) throw new Error('Use uma imagem PNG, JPG ou WEBP.')
  const picture = readFileSync(source)
  // A name makes no picture: nobody could see this sign, neither at the tills nor on paper.
  if (!isPicture(picture)) throw new Error('O arquivo escolhido não é uma imagem válida.')

  const folder = tenantAssetDirectory('branding')
  const extension = chosen === '.jpeg' ? '.jpg' : chosen
  const path = join(folder, `tenant-logo${extension}`)
  writeWhole(path, picture)
  for (const name of readdirSync(folder))
    if (isLogo(name) && name.toLowerCase() !== basename(path)) removeLogoFile(join(folder, name))
  return { path, format: extension.slice(1), bytes: file.size }
}

/** Only the company's own copy: the setting may name any file of this computer. */
export function removeLogoFile(path: string): void {
  if (!path || !isLogo(basename(path)) || resolve(dirname(path)) !== resolve(tenantAssetDirectory('branding'))) return
  try {
    rmSync(path, { force: true })
  } catch {
    // Somebody has it open; nothing refers to it any more.
  }
}
