/*
 * Holds the form fields against the database schema, so that a new column must be either put on a
 * form or listed here as kept by the program.
 */
import { expect, test } from 'vitest'
import { customers } from '../database/schema/customers'
import { vendors } from '../database/schema/shop'
import { suppliers } from '../database/schema/stock'
import { customerFields, supplierFields, vendorFields } from './fields'

const stamps = ['id', 'created_at', 'updated_at']

test.each([
  [
    'customers',
    customers,
    customerFields,
    ['credit_balance', 'last_purchase_at', 'total_spent', 'purchase_count', 'deleted_at'],
  ],
  ['suppliers', suppliers, supplierFields, ['deleted_at']],
  ['vendors', vendors, vendorFields, []],
] as const)('each column of %s is a form’s, or one that the program keeps', (_, { columns }, fields, kept) => {
  const forms: readonly string[] = fields
  // The order counts too: the stamps come first, then the kept columns as the schema has them.
  expect(Object.keys(columns).filter(column => !forms.includes(column))).toEqual([...stamps, ...kept])
})
