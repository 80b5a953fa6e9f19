import { createHash } from 'node:crypto'
import { createWriteStream } from 'node:fs'
import { rm } from 'node:fs/promises'
import { dirname } from 'node:path'
import { Readable } from 'node:stream'
import { pipeline } from 'node:stream/promises'
import type { ReadableStream } from 'node:stream/web'
import { assertRoom } from '../../frame/disk-room'
import { wrongPackage } from './refused'

/** No installer may be published, declared or received larger than this. */
export const MAX_INSTALLER_BYTES = 650 * 1024 * 1024

export type DownloadProgress = { received: number; expected: number; progress: number }

/** Ends a transfer whose line falls silent, or that takes too long altogether. */
export function transferLimits(idleMs = 45_000, totalMs = 1_200_000) {
  const limit = new AbortController()
  const stop = (why: string) => () => limit.abort(new Error(why))
  const idle = setTimeout(stop('O download parou de responder. Confira a conexão e tente novamente.'), idleMs)
  const total = setTimeout(stop('O download ultrapassou o prazo de segurança.'), totalMs)
  return {
    signal: limit.signal,
    arrived: () => void idle.refresh(),
    /** An answer that nobody has read to its end would keep its connection. */
    end() {
      clearTimeout(idle)
      clearTimeout(total)
      limit.abort()
    },
  }
}

type Receiving = {
  response: Response
  part: string
  /** 0 when nobody says how long the file is. */
  expected: number
  limits: Pick<ReturnType<typeof transferLimits>, 'signal' | 'arrived'>
  onProgress(progress: DownloadProgress): void
  reportEveryMs: number
}

/** Writes what arrives into a new file, counted and hashed on its way, and ends what grows too long. */
export async function receive({ response, part, expected, limits, onProgress, reportEveryMs }: Receiving) {
  const hash = createHash('sha256')
  let received = 0
  let reportedAt = Number.NEGATIVE_INFINITY
  async function* measured(pieces: AsyncIterable<Uint8Array>) {
    for await (const piece of pieces) {
      limits.arrived()
      received += piece.length
      if (received > (expected || MAX_INSTALLER_BYTES)) throw wrongPackage('Tamanho do instalador não confere.')
      hash.update(piece)
      if (performance.now() - reportedAt >= reportEveryMs) {
        reportedAt = performance.now()
        const progress = expected ? Math.min(99, Math.round((received / expected) * 100)) : 0
        onProgress({ received, expected, progress })
      }
      yield piece
    }
  }
  await rm(part, { force: true })
  assertRoom(dirname(part), expected)
  await pipeline(
    Readable.fromWeb(response.body as ReadableStream<Uint8Array>),
    measured,
    createWriteStream(part, { flags: 'wx' }),
    { signal: limits.signal },
  )
  return { received, sha256: hash.digest('hex') }
}
