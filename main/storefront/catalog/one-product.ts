/*
 * Publishes a single product at once, photos included, and reports how the photos fared next to
 * the usual publishing result. What waits for the store goes first; then the product is read, its
 * photos are made ready, and a Delivery of its own carries it. The company is noted at the start
 * and checked again after the waits, because another one may have been opened meanwhile. A
 * separate lookup answers which marketplaces the product is linked to.
 */
import { idOf, textOf } from '../../../common/fields'
import { activeBusinessProfile } from '../../business/profile'
import { productById } from '../../catalog/product-rows'
import { deviceRoleState } from '../../computer/role'
import { assertTenantRequestContext, tenantRequestContext } from '../../frame/tenant-context'
import { flushStorefrontPending } from '../pending'
import { storefrontOnlineReady } from '../provisioning'
import { photosSignature, picturesOf } from './pictures'
import { type CatalogPublish, orWaits, syncStorefront } from './publish'
import { Delivery } from './send'
import { goodsOf } from './told'

export type ProductPublish = CatalogPublish & {
  productId: number
  imageCount: number
  /** It has a photo that could be made ready, or one with an address of its own. */
  imagePrepared: boolean
  imageLinked: boolean
  imageFailures: unknown[]
}

/** Sends one product with its photos, whatever the store has of it. */
export async function publishProduct({ id }: { id: number }): Promise<ProductPublish> {
  const productId = idOf(id)
  if (!productId) throw new Error('Produto inválido para sincronização.')
  const company = tenantRequestContext()
  // A failure here doesn't hold the product back.
  await flushStorefrontPending().catch(() => {})
  assertTenantRequestContext(company)
  // Read only after the wait and the check, so that the row belongs to the company that asked.
  const product = productById(productId)
  if (!product || product.deleted_at) throw new Error('Produto não encontrado no PDV.')
  // Both say why nothing can be sent from here now.
  if (!deviceRoleState().isHost || !storefrontOnlineReady())
    return {
      ...(await syncStorefront()),
      productId,
      imageCount: 0,
      imagePrepared: false,
      imageLinked: false,
      imageFailures: [],
    }

  // Taken before the photos are read. Should one change in between, the signature is that of the
  // old photo and won't match the next time; the other order could pass the old photo off as the
  // new one.
  const signature = await photosSignature(product)
  const pictures = await picturesOf(product)
  assertTenantRequestContext(company)
  const goods = goodsOf([productId], pictures).map(one => ({ ...one, photos: { signature, due: 0 } }))
  const { imageData, imageUrl } = goods[0]!.item
  const [imagePrepared, imageLinked] = [textOf(imageData) !== '', textOf(imageUrl) !== '']
  // Made outside the callback, so that its image count and failures can still be read below when
  // telling the store fails.
  const delivery = new Delivery(company)
  const published = await orWaits(company, async () => {
    await delivery.tell(goods)
    delivery.end()
    const { answer, count, partial } = delivery
    return { ...answer, ok: true, count, queued: partial, partialSyncPending: partial }
  })
  // If the delivery counted no images, a successful publish with a prepared main photo counts as
  // 1, and anything else as 0.
  const imageCount = delivery.imageCount || Number(published.ok && imagePrepared)
  return { ...published, productId, imageCount, imagePrepared, imageLinked, imageFailures: delivery.imageFailures }
}

const notYet =
  'O vínculo automático está em preparação. A disponibilidade seguirá a opção Vender sem estoque deste produto quando o canal estiver homologado e conectado.'

/** Under which names a marketplace sells the product: none of them can be linked yet. */
export function productLinks({ id }: { id: number }) {
  if (!productById(idOf(id))) throw new Error('Produto não encontrado.')
  const connections = ['ifood', '99food'].map(provider => ({ provider, connected: false, message: notYet }))
  // The list of links is always empty; only the delivery flag depends on the shop's business
  // profile.
  return { delivery: activeBusinessProfile().key === 'delivery', links: [] as never[], connections }
}
