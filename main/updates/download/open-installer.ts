/*
 * Gets from an address to an open answer that carries the installer. The first answer is usually
 * the file itself; if it is a page and a file id is known, the page is read for a confirmation
 * address and that one is asked. The body is left unread for the caller, who must consume or
 * cancel it.
 */
import { programVersion } from '../../frame/program-version'
import { bodyWithin } from '../../frame/response-body'
import { googleDriveFileId } from '../manifest/share-link'
import type { UpdateManifest } from '../records'
import { wrongPackage } from './refused'
import { fetchSecure, permanent } from './secure-fetch'
import { googleDriveConfirmationUrl } from './warning-page'

const largestPage = 2 * 1024 * 1024

/**
 * A missing content type doesn't count as a page; the later checks of the file decide then.
 */
const isPage = (response: Response): boolean => /text\/html/i.test(response.headers.get('content-type') ?? '')

/** A server that is busy may answer later; one that refuses won't. */
export function assertAnswered(response: Response, what: string): void {
  const { ok, status } = response
  if (ok) return
  // The body isn't wanted, so it is dropped without waiting, and trouble in doing so is ignored. A
  // 503 or 429 then becomes an ordinary error, a 404 a permanent one.
  void response.body?.cancel().catch(() => {})
  const message = `${what} HTTP ${status}`
  throw status === 408 || status === 429 || status >= 500 ? new Error(message) : permanent(message)
}

/** An open answer whose body is the installer, also where the file service asks first whether one is sure. */
export async function resolveInstallerResponse(
  address: string,
  { publicUrl }: UpdateManifest,
  signal: AbortSignal,
): Promise<Response> {
  const ask = (url: string) =>
    fetchSecure(url, {
      cache: 'no-store',
      headers: {
        'user-agent': `QuorvoOnline/${programVersion()}`,
        accept: 'application/octet-stream,*/*',
        'cache-control': 'no-cache',
      },
      signal,
    })
  let response = await ask(address)
  assertAnswered(response, 'Download')

  const fileId = googleDriveFileId(address) || googleDriveFileId(publicUrl)
  if (isPage(response) && fileId) {
    // Reading the page uses up this answer, so it has to be replaced by the confirmed one before
    // going on.
    const page = await bodyWithin(response, largestPage)
    const confirmed = googleDriveConfirmationUrl(String(page ?? ''), fileId)
    if (!confirmed)
      throw new Error('O Google Drive não liberou o download técnico. Ative “Qualquer pessoa com o link”.')
    response = await ask(confirmed)
    assertAnswered(response, 'Google Drive')
  }
  // Reached by a page without a file id and by a confirmation that led to yet another page. Either
  // counts as a wrong package, not as a broken line.
  if (isPage(response)) {
    await response.body?.cancel()
    throw wrongPackage(
      'O link retornou uma página em vez do instalador. Publique um EXE direto ou use o envio do Admin.',
    )
  }
  if (!response.body) throw new Error('O servidor não retornou o conteúdo do instalador.')
  return response
}
