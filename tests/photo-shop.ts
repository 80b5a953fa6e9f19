import { createHash } from 'node:crypto'
import { type Cloud, startCloud } from '../cloud/server'
import { setSetting } from '../main/frame/settings'
import { openShop, ritaPin, type Shop } from './shop'

/** A whole WebP file of this size; the seed makes it another picture. */
export function webp(width = 4, height = 3, seed = 0): Buffer<ArrayBuffer> {
  const content = Buffer.alloc(40, seed)
  content[0] = 0x2f
  content.writeUInt32LE(((height - 1) << 14) | (width - 1), 1)
  const header = Buffer.from('RIFF\0\0\0\0WEBPVP8L\0\0\0\0', 'latin1')
  header.writeUInt32LE(content.length + 12, 4)
  header.writeUInt32LE(content.length, 16)
  return Buffer.concat([header, content])
}

export const sha256 = (bytes: Buffer): string => createHash('sha256').update(bytes).digest('hex')

/** Dona Rita's shop, signed on to a cloud that serves photos over a safe connection. */
export async function openShopWithPhotos(): Promise<{ shop: Shop; cloud: Cloud }> {
  const [shop, cloud] = await Promise.all([openShop({ login: ritaPin }), startCloud()])
  const company = cloud.addCompany()
  shop.desktop.certificates = [cloud.certificate]
  setSetting('api_url', cloud.secureUrl)
  setSetting('tenant_id', company.tenantId)
  setSetting('auth_token', cloud.openSession(company))
  return { shop, cloud }
}
