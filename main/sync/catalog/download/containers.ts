import { deviceRoleState } from '../../../computer/role'
import { statement } from '../../../database/statements'
import { state } from '../../../frame/state'

const named = `(SELECT c.id FROM products c WHERE c.cloud_sync_key = b.return_product_catalog_key
  AND COALESCE(c.cloud_sync_key,'')<>'' AND COALESCE(c.deleted_at, '') = '')`

/**
 * A product names the container that it is sold in by a key, which is the same on all computers, and by the number that the
 * container has here. The number follows the key, also where the container arrives later. A key that names nothing here takes
 * the number away from a terminal alone: a Host has chosen the container itself, and may not have told anybody of it yet.
 * Answers whether a number was another one. The plus has the few products in containers read, and not all that the cloud knows.
 */
export function linkContainers(): boolean {
  const { changes } = statement(
    state.db,
    `UPDATE products AS b SET return_product_id = ${named}
     WHERE b.return_product_catalog_key <> '' AND +b.cloud_revision > 0 AND b.return_product_id IS NOT ${named}
       AND (@terminal OR ${named} IS NOT NULL)`,
  ).run({ terminal: deviceRoleState().role === 'terminal' ? 1 : 0 })
  return changes > 0
}

/**
 * A product made here that the cloud knew already takes the key that it has there. What is sold in it names that one from
 * now on, and is sent once more: by the former key no till would find the container that it has to charge.
 */
export const renameContainer = (former: string, key: string): void =>
  void statement(
    state.db,
    `UPDATE products SET return_product_catalog_key = @key, cloud_payload_hash = ''
     WHERE return_product_catalog_key <> '' AND return_product_catalog_key = @former AND @former <> @key`,
  ).run({ former, key })
