import type { SettingsMap } from '../../../common/settings/table'
import { rendererApi } from '../client'

/** The company's settings by their keys, as they are stored now. */
export async function readSettings(): Promise<SettingsMap> {
  const rows = await rendererApi.invoke('db:list', { table: 'settings' })
  return Object.fromEntries(rows.map(({ key, value }) => [key, value]))
}
