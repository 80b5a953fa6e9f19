import { cleanCatalogKey, sharedCatalogText } from '../../../common/catalog/identity'
import { type Fields, idOf, textOf } from '../../../common/fields'
import { deviceFingerprint, getSetting } from '../../frame/settings'
import { sha256 } from '../../frame/sha256'

/** The key by which every computer of the company knows a product. A stored key stays; a saved product's id makes one. */
export function sharedCatalogKeyForProduct(product: Fields): string {
  const key = cleanCatalogKey(product.cloud_sync_key || product.catalogKey)
  if (key) return key
  const id = idOf(product.id)
  if (id) return sha256(`host-product-id:${hasHadOtherHost() ? `${deviceFingerprint()}:` : ''}${id}`)
  if (textOf(product.barcode)) return sha256(`barcode:${textOf(product.barcode)}`)
  if (sharedCatalogText(product.sku)) return sha256(`sku:${sharedCatalogText(product.sku)}`)
  const unit = textOf(product.unit || 'UN').toLowerCase()
  return sha256(`identity:${sharedCatalogText(product.name)}|${sharedCatalogText(product.category)}|${unit}`)
}

/** Each Host numbers its products for itself, and the former one has made keys of the same numbers. */
const hasHadOtherHost = () => getSetting('host_master_synced_at') !== ''
