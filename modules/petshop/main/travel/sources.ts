import type { Fields } from '../../../../common/fields'
import type { Table } from '../../../../main/database/schema/table'
import { statement } from '../../../../main/database/statements'
import { state } from '../../../../main/frame/state'
import type { Source } from '../../../../main/sync/people/master/travel'
import { petSections, references } from './lists'

const asText = (value: string) => `COALESCE(CAST(${value} AS TEXT), '')`

/**
 * What a record names, beside its columns: another computer has numbers of its own, so goods and sales come by the names
 * that all computers know. Every record has all of these, empty where it names nothing.
 */
function namesOf({ name, columns }: Table): string[] {
  const has = (column: string) => column in columns
  const named = Object.entries(references).flatMap(([column, { source }]) =>
    source ? `${has(column) ? asText(`${name}.${column}`) : "''"} AS ${source}` : [],
  )
  const soldItem = `(SELECT product_id FROM sale_items WHERE id = ${name}.sale_item_id)`
  const product = has('product_id') ? `${name}.product_id` : has('sale_item_id') ? soldItem : ''
  const place = `iif(${name}.sale_item_id IS NULL, NULL, (SELECT COUNT(*) FROM sale_items
    WHERE sale_id = ${name}.sale_id AND id < ${name}.sale_item_id))`
  return [
    ...named,
    `${product ? asText(`(SELECT cloud_sync_key FROM products WHERE id = ${product})`) : "''"} AS sourceProductCatalogKey`,
    `${has('sale_id') ? asText(`(SELECT sync_uuid FROM sales WHERE id = ${name}.sale_id)`) : "''"} AS sourceSaleSyncUuid`,
    `${has('sale_item_id') ? asText(place) : "''"} AS sourceSaleItemIndex`,
  ]
}

export const petSources: readonly Source[] = petSections.map(({ section, table }) => {
  const read = `SELECT ${table.name}.*, ${namesOf(table)} FROM ${table.name} WHERE `
  return {
    section,
    table,
    most: 200_000,
    read: (condition, ...values) => statement<Fields>(state.db, read + condition).all(...values),
  }
})
