import { textOf } from '../../common/fields'
import { getSetting } from '../frame/settings'

/** How the shop names itself to its customers. */
export const companyWhatsappStoreName = (nameless = 'Sua empresa'): string =>
  (['pdv_display_name', 'tenant_trade_name', 'company_trade_name', 'company_name'] as const)
    .map(key => textOf(getSetting(key)))
    .find(Boolean) ?? nameless
