import { statement } from '../../../database/statements'
import { state } from '../../../frame/state'
import { pictured } from './indexes'

/** A product's photo or that of one of its variants. */
export type StoredPhoto = {
  table: 'products' | 'product_variants'
  id: number
  product_id: number
  image_path: string
  cloud_image_url: string
  cloud_image_hash: string
  cloud_image_signature: string
}

const columns = ['image_path', 'cloud_image_url', 'cloud_image_hash', 'cloud_image_signature']
  .map(name => `COALESCE(${name}, '') AS ${name}`)
  .join(', ')

/** Goes round the catalog's photos a few at a time: those of the products, then those of their variants. */
export class PhotoRound {
  #table: StoredPhoto['table'] = 'products'
  #after = 0

  /** @param condition of the photos that matter, in SQL */
  constructor(private readonly condition: string) {}

  /** Those that come next; none at the end of a round, and the next one begins. */
  next(most: number): StoredPhoto[] {
    const found = this.#read(most)
    if (found.length) return found
    this.#after = 0
    this.#table = this.#table === 'products' ? 'product_variants' : 'products'
    return this.#table === 'products' ? [] : this.next(most)
  }

  passed({ id }: StoredPhoto): void {
    this.#after = id
  }

  #read(most: number): StoredPhoto[] {
    const [productId, live] =
      this.#table === 'products'
        ? ['id', "COALESCE(deleted_at, '') = ''"]
        : [
            'product_id',
            "active = 1 AND (SELECT COALESCE(p.deleted_at, '') FROM products p WHERE p.id = product_id) = ''",
          ]
    return statement<StoredPhoto>(
      state.db,
      `SELECT '${this.#table}' AS "table", id, ${productId} AS product_id, ${columns} FROM ${this.#table}
       WHERE ${pictured} AND id > ? AND ${live} AND ${this.condition} ORDER BY id LIMIT ?`,
    ).all(this.#after, most)
  }
}
