import type { Fields } from '../../../../common/fields'
import { rendererApi } from '../../../shell/client'

/** The main process knows products that the till's own list lacks. */
export async function resolveSourceItems(items: readonly Fields[]): Promise<readonly Fields[]> {
  if (!items.length || items.every(item => item.catalog_product)) return items
  try {
    const resolved = await rendererApi.invoke('pos:resolve-source-items', { items })
    return Array.isArray(resolved) && resolved.length === items.length ? resolved : items
  } catch {
    return items
  }
}
