import { textOf } from '../../../../../common/fields'
import { sharedCatalogImageSignature } from '../../../../catalog/images/photo-signature'
import { sharedCatalogHttpsImageUrl } from '../../../../catalog/images/shared-photo'
import type { ProductRow } from '../../../../catalog/product-rows'
import { setSetting } from '../../../../frame/settings'
import { confirmedUpload } from '../../photos/confirmed-upload'
import type { RemoteProduct } from '../row'
import type { ApplyOptions } from './apply'

/**
 * Where the product's photo stands after the received state. None is fetched here: one that is missing is noted, and the
 * repair fetches it while nobody sells.
 */
export function photoColumns(
  local: ProductRow | null,
  remote: RemoteProduct,
  terminal: boolean,
  { upload, uploadAccepted = false, sentBatch }: ApplyOptions,
) {
  const { imageUrl: url, imageSha256: hash } = remote
  const path = textOf(local?.image_path)
  const known = textOf(local?.cloud_image_signature)
  if (!url && !hash && (terminal || local?.cloud_image_remove_pending === 1 || !path))
    return { image_path: '', cloud_image_signature: '', cloud_image_hash: '', cloud_image_url: '' }

  const current = sharedCatalogImageSignature(path)
  const sent = sentBatch?.get(remote.key)?.imageSignature ?? ''
  const confirmed = confirmedUpload(remote, upload, {
    accepted: uploadAccepted,
    currentSignature: current,
    sentSignature: sent,
  })
  // A photo that the cloud has not taken yet is the Host's own: without an address it is still to be sent.
  if (!terminal && !confirmed && current && current !== known)
    return { image_path: path, cloud_image_signature: known, cloud_image_hash: '', cloud_image_url: '' }

  const here = current !== '' && current === known && hash === textOf(local?.cloud_image_hash).toLowerCase()
  if (!confirmed && url && hash && !here) setSetting('background_catalog_image_repair_pending', '1')
  return {
    image_path: confirmed ? upload!.sourcePath : path,
    cloud_image_signature: confirmed ? upload!.sourceSignature : known,
    cloud_image_hash: hash || textOf(local?.cloud_image_hash),
    cloud_image_url: url || sharedCatalogHttpsImageUrl(local?.cloud_image_url),
  }
}
