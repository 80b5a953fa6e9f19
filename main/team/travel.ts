/*
 * Describes the vendors table to the sync of master data, which is given the name as a vendor's
 * sign.
 */
import { textOf } from '../../common/fields'
import { vendors } from '../database/schema/shop'
import type { MasterKind, Source } from '../sync/people/master/travel'

export const vendorSource: Source = { section: 'vendors', table: vendors, most: 5000 }

export const vendorKind: MasterKind = {
  section: 'vendors',
  table: vendors,
  label: 'name',
  // Capitals make no difference: "Carla" and "CARLA" give the same sign.
  signs: ({ name }) => [{ by: [textOf(name).toLowerCase()] }],
  signColumns: ['name'],
}
