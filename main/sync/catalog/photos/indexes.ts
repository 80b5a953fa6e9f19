import type { Db } from '../../../database/connection'

/*
 * Photos are looked through again and again, in a catalog where few products may have one. A query finds them by using
 * these conditions word by word.
 */

export const pictured = "(COALESCE(image_path, '') <> '' OR COALESCE(cloud_image_hash, '') <> '')"

/** The cloud has no photo for a variant that shows one here. */
export const unsentVariantPhoto = `(COALESCE(image_path, '') <> '' AND SUBSTR(image_path, 1, 4) <> 'http'
  AND COALESCE(cloud_image_url, '') = '')`

export function installPhotoIndexes(db: Db): void {
  db.exec(`CREATE INDEX IF NOT EXISTS catalog_photos ON products (id) WHERE ${pictured};
    CREATE INDEX IF NOT EXISTS catalog_variant_photos ON product_variants (id) WHERE ${pictured};
    CREATE INDEX IF NOT EXISTS catalog_variant_photos_unsent ON product_variants (product_id) WHERE ${unsentVariantPhoto}`)
}
