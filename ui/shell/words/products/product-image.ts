type CloudPicture = { cloud_image_hash?: string | null; cloud_image_signature?: string | null }

/** The address of a product's picture; for a file on disk it changes with the cloud copy, so that no old one is shown. */
export function productImageUrl(path: string | null | undefined, product: CloudPicture = {}): string {
  const source = String(path ?? '').trim()
  if (!/^(file:|[a-z]:[\\/]|\/(?!\/))/i.test(source)) return source
  const version = [product.cloud_image_hash, product.cloud_image_signature]
    .map(part => encodeURIComponent(part ?? ''))
    .join('')
  return `quorvo-image://local/?source=${encodeURIComponent(source)}&v=${version}`
}
