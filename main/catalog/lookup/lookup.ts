/*
 * Answers what a barcode stands for, first from the company's own tables and then from the shared
 * base in the cloud, and sends corrections to that base. A cloud record passes through the
 * mapping, which refuses other codes and nameless records, and then its photo is downloaded if it
 * lies on the company's own cloud. The company is noted before the first wait and checked after
 * the requests, so an answer never mixes two companies. Nothing here writes to the catalog.
 */
import { validBarcode } from '../../../common/catalog/gtin'
import { idOf, textOf } from '../../../common/fields'
import { normalizeCloudBaseUrl } from '../../frame/cloud-address'
import { getSetting } from '../../frame/settings'
import { assertTenantRequestContext, tenantRequestContext } from '../../frame/tenant-context'
import { type CloudRecord, serverRequest } from '../../server/request'
import { findOwner, type OwnerOfCode } from '../codes/identity'
import { sharedCatalogImageUpload } from '../images/photo-upload'
import { downloadSharedCatalogImage } from '../images/shared-photo'
import { type CentralProduct, mapCentralProduct } from './central-product'

export type FoundPhoto = { id: string; image_path: string; source: string }

/**
 * found speaks of the shared base only: with existing set it stays false. message explains an
 * empty result, while warning accompanies a record whose photo failed.
 */
export type BarcodeLookup = {
  /** Whoever has the code in this company already; then the cloud was not asked. */
  existing?: OwnerOfCode
  found: boolean
  message: string
  warning: string
  product: CentralProduct | null
  titles: { name: string; source: string }[]
  photos: FoundPhoto[]
  sources: { name: string; status: 'found' | 'missing' }[]
}

/**
 * Spread into each answer as its defaults. The copies share these lists, so replace a list and do
 * not push into it.
 */
const nothing: BarcodeLookup = {
  found: false,
  message: '',
  warning: '',
  product: null,
  titles: [],
  photos: [],
  sources: [],
}

/**
 * At most 5,242,880 bytes. In fetch, redirect 'error' makes a redirect fail instead of being
 * followed, since only the address given was checked.
 */
const photoLimits = { maxBytes: 5 * 1024 * 1024, maxPixels: 20_000_000, timeout: 8000, redirect: 'error' } as const

/** What a manufacturer's barcode stands for: a product of this company, or else what the shared base tells about it. */
export async function lookupBarcodeProduct(request: { barcode: string; productId?: number }): Promise<BarcodeLookup> {
  const context = tenantRequestContext()
  const code = validBarcode(request.barcode)
  if (!code) throw new Error('Informe um código de barras EAN/GTIN válido.')
  // The product being edited must not count as the owner of its own code; without an id every
  // owner counts.
  const productId = idOf(request.productId)
  const owner = findOwner(code, productId)
  if (owner) return { ...nothing, existing: owner }

  const answer = await serverRequest(`/api/product-lookup/community?code=${encodeURIComponent(code)}`, {
    cacheTtl: 0,
    timeout: 15_000,
    retries: 0,
    priority: 'interactive',
  })
  // Throws if the company changed during the request; the photo's address is compared with the
  // settings that are open now.
  assertTenantRequestContext(context)
  const result = await foundIn(answer, code)
  assertTenantRequestContext(context)
  // The code may have been given to a product while the cloud was thinking.
  const since = findOwner(code, productId)
  return since ? { ...nothing, existing: since } : result
}

async function foundIn({ products }: CloudRecord, code: string): Promise<BarcodeLookup> {
  for (const row of Array.isArray(products) ? products : []) {
    // A null row becomes an empty record, which has no valid barcode and is passed over, so
    // photoOf gets no null.
    const product = mapCentralProduct(row ?? {}, code)
    if (!product) continue
    const { photo, warning } = await photoOf(row)
    product.image_path = photo?.image_path ?? ''
    return {
      ...nothing,
      found: true,
      warning,
      product,
      titles: [{ name: product.name, source: product.source }],
      photos: photo ? [photo] : [],
      sources: [{ name: 'Quorvo Cloud', status: 'found' }],
    }
  }
  return {
    ...nothing,
    message: 'Este GTIN ainda não está na base Quorvo. Você pode cadastrá-lo normalmente na sua loja.',
    sources: [{ name: 'Quorvo Cloud', status: 'missing' }],
  }
}

async function photoOf({ imageUrl, imageSha256 }: CloudRecord): Promise<{ photo?: FoundPhoto; warning: string }> {
  const hash = textOf(imageSha256)
  // Without an address or a hash of 64 lowercase hex digits the record counts as having no photo,
  // which is no reason for a warning.
  if (!imageUrl || !/^[0-9a-f]{64}$/.test(hash)) return { warning: '' }
  try {
    const address = ownCloudAddress(textOf(imageUrl))
    const path = await downloadSharedCatalogImage(address, hash, photoLimits)
    return { photo: { id: hash, image_path: path, source: 'Quorvo' }, warning: '' }
  } catch {
    // A refused address and a failed download end alike: the name and the other fields are still
    // worth having.
    return { warning: 'O cadastro foi encontrado, mas a foto não pôde ser baixada agora.' }
  }
}

/** Only the company's own cloud may have this computer fetch something. */
function ownCloudAddress(address: string): string {
  // An address without a scheme throws here already. origin leaves out the default port, so “:443”
  // makes no difference, and it leaves out user and password too, which is why those are tested
  // apart.
  const { protocol, origin, username, password } = new URL(address)
  const own = new URL(normalizeCloudBaseUrl(getSetting('api_url'))).origin
  if (protocol !== 'https:' || origin !== own || username || password) throw new Error('Endereço de foto recusado.')
  return address
}

export type CentralSuggestion = { barcode: string; name?: string; image_path?: string; reason?: string }

/** Sends a correction of the shared base. It is reviewed there; nothing changes here. */
export async function suggestCentralProduct(suggestion: CentralSuggestion): Promise<CloudRecord> {
  const context = tenantRequestContext()
  const barcode = validBarcode(suggestion.barcode)
  if (!barcode) throw new Error('Código GTIN inválido.')
  const body: Record<string, string> = {
    barcode,
    name: textOf(suggestion.name).slice(0, 350),
    reason: textOf(suggestion.reason).slice(0, 1000),
  }
  if (textOf(suggestion.image_path)) {
    const photo = await sharedCatalogImageUpload(suggestion.image_path)
    // Thrown before the request, so no correction arrives without the picture that its sender
    // chose.
    if (!photo) throw new Error('Não foi possível preparar a foto. Escolha uma imagem válida.')
    body.imageBase64 = photo.imageBase64
    assertTenantRequestContext(context)
  }
  const answer = await serverRequest('/api/product-central444.php', {
    method: 'POST',
    body,
    timeout: 25_000,
    retries: 0,
    priority: 'interactive',
  })
  assertTenantRequestContext(context)
  return answer
}
