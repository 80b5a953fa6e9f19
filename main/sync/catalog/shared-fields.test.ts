import { afterEach, beforeEach, expect, test } from 'vitest'
import { openShop, type Shop } from '../../../tests/shop'
import { productById } from '../../catalog/product-rows'
import { products } from '../../database/schema/catalog'
import { stockProduct } from '../../sale/sale-fixtures'
import { productColumns } from './download/product/columns'
import { sharedCatalogPayload } from './payload'
import { reconcileVersionOf, sharedFlags, sharedNumbers, sharedTexts } from './shared-fields'

let shop: Shop
beforeEach(async () => {
  shop = await openShop()
})
afterEach(() => shop.close())

test('each column of a product reaches the other computers, but those that stay on their own', () => {
  const received = productColumns(sharedCatalogPayload(productById(stockProduct({ name: 'Arroz' }))!, []))
  expect(Object.keys(products.columns).filter(column => !(column in received))).toEqual([
    // Which row it is here, where it lies and how its photo is called; the supplier travels by name.
    ...['id', 'image_path', 'location', 'supplier_id', 'return_product_id'],
    ...['deleted_at', 'created_at', 'updated_at', 'natural_sort_key'],
    // How it stands with the cloud.
    ...['cloud_sync_key', 'cloud_revision', 'cloud_stock_revision', 'cloud_payload_hash', 'cloud_image_hash'],
    ...[
      'cloud_image_signature',
      'cloud_image_url',
      'cloud_image_remove_pending',
      'cloud_synced_at',
      'cloud_stock_force',
    ],
    // What a shop for car parts knows of its goods. There the first four travel, for it sells by them.
    ...['part_number', 'manufacturer_code', 'oem_code', 'cross_reference', 'warranty_months', 'warranty_days'],
    ...['short_description', 'manufacturer', 'wholesale_price', 'reserved_stock', 'product_condition'],
    ...['allow_fractional', 'technical_notes', 'serial_tracking', 'line_status', 'taxable_unit', 'fiscal_benefit_code'],
    ...['pis_code', 'cofins_code', 'ipi_code', 'tax_rules_json', 'photos_json'],
  ])
})

test('a new field is another version of the catalog, another order is none', () => {
  const fields = [...sharedTexts, ...sharedNumbers, ...sharedFlags]
  expect(reconcileVersionOf(fields.toReversed())).toBe(reconcileVersionOf(fields))
  expect(reconcileVersionOf([...fields, 'colour'])).not.toBe(reconcileVersionOf(fields))
})
