/*
 * Derives the store settings that fit the active business profile: a copy of the given config with
 * unsuitable features set to 0 and mode and template adjusted.
 */
import type { Fields } from '../../common/fields'
import { activeBusinessProfile } from './profile'

const off = (...keys: string[]) => Object.fromEntries(keys.map(key => [key, 0]))
const appointments = [
  'appointments_enabled',
  'appointment_payment_required',
  'pay_at_appointment_enabled',
  'membership_lookup_enabled',
]

/** The online store's settings without what this kind of shop does not do. */
export function storefrontConfigFor(config: Fields, { key } = activeBusinessProfile()): Fields {
  // Spread after config in both branches, so the profile's key replaces whatever the config held
  // in these four fields.
  const business = { business_model: key, business_vertical: key, vertical: key, storefront_operation: key }
  // Later spreads win, so the switches must follow config. Pickup stays off only for an exact 0; a
  // missing value turns it on.
  if (key === 'delivery')
    return {
      ...config,
      ...business,
      ...off(
        ...appointments,
        'shipping_enabled',
        'melhor_envio_enabled',
        'takeaway_enabled',
        'whatsapp_checkout_enabled',
      ),
      storefront_mode: 'delivery',
      storefront_template: 'delivery',
      pickup_enabled: config.pickup_enabled === 0 ? 0 : 1,
    }
  // Only a template belonging to another kind of shop is replaced by 'catalog'. Otherwise foreign
  // is false, spreading it adds nothing, and the chosen template survives.
  const foreign = ['delivery', 'barbershop', 'services'].includes(String(config.storefront_template))
  return {
    ...config,
    ...business,
    ...off(...appointments, 'table_orders_enabled', 'table_payment_online_enabled'),
    storefront_mode: 'catalog',
    ...(foreign && { storefront_template: 'catalog' }),
  }
}
