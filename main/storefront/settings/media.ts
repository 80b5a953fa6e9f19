/*
 * Takes a media file from the file dialog to the cloud. `chooseStoreMedia` picks the limits by
 * kind, and `readMedia` checks the file against them, reads it and hashes it. A picture then goes
 * whole in one request, while a film goes through `sendVideo` in pieces that carry its hash. The
 * company is noted before each wait and compared afterwards, so a switch in between ends the
 * upload.
 */
import { createHash } from 'node:crypto'
import { open, stat } from 'node:fs/promises'
import { basename, extname } from 'node:path'
import type { Fields } from '../../../common/fields'
import { state } from '../../frame/state'
import { assertTenantRequestContext, tenantRequestContext } from '../../frame/tenant-context'
import { serverRequest } from '../../server/request'
import { requireStorefrontCreated } from '../provisioning'
import type { StoreMedia, StoreMediaKind } from '../types'

const mebibyte = 1024 * 1024
/**
 * Used for reading and for sending alike. As base64, a full piece is 699,052 characters.
 */
const chunkBytes = 512 * 1024

const image = {
  title: 'Escolher imagem do catálogo',
  filter: { name: 'Imagem até 8 MB', extensions: ['jpg', 'jpeg', 'png', 'webp'] },
  mostBytes: 8 * mebibyte,
  refusal: 'Envie uma imagem de até 8 MB.',
}
const video: typeof image = {
  title: 'Escolher vídeo MP4 ou WebM',
  filter: { name: 'Vídeo até 30 MB', extensions: ['mp4', 'webm'] },
  mostBytes: 30 * mebibyte,
  refusal: 'Envie um vídeo de até 30 MB.',
}
const imageKinds = ['logo', 'banner', 'product', 'gallery', 'image']

/** Lets somebody choose a picture or a film for the store, and sends it there. */
export async function chooseStoreMedia({ kind = 'logo' }: { kind?: StoreMediaKind } = {}): Promise<StoreMedia> {
  requireStorefrontCreated()
  // Noted before the dialog, which may stay open for long. The check after reading throws if the
  // company has changed by then, before anything is sent.
  const company = tenantRequestContext()
  const wanted = kind === 'video' ? video : image
  const [path] = await state.desktop.chooseFiles({ title: wanted.title, filters: [wanted.filter] })
  if (!path) return { canceled: true }
  const file = await readMedia(path, wanted)
  assertTenantRequestContext(company)
  if (kind === 'video') return sendVideo(file, extensionOf(path))
  return serverRequest('/api/storefront/media-upload', {
    ...{ method: 'POST', timeout: 90_000 },
    body: {
      kind: imageKinds.includes(kind) ? kind : 'image',
      fileName: basename(path),
      contentBase64: file.bytes.toString('base64'),
    },
  })
}

const extensionOf = (path: string): string => extname(path).slice(1).toLowerCase()

type Media = { bytes: Buffer; sha256: string }

/** Read in pieces, so that the till has its turns. */
async function readMedia(path: string, { filter, mostBytes, refusal }: typeof image): Promise<Media> {
  const file = await stat(path).catch(() => null)
  // A missing file, a folder, an empty file, one that is too large and a wrong extension all get
  // the same refusal. A file of exactly `mostBytes` passes.
  if (!file?.isFile() || !file.size || file.size > mostBytes || !filter.extensions.includes(extensionOf(path)))
    throw new Error(refusal)
  // This memory isn't zeroed. That holds only because the loop below fills every byte or throws.
  const bytes = Buffer.allocUnsafeSlow(file.size)
  const hash = createHash('sha256')
  const handle = await open(path)
  try {
    for (let at = 0; at < file.size; ) {
      const { bytesRead } = await handle.read(bytes, at, Math.min(chunkBytes, file.size - at), at)
      // Nothing read before the expected size means that the file has become shorter since `stat`.
      if (!bytesRead) throw new Error('O arquivo mudou enquanto era lido. Escolha-o de novo.')
      hash.update(bytes.subarray(at, at + bytesRead))
      at += bytesRead
    }
  } finally {
    await handle.close()
  }
  return { bytes, sha256: hash.digest('hex') }
}

/** Piece by piece: the cloud says from where it goes on, so that a film that was sent before goes no second time. */
async function sendVideo({ bytes, sha256 }: Media, extension: string): Promise<StoreMedia> {
  const company = tenantRequestContext()
  const size = bytes.length
  const key = { sha256, size, extension }
  const send = async (piece: Fields) => {
    const answer = await serverRequest('/api/storefront/video-upload432', {
      ...{ method: 'POST', body: { ...key, ...piece }, timeout: 45_000, retries: 1 },
    })
    assertTenantRequestContext(company)
    return answer
  }
  // `readMedia` refuses empty files, so at least one piece goes out before the finish.
  for (let offset = 0; offset < size; ) {
    const contentBase64 = bytes.subarray(offset, offset + chunkBytes).toString('base64')
    const answer = await send({ offset, contentBase64 })
    // A film that the cloud already has whole ends here at its first piece.
    if (answer.complete && answer.url) return answer
    const next = Number(answer.offset)
    // The next offset must lie beyond the current one and at most at the size, which also
    // guarantees that the loop ends. A missing offset becomes NaN and is refused too.
    if (!Number.isInteger(next) || next <= offset || next > size)
      throw new Error('O servidor não confirmou o envio do vídeo.')
    offset = next
  }
  return send({ finish: true })
}
