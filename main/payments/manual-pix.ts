import { now } from '../frame/clock'
import { messageOf } from '../frame/failure'
import { getSetting, setSetting } from '../frame/settings'
import { normalizePixKey, type PixKeyType } from './pix/key'
import { merchantCity, merchantName } from './pix/static-payload'

export type ManualPixConfig = {
  configured: boolean
  valid?: boolean
  pixKey?: string
  keyType?: PixKeyType
  merchantName?: string
  city?: string
  offlineCached?: true
  cachedAt?: string
  /** Why a key that was stored once is refused today. */
  validationError?: string
}

/** Keeps the shop's own key, so that PIX by key works without the cloud. A wrong key throws its sentence. */
export function cacheManualPixConfig<Given extends Record<string, unknown>>(given: Given) {
  const { key, keyType } = normalizePixKey(given.pixKey, given.keyType)
  const name = merchantName(given.merchantName)
  const city = merchantCity(given.city)
  setSetting('pix_manual_key', key)
  setSetting('pix_manual_key_type', keyType)
  setSetting('pix_manual_merchant', name)
  setSetting('pix_manual_city', city)
  setSetting('pix_manual_cached_at', now())
  return { ...given, configured: true, valid: true, pixKey: key, keyType, merchantName: name, city }
}

export function cachedManualPixConfig(): ManualPixConfig {
  const stored = getSetting('pix_manual_key')
  if (!stored) return { configured: false }
  try {
    const { key, keyType } = normalizePixKey(stored, getSetting('pix_manual_key_type'))
    return {
      configured: true,
      valid: true,
      offlineCached: true,
      pixKey: key,
      keyType,
      merchantName: getSetting('pix_manual_merchant') || 'QUORVO',
      city: getSetting('pix_manual_city') || 'SAO PAULO',
      cachedAt: getSetting('pix_manual_cached_at'),
    }
  } catch (error) {
    return { configured: false, valid: false, validationError: messageOf(error) }
  }
}

/** A code on the shop's own key, which may be another one by now. */
export function paysFormerKey(payload: string): boolean {
  const { pixKey } = cachedManualPixConfig()
  return pixKey !== undefined && payload !== '' && !payload.includes(pixKey)
}
