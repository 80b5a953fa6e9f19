import { type Fields, idOf } from '../../common/pricing/fields'
import { statement } from '../database/statements'
import { getSetting } from '../frame/settings'
import { state } from '../frame/state'

const isActiveVendor = (id: number): boolean =>
  !!statement(state.db, 'SELECT 1 FROM vendors WHERE id = ? AND active = 1').get(id)

/** Who is credited with a sale: the vendor asked for, else the one linked to the person at the till, else nobody. */
export function resolveVendor(requested: unknown): number | null {
  if (getSetting('vendors_enabled') !== '1' || requested === 'none') return null
  if (requested) {
    if (!isActiveVendor(idOf(requested))) throw new Error('Selecione um vendedor ativo.')
    return idOf(requested)
  }
  const own = linkedVendorId(state.currentOperator?.username)
  return own && isActiveVendor(own) ? own : null
}

function linkedVendorId(username: string | undefined): number {
  try {
    const links: Fields = JSON.parse(getSetting('sale_team_performance_v373') || '{}').links ?? {}
    const linked = String(links[username ?? ''] ?? '')
    return linked.startsWith('vendor:') ? idOf(linked.slice('vendor:'.length)) : 0
  } catch {
    return 0
  }
}
