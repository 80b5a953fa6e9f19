import { createRequire } from 'node:module'
import { onFirstUse } from '../../../common/on-first-use'
import { messageOf } from '../../frame/failure'
import { appendRuntimeLog } from '../../frame/runtime-log'

// Read with the first code, not while somebody waits for the window.
const drawer = onFirstUse((): typeof import('qrcode') => createRequire(import.meta.url)('qrcode'))

const square = 12
const quietZone = 4

/**
 * Drawn here, so that a code shows without the internet and sharp at every size. Empty when it cannot be drawn. Each page of
 * a booklet stores its own: neighbouring squares are one.
 */
export function localQrCodeSvg(text: unknown): string {
  const content = String(text ?? '').trim()
  if (!content) return ''
  try {
    // A number takes half the room, and with it larger squares on the same paper.
    const segment = /^\d+$/.test(content)
      ? ({ data: content, mode: 'numeric' } as const)
      : ({ data: Buffer.from(content), mode: 'byte' } as const)
    const { modules } = drawer().create([segment], { errorCorrectionLevel: 'M' })
    const side = modules.size + 2 * quietZone
    let path = ''
    for (let row = 0; row < modules.size; row++)
      for (let column = 0; column < modules.size; column++) {
        const from = column
        while (column < modules.size && modules.get(row, column)) column++
        const dark = column - from
        if (dark) path += `M${from + quietZone} ${row + quietZone}h${dark}v1h-${dark}z`
      }
    return [
      `<svg xmlns="http://www.w3.org/2000/svg" width="${side * square}" height="${side * square}"`,
      ` viewBox="0 0 ${side} ${side}" role="img" aria-label="QR Code" shape-rendering="crispEdges">`,
      `<rect width="${side}" height="${side}" fill="#fff"/><path d="${path}" fill="#000"/></svg>`,
    ].join('')
  } catch (error) {
    appendRuntimeLog(`Falha ao gerar QR Code local: ${messageOf(error)}`)
    return ''
  }
}

export const svgDataUrl = (svg: string): string =>
  svg && `data:image/svg+xml;base64,${Buffer.from(svg).toString('base64')}`

export const localQrCodeDataUrl = (text: unknown): string => svgDataUrl(localQrCodeSvg(text))

/** A provider's own picture of the code, whichever way it comes. */
export function normalizeQrImageSource(image: unknown): string {
  const source = String(image ?? '').trim()
  if (/^(data:image\/(png|jpe?g|webp|svg\+xml);base64,|https?:\/\/|file:\/\/)/i.test(source)) return source
  const bytes = source.replace(/\s/g, '')
  return /^[A-Za-z0-9+/=\r\n]+$/.test(source) && bytes.length > 100 ? `data:image/png;base64,${bytes}` : ''
}
