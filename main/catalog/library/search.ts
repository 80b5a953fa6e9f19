/*
 * Answers questions about the library without changing a product: whether the plan allows it,
 * which photos match, and one photo fetched as a draft. Each call first obtains the library user,
 * so someone without the right to it gets an exception. Refusals of the cloud during the access
 * check and the search come back as results, whereas a failed download throws.
 */
import { readFile } from 'node:fs/promises'
import { idOf, numberOf, textOf } from '../../../common/fields'
import { messageOf } from '../../frame/failure'
import { appendRuntimeLog } from '../../frame/runtime-log'
import { clampWindowValue } from '../../frame/values'
import { decorateProductRow } from '../decorate'
import {
  downloadSharedCatalogImage,
  SHARED_CATALOG_IMAGE_SAFE_LIMITS as safeLimits,
  sharedCatalogHttpsImageUrl,
} from '../images/shared-photo'
import { validateSharedCatalogWebpBuffer } from '../images/webp'
import { cloudFailure, libraryRequest, libraryUser } from './access'
import { digestOf } from './images'
import { imageLibraryLocalProduct } from './product'

const accessAge = 60_000
const searchAge = 30_000
/**
 * In characters, counted before the text is encoded for the address.
 */
const longestQuery = 120

/** Whether the company's plan lets it use the library. */
export async function imageLibraryAccess() {
  const { deviceRole } = libraryUser()
  try {
    const answer = await libraryRequest('/api/image-library/access', { timeout: 30_000, cacheTtl: accessAge })
    // An answer that does not mention ok counts as a success; only an explicit false does not.
    return { ...answer, ok: answer.ok !== false, host: true as const, deviceRole }
  } catch (error) {
    const failure = cloudFailure(error, 'Não foi possível conferir o acesso à Biblioteca Compartilhada.')
    return { ...failure, host: true as const, deviceRole }
  }
}

export type LibrarySearch = { query?: string; productId?: number; limit?: number; offset?: number }

/** Photos by words or barcode; without either, by what the product at hand is called. */
export async function searchImageLibrary(request: LibrarySearch = {}) {
  const { deviceRole } = libraryUser()
  const limit = clampWindowValue(request.limit ?? 40, 1, 100)
  const offset = clampWindowValue(request.offset ?? 0, 0, 100_000)
  // Without a usable id the search goes on with no product, but an id of a missing or deleted
  // product throws.
  const product = idOf(request.productId) ? imageLibraryLocalProduct(request.productId) : null
  // The first text that is not empty wins, in this order.
  const words = textOf(request.query) || textOf(product?.barcode) || textOf(product?.sku) || textOf(product?.name)
  // Built before the request so that a failed search carries the same fields.
  const common = { localProduct: product && decorateProductRow(product), host: true as const, deviceRole }
  // Cut before encoding, since a cut afterwards could split a percent escape.
  const query = encodeURIComponent(words.slice(0, longestQuery).trim())
  try {
    const answer = await libraryRequest(`/api/image-library/search?q=${query}&limit=${limit}&offset=${offset}`, {
      timeout: 45_000,
      cacheTtl: searchAge,
    })
    const products: unknown[] = Array.isArray(answer.products) ? answer.products : []
    const scannedCount = Math.max(0, numberOf(answer.scannedCount ?? products.length))
    // Number(null) would be 0 and pass for a real offset on the first page, so a missing value
    // becomes NaN and fails the test below.
    const next = answer.nextOffset === undefined || answer.nextOffset === null ? Number.NaN : Number(answer.nextOffset)
    // Where the cloud leaves out its paging, it is worked out: offset 40, limit 40 and 40 scanned
    // give nextOffset 80 and hasMore true. A nextOffset behind the current offset is not used, so
    // paging cannot go backwards.
    return {
      ...answer,
      ok: answer.ok !== false,
      products,
      count: numberOf(answer.count ?? products.length),
      scannedCount,
      nextOffset: next >= offset && Number.isFinite(next) ? next : offset + scannedCount,
      hasMore: typeof answer.hasMore === 'boolean' ? answer.hasMore : scannedCount >= limit,
      ...common,
    }
  } catch (error) {
    return { ...cloudFailure(error, 'Não foi possível pesquisar a Biblioteca Compartilhada.'), ...common }
  }
}

export type LibrarySelection = { imageSha256?: string; sha256?: string; imageUrl?: string; url?: string }

/** Brings one photo here for a form; the product gets it when the form is saved. */
export async function downloadImageLibrarySelection(selection: LibrarySelection) {
  const { deviceRole } = libraryUser()
  const imageSha256 = digestOf(selection.imageSha256 || selection.sha256)
  const address = sharedCatalogHttpsImageUrl(selection.imageUrl || selection.url)
  if (!imageSha256 || !address) throw new Error('A imagem escolhida não possui uma referência segura válida.')
  // The cause goes to the log; the empty path then leads to the message meant for the user.
  const imagePath = await downloadSharedCatalogImage(address, imageSha256, safeLimits).catch(error => {
    appendRuntimeLog(`Foto da biblioteca não recebida: ${messageOf(error)}`)
    return ''
  })
  if (!imagePath) throw new Error('Não foi possível preparar a imagem escolhida neste computador.')
  // The size is read from the file that arrived, not taken from the selection.
  const { width, height } = validateSharedCatalogWebpBuffer(await readFile(imagePath), safeLimits)
  return {
    ok: true as const,
    draftOnly: true as const,
    imagePath,
    imageSha256,
    imageWidth: width,
    imageHeight: height,
    deviceRole,
  }
}
