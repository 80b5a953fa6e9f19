import { company, computer } from '../kinds'

/** Products, prices, stock, and what a customer owes. */
export const sellingSettings = {
  /** How the selling screen looked before `pos_display_preferences_v3`, which repeats itself here. */
  pos_front_model: company.text('catalog'),
  pos_catalog_grid: company.text('4'),
  pos_time_pricing533: company.json(),

  product_default_margin_percent: computer.number(50, 0, 10_000, 2),
  fashion_internal_codes_enabled: company.off,
  fashion_internal_code_digits: company.choice('3', '4'),
  catalog_shared_enabled: company.on,
  stock_allow_negative_sale: company.on,
  low_stock_alert_enabled: company.on,
  low_stock_default_threshold: company.number(3, 0, undefined, 3),
  expiry_alert_days: company.number(30, 1, 365),
  expiry_notifications_enabled: company.on,

  credit_default_due_days: company.number(30, 0, 365),
  credit_default_installments: company.choice('1', '2', '3', '4', '5', '6', '7', '8', '9', '10', '11', '12'),
  credit_default_interest_percent: company.number(0, 0, 100, 2),
  credit_interest_mode: company.choice('monthly', 'total'),
  credit_reminder_days: company.number(3, 0, 30),
  credit_booklet_default_enabled: company.on,
  credit_booklet_provider: company.text('auto'),
  credit_booklet_interval_days: company.number(30, 1, 365),
  credit_booklet_cover_enabled: company.on,
  credit_booklet_send_whatsapp: company.on,
  credit_booklet_instructions: company.text('Pague ate o vencimento. Em caso de duvida, fale com nossa equipe.'),
  credit_booklet_support_phone: company.text(''),
  credit_booklet_socials: company.text(''),
}
