/** How a shop takes PIX: through one of its providers, or by its own key with nobody but the bank to confirm it. */
export type PixWay = 'mercado_pago' | 'pagbank' | 'stone' | 'manual'
export type PixMode = PixWay | 'none'

const aliases: Record<string, PixWay> = {
  mercadopago: 'mercado_pago',
  mercado_pago: 'mercado_pago',
  pagbank: 'pagbank',
  pag_bank: 'pagbank',
  pagseguro: 'pagbank',
  pag_seguro: 'pagbank',
  stone: 'stone',
  stone_openbank: 'stone',
  stone_open_bank: 'stone',
  manual: 'manual',
}

export function normalizePixProvider(provider: unknown): PixMode {
  const name = String(provider ?? '')
    .trim()
    .toLowerCase()
  return Object.hasOwn(aliases, name) ? aliases[name]! : 'none'
}

const names: Record<PixMode, string> = {
  mercado_pago: 'Mercado Pago',
  pagbank: 'PagBank / PagSeguro',
  stone: 'Stone',
  manual: 'PIX manual',
  none: 'PIX',
}

export const pixProviderName = (provider: unknown): string => names[normalizePixProvider(provider)]

/** A test that was answered can still have failed: it passed only where the provider confirmed the connection. */
export const isConnectionConfirmed = (answer: { ok?: unknown; connected?: unknown; pixReady?: unknown }): boolean =>
  answer.ok === true && answer.connected === true && answer.pixReady !== false
