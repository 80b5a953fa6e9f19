/*
 * Plain declarations, without logic of their own, of where category rows are read and by what one
 * is recognised.
 */
import { textOf } from '../../common/fields'
import { categories } from '../database/schema/catalog'
import type { MasterKind, Source } from '../sync/people/master/travel'

/* Products have a road of their own: see main/sync/catalog. */

export const categorySource: Source = { section: 'categories', table: categories, most: 50_000 }

export const categoryKind: MasterKind = {
  section: 'categories',
  table: categories,
  label: 'name',
  unique: 'name',
  tree: true,
  // “Bebidas” and “BEBIDAS” give one sign, “bebidas”.
  signs: ({ name }) => [{ by: [textOf(name).toLowerCase()] }],
  signColumns: ['name'],
}
