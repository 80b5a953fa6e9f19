import { normalizePixProvider, type PixMode, type PixWay } from '../../common/selling/pix-providers'
import { statement } from '../database/statements'
import { now } from '../frame/clock'
import { getSetting, type SettingKey, setSetting } from '../frame/settings'
import { state } from '../frame/state'
import { cachedManualPixConfig } from './manual-pix'

const pixMethodOfMode: Readonly<Record<PixWay, string>> = {
  mercado_pago: 'pix_mp',
  pagbank: 'pix_pagbank',
  stone: 'pix_stone',
  manual: 'pix_manual',
}

/** Only one PIX is offered at the till; everything else is not its business. */
export const pixMethodMatches = (method: { kind: string | null; code: string }, mode: PixWay): boolean =>
  method.kind !== 'pix' || method.code === pixMethodOfMode[mode]

/** What is known of each way, and the names under which the cloud and the settings report it. */
const ways: Record<PixWay, { cache: SettingKey; flags: readonly string[] }> = {
  mercado_pago: { cache: 'pix_mp_connected_cache', flags: ['mercadoPagoConnected', 'mpConnected'] },
  pagbank: {
    cache: 'pix_pagbank_connected_cache',
    flags: ['pagBankConnected', 'pagbankConnected', 'pagSeguroConnected'],
  },
  stone: { cache: 'pix_stone_connected_cache', flags: ['stoneConnected', 'stoneReady'] },
  manual: { cache: 'pix_manual_configured_cache', flags: ['manualPixConfigured', 'manualConfigured', 'configured'] },
}
const modes = Object.keys(ways) as PixWay[]

type Flags = Readonly<Record<string, unknown>>

/** Without news of a way, what was known of it last. */
export function isPixAvailable(mode: PixWay, flags: Flags = {}): boolean {
  const { cache, flags: names } = ways[mode]
  const present = names.filter(name => flags[name] !== undefined)
  if (!present.length) return getSetting(cache) === '1' || (mode === 'manual' && cachedManualPixConfig().configured)
  const available = present.some(name => Boolean(flags[name]))
  setSetting(cache, available ? 1 : 0)
  return available
}

/**
 * Brings the PIX method of the till in line with what is connected, starting from the wanted mode. With nothing
 * connected the shop still takes PIX, by hand.
 */
export function syncPixPaymentMethod(wanted?: unknown, flags: Flags = {}): PixMode {
  if (!state.databaseOpen) return normalizePixProvider(wanted)
  const available = new Set(modes.filter(mode => isPixAvailable(mode, flags)))
  const asked = normalizePixProvider(wanted || getSetting('pix_preferred_mode'))
  const mode =
    asked !== 'none' && available.has(asked) ? asked : (modes.find(other => available.has(other)) ?? 'manual')
  setSetting('pix_preferred_mode', mode)
  const write = statement(
    state.db,
    `UPDATE payment_methods SET active = @on, quick_access = @on, updated_at = @at
     WHERE code = @code AND (active IS NOT @on OR quick_access IS NOT @on)`,
  )
  const at = now()
  for (const [known, code] of Object.entries(pixMethodOfMode)) write.run({ code, on: known === mode ? 1 : 0, at })
  return mode
}

export const syncPixAtOpening = (): void => void syncPixPaymentMethod()

/** The providers as they were last seen. */
export const knownConnections = () => ({
  mercadoPagoConnected: getSetting('pix_mp_connected_cache') === '1',
  pagBankConnected: getSetting('pix_pagbank_connected_cache') === '1',
  stoneConnected: getSetting('pix_stone_connected_cache') === '1',
})
