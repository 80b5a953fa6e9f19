import { cleanCatalogKey } from '../../../../common/catalog/identity'
import { type Fields, textOf } from '../../../../common/fields'
import { digitsOf, normalizedImportHeader } from '../../../../common/text'
import type { ProductRow } from '../../../catalog/product-rows'
import { statement } from '../../../database/statements'
import { state } from '../../../frame/state'
import { returnCustomerKey } from '../../keys'
import { textIn } from './fields'

/** What this computer has of what the cloud's rows speak about. */

export function productByKey(key: string): ProductRow | undefined {
  const catalogKey = cleanCatalogKey(key)
  if (!catalogKey) return undefined
  return statement<ProductRow>(
    state.db,
    "SELECT * FROM products WHERE cloud_sync_key = ? AND COALESCE(cloud_sync_key, '') <> ''",
  ).get(catalogKey)
}

export const saleIdOf = (row: Fields): number | null =>
  statement<{ id: number }>(state.db, "SELECT id FROM sales WHERE sync_uuid = ? AND sync_uuid <> ''").get(
    textIn(row, 'sale_sync_uuid', 'sale_uuid'),
  )?.id ?? null

export type KnownCustomer = {
  id: number
  name: string
  external_code: string | null
  document: string | null
  phone: string | null
  whatsapp: string | null
  deleted_at: string | null
}

/**
 * Finds customers by the key that all computers share. Where only a name was known, or the phone has changed since, it is
 * the one whose document, phone or name fits alone. Nobody is read before somebody is looked for.
 */
export function customerFinder(): (row: Fields) => KnownCustomer | undefined {
  let all: KnownCustomer[] | undefined
  const lists = new Map<string, Map<string, KnownCustomer[]>>()
  const matches = (by: string, value: string, read: (customer: KnownCustomer) => string): KnownCustomer[] => {
    if (!value) return []
    all ??= statement<KnownCustomer>(
      state.db,
      'SELECT id, name, external_code, document, phone, whatsapp, deleted_at FROM customers ORDER BY id',
    ).all()
    const list = lists.get(by) ?? listBy(all, read)
    lists.set(by, list)
    return list.get(value) ?? []
  }
  const alone = (found: KnownCustomer[]): KnownCustomer | undefined => {
    const present = found.filter(customer => !textOf(customer.deleted_at))
    return present.length === 1 ? present[0] : undefined
  }

  return row => {
    const name = normalizedImportHeader(textIn(row, 'customer_name'))
    const byKey = matches('key', textIn(row, 'customer_key').toLowerCase(), returnCustomerKey)
    // A family shares a phone.
    return (
      (byKey.length > 1 && byKey.find(customer => normalizedImportHeader(customer.name) === name)) ||
      byKey[0] ||
      alone(matches('document', digitsOf(textIn(row, 'customer_document')), known => digitsOf(known.document))) ||
      alone(
        matches('phone', digitsOf(textIn(row, 'customer_phone')), known => digitsOf(known.whatsapp || known.phone)),
      ) ||
      alone(matches('name', name, known => normalizedImportHeader(known.name)))
    )
  }
}

function listBy(customers: readonly KnownCustomer[], read: (customer: KnownCustomer) => string) {
  const list = new Map<string, KnownCustomer[]>()
  for (const customer of customers) {
    const value = read(customer)
    list.set(value, [...(list.get(value) ?? []), customer])
  }
  return list
}

/**
 * Records that changed here while the cloud did not know of it yet: its answer is older than they are. So are containers
 * that such a return has brought back.
 */
export function changedHere(): ReadonlySet<string> {
  return new Set(
    statement<string>(
      state.db,
      `WITH unsent AS (SELECT DISTINCT return_sync_uuid AS uuid FROM product_return_outbox
         WHERE status IN ('pending', 'failed') AND return_sync_uuid <> '')
       SELECT uuid FROM unsent UNION
       SELECT c.sync_uuid FROM unsent JOIN product_returns r ON r.sync_uuid = unsent.uuid
         JOIN product_return_items i ON i.return_id = r.id JOIN customer_returnables c ON c.id = i.returnable_id`,
    )
      .pluck()
      .all(),
  )
}
