import type { Fields } from '../fields'
import { isRecord, recordOf } from '../json'

/** How customers may pay when they get their order. */
const doorPayments = ['cash', 'pix', 'debit_card', 'credit_card'] as const

/** What holds for an online store as long as nobody has decided it. */
const usual: Fields = {
  ...{ primary_color: '#1267e8', radius_style: 'soft', developed_by_enabled: 1, coupon_type: 'percent' },
  ...{ orders_open: 1, online_orders_enabled: 1, require_order_acceptance: 1 },
  ...{ whatsapp_button_enabled: 1, whatsapp_orders_enabled: 1 },
  ...{ pickup_enabled: 1, pickup_code_enabled: 1, payment_on_delivery_enabled: 1, payment_on_pickup_enabled: 1 },
  ...{ pickup_payment_methods: doorPayments, delivery_payment_methods: doorPayments },
}

const open = { enabled: true, open: '08:00', close: '18:00' }
const usualHours = {
  ...{ mon: open, tue: open, wed: open, thu: open, fri: open, sat: open },
  sun: { ...open, enabled: false },
}

const says = (value: unknown) => value !== undefined && value !== null && value !== ''

/**
 * The online store's settings with all that nobody has decided. The form shows them so, and so they are sent: customers
 * then find what the shop's owner saw.
 */
export function wholeStoreSettings(settings: Fields): Fields {
  // Lists may be stored as their text, under a name of their own.
  const undecided = Object.entries(usual).filter(([name]) => !says(settings[name]) && !says(settings[`${name}_json`]))
  return { ...settings, ...Object.fromEntries(undecided), businessHours: wholeHours(settings.businessHours) }
}

function wholeHours(hours: unknown): unknown {
  if (says(hours) && !isRecord(hours)) return hours
  const days = recordOf(hours)
  const whole = Object.entries(usualHours).map(([day, usually]) => [day, { ...usually, ...recordOf(days[day]) }])
  return { ...days, ...Object.fromEntries(whole) }
}
