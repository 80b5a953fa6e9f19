import { getSetting, setSetting } from '../../frame/settings'
import { state } from '../../frame/state'
import { activeTenantId, sameTenant } from './active-account'

/** Ties the people and PINs of the open database to their company. Another company's database is refused unchanged. */
export function bindOperatorPinTenant(tenantId: string) {
  const id = tenantId.trim()
  if (!id || !state.databaseOpen) throw new Error('Não foi possível identificar a empresa dos operadores e PINs.')
  const databaseTenant = getSetting('tenant_id').trim()
  const pinTenant = getSetting('operator_pin_tenant_id').trim()
  if ((databaseTenant && !sameTenant(databaseTenant, id)) || (pinTenant && !sameTenant(pinTenant, id)))
    throw new Error(
      'Proteção de contas: este banco local pertence a outra empresa. Nenhum PIN ou operador foi compartilhado. Entre novamente na empresa correta.',
    )
  setSetting('operator_pin_tenant_id', id)
  return { tenantId: id, databaseTenant, pinTenant: id }
}

/** Stands before every use of a PIN. */
export const assertOperatorPinTenant = () =>
  bindOperatorPinTenant((state.databaseOpen && getSetting('tenant_id').trim()) || activeTenantId())
