/*
 * Links photos chosen from the library to one product. The request becomes a short list of
 * digests, the cloud is told of the link, and its answer is then applied to the product here. If
 * the cloud refuses because it lacks the product, the product is published and the link tried once
 * more. A selection without a valid digest throws, while cloud and local failures come back as
 * results.
 */
import { recordOf } from '../../../common/json'
import { publishProducts } from '../../changes/schedule'
import { deviceSecurityPayload } from '../../computer/identity'
import { messageOf } from '../../frame/failure'
import { appendRuntimeLog } from '../../frame/runtime-log'
import { assertTenantRequestContext } from '../../frame/tenant-context'
import type { CloudRecord } from '../../server/request'
import type { PublishedProducts } from '../../sync/catalog/upload/publish'
import { cloudFailure, type LibraryUser, libraryRequest, libraryUser } from './access'
import { applyImageLibraryAssignmentToLocal } from './apply-local'
import { digestOf, mostImages } from './images'
import { runImageLibraryProductMutation } from './mutations'
import { ensureImageLibraryCatalogKey, imageLibraryLocalProduct } from './product'

export type LibraryApply = {
  productId: number
  imageSha256s: string[]
  canonicalSha256?: string
  /** False keeps the gallery that the product has and adds to it. */
  replace?: boolean
}

/** Links chosen photos to a product, in the cloud first and then here. */
export async function applyImageLibraryToProduct(request: LibraryApply) {
  // Read before queueing, so the task keeps the user and context of the moment of the request.
  const user = libraryUser()
  const { id } = imageLibraryLocalProduct(request.productId)
  return runImageLibraryProductMutation(id, () => linkPhotos(id, request, user))
}

async function linkPhotos(
  productId: number,
  { imageSha256s, canonicalSha256, replace = true }: LibraryApply,
  { context, deviceRole }: LibraryUser,
) {
  // The task may have waited behind another change of this product, so the context is checked
  // again before anything is done.
  assertTenantRequestContext(context)
  const catalogKey = ensureImageLibraryCatalogKey(productId)
  // Repeats and unusable digests go before the cut, so they take no place: three good digests and
  // an 'x' leave three.
  const digests = [...new Set((imageSha256s ?? []).map(digestOf).filter(Boolean))].slice(0, mostImages)
  if (!digests.length) throw new Error('Selecione ao menos uma imagem válida da Biblioteca Compartilhada.')
  // A main photo that is not among the chosen ones gives way to the first.
  const canonical = digests.find(digest => digest === digestOf(canonicalSha256)) ?? digests[0]!

  const link = () =>
    libraryRequest('/api/image-library/catalog-product', {
      method: 'PUT',
      timeout: 45_000,
      body: deviceSecurityPayload({ catalogKey, imageSha256s: digests, canonicalSha256: canonical, replace }),
    })
  let assignment: CloudRecord
  let catalogSync: PublishedProducts = { ok: true, skipped: true, reason: 'catalog_product_already_available' }
  try {
    assignment = await link()
  } catch (error) {
    // Any other refusal ends here, before the local photos are touched.
    if (!unknownToCloud(error))
      return {
        ...cloudFailure(error, 'Não foi possível vincular as imagens ao produto Cloud.'),
        catalogKey,
        deviceRole,
      }
    try {
      catalogSync = await publishProducts([productId], context)
      // Same link again; if this or the publishing fails, there is no third try.
      assignment = await link()
    } catch (again) {
      return {
        ...cloudFailure(again, 'Não foi possível publicar este produto no catálogo Cloud.'),
        catalogKey,
        deviceRole,
      }
    }
  }

  try {
    const local = await applyImageLibraryAssignmentToLocal(productId, assignment, context, {
      canonicalSha256: canonical,
      replace,
    })
    return { ...assignment, ...local, ok: true as const, syncScheduled: !local.unchanged, catalogSync, deviceRole }
  } catch (error) {
    const message = messageOf(error)
    appendRuntimeLog(
      `Biblioteca: vínculo Cloud confirmado, mas aplicação local do produto ${productId} ficou pendente: ${message}`,
    )
    // The cloud's link stays in place, which cloudAssigned tells the caller.
    return {
      ...assignment,
      ok: false as const,
      status: 502,
      cloudAssigned: true as const,
      catalogKey,
      error: `As imagens foram vinculadas no Cloud, mas o download seguro para este computador falhou: ${message}`,
      deviceRole,
    }
  }
}

/** The cloud can only link photos to products that it has. */
function unknownToCloud(error: unknown): boolean {
  const { status, body } = recordOf(error)
  // These statuses have other causes too, so the wording must also match: "Produto não encontrado
  // no catálogo" passes by the second pattern.
  if (![404, 409, 422].includes(Number(status))) return false
  const { error: refusal, message, detail } = recordOf(body)
  const text = [messageOf(error), refusal, message, detail].filter(Boolean).join(' ').toLowerCase()
  return (
    /produto[\s\S]*(cloud|cat[aá]logo)[\s\S]*(n[aã]o|inv[aá]lid)/.test(text) ||
    /n[aã]o[\s\S]*encontrado[\s\S]*cat[aá]logo/.test(text)
  )
}
