import { onShopClock } from '../../../shell/words/shop-clock'

/** "14/03/2026, 09:12:40": a stored moment on the shop's clock. */
export function moment(stored: string | null | undefined): string {
  const at = onShopClock(stored || Number.NaN)
  return Number.isNaN(at.getTime()) ? '—' : at.toLocaleString('pt-BR')
}
