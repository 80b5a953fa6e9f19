import { createHash } from 'node:crypto'
import { createReadStream, createWriteStream } from 'node:fs'
import { copyFile } from 'node:fs/promises'
import { pipeline } from 'node:stream/promises'
import { createGunzip, createGzip } from 'node:zlib'
import { replaceWhole } from '../frame/whole-file'

/* How a copy travels. It goes from file to file, so that a large shop's database never lies in memory. */

const format = 'sqlite-gzip'
const mostPacked = 20 * 1024 * 1024
const mostUnpacked = 512 * 1024 * 1024

export type PackedCopy = { contentBase64: string; sha256: string; contentFormat: string }

async function packFile(source: string): Promise<PackedCopy> {
  const parts: Buffer[] = []
  const sha256 = createHash('sha256')
  let size = 0
  await pipeline(createReadStream(source), createGzip({ level: 6 }), async packed => {
    for await (const part of packed as AsyncIterable<Buffer>) {
      size += part.length
      if (size > mostPacked)
        throw new Error(
          'A cópia local foi salva. O backup compactado excede 20 MB para recuperação gerenciada; contate o suporte para ampliar o armazenamento.',
        )
      parts.push(part)
      sha256.update(part)
    }
  })
  return {
    contentBase64: Buffer.concat(parts).toString('base64'),
    sha256: sha256.digest('hex'),
    contentFormat: format,
  }
}

/** The request with the packed copy in it, as JSON: tens of megabytes, which are made beside the till. */
export const packedRequest = async ({ file, fields }: { file: string; fields: object }): Promise<string> =>
  JSON.stringify({ ...fields, ...(await packFile(file)) })

/** Gives the target what was packed; a file of any other format is taken as it is. */
export async function unpackFile(source: string, target: string, contentFormat: string): Promise<void> {
  if (contentFormat !== format) return replaceWhole(target, unfinished => copyFile(source, unfinished))
  await replaceWhole(target, async unfinished => {
    let size = 0
    await pipeline(
      createReadStream(source),
      createGunzip(),
      async function* (parts: AsyncIterable<Buffer>) {
        for await (const part of parts) {
          size += part.length
          // A few kilobytes can hold more than any disk.
          if (size > mostUnpacked) throw new Error('O backup descompactado é grande demais para ser restaurado.')
          yield part
        }
      },
      createWriteStream(unfinished),
    )
  }).catch(error => {
    throw /^Z_|ERR_/.test(error?.code) ? new Error('O backup chegou corrompido.', { cause: error }) : error
  })
}
