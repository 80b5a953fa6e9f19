import { idOf } from '../../common/fields'
import { statement } from '../database/statements'
import { getSetting } from '../frame/settings'
import { state } from '../frame/state'
import { linkOf, storedGoals } from './goal-store'
import { teamMembers } from './members'
import { requireOperator } from './operator'
import { activeVendor } from './performance'

const isActiveVendor = (id: number): boolean =>
  !!statement(state.db, 'SELECT 1 FROM vendors WHERE id = ? AND active = 1').get(id)

/** Who is credited with a sale: the vendor asked for, else the one linked to the person at the till, else nobody. */
export function resolveVendor(requested?: unknown): number | null {
  if (getSetting('vendors_enabled') !== '1' || requested === 'none') return null
  if (requested) {
    if (!isActiveVendor(idOf(requested))) throw new Error('Selecione um vendedor ativo.')
    return idOf(requested)
  }
  const linked = linkOf(storedGoals(), state.currentOperator?.username)
  return linked ? (activeVendor(teamMembers(), linked)?.id ?? null) : null
}

/** Whom the till credits as long as nobody chooses. */
export function vendorOfOperator(): { id: number | null; name: string } {
  requireOperator()
  const id = resolveVendor()
  const vendor = statement<{ name: string }>(state.db, 'SELECT name FROM vendors WHERE id = ?').get(id)
  return { id, name: vendor?.name ?? '' }
}
