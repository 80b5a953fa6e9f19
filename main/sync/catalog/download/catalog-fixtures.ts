/*
 * Builds catalog rows in the shape of the cloud's and reads back the products stored here. The key
 * comes from the first name alone, so a name in `product` renames the row without changing its
 * key.
 */
import type { Fields } from '../../../../common/fields'
import { statement } from '../../../database/statements'
import { sha256 } from '../../../frame/sha256'
import { state } from '../../../frame/state'

export const keyOf = (name: string): string => sha256(name)

/** A row of the cloud's catalog. The product's first name is its key. */
export const catalogRow = (first: string, revision: number, product: Fields = {}, row: Fields = {}): Fields => ({
  catalogKey: keyOf(first),
  revision,
  stockRevision: revision,
  deleted: false,
  updatedAt: '2026-07-31T12:00:00.000Z',
  imageUrl: '',
  imageSha256: '',
  product: {
    name: first,
    barcode: '',
    sku: first,
    unit: 'UN',
    price: 10,
    cost: 4,
    stock: 100,
    variants: [],
    ...product,
  },
  ...row,
})

/**
 * Columns go into the SQL unquoted, so expressions work too.
 */
export const here = (...columns: string[]): Fields[] =>
  statement<Fields>(
    state.db,
    `SELECT ${columns.join(', ')} FROM products WHERE COALESCE(deleted_at, '') = '' ORDER BY name`,
  ).all()
