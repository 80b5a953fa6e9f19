/*
 * Fetches a slip from its provider and tells a ready PDF from a page that the caller must print.
 * fetchBoletoDocument follows redirects by hand, so that each new address passes boletoUrl before
 * it is requested. Failures of the connection, the status or the reading become messages for the
 * operator.
 */
import type { Desktop } from '../../../desktop/types'
import { bodyWithin } from '../../frame/response-body'
import { boletoUrl } from './address'

const mostRequests = 5
const largestDocument = 15 * 1024 * 1024

/** A slip as its provider gives it out: a PDF file, or a page that has to be printed to one. */
export type SlipDocument = { address: string; pdf: Buffer | null }

/**
 * Fewer than five bytes simply compare unequal; an empty document is no PDF.
 */
export const isPdf = (bytes: Uint8Array): boolean => Buffer.from(bytes.subarray(0, 5)).toString('latin1') === '%PDF-'

export async function fetchBoletoDocument(client: Pick<Desktop, 'fetch'>, given: unknown): Promise<SlipDocument> {
  let address = boletoUrl(given)
  // The first request counts too: four moves can be followed, and a fifth one ends in the error
  // below the loop.
  for (let request = 0; request < mostRequests; request++) {
    const response = await answerOf(client, address)
    if ([301, 302, 303, 307, 308].includes(response.status)) {
      await response.body?.cancel()
      address = boletoUrl(movedTo(response, address))
      continue
    }
    const isPage = /text\/html/i.test(response.headers.get('content-type') ?? '')
    // A body that nobody will read is cancelled, which releases its connection. For a page the
    // address is enough, as it is loaded again for printing.
    if (!response.ok || isPage) await response.body?.cancel()
    if (!response.ok) throw new Error(unreachable)
    return { address, pdf: isPage ? null : await pdfOf(response) }
  }
  throw new Error('Não foi possível acessar o documento do provedor.')
}

function movedTo(response: Response, address: string): string {
  const location = response.headers.get('location') ?? ''
  return URL.canParse(location, address) ? new URL(location, address).href : ''
}

const unreachable = 'Não foi possível obter o boleto no provedor. Tente visualizar novamente.'

async function answerOf(client: Pick<Desktop, 'fetch'>, address: string): Promise<Response> {
  try {
    return await client.fetch(address, {
      headers: { accept: 'application/pdf,text/html' },
      redirect: 'manual',
      signal: AbortSignal.timeout(30_000),
    })
  } catch {
    // Whatever kept the connection from the provider, the operator can only try again.
    throw new Error(unreachable)
  }
}

async function pdfOf(response: Response): Promise<Buffer> {
  const bytes = await bodyWithin(response, largestDocument).catch(() => {
    throw new Error(unreachable)
  })
  // bodyWithin is given the limit, and an empty result is taken to mean that the document went
  // over it.
  if (!bytes) throw new Error('Documento excede o tamanho permitido.')
  if (!isPdf(bytes)) throw new Error('O provedor ainda não disponibilizou o PDF bancário.')
  return bytes
}
