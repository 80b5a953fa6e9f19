import { randomBytes } from 'node:crypto'
import type { Db } from '../../database/connection'
import { getSecureSetting, getSetting, setSecureSetting, setSetting } from '../../frame/settings'
import { state } from '../../frame/state'

const secretName = 'local_price_schedule_secret533'

let known: { db: Db; secret: string } | null = null

/**
 * By this the program knows its own word again: a price that it quoted, a sale that it agreed to. Whoever could read it
 * could sell at any price, so it never lies in the settings.
 */
export function companySecret(): string {
  if (known?.db === state.db) return known.secret
  const readable = getSetting(secretName)
  const secret = getSecureSetting(secretName) || readable || randomBytes(32).toString('hex')
  // Without protected storage the secret lives as long as the program runs.
  if (!getSecureSetting(secretName)) setSecureSetting(secretName, secret)
  if (readable) setSetting(secretName, '')
  known = { db: state.db, secret }
  return secret
}
